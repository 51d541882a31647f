/*
 * Parses a whole string as a number with ICU's decimal format in the formatter's locale and gives
 * null for anything else.
 */
#include "platform/Foundation/NSNumberFormatter.h"

#include <unicode/decimfmt.h>

#include "platform/Foundation/ICU.h"

IMPLEMENT(NSNumberFormatter)

Ref<NSNumber> NSNumberFormatter::numberFromString(const String& string) const {
  if (!string) return {};
  auto text = icuText(*string);
  UErrorCode error = U_ZERO_ERROR;
  icu::DecimalFormat format("#", icu::DecimalFormatSymbols(icuLocale(*locale_), error), error);
  icu::Formattable number;
  icu::ParsePosition end;
  format.parse(text, number, end);
  // ICU stops at the first character that doesn't fit, so "12abc" ends at index 2 of 5 and gives
  // null.
  if (!text.length() || end.getIndex() != text.length()) return {};
  return as<NSNumber>(number.getType() == icu::Formattable::kDouble ? box(number.getDouble())
                                                                    : box(number.getInt64(error)));
}
