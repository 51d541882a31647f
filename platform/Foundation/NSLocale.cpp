/*
 * Holds the current locale and the preferred languages for the whole program. Each is a Setting
 * with a function that derives a value from ICU's default locale.
 */
#include "platform/Foundation/NSLocale.h"

#include <unicode/locid.h>

#include "platform/Foundation/Setting.h"

IMPLEMENT(NSLocale)

static Setting<NSLocale>& current() {
  // Allocated and not deleted, so it can still be used while the program exits.
  static auto& setting = *new Setting<NSLocale>([] {
    auto& environment = icu::Locale::getDefault();  // en_US_POSIX for a bare one
    // Uses language and country alone: en_US_POSIX becomes en_US.
    return make<NSLocale>(icu::Locale(environment.getLanguage(), environment.getCountry()).getName());
  });
  return setting;
}
static Setting<NSArray>& languages() {
  static auto& setting = *new Setting<NSArray>([] { return arrayOf(icu::Locale::getDefault().getLanguage()); });
  return setting;
}

Ref<NSLocale> NSLocale::currentLocale() { return current().get(); }
void NSLocale::setCurrentLocale(const Ref<NSLocale>& locale) { current().set(locale); }
Array NSLocale::preferredLanguages() { return languages().get(); }
// The parameter hides the function of the same name, hence the `::`.
void NSLocale::setPreferredLanguages(const Array& languages) { ::languages().set(languages); }

bool NSLocale::isEqual(const Object& other) const {
  auto locale = as<NSLocale>(other);
  return locale && equal(locale->identifier_, identifier_);
}
