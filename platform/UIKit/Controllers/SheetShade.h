// Darkens the screen behind a sheet, blocks touches there, and repositions the sheet when the window changes its size.
#pragma once
#include "platform/UIKit/Controllers/UIViewController.h"

class SheetShade : public UIView {
  OBJECT(SheetShade, UIView)
  void init(const Ref<UIViewController>& sheet, CGRect frame);
  void layoutSubviews() override;

 private:
  Weak<UIViewController> sheet_;
};
