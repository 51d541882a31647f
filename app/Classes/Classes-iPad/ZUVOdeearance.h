// What the screens have in common.
#pragma once
#include "platform/Foundation/Time/NSDate.h"

class ZUVOdeearance : public NSObject {
  OBJECT(ZUVOdeearance, NSObject)
  static NSTimeInterval movieExpirationDuration() { return 48 * 3600; }  // of a downloaded film
  static int64_t maximumConcurrentDownloads() { return 4; }
};
