/*
 * Takes the locale and the languages from the current device profile at each call, without keeping
 * them. Locales are equal if their identifiers are, which fits the hash.
 */
#include "platform/Foundation/Time/NSLocale.h"

#include "platform/Foundation/DeviceProfile.h"

IMPLEMENT(NSLocale)

Ref<NSLocale> NSLocale::currentLocale() { return make<NSLocale>(DeviceProfile::current().locale); }
Array NSLocale::preferredLanguages() {
  auto& languages = DeviceProfile::current().languages;
  return make<NSArray>(std::vector<Object>(languages.begin(), languages.end()));
}

bool NSLocale::isEqual(const Object& other) const {
  auto locale = as<NSLocale>(other);
  return locale && equal(locale->identifier_, identifier_);
}
