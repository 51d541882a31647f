// The mapping definitions of all loaded files. Their identifiers are the keys at the top level of the files.
//
// Responses are mapped on other threads without a lock, so load files and change definitions before the first request
// starts.
#pragma once
#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTree.h"
#include "platform/Foundation/NSError.h"

class QWMappingManager : public QWCascadingTree {
  OBJECT(QWMappingManager, QWCascadingTree)
  static const Ref<QWMappingManager>& defaultManager();

  // Loads resources of the type "mappings". The keywords of an imported file are only resolved by the next load.
  void loadContentOfFileNamed(const String& name);
  bool importContentOfFileNamed(const String& name);

  MutableDictionary mappingsForIdentifier(const String& identifier) const;  // null if no loaded file contains it
  MutableDictionary mappingsForObjectPropertyName(const Object& object, const String& propertyName) const;

  // Creates an object of the class that the definition names.
  Object objectFromValueWithMappingsReversedError(const Object& value, const Dictionary& mappings, bool reversed,
                                                  Ref<NSError>* error) const;
  Object objectFromValueWithMappingsIdentifierReversedError(const Object& value, const String& identifier,
                                                            bool reversed, Ref<NSError>* error) const;

 protected:
  // The strings in these files are key paths, so they must not be replaced by objects of the same name.
  bool expandsShortForms() const override { return false; }
};

// Finds the definition for an object, starting at `node` instead of the root of the tree.
MutableDictionary mappingsForObjectPropertyName(const MutableDictionary& node, const Object& object,
                                                const String& propertyName);
