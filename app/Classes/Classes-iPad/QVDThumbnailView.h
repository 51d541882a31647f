// One film, channel or partner in a place of a grid. It can be touched. The view that shows the record lies in it, as
// large as the sheet says; over its corner a button that takes the record out of the list, where that is offered.
#pragma once
#include "platform/UIKit/Controls/UIButton.h"

class QVDThumbnailView : public UIControl {
  OBJECT(QVDThumbnailView, UIControl)
  void init(const Ref<UIView>& item);
  PROPERTY(Weak<UIView>, item, setItem)
  Ref<UIButton> removeButton();  // made when somebody asks for it
  void layoutSubviews() override;

  // A tap opens what it shows. A finger that goes on means something else, wherever it leaves.
  bool beginTrackingWithTouchWithEvent(const Ref<UITouch>& touch, const Ref<UIEvent>&) override {
    return touch->mayBeTap();
  }
  bool continueTrackingWithTouchWithEvent(const Ref<UITouch>& touch, const Ref<UIEvent>&) override {
    return touch->mayBeTap();
  }

 private:
  Weak<UIButton> removeButton_;
};
