#include "framework/Classes/Foundation/Public/Document/QWObject.h"

#include <algorithm>
#include <unordered_map>
#include <unordered_set>

#include "framework/Classes/Foundation/Public/Document/Collection/QWCollection.h"
#include "framework/Classes/Foundation/Public/Document/MisspeltHookCheck.h"
#include "framework/Classes/Foundation/Public/Helpers/Objects/QWDebugLog.h"
#include "framework/Classes/Foundation/Public/Runtime/NSObject+QWRuntime.h"
#include "framework/Classes/Foundation/Public/Runtime/NSObject+QWRuntime_private.h"
#include "framework/Classes/Foundation/Public/Runtime/QWPropertyExtendedAttributes.h"
#include "platform/Runtime/Exchangeable.h"
#include "platform/Runtime/KeepAlive.h"
#include "platform/Runtime/RunOrQueue.h"
#include "platform/Runtime/WorkInProgress.h"

IMPLEMENT(QWObject)

namespace {

// The state of a running copy(). An object that is referenced several times is copied only once, so the copies refer to
// each other like the originals.
struct CopyState {
  using Copies = std::unordered_map<const QWObject*,
                                    std::pair<Object, Object>>;  // the original and its copy, by the original's address
  // Null while an object is initialized or a hook runs, because these make copies of their own.
  std::shared_ptr<Copies> copies;
};

}  // namespace

// ---- properties of a class, analysed with its first object

struct QWObject::Hooks {  // operations that are called when a property changes; empty if the class doesn't have them
  Hooks(const QWObject& object, const QWClassPropertyDescriptor& property);
  bool hasListHooks() const { return added || removed || replaced; }

  const QWClassPropertyDescriptor& property;
  Selector changed, added, removed, replaced;
  bool observed;
};

struct QWObject::ClassProperties {
  explicit ClassProperties(const QWObject& first);
  const Hooks* findHooks(Key name) const {
    auto i = std::find_if(hooks.begin(), hooks.end(), [&](auto& h) { return Key(h.property.name()) == name; });
    return i == hooks.end() ? nullptr : &*i;
  }

  std::vector<Hooks> hooks;
  std::vector<QWClassPropertyDescriptor*> creatable;
};

static bool isCreatable(const QWClassPropertyDescriptor& property, const Object& object) {
  return !property.isReadOnly() && property.type() && property.extendedAttributesForInstance(object).creatable();
}
static bool isListProperty(const QWClassPropertyDescriptor& property) {
  auto type = property.type();
  return property.isCollection() || isClassKindOfClass(type, &NSArray::theClass()) ||
         isClassKindOfClass(type, &NSSet::theClass());
}

QWObject::Hooks::Hooks(const QWObject& object, const QWClassPropertyDescriptor& property) : property(property) {
  auto implemented = [&](PropertyHook hook) {
    auto name = Selector(operationFor(property.name()->utf8(), hook));
    return hasOperation(object, name) ? name : Selector();
  };
  changed = implemented(PropertyHook::Changed);
  added = implemented(PropertyHook::ObjectsAdded);
  removed = implemented(PropertyHook::ObjectsRemoved);
  replaced = implemented(PropertyHook::ObjectsReplaced);
  observed = !property.isReadOnly() && (changed || (hasListHooks() && isListProperty(property)));
}

QWObject::ClassProperties::ClassProperties(const QWObject& first) {
  first.isa().cached<MisspeltHookCheck>(first.isa());
  for (auto& property : allPropertyDescriptorsForClass(first.isa())) {
    if (Hooks h(first, *property); (h.changed || h.hasListHooks()) && !findHooks(property->name())) hooks.push_back(h);
    if (isCreatable(*property, first.self())) creatable.push_back(property.get());
  }
}
const QWObject::ClassProperties& QWObject::classProperties() const { return isa().cached<ClassProperties>(*this); }

// ---- initialization and destruction

QWObject::QWObject() { awaitsInit_ = true; }
void QWObject::init() {
  awaitsInit_ = false;
  initializeProperties();
  initializeKVO();
  postInit();
}
static Object createInitialValue(const QWClassPropertyDescriptor& property) {
  auto& type = *property.type();
  return property.isCollection() ? Object(QWCollection::collectionOfClass(type)) : type.create();
}
void QWObject::initializeProperties() {
  for (auto property : classProperties().creatable) setValueForKey(createInitialValue(*property), property->name());
}
void QWObject::initializeKVO() {
  auto& hooks = classProperties().hooks;
  if (hooks.empty()) return;
  setObservesItself(true);
  for (auto& h : hooks)
    if (h.observed && !h.changed && h.property.isCollection())
      observeCollection(h.property, as<QWCollection>(valueForKey(h.property.name())));
}
void QWObject::postInit() {
  exchangeable<&QWObject::postInit>(*this, [] {});
}

void QWObject::dealloc() {
  uninitializeKVO();
  uninitializeProperties();
}
void QWObject::uninitializeKVO() {
  setObservesItself(false);
  stopObservingCollections();
}

// ---- changes

bool QWObject::observesOwnKey(Key key) const {
  auto hooks = classProperties().findHooks(key);
  return hooks && hooks->observed;
}

