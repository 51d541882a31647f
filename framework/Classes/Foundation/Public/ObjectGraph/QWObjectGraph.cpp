#include "framework/Classes/Foundation/Public/ObjectGraph/QWObjectGraph.h"

#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTreeDictionary.h"
#include "framework/Classes/Foundation/Public/Conversion/NSValueTransformer+QWAddition.h"
#include "framework/Classes/Foundation/Public/Conversion/NSValueTransformer+QWNativeTypes.h"
#include "framework/Classes/Foundation/Public/Helpers/QWDebugLog.h"
#include "framework/Classes/Foundation/Public/Runtime/NSObject+QWRuntime.h"
#include "platform/Foundation/NSBundle.h"

IMPLEMENT(QWObjectGraph)

// ---- loading

Ref<QWObjectGraph> QWObjectGraph::objectGraphWithContentOfFileNamed(const String& name) {
  return make<QWObjectGraph>(NSBundle::mainBundle()->pathForResourceOfType(name, "objectgraph"));
}

bool QWObjectGraph::loadContentOfFile(const String& path) {
  if (!super::loadContentOfFile(path)) return false;
  instances_.clear();
  createObjectFromDictionaryWithUniqueId(tree(), nullptr);
  solveReferences();
  return true;
}

// ---- ids

void QWObjectGraph::registerInstanceWithUniqueIdForDictionary(const Object& object, const String& uniqueId,
                                                              const MutableDictionary& node) {
  auto& scope = instances_[node.get()];
  if (!scope) scope = make<NSMutableDictionary>();
  scope->setObjectForKey(object, uniqueId);
}
Object QWObjectGraph::instanceWithUniqueIdFromDictionary(const String& uniqueId, const MutableDictionary& node) const {
  for (auto around = node; around; around = parentDictionary(around))
    if (auto scope = instances_.find(around.get()); scope != instances_.end())
      if (auto object = scope->second->objectForKey(uniqueId)) return object;
  return {};
}
Object QWObjectGraph::objectWithUniqueId(const String& uniqueId) const {
  return tree() ? instanceWithUniqueIdFromDictionary(uniqueId, tree()) : Object();
}

// ---- variables

// The name of the variable that a value stands for: { "@var" : name }
static String variableIn(const Object& value) {
  auto use = as<NSDictionary>(value);
  return use ? as<NSString>(use[QWObjectGraphVariableKey]) : String();
}

Object QWObjectGraph::variableNamedFromDictionary(const String& name, const MutableDictionary& node) const {
  auto sought = name;
  int aliases = 0;
  for (auto around = node; around;) {
    auto variables = as<NSDictionary>(around->objectForKey(QWObjectGraphVariablesKey));
    auto value = variables ? variables->objectForKey(sought) : Object();
    auto alias = variableIn(value);
    if (value && !alias) return value;
    if (alias && ++aliases > 100) {
      assertionFailure(format("variable '%@' leads back to itself", name)->utf8());
      return {};
    }
    if (!alias || equal(alias, sought)) around = parentDictionary(around);  // one that hides its namesake further out
    if (alias) sought = alias;
  }
  return {};
}

// A value that is a variable's use is replaced in the tree by what the variable holds.
Object QWObjectGraph::resolveVariable(const Object& value, const Object& key, const MutableDictionary& node) {
  auto name = variableIn(value);
  if (!name) return value;
  auto found = variableNamedFromDictionary(name, node);
  if (!found) assertionFailure("variable not found");
  return found ? static_cast<QWCascadingTreeDictionary&>(*node).putCopy(found, key) : found;
}

// ---- objects

