// Ignores the second tap of a double tap. By then the button may do the opposite, for example remove the favourite that
// the first tap has added.
#pragma once
#include "platform/UIKit/Controls/UIButton.h"

class QVDActionButton : public UIButton {
  OBJECT(QVDActionButton, UIButton)
  bool beginTrackingWithTouchWithEvent(const Ref<UITouch>& touch, const Ref<UIEvent>& event) override;
};
