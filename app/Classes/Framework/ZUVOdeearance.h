// Colors and limits that the screens share.
#pragma once
#include "platform/CoreAnimation/CAGradientLayer.h"
#include "platform/Foundation/Time/NSDate.h"
#include "platform/Graphics/UIColor.h"

class ZUVOdeearance : public NSObject {
  OBJECT(ZUVOdeearance, NSObject)
  static NSTimeInterval movieExpirationDuration() { return 48 * 3600; }  // of a downloaded film
  static int64_t maximumConcurrentDownloads() { return 4; }
  static Ref<UIColor> titleColor();
  static Ref<CAGradientLayer> gradientLayer();  // a highlight at the top of a screen's background
};
