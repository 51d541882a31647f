// Shows a film, a channel or a partner in a slot of a grid and reacts to taps. `item` is the view with the record's
// contents, whose size comes from the style sheet. A button in its corner can remove the record from the list.
#pragma once
#include "platform/UIKit/Controls/UIButton.h"

class QVDThumbnailView : public UIControl {
  OBJECT(QVDThumbnailView, UIControl)
  void init(const Ref<UIView>& item);
  PROPERTY(Weak<UIView>, item, setItem)
  Ref<UIButton> removeButton();  // created on the first call
  void layoutSubviews() override;

  // Only a tap opens the record. If the finger moves too far for a tap, tracking ends.
  bool beginTrackingWithTouchWithEvent(const Ref<UITouch>& touch, const Ref<UIEvent>&) override {
    return touch->mayBeTap();
  }
  bool continueTrackingWithTouchWithEvent(const Ref<UITouch>& touch, const Ref<UIEvent>&) override {
    return touch->mayBeTap();
  }

 private:
  Weak<UIButton> removeButton_;
};
