// Implemented by views in which text is edited. The first responder receives the text and the keys that are typed.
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
