/*
 * Creates errors and turns them into text. reportFileError builds on report, which stores an error
 * if the caller has passed a place for it. The text comes from the details, or from domain and
 * code if these hold no string for it.
 */
#include "platform/Foundation/NSError.h"

#include <cstring>

IMPLEMENT(NSError)

void NSError::init(const String& domain, int64_t code, const Dictionary& userInfo) {
  domain_ = domain;
  code_ = code;
  // Replaces null, so the lookup in localizedDescription has a dictionary.
  userInfo_ = userInfo ? userInfo : make<NSDictionary>();
}
String NSError::localizedDescription() const {
  if (auto text = as<NSString>(userInfo_[NSLocalizedDescriptionKey])) return text;
  return format("The operation couldn't be completed. (%@ error %ld.)", domain_, code_);
}
String NSError::description() const {
  return format("Error Domain=%@ Code=%ld \"%@\"", domain_, code_, localizedDescription());
}
std::nullptr_t NSError::report(Ref<NSError>* error, const String& domain, int64_t code, const String& description) {
  if (error) *error = make<NSError>(domain, code, dictionaryOf({{NSLocalizedDescriptionKey, description}}));
  return nullptr;
}
bool NSError::reportFileError(Ref<NSError>* error, int code, const String& path) {
  report(error, NSPOSIXErrorDomain, code, format("%@: %s", path, strerror(code)));
  return false;
}
