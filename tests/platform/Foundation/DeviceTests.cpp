/*
 * Checks which languages and locale a phone profile takes from the desktop's environment
 * variables.
 */
#include <gtest/gtest.h>

#include "platform/Foundation/DeviceProfile.h"
#include "tests/Environment.h"

namespace {

// LC_ALL wins over LANG: "de_DE@euro" gives "de" and "de_DE" although LANG is "fr_FR". Without a
// real locale, as with "C.UTF-8", the result is English and the LANGUAGE list "fr" is ignored.
TEST(Devices, UseTheLanguagesOfTheDesktop) {
  using Texts = std::vector<std::string>;
  const struct {
    const char *all, *language, *list;
    Texts languages;
    const char* locale;
  } cases[] = {{"", "fr_FR.UTF-8", "", {"fr"}, "fr_FR"},
               {"", "fr_CA", "fr_CA:en_GB:en", {"fr", "en"}, "fr_CA"},
               {"de_DE@euro", "fr_FR", "", {"de"}, "de_DE"},
               {"C.UTF-8", "fr_FR", "fr", {"en"}, "en_US"},
               {"", "", "fr", {"en"}, "en_US"}};
  EnvironmentVariable all("LC_ALL"), messages("LC_MESSAGES"), time("LC_TIME"), language("LANG"), list("LANGUAGE");
  for (auto& c : cases) {
    all.set(c.all);
    language.set(c.language);
    list.set(c.list);
    auto device = DeviceProfile::phone();
    device.useDesktopLanguages();
    // The pointer difference prints the index of the failing row.
    EXPECT_EQ(device.languages, c.languages) << &c - cases;
    EXPECT_EQ(device.locale, c.locale) << &c - cases;
  }
}

}  // namespace
