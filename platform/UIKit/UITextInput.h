// What text controls offer to whoever edits them.
#pragma once
#include "platform/Runtime/Class.h"

inline constexpr Protocol UITextInput{
    "UITextInput",
    {"selectedTextRange", "markedTextRange", "markedTextStyle", "beginningOfDocument", "endOfDocument", "inputDelegate",
     "tokenizer", "textInputView", "selectionAffinity"}};
