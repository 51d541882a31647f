#include "framework/Classes/Foundation/Public/Helpers/QWVersion.h"

#include "platform/Foundation/NSBundle.h"
#include "platform/Runtime/Format.h"
#include "platform/UIKit/UIDevice.h"

String QWOSVersion() { return UIDevice::currentDevice()->systemVersion(); }

String QWApplicationVersion() {
  auto bundle = NSBundle::mainBundle();
  return format("%@ (%@)", bundle->objectForInfoDictionaryKey("CFBundleShortVersionString"),
                bundle->objectForInfoDictionaryKey("CFBundleVersion"));
}
