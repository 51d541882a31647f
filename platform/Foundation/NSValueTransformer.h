// Converts values between classes. Most conversions are operations that are added to this class and found by their
// names, such as "convertCGColorRefFromObject:". Others are subclasses, which are found by the name of the class.
#pragma once
#include "platform/Runtime/Runtime.h"

class NSValueTransformer : public NSObject {
  OBJECT(NSValueTransformer, NSObject)
  static Ref<NSValueTransformer> valueTransformerForName(Key name);  // null if there is no such subclass

  virtual Object transformedValue(const Object& value) const { return value; }
  virtual Class& transformedValueClass() const { return NSObject::theClass(); }
  virtual bool allowsReverseTransformation() const { return false; }
};
