#include "framework/Classes/Foundation/Public/Helpers/Text/NSString+Formating.h"
#include "framework/Classes/Foundation/Public/Helpers/Text/NSString+Parsing.h"
#include "platform/UIKit/Text/UITextInput.h"

static CharacterSet digits() { return NSCharacterSet::decimalDigitCharacterSet(); }
static CharacterSet characterSetOf(const char* characters) {
  return NSCharacterSet::characterSetWithCharactersInString(characters);
}
static String trimExcept(const CharacterSet& allowed, const String& text) {
  return text->stringByTrimmingCharactersInSet(allowed->invertedSet());
}
static String withoutPhoneCharacters(const String& text) {
  return stringByRemovingCharactersInSet(text, characterSetOf("() -+"));
}
static String textOfField(const Ref<UITextField>& field) {
  auto text = field->text();
  return text ? text : "";
}

String formatNumber(const String& text) {
  auto number = withoutPhoneCharacters(text);
  return number && number->length() > 10 ? number->substringFromIndex(number->length() - 10) : number;
}
uint64_t getLength(const String& text) { return text ? withoutPhoneCharacters(text)->length() : 0; }

// ---- phone numbers

static constexpr uint64_t phoneDigits = 10;
// The new cursor position for each old one. It skips the parentheses, space and hyphen that are inserted with a digit.
static constexpr uint8_t afterTyping[] = {2, 2, 3, 6, 7, 7, 7, 8, 9, 11, 11, 12, 13, 14};
static constexpr uint8_t afterDeleting[] = {1, 1, 2, 3, 4, 4, 4, 7, 8, 9, 9, 11, 12, 13};

static String formatPhoneDigits(const String& number) {
  auto length = number->length();
  if (length == 0) return "";
  if (length <= 2) return format("(%@", number);
  auto area = number->substringToIndex(3), rest = number->substringFromIndex(3);
  if (length <= 6) return format("(%@) %@", area, rest);
  return format("(%@) %@-%@", area, rest->substringToIndex(3), rest->substringFromIndex(3));
}

bool formatAsPhoneNumberUsingTextFieldRangeReplacementString(const Ref<UITextField>& field, NSRange range,
                                                             const String& replacement) {
  if (!field->isa().conformsTo(UITextInput))
    return formatAsPhoneNumberUsingTextFieldForIOS4RangeReplacementString(field, range, replacement);
  bool typing = replacement->length() > 0;
  auto typed = stringByRemovingCharactersInSet(replacement, digits()->invertedSet());
  if (typing && !typed->length()) return false;

  auto place = typing ? NSRange{range.location, 0} : range;
  auto before = textOfField(field);
  if (place.length > before->length() || place.location > before->length() - place.length) return false;
  auto text = before->stringByReplacingCharactersInRangeWithString(place, typed);
  auto number =
      stringByRemovingCharactersInSet(text, NSCharacterSet::whitespaceCharacterSet()->united(characterSetOf("()-+")));
  if (number->length() > phoneDigits) return false;

  auto& columns = typing ? afterTyping : afterDeleting;
  field->setText(formatPhoneDigits(number));
  setCursorPositionInTextField(number->length() && range.location < std::size(columns) ? columns[range.location] : 0,
                               field);
  return false;
}

bool formatAsPhoneNumberUsingTextFieldForIOS4RangeReplacementString(const Ref<UITextField>& field, NSRange range,
                                                                    const String& replacement) {
  if (!replacement->length()) return true;
  if (!trimExcept(digits(), replacement)->length()) return false;
  auto text = trimExcept(digits()->united(characterSetOf("() _+")), textOfField(field));
  auto length = getLength(text);
  if (length == phoneDigits && !range.length) return false;

  auto number = formatNumber(text);
  if (length == 3)
    text = range.length ? number : format("(%@) ", number);
  else if (length == 6)
    text = format(range.length ? "(%@) %@" : "(%@) %@-", number->substringToIndex(3), number->substringFromIndex(3));
  field->setText(text);
  return true;
}

void setCursorPositionInTextField(uint64_t position, const Ref<UITextField>& field) {
  auto place = field->positionFromPositionOffset(field->beginningOfDocument(), int64_t(position));
  field->setSelectedTextRange(field->textRangeFromPositionToPosition(place, place));
}

// ---- numbers

bool formatAsAlphanumericUsingTextFieldRangeReplacementStringMinimumLengthMaximumLengthAllowingFloatingSeparators(
    const Ref<UITextField>&, NSRange range, const String& replacement, int64_t minimum, int64_t maximum,
    bool separators) {
  if (range.length) return minimum < 0 || range.location >= uint64_t(minimum);
  if (maximum >= 0 && range.location >= uint64_t(maximum)) return false;
  return trimExcept(separators ? digits()->united(characterSetOf(".,")) : digits(), replacement)->length() > 0;
}
bool formatAsAlphanumericUsingTextFieldRangeReplacementStringMinimumLengthAllowingFloatingSeparators(
    const Ref<UITextField>& field, NSRange range, const String& replacement, int64_t minimum, bool separators) {
  return formatAsAlphanumericUsingTextFieldRangeReplacementStringMinimumLengthMaximumLengthAllowingFloatingSeparators(
      field, range, replacement, minimum, -1, separators);
}
bool formatAsAlphanumericUsingTextFieldRangeReplacementStringMaximumLengthAllowingFloatingSeparators(
    const Ref<UITextField>& field, NSRange range, const String& replacement, int64_t maximum, bool separators) {
  return formatAsAlphanumericUsingTextFieldRangeReplacementStringMinimumLengthMaximumLengthAllowingFloatingSeparators(
      field, range, replacement, -1, maximum, separators);
}
bool formatAsAlphanumericUsingTextFieldRangeReplacementStringAllowingFloatingSeparators(const Ref<UITextField>& field,
                                                                                        NSRange range,
                                                                                        const String& replacement,
                                                                                        bool separators) {
  return formatAsAlphanumericUsingTextFieldRangeReplacementStringMinimumLengthMaximumLengthAllowingFloatingSeparators(
      field, range, replacement, -1, -1, separators);
}
