// Converts strings to those of the ICU library and back. Only for sources of the platform.
#pragma once
#include <unicode/unistr.h>

#include "platform/Runtime/Values/NSString.h"

inline icu::UnicodeString icuText(const NSString& text) {
  auto units = text.utf16();
  return {units.data(), int(units.size())};
}
inline String stringFromICU(const icu::UnicodeString& text) {
  return make<NSString>(std::u16string_view(text.getBuffer(), size_t(text.length())));
}