void QWObject::observeValueForKeyPathOfObjectChangeContext(Key keyPath, const Object& object,
                                                           const NSKeyValueChange& change, const void* context) {
  auto& properties = this->classProperties();
  if (object.root() == this && context == this) {
    auto hooks = properties.findHooks(keyPath);
    if (!hooks) return;
    if (change.kind() == NSKeyValueChangeSetting && hooks->property.isCollection() && hooks->hasListHooks())
      observeCollection(hooks->property, as<QWCollection>(change.newValue()));
    callHooks(*hooks, change);
  } else if (is<QWCollection>(object)) {
    for (auto& hooks : properties.hooks)
      if (hooks.property.isCollection() && valueForKey(hooks.property.name()) == object)
        return callHooks(hooks, change);
  }
}

void QWObject::callHooks(const Hooks& hooks, const NSKeyValueChange& change) {
  WorkInProgress<CopyState> independent{{}};
  auto call = [&](Selector hook, std::initializer_list<Object> arguments) {
    if (hook) send(*this, hook, arguments);
  };
  if (change.kind() == NSKeyValueChangeInsertion) call(hooks.added, {change.newValue(), change.indexes()});
  if (change.kind() == NSKeyValueChangeRemoval) call(hooks.removed, {change.oldValue(), change.indexes()});
  if (change.kind() == NSKeyValueChangeReplacement)
    call(hooks.replaced, {change.oldValue(), change.newValue(), change.indexes()});
  call(hooks.changed, {});
}

namespace {

// The observed collections by property. Only few objects have any, so they are stored as an attachment.
struct ObservedCollections : Attachment {
  static inline char key = 0;
  std::vector<std::pair<const QWClassPropertyDescriptor*, Weak<QWCollection>>> all;
};

}  // namespace

void QWObject::observeCollection(const QWClassPropertyDescriptor& property, const Ref<QWCollection>& collection) {
  auto observedCollections = attachment(*this, &ObservedCollections::key);
  if (!observedCollections && !collection) return;
  if (!observedCollections)
    observedCollections = attachIfAbsent(*this, &ObservedCollections::key, std::make_shared<ObservedCollections>());
  auto& all = static_cast<ObservedCollections&>(*observedCollections).all;
  auto i = std::find_if(all.begin(), all.end(), [&](auto& f) { return f.first == &property; });
  if (i != all.end()) {
    if (auto previous = i->second.get()) previous->removeObserver(self());
    all.erase(i);
  }
  if (!collection) return;
  all.emplace_back(&property, collection);
  collection->addObserver(self());
}
void QWObject::stopObservingCollections() {
  auto observedCollections =
      std::static_pointer_cast<ObservedCollections>(attachment(*this, &ObservedCollections::key));
  while (observedCollections && !observedCollections->all.empty())
    observeCollection(*observedCollections->all.back().first, nullptr);
}

// ---- identity and flags

String QWObject::uniqueId() const { return uniqueId_; }
void QWObject::setUniqueId(String uniqueId) {
  whileLoading([&] {
    write<Copy>(uniqueId_, uniqueId, "uniqueId");
    if (!objectName()) setObjectName(uniqueId_);
  });
}
void QWObject::whileLoading(FunctionRef<void()> fill) {
  KeepAlive alive(this);
  setIsLoading(true);
  try {
    fill();
  } catch (...) {
    setIsLoading(false);
    throw;
  }
  setIsLoading(false);
}

// ---- archives

static constexpr char QWObjectAllPropertyNamesKey[] = "QWModelObjectAllPropertyNamesKey";

static bool checkKeyedCoding(const NSCoder& coder) {
  if (!coder.allowsKeyedCoding()) assertionFailure("QWObject does not support sequential archiving.");
  return coder.allowsKeyedCoding();
}

namespace {

// The names of the archived properties. They are usually the same for all objects of a class, which then share this
// list, so that an archive contains it only once.
struct ArchivedNames {
  explicit ArchivedNames(const std::vector<Object>& first) : names(make<NSArray>(first)) {}
  Array names;
};

}  // namespace

void QWObject::encodeWithCoder(NSCoder& coder) {
  if (!checkKeyedCoding(coder)) return;
  std::vector<Object> names;
  for (auto& property : allPropertyDescriptorsForClass(isa())) {
    bool isSerializable = property->extendedAttributesForInstance(self()).serializable();
    if (isSerializable || property->isReadOnly()) names.push_back(property->name());
    if (isSerializable && !property->isReadOnly())
      coder.encodeObjectForKey(valueForKey(property->name()), property->name());
  }
  auto known = isa().cached<ArchivedNames>(names).names;
  coder.encodeObjectForKey(known->objects() == names ? known : make<NSArray>(names), QWObjectAllPropertyNamesKey);
}

