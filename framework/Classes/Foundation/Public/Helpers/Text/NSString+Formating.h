// Formats what is typed into a text field, from the delegate's operation that decides whether a change is applied. Each
// answers whether the field should apply the change itself.
#pragma once
#include "platform/UIKit/Text/UITextField.h"

// (514) 555-0199, as it grows and shrinks.
bool formatAsPhoneNumberUsingTextFieldRangeReplacementString(const Ref<UITextField>& field, NSRange range,
                                                             const String& replacement);
// For fields without a cursor that can be set.
bool formatAsPhoneNumberUsingTextFieldForIOS4RangeReplacementString(const Ref<UITextField>& field, NSRange range,
                                                                    const String& replacement);
void setCursorPositionInTextField(uint64_t position, const Ref<UITextField>& field);

// Digits only, and with floating separators also points and commas. Negative lengths set no limit.
bool formatAsAlphanumericUsingTextFieldRangeReplacementStringMinimumLengthMaximumLengthAllowingFloatingSeparators(
    const Ref<UITextField>& field, NSRange range, const String& replacement, int64_t minimum, int64_t maximum,
    bool separators);
bool formatAsAlphanumericUsingTextFieldRangeReplacementStringMinimumLengthAllowingFloatingSeparators(
    const Ref<UITextField>& field, NSRange range, const String& replacement, int64_t minimum, bool separators);
bool formatAsAlphanumericUsingTextFieldRangeReplacementStringMaximumLengthAllowingFloatingSeparators(
    const Ref<UITextField>& field, NSRange range, const String& replacement, int64_t maximum, bool separators);
bool formatAsAlphanumericUsingTextFieldRangeReplacementStringAllowingFloatingSeparators(const Ref<UITextField>& field,
                                                                                        NSRange range,
                                                                                        const String& replacement,
                                                                                        bool separators);

// Without parentheses, spaces, - and +.
String formatNumber(const String& text);  // the last 10 characters at most
uint64_t getLength(const String& text);
