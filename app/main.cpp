// Starts the application: on a tablet, or on a phone with --phone. --picture FILE writes what it shows and quits.
// In the window, Ctrl+R turns the device.
#include <cstdio>
#include <cstring>

#include "platform/Foundation/DeviceProfile.h"
#include "platform/Foundation/Files/NSBundle.h"
#include "platform/Runtime/NSString.h"
#include "platform/UIKit/Application/SettledPicture.h"
#include "platform/UIKit/Application/UIApplication.h"

int main(int argc, char** argv) {
  for (int i = 1; i < argc; ++i)
    if (!strcmp(argv[i], "--phone")) {
      DeviceProfile::current() = DeviceProfile::phone();
    } else if (!strcmp(argv[i], "--picture") && i + 1 < argc) {
      SettledPicture::writeToFile(argv[++i]);
    } else {
      fprintf(stderr, "Usage: run [--phone] [--picture FILE]\n");
      return 2;
    }
  NSBundle::setMainBundle(NSBundle::bundleWithPath(RESOURCES));
  return UIApplicationMain(argc, argv, nullptr, "QVDApplicationDelegate");
}
