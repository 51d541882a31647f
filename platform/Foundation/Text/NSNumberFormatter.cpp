/*
 * Parses a string with ICU's decimal format for the locale and accepts the number only if parsing
 * used up the whole string.
 */
#include "platform/Foundation/Text/NSNumberFormatter.h"

#include <unicode/decimfmt.h>

#include "platform/Foundation/Text/ICU.h"

IMPLEMENT(NSNumberFormatter)

struct NSNumberFormatter::CachedFormat {
  // Must stay the first member, because format is initialised from it.
  Ref<NSLocale> locale;
  UErrorCode error = U_ZERO_ERROR;
  icu::DecimalFormat format{"#", icu::DecimalFormatSymbols(icuLocale(*locale), error), error};
};

Ref<NSNumber> NSNumberFormatter::numberFromString(const String& string) {
  if (!string || string->length() > maxParsedLength) return {};
  if (!cachedFormat_ || cachedFormat_->locale != locale_)
    cachedFormat_ = std::make_shared<CachedFormat>(CachedFormat{locale_});
  auto text = icuText(*string);
  UErrorCode error = U_ZERO_ERROR;
  icu::Formattable number;
  icu::ParsePosition end;
  cachedFormat_->format.parse(text, number, end);
  // Parsing stops at the first character that doesn't fit: "12 km" ends before its length of 5. An
  // empty string would pass that comparison, so it is tested separately.
  if (!text.length() || end.getIndex() != text.length()) return {};
  return as<NSNumber>(number.getType() == icu::Formattable::kDouble ? box(number.getDouble())
                                                                    : box(number.getInt64(error)));
}
