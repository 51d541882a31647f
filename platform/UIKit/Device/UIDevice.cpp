#include "platform/UIKit/Device/UIDevice.h"

#include "platform/Foundation/DeviceProfile.h"
#include "platform/Foundation/NSNotificationCenter.h"
#include "platform/Runtime/Values/NSString.h"

IMPLEMENT(UIDevice)

Ref<UIDevice> UIDevice::currentDevice() {
  static auto& device = *new Ref<UIDevice>(make<UIDevice>());
  return device;
}
String UIDevice::model() const { return DeviceProfile::current().model; }
String UIDevice::systemName() const { return DeviceProfile::current().systemName; }
String UIDevice::systemVersion() const { return DeviceProfile::current().systemVersion; }
UIUserInterfaceIdiom UIDevice::userInterfaceIdiom() const {
  return DeviceProfile::current().isTablet ? UIUserInterfaceIdiomPad : UIUserInterfaceIdiomPhone;
}
UIDeviceOrientation UIDevice::orientation() const { return UIDeviceOrientation(DeviceProfile::current().orientation); }
bool UIDevice::multitaskingSupported() const { return true; }

void UIDevice::endGeneratingDeviceOrientationNotifications() { ++pauseCount_; }
void UIDevice::beginGeneratingDeviceOrientationNotifications() {
  if (--pauseCount_ == 0)
    NSNotificationCenter::defaultCenter()->postNotificationNameObject(UIDeviceOrientationDidChangeNotification, this);
}
