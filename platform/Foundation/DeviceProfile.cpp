/*
 * Provides the simulated device's properties and can take its languages and formats from the
 * environment. All users share the profile that `current` returns.
 */
#include "platform/Foundation/DeviceProfile.h"

#include <algorithm>
#include <cstdlib>
#include <sstream>

DeviceProfile DeviceProfile::tablet() { return {true, 768, 1024, 2, 1536, 2048, 3, "Tablet4,1", "Tablet"}; }
DeviceProfile DeviceProfile::phone() { return {false, 375, 667, 2, 750, 1334, 1, "Phone7,2", "Phone"}; }
DeviceProfile& DeviceProfile::current() {
  // The object is never destroyed, so destructors that run at exit can still use it.
  static auto& device = *new DeviceProfile(tablet());
  return device;
}

// Returns the first variable that is set, without its encoding: "fr_FR.UTF-8" gives "fr_FR", and "C" gives "".
static std::string localeFrom(std::initializer_list<const char*> variables) {
  // The first variable that is set decides, even if it gives "": "C" in LC_ALL hides LANG.
  for (auto name : variables)
    if (auto value = getenv(name); value && *value) {
      std::string locale = value;
      locale.resize(std::min(locale.find_first_of(".@"), locale.size()));
      return locale == "C" || locale == "POSIX" ? "" : locale;
    }
  return {};
}
void DeviceProfile::useDesktopLanguages() {
  auto language = localeFrom({"LC_ALL", "LC_MESSAGES", "LANG"});
  if (language.empty()) return;  // LANGUAGE has no effect without a locale
  languages.clear();
  auto preferred = getenv("LANGUAGE");
  // LANGUAGE "de:en_GB" with the locale "fr_FR" gives de, en, fr. The locale's own language comes
  // last, and duplicates and empty tags are dropped.
  std::istringstream tags((preferred ? std::string(preferred) : std::string()) + ":" + language);
  for (std::string tag; std::getline(tags, tag, ':');) {
    tag.resize(std::min(tag.find_first_of("_.@"), tag.size()));
    if (!tag.empty() && std::find(languages.begin(), languages.end(), tag) == languages.end()) languages.push_back(tag);
  }
  if (auto formats = localeFrom({"LC_ALL", "LC_TIME", "LANG"}); !formats.empty()) locale = formats;
}
