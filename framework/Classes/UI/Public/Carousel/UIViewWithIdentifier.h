// A plain view that a carousel uses again.
#pragma once
#include "platform/UIKit/Views/UIView.h"

class UIViewWithIdentifier : public UIView {
  OBJECT(UIViewWithIdentifier, UIView)
  PROPERTY(Object, reuseIdentifier, setReuseIdentifier)
};
