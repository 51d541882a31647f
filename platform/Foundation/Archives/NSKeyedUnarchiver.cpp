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
    return reader->unarchive();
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
    if (!reason->isOfSystem()) NSData::keepDamagedFile(path);
  }
  if (reason && error) *error = reason;
  return object;
}

// The value of a dictionary's key; null where there is none, or no dictionary.
static const JSONPart* valueOf(const JSONPart& dictionary, Key name) {
  if (dictionary.kind != JSONPart::Dictionary) return nullptr;
  for (auto key = dictionary.first(); key != dictionary.after(); key = key->after()->after())
    if (key->text() == name) return key->after();
  return nullptr;
}
static const JSONPart* valueOf(const JSONPart& dictionary, Key name, JSONPart::Kind kind) {
  auto value = valueOf(dictionary, name);
  return value && value->kind == kind ? value : nullptr;
}

Object NSKeyedUnarchiver::unarchive() {
  auto& whole = archive_.whole();
  auto root = valueOf(whole, "root"), descriptions = valueOf(whole, "objects", JSONPart::List);
  check(descriptions && root, "it is no archive");
  objects_.reserve(descriptions->size);
  for (auto part = descriptions->first(); part != descriptions->after(); part = part->after())
    objects_.emplace_back().description = part;
  if (auto place = placeIn(*root)) makeObjects(*place);
  return read(*root);
}

Object NSKeyedUnarchiver::decodeObjectForKey(Key key) {
  auto value = archived(key);
  return value ? read(*value) : Object();
}
// Objects mostly ask in the order in which they told, so that the last place is the best to go on from.
const JSONPart* NSKeyedUnarchiver::archived(Key name) const {
  if (!keys_.empty()) {
    auto key = keys_.find(name);
    return key == keys_.end() ? nullptr : key->second->after();
  }
  for (auto key = last_; key != values_->after(); key = key->after()->after())
    if (key->text() == name) return (last_ = key)->after();
  for (auto key = values_->first(); key != last_; key = key->after()->after())
    if (key->text() == name) return (last_ = key)->after();
  return nullptr;
}

std::optional<size_t> NSKeyedUnarchiver::placeIn(const JSONPart& value) const {
  if (value.kind != JSONPart::List || !value.size) return {};
  auto& digits = *value.first();
  check(digits.kind == JSONPart::Number, "an object is missing");
  size_t place = objects_.size();
  auto end = digits.bytes + digits.size;
  check(std::from_chars(digits.bytes, end, place).ptr == end && place < objects_.size(), "an object is missing");
  return place;
}
Object NSKeyedUnarchiver::read(const JSONPart& value) {
  if (value.kind == JSONPart::Null) return {};
  if (auto place = placeIn(value)) return objects_[*place].object;
  return archive_.object(value);
}

static bool canChange(const Object& object) {
  for (auto fixed : {&NSArray::theClass(), &NSSet::theClass(), &NSDictionary::theClass()})
    if (object && &object->isa() == fixed) return false;
  return true;
}

// Each object is filled after those that it leads to, so that it finds them complete. One that they lead back to is
// there as well, but still to be filled. A circle without an object that can change never came about in a program, and
// nobody could end it.
void NSKeyedUnarchiver::makeObjects(size_t root) {
  struct Step {
    size_t place;
    const JSONPart *next, *end;  // of what the object holds
    size_t lastChangeable;       // the step, counted from 1
  };
  std::vector<Step> way;
  auto enter = [&](size_t place) {
    auto& entry = objects_[place];
    auto lastChangeable = way.empty() ? 0 : way.back().lastChangeable;
    if (entry.isBegun) return check(entry.step <= lastChangeable, "a list holds itself that can't change");
    begin(entry);
    entry.step = way.size() + 1;
    if (canChange(entry.object)) lastChangeable = entry.step;
    way.push_back({place, entry.contents->first(), entry.contents->after(), lastChangeable});
  };
  try {
    for (enter(root); !way.empty();) {
      auto& step = way.back();
      if (step.next != step.end) {
        auto& part = *std::exchange(step.next, step.next->after());
        if (auto place = placeIn(part)) enter(*place);
      } else {
        auto& entry = objects_[step.place];
        fill(entry);
        entry.step = 0;
        way.pop_back();
      }
    }
  } catch (...) {
    for (auto& entry : objects_) giveUp(entry);
    throw;
  }
}

void NSKeyedUnarchiver::giveUp(Entry& entry) {
  if (entry.object && !entry.isFilled) return entry.object->init();  // as usual, since its end expects that
  // Lists that hold each other would stay for ever.
  if (auto list = as<NSArray>(entry.object)) list->init({});
  if (auto dictionary = as<NSDictionary>(entry.object)) dictionary->init(HashedList());
  if (auto set = as<NSSet>(entry.object)) set->init({});
}

// Makes it without what it holds.
void NSKeyedUnarchiver::begin(Entry& entry) {
  entry.isBegun = true;
  auto name = valueOf(*entry.description, "class", JSONPart::Text);
  check(name, "an object has no class");
  auto known = Class::named(name->text());
  entry.object = known ? known->allocate() : Object();
  entry.coding = dynamic_cast<NSCoding*>(entry.object.root());

  auto values = valueOf(*entry.description, "values", JSONPart::Dictionary);
  auto items = valueOf(*entry.description, "items", JSONPart::List);
  entry.contents = entry.coding || !items ? values : items;
  check(entry.contents, "an object holds neither values nor items");
  if (!entry.object) return NSLog("An archive holds a %@, which is unknown here", archive_.object(*name));
  if (entry.coding) return;
  entry.kind = ArchivedValues::forClass(*known);
  check(entry.kind && &entry.kind->of == known && items, "an object has no items");
}

void NSKeyedUnarchiver::fill(Entry& entry) {
  if (entry.coding)
    letRead(entry);
  else if (entry.object)
    fillWithItems(entry);
}
void NSKeyedUnarchiver::letRead(Entry& entry) {
  values_ = entry.contents;
  last_ = values_->first();
  keys_.clear();
  if (values_->size > mostKeysInTurn)
    for (auto key = last_; key != values_->after(); key = key->after()->after()) keys_.emplace(key->text(), key);
  entry.isFilled = true;
  if (!entry.coding->initWithCoder(*this)) entry.object = nullptr;
}
void NSKeyedUnarchiver::fillWithItems(Entry& entry) {
  std::vector<Object> items;
  items.reserve(entry.contents->size);
  for (auto item = entry.contents->first(); item != entry.contents->after(); item = item->after()) {
    items.push_back(read(*item));
    if (auto place = placeIn(*item)) entry.levels = std::max(entry.levels, objects_[*place].levels + 1);
  }
  check(entry.levels < ArchivedValues::deepest, "its lists are nested too deeply");
  entry.kind->fill(*entry.object, std::move(items));
  entry.isFilled = true;
}
