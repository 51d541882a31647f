// A text that the user can edit: that of a text control, or of a field in a web page. The desktop's input method and
// its on-screen keyboard use this interface.
#pragma once
#include "platform/Runtime/Values/NSRange.h"
#include "platform/UIKit/Gestures/UIKeyInput.h"
#include "platform/UIKit/Text/UITextInputTraits.h"

class TypedText : public UIKeyInput {
 public:
  virtual bool acceptsText() const { return true; }
  // Web pages return a new number each time that a field gets the focus or changes its type.
  virtual int64_t fieldNumber() const { return 0; }
  virtual const KeyboardTraits& traits() const = 0;
  virtual CGRect frameOnScreen() const = 0;
  virtual CGRect caretOnScreen() const = 0;

  // An input method shows the text that it is composing at the caret, in place of the selection. `selection` is a range
  // of the composed text. `commitComposedText` makes the composed text permanent, and inserting any other text discards
  // it.
  virtual void setComposedText(const String& text, NSRange selection) = 0;
  virtual bool isComposing() const = 0;
  virtual void commitComposedText() = 0;

 protected:
  ~TypedText() = default;
};
