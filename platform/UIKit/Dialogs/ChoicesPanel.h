// A column of buttons with a title above, which scrolls if it is too high. Internal to this folder.
#pragma once
#include "platform/UIKit/Controls/UIButton.h"
#include "platform/UIKit/Scrolling/UIScrollView.h"

class ChoicesPanel : public UIView {
  OBJECT(ChoicesPanel, UIView)
  void init(const String& title, const std::vector<Ref<UIButton>>& choices);
  CGSize sizeThatFits(CGSize available) const override;  // uses the full width of `available`
  void layoutSubviews() override;

 private:
  CGFloat titleHeight(CGFloat width) const;
  CGFloat contentHeight(CGFloat width) const;

  Ref<UIScrollView> list_;
  Ref<UIView> heading_;
  Ref<UILabel> title_;
  std::vector<Ref<UIButton>> choices_;
};
