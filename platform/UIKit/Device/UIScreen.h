// The screen of the device.
#pragma once
#include "platform/CoreAnimation/CALayer.h"

class CADisplayLink;

class UIScreen : public NSObject {
  OBJECT(UIScreen, NSObject)
  static Ref<UIScreen> mainScreen();

  READONLY(CGRect, bounds)        // in points. Width and height depend on the orientation
  READONLY(CGRect, nativeBounds)  // in pixels, for the portrait orientation
  READONLY(CGFloat, scale)
  // Returns a display link that calls the target's operation before each frame.
  Ref<CADisplayLink> displayLinkWithTargetSelector(const Object& target, Selector selector);

  // The root layer of the screen. It contains the layers of the visible windows, from back to front.
  const Ref<CALayer>& stage();

 private:
  Ref<CALayer> stage_;
};
