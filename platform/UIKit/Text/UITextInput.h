// Positions and ranges in the text of a text control.
#pragma once
#include "platform/Runtime/Class.h"
#include "platform/Runtime/Values/NSRange.h"
#include "platform/Runtime/Values/NSString.h"
#include "platform/UIKit/Gestures/UIKeyInput.h"

// A position before a character, or at the end of the text.
class UITextPosition : public NSObject {
  OBJECT(UITextPosition, NSObject)
  void init() override {}
  void init(uint64_t index) { index_ = index; }
  uint64_t index() const { return index_; }

  bool isEqual(const Object& other) const override;
  size_t hash() const override { return index_; }
  Object copy() const override { return self(); }

 private:
  uint64_t index_ = 0;
};

class UITextRange : public NSObject {
  OBJECT(UITextRange, NSObject)
  void init() override {}
  void init(NSRange range) { range_ = range; }
  NSRange range() const { return range_; }

  READONLY(Ref<UITextPosition>, start)
  READONLY(Ref<UITextPosition>, end)
  bool isEmpty() const { return !range_.length; }

  bool isEqual(const Object& other) const override;
  size_t hash() const override { return range_.location * 31 + range_.length; }
  Object copy() const override { return self(); }

 private:
  NSRange range_;
};

// The protocol of text controls, with the names of its properties for input methods.
inline constexpr Protocol UITextInput{
    "UITextInput",
    {"selectedTextRange", "markedTextRange", "markedTextStyle", "beginningOfDocument", "endOfDocument", "inputDelegate",
     "tokenizer", "textInputView", "selectionAffinity"}};
