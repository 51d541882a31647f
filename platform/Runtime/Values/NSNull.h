// Stands for a missing object in a list, which can't contain null.
#pragma once
#include "platform/Runtime/Runtime.h"

class NSNull : public NSObject {
  OBJECT(NSNull, NSObject)
  static Object null();  // the shared instance
  String description() const override { return "<null>"; }
  Object copy() const override { return self(); }
};
