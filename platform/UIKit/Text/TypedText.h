// A text that somebody types: that of a control, or of a field in a web page. The desktop's input method and its keys
// on the screen ask it what they need to know.
#pragma once
#include "platform/Runtime/Values/NSRange.h"
#include "platform/UIKit/Gestures/UIKeyInput.h"
#include "platform/UIKit/Text/UITextInputTraits.h"

class TypedText : public UIKeyInput {
 public:
  virtual bool acceptsText() const { return true; }
  virtual int64_t fieldNumber() const { return 0; }  // a page has one for each time that typing begins
  virtual const KeyboardTraits& traits() const = 0;
  virtual CGRect frameOnScreen() const = 0;
  virtual CGRect caretOnScreen() const = 0;

  // What an input method puts together shows at the caret, in place of what is selected. It becomes part of the text
  // when it is kept, and makes way for whatever is inserted.
  virtual void setComposedText(const String& text, NSRange selection) = 0;  // which lies in that text
  virtual bool isComposing() const = 0;
  virtual void commitComposed() = 0;

 protected:
  ~TypedText() = default;
};
