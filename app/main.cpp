// Starts the application, on a tablet unless "--phone" is given. In the window, Ctrl+R rotates the device.
#include <cstdio>
#include <cstring>
#include <map>
#include <string_view>

#include "app/Classes/Catalogue/CatalogueSite.h"
#include "app/Classes/Catalogue/QVDUserDefaults.h"
#include "platform/Foundation/CrashReport.h"
#include "platform/Foundation/DeviceProfile.h"
#include "platform/Foundation/Files/NSBundle.h"
#include "platform/Runtime/Values/NSString.h"
#include "platform/UIKit/Application/UIApplication.h"
#include "platform/UIKit/Desktop/DelayedScreenshot.h"

int main(int argc, char** argv) {
  reportCrashes();
  std::map<std::string_view, const char*> values{
      {"--language", nullptr}, {"--picture", nullptr}, {"--bundle", RESOURCES}};
  for (int i = 1; i < argc; ++i) {
    auto option = values.find(argv[i]);
    if (!strcmp(argv[i], "--phone"))
      DeviceProfile::current() = DeviceProfile::phone();
    else if (option == values.end())
      return fprintf(stderr, "%s isn't an option. ./run --help lists all options.\n", argv[i]), 2;
    else if (auto value = argv[++i]; value && *value && strncmp(value, "--", 2))
      option->second = value;
    else
      return fprintf(stderr, "%s needs a value. ./run --help lists all options.\n", argv[i - 1]), 2;
  }
  if (auto picture = values["--picture"]) DelayedScreenshot::writeToFile(picture);
  DeviceProfile::current().useDesktopLanguages();
  if (auto language = values["--language"]) {
    DeviceProfile::current().languages = {language};
    QVDUserDefaults::commandLineLanguage = CatalogueLanguage::of(language).code;
  }
  auto bundle = values["--bundle"];
  auto resources = NSBundle::bundleWithPath(bundle);
  if (!resources) return fprintf(stderr, "There is no folder %s.\n", bundle), 2;
  NSBundle::setMainBundle(resources);
  if (auto error = CatalogueSite::configurationError()) return fprintf(stderr, "%s\n", error->utf8().c_str()), 2;
  bool isTablet = DeviceProfile::current().isTablet;
  return UIApplicationMain(argc, argv, nullptr, isTablet ? "QVDApplicationDelegate" : "QVDiPhoneAppDelegate");
}
