// A row of buttons, usually at the bottom of a screen.
#pragma once
#include "platform/UIKit/Bars/BarContent.h"
#include "platform/UIKit/Bars/UIBarButtonItem.h"

class UIToolbar : public UIView, public UIBarItemOwner {
  OBJECT(UIToolbar, UIView)
  UIToolbar();
  void init(CGRect frame) override;

  ACCESSORS(Array, items, setItems)  // from left to right. An item, such as a flexible space, can be in the list twice
  virtual void setItemsAnimated(const Array& items, bool animated);

  PROPERTY(UIBarStyle, barStyle, setBarStyle)
  PROPERTY(bool, translucent, setTranslucent)
  PROPERTY(Ref<UIColor>, barTintColor, setBarTintColor)
  Ref<UIImage> backgroundImageForToolbarPositionBarMetrics(UIBarPosition position, UIBarMetrics metrics) const;
  void setBackgroundImageForToolbarPositionBarMetrics(const Ref<UIImage>& image, UIBarPosition position,
                                                      UIBarMetrics metrics);

  CGSize sizeThatFits(CGSize size) const override { return {size.width, 44}; }
  void drawRect(CGRect rect) override;
  void layoutSubviews() override;
  void itemChanged() override;

 protected:
  void updateAppearance() override { itemChanged(); }

 private:
  Array items_;
  BarBackgroundImages backgrounds_;
  BarContent content_;
};
