// Implemented by dialogs that react to keys, such as Escape, while no text is being edited.
#pragma once
#include <functional>

#include "platform/UIKit/Device/DesktopInput.h"

class DialogKeys {
 public:
  // Returns null if the key has no meaning for the dialog.
  virtual std::function<void()> actionForKey(const KeyInput& key) = 0;

 protected:
  ~DialogKeys() = default;
};
