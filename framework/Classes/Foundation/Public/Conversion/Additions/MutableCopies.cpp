// Converts values for properties of type NSMutableString and NSMutableDictionary, which need a mutable copy.
#include "framework/Classes/Foundation/Public/Conversion/NSValueTransformer+QWAddition.h"
#include "platform/Runtime/Values/NSDictionary.h"
#include "platform/Runtime/Values/NSString.h"

static Object copyOfText(Class&, const Object& value) {
  // The value is converted to text first, so it need not be a string itself. If that fails, the
  // result is null.
  auto text = as<NSString>(transformToClass(value, &NSString::theClass()));
  return text ? Object(text->mutableCopy()) : Object();
}
static Object copyOfDictionary(Class&, const Dictionary& dictionary) { return dictionary->mutableCopy(); }

// Both registrations hang on one variable, and the second runs only if the first returns true.
[[maybe_unused]] static const bool extended =
    NSMutableString::theClass().extend({operation<copyOfText>("convertFromNSObject:")}) &&
    NSMutableDictionary::theClass().extend({operation<copyOfDictionary>("convertFromNSDictionary:")});
