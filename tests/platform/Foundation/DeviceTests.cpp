#include <gtest/gtest.h>

#include <cstdlib>

#include "platform/Foundation/DeviceProfile.h"

namespace {

TEST(Devices, SpeakTheLanguageOfTheDesktop) {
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
  const char* names[] = {"LC_ALL", "LC_MESSAGES", "LC_TIME", "LANG", "LANGUAGE"};
  std::vector<std::pair<const char*, std::string>> before;
  for (auto name : names)
    if (auto value = getenv(name)) before.emplace_back(name, value);
  for (auto& c : cases) {
    for (auto name : names) unsetenv(name);
    setenv("LC_ALL", c.all, 1);
    setenv("LANG", c.language, 1);
    setenv("LANGUAGE", c.list, 1);
    auto device = DeviceProfile::phone();
    device.takeLanguagesOfDesktop();
    EXPECT_EQ(device.languages, c.languages) << &c - cases;
    EXPECT_EQ(device.locale, c.locale) << &c - cases;
  }
  for (auto name : names) unsetenv(name);
  for (auto& [name, value] : before) setenv(name, value.c_str(), 1);
}

}  // namespace