bool QWObject::initWithCoder(NSCoder& coder) {
  if (!checkKeyedCoding(coder)) return false;
  QWObject::init();
  std::vector<String> removedNames;  // in the archive, but no longer serializable
  for (auto& property : allPropertyDescriptorsForClass(isa()))
    if (property->extendedAttributesForInstance(self()).serializable())
      readArchivedProperty(*property, coder);
    else if (coder.containsValueForKey(property->name()))
      removedNames.push_back(property->name());
  reportRemovedProperties(removedNames, coder);
  return true;
}
void QWObject::readArchivedProperty(const QWClassPropertyDescriptor& property, NSCoder& coder) {
  auto& name = property.name();
  bool isArchived = coder.containsValueForKey(name);
  auto value = isArchived ? coder.decodeObjectForKey(name) : Object();
  if (isArchived && (value ? setValueFromArchive(property, value) : setNullFromArchive(property))) return;
  if (isCreatable(property, self()) && !valueForKey(name)) setValueForKey(createInitialValue(property), name);
  isArchived ? propertyChangedSerializedObject(property, value) : propertyAdded(property);
}
void QWObject::reportRemovedProperties(const std::vector<String>& removedNames, NSCoder& coder) {
  auto names = as<NSArray>(coder.decodeObjectForKey(QWObjectAllPropertyNamesKey));
  for (size_t i = 0; names && i < names->count(); ++i)
    if (auto name = as<NSString>(names[i])) {
      bool isLeftOut =
          std::any_of(removedNames.begin(), removedNames.end(), [&](auto& other) { return equal(other, name); });
      if (isLeftOut || !hasPropertyWithIndexHint(name, i))
        propertyRemovedSerializedObject(name, coder.decodeObjectForKey(name));
    }
}
// `archivedIndex` is the property's position when it was archived. It has usually stayed the same, so it is checked
// first.
bool QWObject::hasPropertyWithIndexHint(const String& name, size_t archivedIndex) const {
  auto& all = allPropertyDescriptorsForClass(isa());
  return (archivedIndex < all.size() && equal(all[archivedIndex]->name(), name)) ||
         propertyDescriptorForClassKey(isa(), name);
}
// Sets a property to null if it can hold an object of any class. Other properties keep their initial value.
bool QWObject::setNullFromArchive(const QWClassPropertyDescriptor& property) {
  bool takesAny = !property.type() && property.propertyType() == QWClassPropertyDescriptorTypeObject;
  if (takesAny && !property.isReadOnly()) setValueForKey(nullptr, property.name());
  return true;
}
// Returns false if the value has the wrong class, or the property is read-only now.
bool QWObject::setValueFromArchive(const QWClassPropertyDescriptor& property, const Object& value) {
  if (property.isReadOnly() || !isClassKindOfClass(&value->isa(), property.type())) return false;
  if (auto declared = isa().property(property.name())) return declared->set(*this, value);
  setValueForKey(value, property.name());
  return true;
}

void QWObject::propertyChangedSerializedObject(const QWClassPropertyDescriptor& property, const Object& archived) {
  QWDebugLog(self(),
             "property %@ type %@ found in archive has differs from current property type %@\nDo migration if needed.",
             property.name(), archived->isa().name(), property.className());
}
void QWObject::propertyRemovedSerializedObject(const String& name, const Object&) {
  QWDebugLog(self(), "property %@ in archive disappeard in model object of type %@\nDo migration if needed.", name,
             isa().name());
}
void QWObject::propertyAdded(const QWClassPropertyDescriptor& property) {
  if (property.isReadOnly()) return;  // read-only properties are never archived, so their absence means nothing
  QWDebugLog(self(), "property %@ not found in archive for object of type %@\nDo migration if needed.", property.name(),
             isa().name());
}

// ---- copying and describing

static Object createIndependently(Class& c) {
  WorkInProgress<CopyState> independent{{}};
  return c.create();
}
Object QWObject::copy() const {
  auto outer = WorkInProgress<CopyState>::find([](auto&) { return true; });
  auto copies = outer && outer->copies ? outer->copies : std::make_shared<CopyState::Copies>();
  if (auto known = copies->find(this); known != copies->end()) return known->second.second;
  auto original = self(), copy = createIndependently(isa());
  copies->insert({this, {original, copy}});
  runOrQueue<CopyState>([=] {
    WorkInProgress<CopyState> now{{copies}};
    copyPropertiesFromObject(*copy, original);
  });
  return copy;
}

String QWObject::description() const {
  struct Describing {
    std::unordered_set<const QWObject*>& described;
  };
  auto shortForm = [](const NSObject& o) { return format("%@ : <%p>", o.isa().name(), &o); };
  // An object that was described before is only named. Otherwise, describing objects that refer to each other would
  // never end.
  std::unordered_set<const QWObject*> described;
  auto outer = WorkInProgress<Describing>::find([](auto&) { return true; });
  WorkInProgress<Describing> now{{outer ? outer->described : described}};
  if (!now->described.insert(this).second) return shortForm(*this);
  auto text = shortForm(*this)->utf8() + " {\n";
  for (auto& property : allPropertyDescriptorsForClass(isa())) {
    if (property->isReadOnly()) continue;
    auto value = self()->valueForKey(property->name());
    text += is<QWObject>(value) ? format("%@ : {%@}\n", property->name(), shortForm(*value))->utf8()
                                : format("%@ = %@\n", property->name(), value)->utf8();
  }
  return text + "}";
}
