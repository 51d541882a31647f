// Formats text while it is typed into a text field. The field's delegate calls these functions before a change is
// applied. They return true if the field should apply the change itself.
#pragma once
#include "platform/UIKit/Text/UITextField.h"

// Formats a number as (514) 555-0199, even while it is incomplete.
bool formatAsPhoneNumberUsingTextFieldRangeReplacementString(const Ref<UITextField>& field, NSRange range,
                                                             const String& replacement);
// For text fields whose cursor can't be moved by the program.
bool formatAsPhoneNumberUsingTextFieldForIOS4RangeReplacementString(const Ref<UITextField>& field, NSRange range,
                                                                    const String& replacement);
void setCursorPositionInTextField(uint64_t position, const Ref<UITextField>& field);

// Accept inserted text if it contains a digit. With `separators`, a point or a comma is enough. Text can't be inserted
// at or after the position `maximum`. Existing text can be replaced by any text, or deleted, but not before the
// position `minimum`. A negative position means no limit.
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

// These functions ignore parentheses, spaces, - and +.
String formatNumber(const String& text);  // the last 10 characters at most
uint64_t getLength(const String& text);
