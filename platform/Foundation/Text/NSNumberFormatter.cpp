#include "platform/Foundation/Text/NSNumberFormatter.h"

#include <unicode/decimfmt.h>

#include "platform/Foundation/Text/ICU.h"

IMPLEMENT(NSNumberFormatter)

struct NSNumberFormatter::Made {
  Ref<NSLocale> locale;
  UErrorCode error = U_ZERO_ERROR;
  icu::DecimalFormat format{"#", icu::DecimalFormatSymbols(icuLocale(*locale), error), error};
};

Ref<NSNumber> NSNumberFormatter::numberFromString(const String& string) {
  if (!string || string->length() > longestRead) return {};
  if (!made_ || made_->locale != locale_) made_ = std::make_shared<Made>(Made{locale_});
  auto text = icuText(*string);
  UErrorCode error = U_ZERO_ERROR;
  icu::Formattable number;
  icu::ParsePosition end;
  made_->format.parse(text, number, end);
  if (!text.length() || end.getIndex() != text.length()) return {};
  return as<NSNumber>(number.getType() == icu::Formattable::kDouble ? box(number.getDouble())
                                                                    : box(number.getInt64(error)));
}
