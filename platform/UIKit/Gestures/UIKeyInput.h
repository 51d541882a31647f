// Implemented by responders that handle typed text and keys, such as text fields. Only the first responder receives
// them.
#pragma once
#include "platform/Runtime/Values/NSString.h"
#include "platform/UIKit/Device/DesktopInput.h"

class UIKeyInput {
 public:
  virtual bool hasText() const = 0;
  virtual void insertText(const String& text) = 0;
  virtual void deleteBackward() = 0;
  virtual void pressKey(const KeyInput& key) = 0;

 protected:
  ~UIKeyInput() = default;
};
