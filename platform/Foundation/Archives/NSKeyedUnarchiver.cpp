#include "platform/Foundation/Archives/NSKeyedUnarchiver.h"

#include <algorithm>

#include "platform/Foundation/Archives/ArchivedValues.h"
#include "platform/Foundation/Archives/NSJSONSerialization.h"
#include "platform/Foundation/Files/NSFileManager.h"

IMPLEMENT(NSKeyedUnarchiver)

static void check(bool sound, const char* otherwise) {
  if (!sound) throw NSException(NSInvalidArgumentException, otherwise);
}

Object NSKeyedUnarchiver::unarchiveObjectWithData(const Data& data, Ref<NSError>* error) {
  auto archive = NSJSONSerialization::JSONObjectWithData(data, error);
  if (!archive) return {};
  try {
    return make<NSKeyedUnarchiver>()->unarchive(archive);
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

Object NSKeyedUnarchiver::unarchive(const Object& archive) {
  auto whole = as<NSDictionary>(archive);
  auto descriptions = whole ? as<NSArray>(whole["objects"]) : nullptr;
  check(descriptions && whole["root"], "it is no archive");
  for (auto& description : descriptions) objects_.emplace_back().description = as<NSDictionary>(description);
  if (auto place = placeIn(whole["root"])) makeObjects(*place);
  return read(whole["root"]);
}
Object NSKeyedUnarchiver::decodeObjectForKey(Key key) { return read(values_[key]); }

std::optional<size_t> NSKeyedUnarchiver::placeIn(const Object& value) const {
  auto reference = as<NSArray>(value);
  if (!reference || !reference->count()) return {};
  auto place = as<NSNumber>(reference->firstObject());
  check(place && uint64_t(place->integerValue()) < objects_.size(), "an object is missing");
  return size_t(place->integerValue());
}
Object NSKeyedUnarchiver::read(const Object& value) {
  if (is<NSNull>(value)) return {};
  if (auto place = placeIn(value)) return objects_[*place].object;
  return is<NSArray>(value) ? NSNull::null() : value;
}

// Each object is filled after those that it leads to, so that it finds them complete. One that they lead back to is
// there as well, but still to be filled.
void NSKeyedUnarchiver::makeObjects(size_t root) {
  struct Step {
    size_t place;
    std::vector<size_t> ahead;
  };
  std::vector<Step> way;
  auto enter = [&](size_t place) {
    if (!objects_[place].isBegun) way.push_back({place, begin(objects_[place])});
  };
  try {
    for (enter(root); !way.empty();) {
      auto& [place, ahead] = way.back();
      if (ahead.empty()) {
        fill(objects_[place]);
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
  auto name = entry.description ? as<NSString>(entry.description["class"]) : nullptr;
  check(bool(name), "an object has no class");
  std::vector<size_t> ahead;
  auto add = [&](const Object& value) {
    if (auto place = placeIn(value)) ahead.push_back(*place);
  };
  if (auto values = as<NSDictionary>(entry.description["values"]))
    for (auto& value : values) add(value.value);
  if (auto items = as<NSArray>(entry.description["items"])) std::for_each(items->begin(), items->end(), add);
  std::reverse(ahead.begin(), ahead.end());  // the last one is the next

  auto known = Class::named(name);
  entry.object = known ? known->allocate() : Object();
  if (!entry.object) return NSLog("An archive holds a %@, which is unknown here", name), ahead;
  entry.coding = dynamic_cast<NSCoding*>(entry.object.root());
  entry.kind = ArchivedValues::forClass(*known);
  if (entry.coding)
    check(is<NSDictionary>(entry.description["values"]), "an object has no values");
  else
    check(entry.kind && &entry.kind->of == known && is<NSArray>(entry.description["items"]), "an object has no items");
  return ahead;
}

void NSKeyedUnarchiver::fill(Entry& entry) {
  auto& [description, object, coding, kind, levels, isBegun, isFilled] = entry;
  if (!object) return;
  if (coding) {
    values_ = as<NSDictionary>(description["values"]);
    isFilled = true;
    if (!coding->initWithCoder(*this)) object = nullptr;
    return;
  }
  std::vector<Object> read;
  for (auto& item : as<NSArray>(description["items"])) {
    read.push_back(this->read(item));
    if (auto place = placeIn(item)) levels = std::max(levels, objects_[*place].levels + 1);
  }
  check(levels < ArchivedValues::deepest, "its lists are nested too deeply");
  kind->fill(*object, std::move(read));
  isFilled = true;
}
