#include "framework/Classes/Foundation/Public/Helpers/Objects/QWVersion.h"

#include "platform/Foundation/Files/NSBundle.h"
#include "platform/Runtime/Values/Format.h"
#include "platform/UIKit/Device/UIDevice.h"

String QWOSVersion() {
  static const auto& version = *new String(UIDevice::currentDevice()->systemVersion());
  return version;
}

String QWApplicationVersion() {
  auto bundle = NSBundle::mainBundle();
  return format("%@ (%@)", bundle->objectForInfoDictionaryKey("CFBundleShortVersionString"),
                bundle->objectForInfoDictionaryKey("CFBundleVersion"));
}
