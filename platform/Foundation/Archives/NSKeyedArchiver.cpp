#include "platform/Foundation/Archives/NSKeyedArchiver.h"

#include <cmath>

#include "platform/Foundation/Archives/ArchivedValues.h"
#include "platform/Foundation/Archives/NSJSONSerialization.h"

IMPLEMENT(NSKeyedArchiver)

// An archive is JSON: {"root": value, "objects": [{"class": "Film", "values": {"title": value}}, ...]}. Texts and plain
// numbers stand for themselves, null is nothing, [] is NSNull, and [3] is the object at that place.

Data NSKeyedArchiver::archivedDataWithRootObject(const Object& root, Ref<NSError>* error) {
  try {
    return NSJSONSerialization::dataWithJSONObject(make<NSKeyedArchiver>()->archive(root), error);
  } catch (const NSException& e) {
    NSLog("%@ can't be archived: %s", root ? root->isa().name() : "nil", e.reason);
    return NSError::report(error, NSFormatErrorDomain, 0, e.reason);
  }
}
bool NSKeyedArchiver::archiveRootObjectToFile(const Object& root, const String& path, Ref<NSError>* error) {
  auto data = archivedDataWithRootObject(root, error);
  Ref<NSError> reason;
  if (!data || data->writeToFileAtomically(path, &reason)) return bool(data);
  NSLog("An archive can't be written: %@", reason->localizedDescription());
  if (error) *error = reason;
  return false;
}

Object NSKeyedArchiver::archive(const Object& root) {
  auto start = written(root);
  auto all = make<NSMutableArray>();
  for (size_t i = 0; i < objects_.size(); ++i) all->addObject(described(Object(objects_[i])));  // grows meanwhile
  return dictionaryOf({{"root", start}, {"objects", all}});
}
void NSKeyedArchiver::encodeObjectForKey(const Object& object, Key key) {
  values_->setObjectForKey(written(object), make<NSString>(key));
}

Object NSKeyedArchiver::written(const Object& value) {
  if (!value) return NSNull::null();
  if (is<NSNull>(value)) return make<NSArray>();
  if (is<NSString>(value) && !is<NSMutableString>(value)) return value;
  if (auto number = as<NSNumber>(value); number && number->encoding()[0] != 'f' && std::isfinite(number->real()))
    return value;
  auto [place, isNew] = places_.emplace(value.root(), objects_.size());
  if (isNew) objects_.push_back(value);
  return arrayOf(int64_t(place->second));
}
Object NSKeyedArchiver::described(const Object& object) {
  if (auto coding = dynamic_cast<NSCoding*>(object.root())) {
    values_ = make<NSMutableDictionary>();
    coding->encodeWithCoder(*this);
    return dictionaryOf({{"class", object->isa().name()}, {"values", values_}});
  }
  auto kind = ArchivedValues::forClass(object->isa());
  if (!kind) throw NSException(NSInvalidArgumentException, object->isa().name() + " has no archived form");
  auto items = kind->items(*object);
  for (auto& item : items) item = written(item);
  return dictionaryOf({{"class", kind->of.name()}, {"items", make<NSArray>(std::move(items))}});
}
