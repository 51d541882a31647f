// A plain view that a carousel can reuse.
#pragma once
#include "platform/UIKit/Views/UIView.h"

class UIViewWithIdentifier : public UIView {
  OBJECT(UIViewWithIdentifier, UIView)
  PROPERTY(Object, reuseIdentifier, setReuseIdentifier)
};
