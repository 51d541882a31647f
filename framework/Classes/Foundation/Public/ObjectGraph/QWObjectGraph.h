// Makes the objects that a file describes, with their properties and the references between them.
//
//   {
//     "@vars" : { "star" : "anna" },
//     "anna" : { "@class" : "QVDPerson", "name" : "Anna" },
//     "film" : { "@class" : "QVDMovie", "title" : "Alba", "director" : { "@reference" : { "@var" : "star" } } }
//   }
//
// The keys of objects are their ids. A reference finds an id beside it, or else beside one of the objects around it.
// What stands under a key that begins with "$" is left out.
#pragma once
#include <map>

#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTree.h"

class QWProperty;

inline constexpr char QWObjectGraphClassKey[] = "@class";
inline constexpr char QWObjectGraphReferenceKey[] = "@reference";
inline constexpr char QWObjectGraphVariablesKey[] = "@vars";  // seen from the node that holds them and all below it
inline constexpr char QWObjectGraphVariableKey[] = "@var";

class QWObjectGraph : public QWCascadingTree {
  OBJECT(QWObjectGraph, QWCascadingTree)
  // A resource of the type "objectgraph". A file that can't be loaded gives a graph without objects.
  static Ref<QWObjectGraph> objectGraphWithContentOfFileNamed(const String& name);
  bool loadContentOfFile(const String& path) override;

  Object objectWithUniqueId(const String& uniqueId) const;  // one at the top of the file
  Object instanceWithUniqueIdFromDictionary(const String& uniqueId, const MutableDictionary& node) const;
  Object variableNamedFromDictionary(const String& name, const MutableDictionary& node) const;

 private:
  struct Reference {
    String uniqueId;
    MutableDictionary node;
    Object placeholder;  // what stands in its place in a list; nothing for a single object
    uint64_t index = 0;  // where that was, for a list that takes no stand-in
  };
  struct References {
    Ref<QWProperty> property;
    std::vector<Reference> all;  // one, unless the property holds a list
  };

  Object createObjectFromDictionaryWithUniqueId(const MutableDictionary& node, const String& uniqueId);
  void registerInstanceWithUniqueIdForDictionary(const Object& object, const String& uniqueId,
                                                 const MutableDictionary& node);
  Object resolveVariable(const Object& value, const Object& key, const MutableDictionary& node);
  void setPropertyFromValue(const Ref<QWProperty>& property, const Object& value, const String& key);
  void fillListFromValue(const Ref<QWProperty>& property, const Object& value);
  Reference readReference(const MutableDictionary& node);  // without an id when it names none
  Object findReferencedObject(const Reference& reference) const;
  void replacePlaceholders(QWProperty& list, const std::vector<Reference>& references) const;
  void solveReferences();

  struct Scope {
    MutableDictionary node;     // kept: another one could come to lie in its place
    MutableDictionary objects;  // by their id
  };
  std::map<NSMutableDictionary*, Scope> instances_;  // by the node that they stand in

  // While a file is loaded.
  std::vector<References> references_;
  std::vector<Object> enclosingVariables_;  // the variables' values that the present node lies in
};
