// Where conversions between classes are at home: they are added to it and found by name. It has no objects.
#pragma once
#include "platform/Runtime/Runtime.h"

class NSValueTransformer : public NSObject {
  OBJECT(NSValueTransformer, NSObject)
};
