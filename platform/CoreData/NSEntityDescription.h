// Describes one kind of object in a store. It is written in the source of the object's class.
#pragma once
#include <string_view>
#include <vector>

struct NSPropertyDescription {
  enum Kind { Text, Date, ToOne, ToMany };

  const char* name;
  Kind kind;
  // For relations: the entity of the related objects, and their property that refers back. A to-many relation isn't
  // stored: it consists of all objects that refer back to this one.
  const char* destination = nullptr;
  const char* inverse = nullptr;
  bool cascades = false;  // for to-many relations: deleting this object also deletes the related ones
};

struct NSEntityDescription {
  const char* name;  // also the name of the class
  std::vector<NSPropertyDescription> properties;
  std::vector<std::vector<const char*>> indexes;  // the properties of each index in the database

  size_t indexOf(std::string_view property) const;  // returns properties.size() if there is no such property
  const NSPropertyDescription* property(std::string_view name) const;
};
