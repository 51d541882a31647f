// The mapping definitions of all files that were loaded, by the names that they have at the top of the files.
//
// Answers are mapped on other threads, which take no lock: files are loaded, and definitions changed, before the first
// request starts.
#pragma once
#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTree.h"
#include "platform/Foundation/NSError.h"

class QWMappingManager : public QWCascadingTree {
  OBJECT(QWMappingManager, QWCascadingTree)
  static const Ref<QWMappingManager>& defaultManager();

  // Resources of the type "mappings". An imported one is made ready by the next load.
  void loadContentOfFileNamed(const String& name);
  bool importContentOfFileNamed(const String& name);

  MutableDictionary mappingsForIdentifier(const String& identifier) const;  // nothing when no file has it
  MutableDictionary mappingsForObjectPropertyName(const Object& object, const String& propertyName) const;

  // A new object, of the class that the definition names.
  Object objectFromValueWithMappingsReversedError(const Object& value, const Dictionary& mappings, bool reversed,
                                                  Ref<NSError>* error) const;
  Object objectFromValueWithMappingsIdentifierReversedError(const Object& value, const String& identifier,
                                                            bool reversed, Ref<NSError>* error) const;

 protected:
  bool hasShortForms() const override { return false; }  // its texts are key paths, whatever else they may name
};

// From a node of the tree.
MutableDictionary mappingsForObjectPropertyName(const MutableDictionary& node, const Object& object,
                                                const String& propertyName);
