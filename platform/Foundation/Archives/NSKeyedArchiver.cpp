/*
 * Turns a graph of objects into JSON with a work list instead of recursion. A value is either
 * written in place or, if it needs a description, appended to `objects_` and written as its index;
 * the loop in `archiveRoot` then describes the listed objects until no more are added. Objects
 * with `NSCoding` call back into `encodeObjectForKey`, while others get their items from
 * `ArchivedValues`. Everything is appended to the same `text_`, so the order of calls is the order
 * of the text.
 */
#include "platform/Foundation/Archives/NSKeyedArchiver.h"

#include <cmath>

#include "platform/Foundation/Archives/ArchivedValues.h"
#include "platform/Foundation/Archives/NSJSONSerialization.h"
#include "platform/Runtime/Peek.h"

IMPLEMENT(NSKeyedArchiver)

// An archive is JSON: {"root": value, "objects": [{"class": "Film", "values": {"title": value}}, ...]}. Strings, most
// numbers and null are stored as they are. [] stands for `NSNull`, and [3] for the object with the index 3.

Data NSKeyedArchiver::archivedDataWithRootObject(const Object& root, Ref<NSError>* error) {
  try {
    return make<NSData>(make<NSKeyedArchiver>()->archiveRoot(root));
  } catch (const NSException& e) {
    NSLog("%@ can't be archived: %s", root ? root->isa().name() : "nil", e.reason);
    return NSError::report(error, NSFormatErrorDomain, 0, e.reason);
  }
}
bool NSKeyedArchiver::archiveRootObjectToFile(const Object& root, const String& path, Ref<NSError>* error) {
  auto data = archivedDataWithRootObject(root, error);
  Ref<NSError> reason;
  // Without data, the error has already been reported and the result is false.
  if (!data || data->writeToFileAtomically(path, &reason)) return bool(data);
  NSLog("An archive can't be written: %@", reason->localizedDescription());
  if (error) *error = reason;
  return false;
}

std::string NSKeyedArchiver::archiveRoot(const Object& root) {
  text_ = "{\"root\":";
  writeValue(root);
  text_ += ",\"objects\":[";
  for (size_t i = 0; i < objects_.size(); ++i) {  // `writeObject` adds further objects
    if (i) text_ += ',';
    // An object that the root refers to has the depth 0, so its own items get 1.
    currentDepth_ = listDepths_[i] + 1;
    // The copy stays valid when `writeValue` adds to `objects_` and the vector moves its elements.
    writeObject(Object(objects_[i]));
  }
  return std::move(text_) + "]}";
}
void NSKeyedArchiver::encodeObjectForKey(const Object& object, Key key) {
  // A brace at the end means that this is the object's first key.
  if (!text_.ends_with('{')) text_ += ',';
  NSJSONSerialization::appendQuoted(key, text_);
  text_ += ':';
  writeValue(object);
}

void NSKeyedArchiver::writeValue(const Object& value) {
  if (!value) {
    text_ += "null";
  } else if (auto text = peek<NSString>(value); text && !is<NSMutableString>(value)) {
    NSJSONSerialization::appendQuoted(text->utf8(), text_);
  } else if (is<NSNull>(value)) {
    text_ += "[]";
  } else if (auto number = peek<NSNumber>(value);
             number && number->encoding()[0] != 'f' && std::isfinite(number->real())) {
    text_ += number->isBool() ? number->boolValue() ? "true" : "false" : number->stringValue()->utf8();
  } else {
    // For a known object, `emplace` keeps the first index. `objects_` holds each listed object, so
    // its address can't be reused for another one while the archive is written.
    auto [entry, isNew] = objectIndexes_.emplace(value.root(), objects_.size());
    if (isNew) {
      objects_.push_back(value);
      listDepths_.push_back(currentDepth_);
    }
    text_ += '[' + std::to_string(entry->second) + ']';
  }
}
void NSKeyedArchiver::writeObject(const Object& object) {
  auto startDescription = [&](const Class& c, const char* content) {
    text_ += "{\"class\":";
    NSJSONSerialization::appendQuoted(c.name(), text_);
    ((text_ += ",\"") += content) += "\":";
  };
  if (auto coding = dynamic_cast<NSCoding*>(object.root())) {
    startDescription(object->isa(), "values");
    // An object that encodes itself ends the nesting, so lists among its values are counted from
    // the start again.
    currentDepth_ = 0;
    text_ += '{';
    coding->encodeWithCoder(*this);
    text_ += "}}";
    return;
  }
  auto values = ArchivedValues::forClass(object->isa());
  if (!values) throw NSException(NSInvalidArgumentException, object->isa().name() + " has no archived form");
  // The depth includes this list, so exactly `maxDepth` nested lists are accepted.
  if (currentDepth_ > ArchivedValues::maxDepth)
    throw NSException(NSInvalidArgumentException, "its lists are nested too deeply");
  // The reader only accepts `valueClass` for items, so this name is written instead of the
  // object's own class.
  startDescription(values->valueClass, "items");
  text_ += '[';
  auto items = values->items(*object);
  for (size_t i = 0; i < items.size(); ++i) {
    if (i) text_ += ',';
    writeValue(items[i]);
  }
  text_ += "]}";
}
