#include "platform/Foundation/Archives/NSKeyedUnarchiver.h"

#include <algorithm>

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
    NSData::keepDamagedFile(path);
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
  auto& place = *value.first();
  auto index = place.kind == JSONPart::Number ? leadingInteger(place.text()) : -1;
  check(uint64_t(index) < objects_.size(), "an object is missing");
  return size_t(index);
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
    std::vector<size_t> ahead;
    size_t lastChangeable;  // the step, counted from 1
  };
  std::vector<Step> way;
  auto enter = [&](size_t place) {
    auto& entry = objects_[place];
    auto lastChangeable = way.empty() ? 0 : way.back().lastChangeable;
    if (entry.isBegun) return check(entry.step <= lastChangeable, "a list holds itself that can't change");
    way.push_back({place, begin(entry), lastChangeable});
    entry.step = way.size();
    if (canChange(entry.object)) way.back().lastChangeable = entry.step;
  };
  try {
    for (enter(root); !way.empty();) {
      auto& ahead = way.back().ahead;
      if (ahead.empty()) {
        auto& entry = objects_[way.back().place];
        fill(entry);
        entry.step = 0;
        way.pop_back();
      } else {
        auto next = ahead.back();
        ahead.pop_back();
        enter(next);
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

// Makes it without its values, and answers the places of the objects among them.
std::vector<size_t> NSKeyedUnarchiver::begin(Entry& entry) {
  entry.isBegun = true;
  auto& description = *entry.description;
  auto name = valueOf(description, "class", JSONPart::Text);
  auto values = valueOf(description, "values", JSONPart::Dictionary);
  auto items = valueOf(description, "items", JSONPart::List);
  check(name, "an object has no class");
  std::vector<size_t> ahead;
  for (auto contents : {values, items})
    for (auto part = contents ? contents->first() : nullptr; contents && part != contents->after();
         part = part->after())
      if (auto place = placeIn(*part)) ahead.push_back(*place);
  std::reverse(ahead.begin(), ahead.end());  // the last one is the next

  auto known = Class::named(name->text());
  entry.object = known ? known->allocate() : Object();
  if (!entry.object) return NSLog("An archive holds a %@, which is unknown here", archive_.object(*name)), ahead;
  entry.coding = dynamic_cast<NSCoding*>(entry.object.root());
  entry.kind = ArchivedValues::forClass(*known);
  if (entry.coding)
    check(values, "an object has no values");
  else
    check(entry.kind && &entry.kind->of == known && items, "an object has no items");
  return ahead;
}

void NSKeyedUnarchiver::fill(Entry& entry) {
  auto& [description, object, coding, kind, levels, step, isBegun, isFilled] = entry;
  if (!object) return;
  if (coding) {
    values_ = valueOf(*description, "values");
    last_ = values_->first();
    keys_.clear();
    if (values_->size > mostKeysInTurn)
      for (auto key = last_; key != values_->after(); key = key->after()->after()) keys_.emplace(key->text(), key);
    isFilled = true;
    if (!coding->initWithCoder(*this)) object = nullptr;
    return;
  }
  std::vector<Object> read;
  auto items = valueOf(*description, "items");
  read.reserve(items->size);
  for (auto item = items->first(); item != items->after(); item = item->after()) {
    read.push_back(this->read(*item));
    if (auto place = placeIn(*item)) levels = std::max(levels, objects_[*place].levels + 1);
  }
  check(levels < ArchivedValues::deepest, "its lists are nested too deeply");
  kind->fill(*object, std::move(read));
  isFilled = true;
}