Object QWObjectGraph::createObjectFromDictionaryWithUniqueId(const MutableDictionary& node, const String& uniqueId) {
  if (uniqueId && uniqueId->hasPrefix("$")) return {};
  Object object;
  if (auto named = node->objectForKey(QWObjectGraphClassKey))
    if (auto c = convertClassFromObject(named)) object = c->create();
  if (object && uniqueId) {
    send(*object, "setUniqueId:", {uniqueId});
    registerInstanceWithUniqueIdForDictionary(object, uniqueId, parentDictionary(node));
  }

  for (auto& entry : node->allKeys()) {
    auto key = as<NSString>(entry);
    if (isReservedKeyWord(key) || key->isEqualToString(QWObjectGraphVariablesKey)) continue;
    auto value = resolveVariable(node->objectForKey(key), key, node);
    if (!value) continue;
    if (object && propertyDescriptorForKeyPath(object, key))
      setPropertyFromValue(make<QWProperty>(object, key), value, key);
    else if (auto nested = as<NSMutableDictionary>(value))
      createObjectFromDictionaryWithUniqueId(nested, key);
  }
  return object;
}

void QWObjectGraph::setPropertyFromValue(const Ref<QWProperty>& property, const Object& value, const String& key) {
  auto type = property->type();
  if (property->descriptor()->isCollection() || (type && type->isKindOf(NSArray::theClass())))
    return fillListFromValue(property, value);

  auto node = as<NSMutableDictionary>(value);
  if (node && property->descriptor()->propertyType() == QWClassPropertyDescriptorTypeObject) {
    if (containsObjectForKey(node, QWObjectGraphReferenceKey))
      return void(registerReference(property, NSNotFound, node));
    auto object = createObjectFromDictionaryWithUniqueId(node, key);
    if (object && isClassKindOfClass(&object->isa(), type)) return property->setValue(object);
    return assertionFailure("invalid value type");
  }
  // The name of a class is that class where the property can hold one.
  auto c =
      as<NSString>(value) && isClassKindOfClass(&Class::theClass(), type) ? Class::named(as<NSString>(value)) : nullptr;
  try {
    c ? property->setValue(c) : void(transformInProperty(value, property));
  } catch (const NSException& e) {
    QWDebugLog(property->object(), "'%@' can't be set : %@", key, e.reason);
  }
}

void QWObjectGraph::fillListFromValue(const Ref<QWProperty>& property, const Object& value) {
  auto list = as<NSArray>(value);
  if (!list) return assertionFailure("invalid type");
  if (!property->value() && !property->descriptor()->isCollection()) property->setValue(make<NSMutableArray>());

  auto objects = make<NSMutableArray>();
  for (auto& element : list) {
    auto node = as<NSMutableDictionary>(element);
    if (!node) {
      assertionFailure("invalid value type");
    } else if (containsObjectForKey(node, QWObjectGraphReferenceKey)) {
      if (registerReference(property, objects->count(), node)) objects->addObject(NSNull::null());  // keeps the place
    } else if (auto object = createObjectFromDictionaryWithUniqueId(node, nullptr)) {
      objects->addObject(object);
    }
  }
  if (objects->count()) property->insertObjectsAtIndexes(objects, make<NSIndexSet>(NSRange{0, objects->count()}));
}

// ---- references

bool QWObjectGraph::registerReference(const Ref<QWProperty>& property, size_t index, const MutableDictionary& node) {
  auto reference = node->objectForKey(QWObjectGraphReferenceKey);
  if (auto name = variableIn(reference)) reference = variableNamedFromDictionary(name, node);
  createObjectFromDictionaryWithUniqueId(node, nullptr);  // for the objects in it
  if (is<NSString>(reference))
    references_.push_back({property, index, as<NSString>(reference), node});
  else
    assertionFailure("invalid value type");
  return is<NSString>(reference);
}

// From the last one on: a place that stays empty is taken out without moving the others.
void QWObjectGraph::solveReferences() {
  for (auto reference = references_.rbegin(); reference != references_.rend(); ++reference) {
    auto& [property, index, uniqueId, node] = *reference;
    auto object = instanceWithUniqueIdFromDictionary(uniqueId, node);
    if (!object) assertionFailure("object not found");
    if (index == NSNotFound) {
      if (object) property->setValue(object);
      continue;
    }
    property->removeObjectsAtIndexes(make<NSIndexSet>(index));
    if (object) property->insertObjectsAtIndexes(arrayOf(object), make<NSIndexSet>(index));
  }
  references_.clear();
}
