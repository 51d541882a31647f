#include "framework/Classes/Foundation/Public/ObjectGraph/QWObjectGraph.h"

#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTreeDictionary.h"
#include "framework/Classes/Foundation/Public/Conversion/NSValueTransformer+QWAddition.h"
#include "framework/Classes/Foundation/Public/Conversion/NSValueTransformer+QWNativeTypes.h"
#include "framework/Classes/Foundation/Public/Document/Collection/QWCollection.h"
#include "framework/Classes/Foundation/Public/Helpers/Objects/QWDebugLog.h"
#include "framework/Classes/Foundation/Public/Runtime/NSObject+QWRuntime.h"
#include "framework/Classes/Foundation/Public/Runtime/QWPropertyExtendedAttributes.h"
#include "platform/Foundation/Files/NSBundle.h"

IMPLEMENT(QWObjectGraph)

// ---- loading

Ref<QWObjectGraph> QWObjectGraph::objectGraphWithContentOfFileNamed(const String& name) {
  return make<QWObjectGraph>(NSBundle::mainBundle()->pathForResourceOfType(name, "objectgraph"));
}

bool QWObjectGraph::loadContentOfFile(const String& path) {
  if (!super::loadContentOfFile(path)) return false;
  instances_.clear();
  references_.clear();
  enclosingVariables_.clear();
  createObjectFromDictionaryWithUniqueId(tree(), nullptr);
  solveReferences();
  return true;
}

// ---- ids

void QWObjectGraph::registerInstanceWithUniqueIdForDictionary(const Object& object, const String& uniqueId,
                                                              const MutableDictionary& node) {
  auto& scope = instances_.try_emplace(node.get(), Scope{node, make<NSMutableDictionary>()}).first->second;
  scope.objects->setObjectForKey(object, uniqueId);
}
Object QWObjectGraph::instanceWithUniqueIdFromDictionary(const String& uniqueId, const MutableDictionary& node) const {
  for (auto around = node; around; around = parentDictionary(around))
    if (auto scope = instances_.find(around.get()); scope != instances_.end())
      if (auto object = scope->second.objects->objectForKey(uniqueId)) return object;
  return {};
}
Object QWObjectGraph::objectWithUniqueId(const String& uniqueId) const {
  return tree() ? instanceWithUniqueIdFromDictionary(uniqueId, tree()) : Object();
}

// ---- variables

// Returns the name of the variable if the value is { "@var" : name }, otherwise null.
static String variableNameIn(const Object& value) {
  auto reference = as<NSDictionary>(value);
  return reference ? as<NSString>(reference[QWObjectGraphVariableKey]) : String();
}

static Object reportLoop(const String& variable) {
  assertionFailure(format("variable '%@' leads back to itself", variable)->utf8());
  return {};
}

Object QWObjectGraph::variableNamedFromDictionary(const String& name, const MutableDictionary& node) const {
  auto currentName = name;
  int aliases = 0;
  for (auto around = node; around;) {
    auto variables = as<NSDictionary>(around->objectForKey(QWObjectGraphVariablesKey));
    auto value = variables ? variables->objectForKey(currentName) : Object();
    auto alias = variableNameIn(value);
    if (value && !alias) return value;
    if (alias && ++aliases > 100) return reportLoop(name);
    if (!alias || equal(alias, currentName))
      around = parentDictionary(around);  // a variable may refer to one with the same name in an ancestor
    if (alias) currentName = alias;
  }
  return {};
}

// Variables may contain other variables. If these refer to each other, objects could be nested without end, so the
// depth is limited.
static constexpr int maxDepth = 1000;  // of objects inside each other

static int depthOf(MutableDictionary node) {
  int depth = 0;
  for (; node; node = parentDictionary(node)) ++depth;
  return depth;
}

// If `value` refers to a variable, returns the variable's value. Objects and lists are also copied into the tree.
// Strings aren't, because they could name another object when the next file is read.
Object QWObjectGraph::resolveVariable(const Object& value, const Object& key, const MutableDictionary& node) {
  auto name = variableNameIn(value);
  if (!name) return value;
  auto found = variableNamedFromDictionary(name, node);
  if (!found) {
    assertionFailure("variable not found");
    return {};
  }
  if (std::find(enclosingVariables_.begin(), enclosingVariables_.end(), found) != enclosingVariables_.end() ||
      depthOf(node) > maxDepth)
    return reportLoop(name);
  if (!nodeBudget().reserveCopy(found)) {
    assertionFailure(format("variable '%@' is ignored: the graph would have too many nodes", name)->utf8());
    return {};
  }
  enclosingVariables_.push_back(found);
  return isStringOrNumber(found) ? found : static_cast<QWCascadingTreeDictionary&>(*node).setCopyForKey(found, key);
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
    auto around = enclosingVariables_.size();
    auto value = resolveVariable(node->objectForKey(key), key, node);
    if (!value) continue;
    if (object && propertyDescriptorForKeyPath(object, key))
      setPropertyFromValue(make<QWProperty>(object, key), value, key);
    else if (auto nested = as<NSMutableDictionary>(value))
      createObjectFromDictionaryWithUniqueId(nested, key);
    enclosingVariables_.resize(around);
  }
  return object;
}

