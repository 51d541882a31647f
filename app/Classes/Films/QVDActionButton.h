// A button that means the opposite once it was pressed, or lies on the next film by then: of a double tap, or a double
// click, it feels the first half.
#pragma once
#include "platform/UIKit/Controls/UIButton.h"

class QVDActionButton : public UIButton {
  OBJECT(QVDActionButton, UIButton)
  bool beginTrackingWithTouchWithEvent(const Ref<UITouch>& touch, const Ref<UIEvent>& event) override;
};
