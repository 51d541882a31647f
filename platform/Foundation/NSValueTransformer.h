// Where conversions between classes are at home: they are added to it and found by name. A subclass is one that is
// found as a whole, by its own name.
#pragma once
#include "platform/Runtime/Runtime.h"

class NSValueTransformer : public NSObject {
  OBJECT(NSValueTransformer, NSObject)
  static Ref<NSValueTransformer> valueTransformerForName(Key name);  // empty when there is none

  virtual Object transformedValue(const Object& value) const { return value; }
  virtual Class& transformedValueClass() const { return NSObject::theClass(); }
  virtual bool allowsReverseTransformation() const { return false; }
};
