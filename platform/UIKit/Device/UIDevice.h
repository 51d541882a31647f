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

class UIDevice : public NSObject {
  OBJECT(UIDevice, NSObject)
  static Ref<UIDevice> currentDevice();

  READONLY(String, model)
  READONLY(String, systemName)
  READONLY(String, systemVersion)  // a text such as 8.1.2
  READONLY(UIUserInterfaceIdiom, userInterfaceIdiom)
  READONLY(UIDeviceOrientation, orientation)
  READONLY(bool, multitaskingSupported)  // programs go on in the background
};
