// What lies in front and answers some keys while nobody types, as dialogs do.
#pragma once
#include <functional>

#include "platform/UIKit/Device/DesktopInput.h"

class DialogKeys {
 public:
  virtual std::function<void()> actionForKey(const KeyInput& key) = 0;  // nothing where the key has no meaning

 protected:
  ~DialogKeys() = default;
};
