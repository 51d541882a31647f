#include "platform/Foundation/Text/NSNumberFormatter.h"

// Strings in files always have a decimal point, whatever the user's language is.
static Ref<NSNumber> numberFromText(Class&, const String& text) {
  thread_local auto formatter = [] {
    auto formatter = make<NSNumberFormatter>();
    formatter->setLocale(make<NSLocale>("en_US"));
    return formatter;
  }();
  return formatter->numberFromString(text);
}
static String textFromNumber(Class&, const Ref<NSNumber>& number) { return number->stringValue(); }

[[maybe_unused]] static const bool extended = NSNumber::theClass().extend({
    operation<numberFromText>("convertFromNSString:"),
    operation<textFromNumber>("convertToNSString:"),
});
