// Takes what is typed while it is the first responder.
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
