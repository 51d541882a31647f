// Nothing, where a list needs a place for it.
#pragma once
#include "platform/Runtime/Runtime.h"

class NSNull : public NSObject {
  OBJECT(NSNull, NSObject)
  static Object null();  // the only one
  String description() const override { return "<null>"; }
  Object copy() const override { return self(); }
};
