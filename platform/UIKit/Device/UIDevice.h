// The device that the program runs on, as its profile describes it.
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

// Posted by the device when it tells of turns again.
inline constexpr char UIDeviceOrientationDidChangeNotification[] = "UIDeviceOrientationDidChangeNotification";

class UIDevice : public NSObject {
  OBJECT(UIDevice, NSObject)
  static Ref<UIDevice> currentDevice();

  READONLY(String, model)
  READONLY(String, systemName)
  READONLY(String, systemVersion)  // a text such as 8.1.2
  READONLY(UIUserInterfaceIdiom, userInterfaceIdiom)
  READONLY(UIDeviceOrientation, orientation)
  READONLY(bool, multitaskingSupported)  // programs go on in the background

  // As many begin it again as have ended it. The interface doesn't turn meanwhile, and catches up afterwards.
  void beginGeneratingDeviceOrientationNotifications();
  void endGeneratingDeviceOrientationNotifications();
  bool isGeneratingDeviceOrientationNotifications() const { return pauseCount_ <= 0; }

 private:
  int pauseCount_ = 0;
};

inline bool isTablet() { return UIDevice::currentDevice()->userInterfaceIdiom() == UIUserInterfaceIdiomPad; }
