/*
 * Rebuilds a graph of objects from parsed JSON. `unarchiveRoot` makes an entry for each
 * description, and `unarchiveObjectGraph` follows the references from the root, allocating objects
 * on the way in and initializing them on the way out. During `initWithCoder`, an object fetches
 * its values through `decodeObjectForKey`, which searches `currentValues_`, so that must be set
 * before each call. Damage is thrown as an exception, and `unarchiveObjectWithData` turns it into
 * an error.
 */
#include "platform/Foundation/Archives/NSKeyedUnarchiver.h"

#include <algorithm>
#include <charconv>

#include "platform/Foundation/Archives/ArchivedValues.h"
#include "platform/Foundation/Files/NSFileManager.h"

IMPLEMENT(NSKeyedUnarchiver)

static constexpr uint32_t maxKeysToSearch = 200;  // objects with more keys use a map

static void require(bool condition, const char* message) {
  if (!condition) throw NSException(NSInvalidArgumentException, message);
}

Object NSKeyedUnarchiver::unarchiveObjectWithData(const Data& data, Ref<NSError>* error) {
  auto reader = make<NSKeyedUnarchiver>();
  if (!reader->archive_.read(data, error)) return {};
  try {
    return reader->unarchiveRoot();
  } catch (const NSException& e) {
    return NSError::report(error, NSFormatErrorDomain, 0, e.reason);
  }
}
Object NSKeyedUnarchiver::unarchiveObjectWithFile(const String& path, Ref<NSError>* error) {
  Ref<NSError> reason;
  auto data = NSData::dataWithContentsOfFile(path, &reason);
  auto object = data ? unarchiveObjectWithData(data, &reason) : Object();
  // A file that doesn't exist still gives the caller an error, but no log line.
  if (reason && NSFileManager::defaultManager()->fileExistsAtPath(path)) {
    NSLog("The archive %@ can't be read: %@", path, reason->localizedDescription());
    if (!reason->isSystemError()) NSData::markFileAsDamaged(path);
  }
  if (reason && error) *error = reason;
  return object;
}

// Returns the value for a key. Returns null if there is none, or if the part isn't a dictionary.
static const JSONPart* valueOf(const JSONPart& dictionary, Key name) {
  if (dictionary.kind != JSONPart::Dictionary) return nullptr;
  // Keys and values alternate, so two steps lead to the next key. The part after the dictionary
  // marks the end of its contents.
  for (auto key = dictionary.firstChild(); key != dictionary.next(); key = key->next()->next())
    if (key->text() == name) return key->next();
  return nullptr;
}
static const JSONPart* valueOf(const JSONPart& dictionary, Key name, JSONPart::Kind kind) {
  auto value = valueOf(dictionary, name);
  return value && value->kind == kind ? value : nullptr;
}

Object NSKeyedUnarchiver::unarchiveRoot() {
  auto& archive = archive_.root();
  auto root = valueOf(archive, "root"), descriptions = valueOf(archive, "objects", JSONPart::List);
  require(descriptions && root, "it isn't an archive");
  // No entries are added after this loop, so the references to entries that other methods hold
  // stay valid.
  objects_.reserve(descriptions->size);
  for (auto part = descriptions->firstChild(); part != descriptions->next(); part = part->next())
    objects_.emplace_back().description = part;
  // A root that is a plain value, such as a string, has no graph and is read directly.
  if (auto index = referencedObjectIndex(*root)) unarchiveObjectGraph(*index);
  return readValue(*root);
}

Object NSKeyedUnarchiver::decodeObjectForKey(Key key) {
  // A missing key and a stored null both give null; only `containsValueForKey` tells them apart.
  auto value = findArchivedValue(key);
  return value ? readValue(*value) : Object();
}
// Most objects read their values in the order in which they have written them, so the search starts at the last key.
const JSONPart* NSKeyedUnarchiver::findArchivedValue(Key name) const {
  if (!keysByName_.empty()) {
    auto key = keysByName_.find(name);
    return key == keysByName_.end() ? nullptr : key->second->next();
  }
  // The search wraps around: with the keys a, b, c and b found last, it tries b, c, a. The
  // position stays on the found key, so asking for the same key again succeeds at once.
  for (auto key = lastKey_; key != currentValues_->next(); key = key->next()->next())
    if (key->text() == name) return (lastKey_ = key)->next();
  for (auto key = currentValues_->firstChild(); key != lastKey_; key = key->next()->next())
    if (key->text() == name) return (lastKey_ = key)->next();
  return nullptr;
}

std::optional<size_t> NSKeyedUnarchiver::referencedObjectIndex(const JSONPart& value) const {
  // An empty list stands for `NSNull` and isn't a reference.
  if (value.kind != JSONPart::List || !value.size) return {};
  auto& digits = *value.firstChild();
  require(digits.kind == JSONPart::Number, "an object is missing");
  // If the number is too large, `from_chars` consumes all digits but leaves the index unchanged.
  // Starting with an index out of range makes the check fail in this case too.
  size_t index = objects_.size();
  auto end = digits.bytes + digits.size;
  require(std::from_chars(digits.bytes, end, index).ptr == end && index < objects_.size(), "an object is missing");
  return index;
}
Object NSKeyedUnarchiver::readValue(const JSONPart& value) {
  if (value.kind == JSONPart::Null) return {};
  // The object is null if its class is unknown or its `initWithCoder` has failed.
  if (auto index = referencedObjectIndex(value)) return objects_[*index].object;
  return archive_.scalarObject(value);
}

