/*
 * Converts text to UTF-8 or ASCII bytes, and bytes in a named character set to text. Both
 * directions return null if the conversion would lose something, unless the caller allows losses.
 */
#include "platform/Foundation/Text/NSStringEncoding.h"

#include <unicode/translit.h>
#include <unicode/ucnv.h>

#include <memory>

#include "platform/Runtime/Values/ICUText.h"

// Converts the characters one by one, because ICU's time for a whole string grows with the square of its length.
static std::string nearestASCII(const NSString& text) {
  // Created once and never destroyed, so it stays usable while the program exits.
  static auto& transliterator = *[] {
    UErrorCode error = U_ZERO_ERROR;
    return icu::Transliterator::createInstance("NFD; [:Mn:] Remove; Latin-ASCII", UTRANS_FORWARD, error);
  }();
  auto units = icuText(text);
  std::string result;
  // Moves by whole characters, so that a surrogate pair isn't split.
  for (int i = 0; i < units.length(); i = units.moveIndex32(i, 1)) {
    icu::UnicodeString character(units.char32At(i));
    if (character[0] >= 128) transliterator.transliterate(character);
    std::string plain;
    character.toUTF8String(plain);
    // Only ASCII has as many UTF-8 bytes as UTF-16 units. "é" has become "e" and passes, while a
    // Chinese character left as it was has 3 bytes for 1 unit and becomes "?".
    result += plain.size() == size_t(character.length()) ? plain : "?";
  }
  return result;
}

Data dataUsingEncodingAllowLossyConversion(const String& text, NSStringEncoding encoding, bool lossy) {
  auto& utf8 = text->utf8();
  // Equal lengths mean pure ASCII, which every encoding other than UTF-8 is held to here.
  bool fits = encoding == NSUTF8StringEncoding || utf8.size() == text->length();
  if (fits) return make<NSData>(utf8);
  return lossy ? make<NSData>(nearestASCII(*text)) : Data();
}

String textInCharacterSet(const Data& data, Key name) {
  UErrorCode error = U_ZERO_ERROR;
  std::string charsetName(name);
  if (!ucnv_countAliases(charsetName.c_str(), &error)) return {};  // for an unknown name, ICU would search for a file
  std::unique_ptr<UConverter, decltype(&ucnv_close)> set(ucnv_open(charsetName.c_str(), &error), ucnv_close);
  if (U_FAILURE(error)) return {};
  // By default ICU would replace malformed bytes. Stopping makes them an error, and so the result
  // null.
  ucnv_setToUCallBack(set.get(), UCNV_TO_U_CALLBACK_STOP, nullptr, nullptr, nullptr, &error);
  icu::UnicodeString text(data->string().data(), int(data->length()), set.get(), error);
  return U_SUCCESS(error) ? stringFromICU(text) : nullptr;
}
