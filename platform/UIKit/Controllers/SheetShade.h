// Lies below a sheet: it darkens the screen there, takes its touches, and keeps the sheet in its place.
#pragma once
#include "platform/UIKit/Controllers/UIViewController.h"

class SheetShade : public UIView {
  OBJECT(SheetShade, UIView)
  void init(const Ref<UIViewController>& sheet, CGRect frame);
  void layoutSubviews() override;

 private:
  Weak<UIViewController> sheet_;
};