// Compares exact classes, so any other class counts as mutable. So does a null object, because a
// reference to it is read as null and can't close a cycle.
static bool isMutable(const Object& object) {
  for (auto immutableClass : {&NSArray::theClass(), &NSSet::theClass(), &NSDictionary::theClass()})
    if (object && &object->isa() == immutableClass) return false;
  return true;
}

// Initializes each object after those that it refers to, so that it can use them. Objects that refer back to it get it
// before it is initialized. A cycle that consists only of immutable collections is refused: no program can create one,
// and it would never be released.
void NSKeyedUnarchiver::unarchiveObjectGraph(size_t root) {
  struct Step {
    size_t index;
    const JSONPart *next, *end;  // the object's contents that haven't been visited yet
    size_t lastMutable;  // the last step up to this one whose object is mutable, counted from 1; 0 if there is none
  };
  // An explicit path instead of recursion, so that a long chain of objects can't overflow the call
  // stack.
  std::vector<Step> path;
  auto visit = [&](size_t index) {
    auto& entry = objects_[index];
    auto lastMutable = path.empty() ? 0 : path.back().lastMutable;
    // A cycle is accepted if a mutable object lies on it. If array 1 contains array 2, which
    // contains array 1, `lastMutable` is 0 and 1 <= 0 fails. If step 2 is a mutable object, 1 <= 2
    // holds. Finished objects have the step 0 and always pass.
    if (entry.isCreated) return require(entry.step <= lastMutable, "an immutable collection contains itself");
    createObject(entry);
    entry.step = path.size() + 1;
    if (isMutable(entry.object)) lastMutable = entry.step;
    // For values by key, the keys are visited too, but they are text and never count as
    // references.
    path.push_back({index, entry.contents->firstChild(), entry.contents->next(), lastMutable});
  };
  try {
    for (visit(root); !path.empty();) {
      auto& step = path.back();
      if (step.next != step.end) {
        // Advances the step before `visit`, which may add to `path` and so invalidate `step`.
        auto& part = *std::exchange(step.next, step.next->next());
        if (auto index = referencedObjectIndex(part)) visit(*index);
      } else {
        auto& entry = objects_[step.index];
        initObject(entry);
        entry.step = 0;
        path.pop_back();
      }
    }
  } catch (...) {
    for (auto& entry : objects_) discardObject(entry);
    throw;
  }
}

void NSKeyedUnarchiver::discardObject(Entry& entry) {
  if (entry.object && !entry.isFilled) return entry.object->init();  // the destructor needs an initialized object
  // Empties collections, because those that contain each other would never be released.
  if (auto list = as<NSArray>(entry.object)) list->init({});
  if (auto dictionary = as<NSDictionary>(entry.object)) dictionary->init(HashedList());
  if (auto set = as<NSSet>(entry.object)) set->init({});
}

// Creates the object without its contents.
void NSKeyedUnarchiver::createObject(Entry& entry) {
  // An object of an unknown class stays null, so a flag records the visit instead of the pointer.
  entry.isCreated = true;
  auto name = valueOf(*entry.description, "class", JSONPart::Text);
  require(name, "an object has no class");
  auto knownClass = Class::named(name->text());
  entry.object = knownClass ? knownClass->allocate() : Object();
  entry.coding = dynamic_cast<NSCoding*>(entry.object.root());

  auto values = valueOf(*entry.description, "values", JSONPart::Dictionary);
  auto items = valueOf(*entry.description, "items", JSONPart::List);
  // An object of an unknown class uses whichever contents it has, so that the objects it refers to
  // are still visited.
  entry.contents = entry.coding || !items ? values : items;
  require(entry.contents, "an object has neither values nor items");
  if (!entry.object)
    return NSLog("An archive contains a %@, but the program has no such class", archive_.scalarObject(*name));
  if (entry.coding) return;
  entry.kind = ArchivedValues::forClass(*knownClass);
  // Without `NSCoding`, only the classes that the archiver writes with items are accepted.
  require(entry.kind && &entry.kind->valueClass == knownClass && items, "an object has no items");
}

void NSKeyedUnarchiver::initObject(Entry& entry) {
  if (entry.coding)
    callInitWithCoder(entry);
  else if (entry.object)
    fillCollection(entry);
}
// Decoding only looks up objects that exist already and never initializes others, so these calls
// don't nest and one set of search variables is enough.
void NSKeyedUnarchiver::callInitWithCoder(Entry& entry) {
  currentValues_ = entry.contents;
  lastKey_ = currentValues_->firstChild();
  keysByName_.clear();
  if (currentValues_->size > maxKeysToSearch)
    for (auto key = lastKey_; key != currentValues_->next(); key = key->next()->next())
      keysByName_.emplace(key->text(), key);
  // Set before the call, so that `discardObject` doesn't also call `init` on the object if
  // `initWithCoder` throws.
  entry.isFilled = true;
  // Objects that are initialized later then read null in its place.
  if (!entry.coding->initWithCoder(*this)) entry.object = nullptr;
}
void NSKeyedUnarchiver::fillCollection(Entry& entry) {
  std::vector<Object> items;
  items.reserve(entry.contents->size);
  for (auto item = entry.contents->firstChild(); item != entry.contents->next(); item = item->next()) {
    items.push_back(readValue(*item));
    // Of three nested lists, the innermost gets the depth 0, the middle one 1 and the outer one 2.
    if (auto index = referencedObjectIndex(*item))
      entry.listDepth = std::max(entry.listDepth, objects_[*index].listDepth + 1);
  }
  // The count starts at 0, so exactly `maxDepth` levels pass, as in the archiver.
  require(entry.listDepth < ArchivedValues::maxDepth, "its lists are nested too deeply");
  entry.kind->initialize(*entry.object, std::move(items));
  entry.isFilled = true;
}
