#include "platform/Foundation/DeviceProfile.h"

#include <algorithm>
#include <cstdlib>
#include <sstream>

DeviceProfile DeviceProfile::tablet() { return {true, 768, 1024, 2, 1536, 2048, 3, "Tablet4,1", "Tablet"}; }
DeviceProfile DeviceProfile::phone() { return {false, 375, 667, 2, 750, 1334, 1, "Phone7,2", "Phone"}; }
DeviceProfile& DeviceProfile::current() {
  static auto& device = *new DeviceProfile(tablet());
  return device;
}

// The first of the variables that says anything, without what follows the country: fr_FR.UTF-8
static std::string chosen(std::initializer_list<const char*> variables) {
  for (auto name : variables)
    if (auto value = getenv(name); value && *value) {
      std::string locale = value;
      locale.resize(std::min(locale.find_first_of(".@"), locale.size()));
      return locale == "C" || locale == "POSIX" ? "" : locale;
    }
  return {};
}
void DeviceProfile::useDesktopLanguages() {
  auto main = chosen({"LC_ALL", "LC_MESSAGES", "LANG"});
  if (main.empty()) return;  // then the list says nothing either
  languages.clear();
  auto list = getenv("LANGUAGE");
  std::istringstream all((list ? std::string(list) : std::string()) + ":" + main);
  for (std::string one; std::getline(all, one, ':');) {
    one.resize(std::min(one.find_first_of("_.@"), one.size()));
    if (!one.empty() && std::find(languages.begin(), languages.end(), one) == languages.end()) languages.push_back(one);
  }
  if (auto habits = chosen({"LC_ALL", "LC_TIME", "LANG"}); !habits.empty()) locale = habits;
}
