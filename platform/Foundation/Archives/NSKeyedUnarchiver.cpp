#include "platform/Foundation/Archives/NSKeyedUnarchiver.h"

#include <algorithm>
#include <charconv>

#include "platform/Foundation/Archives/ArchivedValues.h"
#include "platform/Foundation/Files/NSFileManager.h"

IMPLEMENT(NSKeyedUnarchiver)

static constexpr uint32_t mostKeysInTurn = 200;  // that are looked through one by one

static void check(bool sound, const char* otherwise) {
  if (!sound) throw NSException(NSInvalidArgumentException, otherwise);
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
  if (reason && NSFileManager::defaultManager()->fileExistsAtPath(path)) {
    NSLog("The archive %@ can't be read: %@", path, reason->localizedDescription());
    if (!reason->isSystemError()) NSData::keepDamagedFile(path);
  }
  if (reason && error) *error = reason;
  return object;
}

// The value of a dictionary's key; null where there is none, or no dictionary.
static const JSONPart* valueOf(const JSONPart& dictionary, Key name) {
  if (dictionary.kind != JSONPart::Dictionary) return nullptr;
  for (auto key = dictionary.firstChild(); key != dictionary.next(); key = key->next()->next())
    if (key->text() == name) return key->next();
  return nullptr;
}
static const JSONPart* valueOf(const JSONPart& dictionary, Key name, JSONPart::Kind kind) {
  auto value = valueOf(dictionary, name);
  return value && value->kind == kind ? value : nullptr;
}

Object NSKeyedUnarchiver::unarchiveRoot() {
  auto& whole = archive_.root();
  auto root = valueOf(whole, "root"), descriptions = valueOf(whole, "objects", JSONPart::List);
  check(descriptions && root, "it is no archive");
  objects_.reserve(descriptions->size);
  for (auto part = descriptions->firstChild(); part != descriptions->next(); part = part->next())
    objects_.emplace_back().description = part;
  if (auto place = referencedObjectIndex(*root)) unarchiveObjects(*place);
  return readValue(*root);
}

Object NSKeyedUnarchiver::decodeObjectForKey(Key key) {
  auto value = findArchivedValue(key);
  return value ? readValue(*value) : Object();
}
// Objects mostly ask in the order in which they told, so that the last place is the best to go on from.
const JSONPart* NSKeyedUnarchiver::findArchivedValue(Key name) const {
  if (!keysByName_.empty()) {
    auto key = keysByName_.find(name);
    return key == keysByName_.end() ? nullptr : key->second->next();
  }
  for (auto key = lastKey_; key != currentValues_->next(); key = key->next()->next())
    if (key->text() == name) return (lastKey_ = key)->next();
  for (auto key = currentValues_->firstChild(); key != lastKey_; key = key->next()->next())
    if (key->text() == name) return (lastKey_ = key)->next();
  return nullptr;
}

std::optional<size_t> NSKeyedUnarchiver::referencedObjectIndex(const JSONPart& value) const {
  if (value.kind != JSONPart::List || !value.size) return {};
  auto& digits = *value.firstChild();
  check(digits.kind == JSONPart::Number, "an object is missing");
  size_t place = objects_.size();
  auto end = digits.bytes + digits.size;
  check(std::from_chars(digits.bytes, end, place).ptr == end && place < objects_.size(), "an object is missing");
  return place;
}
Object NSKeyedUnarchiver::readValue(const JSONPart& value) {
  if (value.kind == JSONPart::Null) return {};
  if (auto place = referencedObjectIndex(value)) return objects_[*place].object;
  return archive_.scalarObject(value);
}

static bool canChange(const Object& object) {
  for (auto fixed : {&NSArray::theClass(), &NSSet::theClass(), &NSDictionary::theClass()})
    if (object && &object->isa() == fixed) return false;
  return true;
}

