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

 private:
  Weak<UIButton> removeButton_;
};
