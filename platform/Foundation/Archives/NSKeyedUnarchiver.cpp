#include "platform/Foundation/Archives/NSKeyedUnarchiver.h"

#include "platform/Foundation/Archives/ArchivedValues.h"
#include "platform/Foundation/Archives/NSJSONSerialization.h"
#include "platform/Foundation/Files/NSFileManager.h"

IMPLEMENT(NSKeyedUnarchiver)

static constexpr int deepest = 2000;  // objects that wait for each other: a damaged archive must not end the program

static void check(bool sound, const char* otherwise) {
  if (!sound) throw NSException(NSInvalidArgumentException, otherwise);
}

// An object that nothing fills is begun as usual, since its end expects that.
static void checkFilling(bool sound, NSObject& object, const char* otherwise) {
  if (!sound) object.init();
  check(sound, otherwise);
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
  descriptions_ = whole ? as<NSArray>(whole["objects"]) : nullptr;
  check(descriptions_ && whole["root"], "it is no archive");
  objects_.resize(descriptions_->count());
  begun_.resize(descriptions_->count());
  return read(whole["root"]);
}
Object NSKeyedUnarchiver::decodeObjectForKey(Key key) { return read(values_[key]); }

Object NSKeyedUnarchiver::read(const Object& value) {
  if (is<NSNull>(value)) return {};
  auto reference = as<NSArray>(value);
  if (!reference) return value;
  if (!reference->count()) return NSNull::null();
  auto place = as<NSNumber>(reference->firstObject());
  check(place && uint64_t(place->integerValue()) < objects_.size(), "an object is missing");
  return objectAt(uint64_t(place->integerValue()));
}

Object NSKeyedUnarchiver::objectAt(uint64_t place) {
  if (begun_[place]) return objects_[place];  // perhaps still being filled, when it is met again on the way
  begun_[place] = true;
  auto description = as<NSDictionary>(descriptions_[place]);
  auto name = description ? as<NSString>(description["class"]) : nullptr;
  check(bool(name), "an object has no class");
  auto known = Class::named(name);
  objects_[place] = known ? known->allocate() : Object();
  if (!objects_[place]) NSLog("An archive holds a %@, which is unknown here", name);
  if (objects_[place]) fill(objects_[place], description);
  return objects_[place];
}

void NSKeyedUnarchiver::fill(Object& object, const Dictionary& description) {
  check(++depth_ < deepest, "its objects are nested too deeply");
  if (auto coding = dynamic_cast<NSCoding*>(object.root())) {
    auto outer = std::exchange(values_, as<NSDictionary>(description["values"]));
    checkFilling(bool(values_), *object, "an object has no values");
    if (!coding->initWithCoder(*this)) object = nullptr;
    values_ = outer;
  } else {
    auto kind = ArchivedValues::forClass(object->isa());
    auto items = as<NSArray>(description["items"]);
    checkFilling(kind && &kind->of == &object->isa() && items, *object, "an object has no items");
    std::vector<Object> read;
    for (auto& item : items) read.push_back(this->read(item));
    kind->fill(*object, std::move(read));
  }
  --depth_;
}
