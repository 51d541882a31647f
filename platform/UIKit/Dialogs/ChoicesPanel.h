// A list of choices below each other, with a title over them. A long one is scrolled. For the sources of dialogs only.
#pragma once
#include "platform/UIKit/Controls/UIButton.h"
#include "platform/UIKit/Scrolling/UIScrollView.h"

class ChoicesPanel : public UIView {
  OBJECT(ChoicesPanel, UIView)
  void init(const String& title, const std::vector<Ref<UIButton>>& choices);
  CGSize sizeThatFits(CGSize room) const override;  // as wide as the room
  void layoutSubviews() override;

 private:
  CGFloat titleHeight(CGFloat width) const;
  CGFloat contentHeight(CGFloat width) const;

  Ref<UIScrollView> list_;
  Ref<UIView> heading_;
  Ref<UILabel> title_;
  std::vector<Ref<UIButton>> choices_;
};