void QWObjectGraph::setPropertyFromValue(const Ref<QWProperty>& property, const Object& value, const String& key) try {
  if (property->isList()) return fillListFromValue(property, value);
  auto type = property->type();

  auto node = as<NSMutableDictionary>(value);
  if (node && property->descriptor()->propertyType() == QWClassPropertyDescriptorTypeObject) {
    if (containsObjectForKey(node, QWObjectGraphReferenceKey)) {
      auto reference = readReference(node);
      if (reference.uniqueId) references_.push_back({property, {reference}});
      return;
    }
    auto object = createObjectFromDictionaryWithUniqueId(node, key);
    if (object && isClassKindOfClass(&object->isa(), type)) return property->setValue(object);
    return assertionFailure("invalid value type");
  }
  // If the property can hold a class, a string that is the name of a class is converted to this class.
  auto c =
      as<NSString>(value) && isClassKindOfClass(&Class::theClass(), type) ? Class::named(as<NSString>(value)) : nullptr;
  c ? property->setValue(c) : void(transformInProperty(value, property));
} catch (const NSException& e) {
  QWDebugLog(property->object(), "'%@' can't be set : %@", key, e.reason);
}

static void makeEmptyList(const Ref<QWProperty>& property) {
  bool isCollection = property->descriptor()->isCollection();
  isCollection ? void(transformInProperty(make<NSArray>(), property)) : property->setValue(make<NSMutableArray>());
}
void QWObjectGraph::fillListFromValue(const Ref<QWProperty>& property, const Object& value) {
  auto list = as<NSArray>(value);
  if (!list) return assertionFailure("invalid type");
  if (!property->value()) makeEmptyList(property);

  auto content = property->extendedAttributes()->contentType();
  auto objects = make<NSMutableArray>();
  std::vector<Reference> references;
  uint64_t next = 0;
  for (auto& element : list) {
    auto node = as<NSMutableDictionary>(element);
    if (!node) {
      assertionFailure("invalid value type");
    } else if (containsObjectForKey(node, QWObjectGraphReferenceKey)) {
      auto reference = readReference(node);
      if (!reference.uniqueId) continue;
      reference.placeholder = make<NSNull>();  // a new object for each placeholder, so that it can be found again
      reference.index = next++;
      if (!content) objects->addObject(reference.placeholder);
      references.push_back(reference);
    } else if (auto object = createObjectFromDictionaryWithUniqueId(node, nullptr)) {
      objects->addObject(object);
      ++next;
    }
  }
  if (objects->count()) property->insertObjectsAtIndexes(objects, make<NSIndexSet>(NSRange{0, objects->count()}));
  if (!references.empty()) references_.push_back({property, std::move(references)});
}

// ---- references

auto QWObjectGraph::readReference(const MutableDictionary& node) -> Reference {
  auto uniqueId = node->objectForKey(QWObjectGraphReferenceKey);
  if (auto name = variableNameIn(uniqueId)) uniqueId = variableNamedFromDictionary(name, node);
  createObjectFromDictionaryWithUniqueId(node, nullptr);  // creates the objects inside the node
  if (!is<NSString>(uniqueId)) assertionFailure("invalid value type");
  return {as<NSString>(uniqueId), node, {}, 0};
}
Object QWObjectGraph::findReferencedObject(const Reference& reference) const {
  auto object = instanceWithUniqueIdFromDictionary(reference.uniqueId, reference.node);
  if (!object) assertionFailure("object not found");
  return object;
}

static std::unordered_map<const NSObject*, uint64_t> indexesOfObjects(const QWProperty& list) {
  auto value = list.value();
  auto collection = as<QWCollection>(value);
  auto objects = collection ? collection->allObjects() : as<NSArray>(value);
  std::unordered_map<const NSObject*, uint64_t> indexes;
  for (uint64_t i = 0; objects && i < objects->count(); ++i) indexes.emplace(objects->objects()[i].root(), i);
  return indexes;
}
// Replaces all placeholders of a list at once, because the list may be long. It may also have changed since they were
// inserted.
void QWObjectGraph::replacePlaceholders(QWProperty& list, const std::vector<Reference>& references) const try {
  auto indexes = indexesOfObjects(list);
  std::multimap<uint64_t, Object> objects;  // null if an object wasn't found
  auto positions = make<NSMutableIndexSet>();
  for (auto& reference : references) {
    auto position = indexes.find(reference.placeholder.root());
    if (position != indexes.end()) positions->addIndex(position->second);
    objects.emplace(position == indexes.end() ? reference.index : position->second, findReferencedObject(reference));
  }
  if (positions->count()) list.removeObjectsAtIndexes(positions);

  std::vector<Object> found;
  std::vector<uint64_t> targets;
  uint64_t missing = 0, count = list.count();
  for (auto& [index, object] : objects) {
    if (!object) {
      ++missing;
      continue;
    }
    // Each object gets its own index, which isn't beyond the end of the list.
    auto next = targets.empty() ? 0 : targets.back() + 1, end = count + found.size();
    targets.push_back(std::max(next, std::min(index - missing, end)));
    found.push_back(object);
  }
  if (!found.empty()) list.insertObjectsAtIndexes(make<NSArray>(std::move(found)), make<NSIndexSet>(targets));
} catch (const NSException& e) {
  QWDebugLog(list.object(), "'%@' can't contain a reference : %@", list.name(), e.reason);
}

void QWObjectGraph::solveReferences() {
  for (auto& [property, all] : references_)
    if (all.front().placeholder)
      replacePlaceholders(*property, all);
    else if (auto object = findReferencedObject(all.front()))
      property->setValue(object);
  references_.clear();
}