// Each object is filled after those that it leads to, so that it finds them complete. One that they lead back to is
// there as well, but still to be filled. A circle without an object that can change never came about in a program, and
// nobody could end it.
void NSKeyedUnarchiver::unarchiveObjects(size_t root) {
  struct Step {
    size_t place;
    const JSONPart *next, *end;  // of what the object holds
    size_t lastChangeable;       // the step, counted from 1
  };
  std::vector<Step> way;
  auto enter = [&](size_t place) {
    auto& entry = objects_[place];
    auto lastChangeable = way.empty() ? 0 : way.back().lastChangeable;
    if (entry.isCreated) return check(entry.step <= lastChangeable, "a list holds itself that can't change");
    createObject(entry);
    entry.step = way.size() + 1;
    if (canChange(entry.object)) lastChangeable = entry.step;
    way.push_back({place, entry.contents->firstChild(), entry.contents->next(), lastChangeable});
  };
  try {
    for (enter(root); !way.empty();) {
      auto& step = way.back();
      if (step.next != step.end) {
        auto& part = *std::exchange(step.next, step.next->next());
        if (auto place = referencedObjectIndex(part)) enter(*place);
      } else {
        auto& entry = objects_[step.place];
        initObject(entry);
        entry.step = 0;
        way.pop_back();
      }
    }
  } catch (...) {
    for (auto& entry : objects_) discardObject(entry);
    throw;
  }
}

void NSKeyedUnarchiver::discardObject(Entry& entry) {
  if (entry.object && !entry.isFilled) return entry.object->init();  // as usual, since its end expects that
  // Lists that hold each other would stay for ever.
  if (auto list = as<NSArray>(entry.object)) list->init({});
  if (auto dictionary = as<NSDictionary>(entry.object)) dictionary->init(HashedList());
  if (auto set = as<NSSet>(entry.object)) set->init({});
}

// Makes it without what it holds.
void NSKeyedUnarchiver::createObject(Entry& entry) {
  entry.isCreated = true;
  auto name = valueOf(*entry.description, "class", JSONPart::Text);
  check(name, "an object has no class");
  auto known = Class::named(name->text());
  entry.object = known ? known->allocate() : Object();
  entry.coding = dynamic_cast<NSCoding*>(entry.object.root());

  auto values = valueOf(*entry.description, "values", JSONPart::Dictionary);
  auto items = valueOf(*entry.description, "items", JSONPart::List);
  entry.contents = entry.coding || !items ? values : items;
  check(entry.contents, "an object holds neither values nor items");
  if (!entry.object) return NSLog("An archive holds a %@, which is unknown here", archive_.scalarObject(*name));
  if (entry.coding) return;
  entry.kind = ArchivedValues::forClass(*known);
  check(entry.kind && &entry.kind->valueClass == known && items, "an object has no items");
}

void NSKeyedUnarchiver::initObject(Entry& entry) {
  if (entry.coding)
    initWithValues(entry);
  else if (entry.object)
    initWithItems(entry);
}
void NSKeyedUnarchiver::initWithValues(Entry& entry) {
  currentValues_ = entry.contents;
  lastKey_ = currentValues_->firstChild();
  keysByName_.clear();
  if (currentValues_->size > mostKeysInTurn)
    for (auto key = lastKey_; key != currentValues_->next(); key = key->next()->next())
      keysByName_.emplace(key->text(), key);
  entry.isFilled = true;
  if (!entry.coding->initWithCoder(*this)) entry.object = nullptr;
}
void NSKeyedUnarchiver::initWithItems(Entry& entry) {
  std::vector<Object> items;
  items.reserve(entry.contents->size);
  for (auto item = entry.contents->firstChild(); item != entry.contents->next(); item = item->next()) {
    items.push_back(readValue(*item));
    if (auto place = referencedObjectIndex(*item))
      entry.listDepth = std::max(entry.listDepth, objects_[*place].listDepth + 1);
  }
  check(entry.listDepth < ArchivedValues::maxDepth, "its lists are nested too deeply");
  entry.kind->fill(*entry.object, std::move(items));
  entry.isFilled = true;
}
