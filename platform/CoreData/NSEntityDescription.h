// One kind of object that a store keeps, described in the source of its class.
#pragma once
#include <string_view>
#include <vector>

struct NSPropertyDescription {
  enum Kind { Text, Date, ToOne, ToMany };

  const char* name;
  Kind kind;
  // Relations: the entity that they lead to, and its property that leads back. The objects of a relation to many are
  // those that lead back.
  const char* destination = nullptr;
  const char* inverse = nullptr;
  bool cascades = false;  // to many: they are deleted with this one; otherwise they only lose it
};

struct NSEntityDescription {
  const char* name;  // its class has the same
  std::vector<NSPropertyDescription> properties;
  std::vector<std::vector<const char*>> indexes;  // what objects are looked up by

  size_t indexOf(std::string_view property) const;  // as many as there are properties when it has none of that name
  const NSPropertyDescription* property(std::string_view name) const;
};
