// Starts the application, on a tablet unless "--phone" is given. In the window, Ctrl+R rotates the device.
#include <cstdio>
#include <cstring>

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
  const char *language = nullptr, *bundle = RESOURCES;
  for (int i = 1; i < argc; ++i) {
    auto is = [&](const char* option) { return !strcmp(argv[i], option) && i + 1 < argc; };
    if (!strcmp(argv[i], "--phone"))
      DeviceProfile::current() = DeviceProfile::phone();
    else if (is("--language"))
      language = argv[++i];
    else if (is("--picture"))
      DelayedScreenshot::writeToFile(argv[++i]);
    else if (is("--bundle"))
      bundle = argv[++i];
    else
      return fprintf(stderr, "%s isn't an option, or its value is missing. ./run --help lists all options.\n", argv[i]),
             2;
  }
  DeviceProfile::current().useDesktopLanguages();
  if (language) DeviceProfile::current().languages = {language};
  if (language) QVDUserDefaults::commandLineLanguage = CatalogueLanguage::of(language).code;
  auto resources = NSBundle::bundleWithPath(bundle);
  if (!resources) return fprintf(stderr, "There is no folder %s.\n", bundle), 2;
  NSBundle::setMainBundle(resources);
  if (auto error = CatalogueSite::configurationError()) return fprintf(stderr, "%s\n", error->utf8().c_str()), 2;
  bool isTablet = DeviceProfile::current().isTablet;
  return UIApplicationMain(argc, argv, nullptr, isTablet ? "QVDApplicationDelegate" : "QVDiPhoneAppDelegate");
}
