// Creates the objects that a file describes, with their properties and the references between them.
//
//   {
//     "@vars" : { "star" : "anna" },
//     "anna" : { "@class" : "QVDPerson", "name" : "Anna" },
//     "film" : { "@class" : "QVDMovie", "title" : "Alba", "director" : { "@reference" : { "@var" : "star" } } }
//   }
//
// An object's key is its id. A reference finds an object with this id in the same dictionary, otherwise in the nearest
// enclosing one that has it. Objects whose key starts with "$" are ignored.
#pragma once
#include <map>

#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTree.h"

class QWProperty;

inline constexpr char QWObjectGraphClassKey[] = "@class";
inline constexpr char QWObjectGraphReferenceKey[] = "@reference";
// Variables are visible in the node that contains them, and in all nodes inside it.
inline constexpr char QWObjectGraphVariablesKey[] = "@vars";
inline constexpr char QWObjectGraphVariableKey[] = "@var";

class QWObjectGraph : public QWCascadingTree {
  OBJECT(QWObjectGraph, QWCascadingTree)
  // Loads a resource of the type "objectgraph". If it can't be loaded, the graph has no objects.
  static Ref<QWObjectGraph> objectGraphWithContentOfFileNamed(const String& name);
  bool loadContentOfFile(const String& path) override;

  Object objectWithUniqueId(const String& uniqueId) const;  // only finds objects at the top level of the file
  Object instanceWithUniqueIdFromDictionary(const String& uniqueId, const MutableDictionary& node) const;
  Object variableNamedFromDictionary(const String& name, const MutableDictionary& node) const;

 private:
  struct Reference {
    String uniqueId;
    MutableDictionary node;
    Object placeholder;  // a placeholder in a list; null for a single object
    uint64_t index = 0;  // the position in the list, if it can't hold placeholders
  };
  struct References {
    Ref<QWProperty> property;
    std::vector<Reference> all;  // only one, unless the property holds a list
  };

  Object createObjectFromDictionaryWithUniqueId(const MutableDictionary& node, const String& uniqueId);
  void registerInstanceWithUniqueIdForDictionary(const Object& object, const String& uniqueId,
                                                 const MutableDictionary& node);
  Object resolveVariable(const Object& value, const Object& key, const MutableDictionary& node);
  void setPropertyFromValue(const Ref<QWProperty>& property, const Object& value, const String& key);
  void fillListFromValue(const Ref<QWProperty>& property, const Object& value);
  Reference readReference(const MutableDictionary& node);  // without an id if the node doesn't contain one
  Object findReferencedObject(const Reference& reference) const;
  void replacePlaceholders(QWProperty& list, const std::vector<Reference>& references) const;
  void solveReferences();

  struct Scope {
    MutableDictionary node;     // retained, so that no other node can get the same address
    MutableDictionary objects;  // by id
  };
  std::map<NSMutableDictionary*, Scope> instances_;  // by the node that contains them

  // Members that are only used while a file is loaded.
  std::vector<References> references_;
  std::vector<Object> enclosingVariables_;  // the values of all variables that the current node is part of
};
