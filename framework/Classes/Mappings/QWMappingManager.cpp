/*
 * Gives access to the one shared tree of loaded definitions, which QWMappingContext and
 * QWMappingEntry search by name. Files have to be loaded or imported before their definitions can
 * be found.
 */
#include "framework/Classes/Mappings/QWMappingManager.h"

#include "framework/Classes/Mappings/NSObject+QWMapping2.h"

IMPLEMENT(QWMappingManager)

const Ref<QWMappingManager>& QWMappingManager::defaultManager() {
  // The manager is created on first use and never destroyed, so it stays valid while other static
  // objects are destroyed at exit.
  static auto& manager = *new auto(make<QWMappingManager>());
  return manager;
}

static String pathOfFileNamed(const String& name) { return QWCascadingTree::pathOfFileNamedOfType(name, "mappings"); }

void QWMappingManager::loadContentOfFileNamed(const String& name) { loadContentOfFile(pathOfFileNamed(name)); }
bool QWMappingManager::importContentOfFileNamed(const String& name) {
  // Unlike loadContentOfFileNamed, this passes a result back to the caller.
  return appendContentOfFile(pathOfFileNamed(name));
}

MutableDictionary QWMappingManager::mappingsForIdentifier(const String& identifier) const {
  // An unknown name gives null without a report. contextWithIdentifier replaces it with an empty
  // dictionary, and QWMappingEntry logs it.
  return identifier ? as<NSMutableDictionary>(dictionaryForKey(identifier)) : MutableDictionary();
}
MutableDictionary QWMappingManager::mappingsForObjectPropertyName(const Object& object,
                                                                  const String& propertyName) const {
  return dictionaryForObjectPropertyName(object, propertyName);
}
MutableDictionary mappingsForObjectPropertyName(const MutableDictionary& node, const Object& object,
                                                const String& propertyName) {
  return dictionaryForObjectPropertyName(node, object, propertyName);
}

Object QWMappingManager::objectFromValueWithMappingsReversedError(const Object& value, const Dictionary& mappings,
                                                                  bool reversed, Ref<NSError>* error) const {
  // Without "::", the function would call itself endlessly.
  return ::objectFromValueWithMappingsReversedError(value, mappings, reversed, error);
}
Object QWMappingManager::objectFromValueWithMappingsIdentifierReversedError(const Object& value,
                                                                            const String& identifier, bool reversed,
                                                                            Ref<NSError>* error) const {
  // An unknown identifier isn't caught here, so the mapping function receives null as its
  // definition.
  return ::objectFromValueWithMappingsReversedError(value, mappingsForIdentifier(identifier), reversed, error);
}
