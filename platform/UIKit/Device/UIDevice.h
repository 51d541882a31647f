// The device that the program runs on. Its properties come from the device profile.
#pragma once
#include "platform/Runtime/Runtime.h"

enum UIUserInterfaceIdiom : int64_t {
  UIUserInterfaceIdiomUnspecified = -1,
  UIUserInterfaceIdiomPhone,
  UIUserInterfaceIdiomPad
};
enum UIDeviceOrientation : int64_t {
  UIDeviceOrientationUnknown,
  UIDeviceOrientationPortrait,
  UIDeviceOrientationPortraitUpsideDown,
  UIDeviceOrientationLandscapeLeft,
  UIDeviceOrientationLandscapeRight
};

// Posted when orientation changes are reported again after a pause.
inline constexpr char UIDeviceOrientationDidChangeNotification[] = "UIDeviceOrientationDidChangeNotification";

class UIDevice : public NSObject {
  OBJECT(UIDevice, NSObject)
  static Ref<UIDevice> currentDevice();

  READONLY(String, model)
  READONLY(String, systemName)
  READONLY(String, systemVersion)  // for example "8.1.2"
  READONLY(UIUserInterfaceIdiom, userInterfaceIdiom)
  READONLY(UIDeviceOrientation, orientation)
  READONLY(bool, multitaskingSupported)  // true: applications continue to run in the background

  // Each `end...` pauses the reporting of orientation changes until a matching `begin...`. The interface isn't rotated
  // during the pause. If the device was rotated meanwhile, the interface follows afterwards.
  void beginGeneratingDeviceOrientationNotifications();
  void endGeneratingDeviceOrientationNotifications();
  bool isGeneratingDeviceOrientationNotifications() const { return pauseCount_ <= 0; }

 private:
  int pauseCount_ = 0;
};

inline bool isTablet() { return UIDevice::currentDevice()->userInterfaceIdiom() == UIUserInterfaceIdiomPad; }
