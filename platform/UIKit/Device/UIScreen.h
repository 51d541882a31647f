// What windows are shown on. The main one is the device's own.
#pragma once
#include "platform/CoreAnimation/CALayer.h"

class CADisplayLink;

class UIScreen : public NSObject {
  OBJECT(UIScreen, NSObject)
  static Ref<UIScreen> mainScreen();

  READONLY(CGRect, bounds)        // in points, turned with the device
  READONLY(CGRect, nativeBounds)  // the panel held upright, in its own pixels
  READONLY(CGFloat, scale)
  // Calls the target once for each frame, with the link.
  Ref<CADisplayLink> displayLinkWithTargetSelector(const Object& target, Selector selector);

  // The layers of the windows that show, from back to front.
  const Ref<CALayer>& stage();

 private:
  Ref<CALayer> stage_;
};
