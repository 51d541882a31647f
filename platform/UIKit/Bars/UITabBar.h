// The row of tabs at the bottom of the screen. One of them is selected.
#pragma once
#include "platform/UIKit/Bars/BarContent.h"
#include "platform/UIKit/Bars/UITabBarItem.h"
#include "platform/UIKit/Controls/UIControl.h"

class UITabBar;

class UITabBarDelegate {
 public:
  virtual void tabBarDidSelectItem(const Ref<UITabBar>&, const Ref<UITabBarItem>&) {}

 protected:
  ~UITabBarDelegate() = default;
};

class UITabBar : public UIView, public UIBarItemOwner {
  OBJECT(UITabBar, UIView)
  UITabBar() { translucent_ = true; }
  void init(CGRect frame) override;
  PROPERTY(Weak<UITabBarDelegate>, delegate, setDelegate)

  ACCESSORS(Array, items, setItems)
  PROPERTY(Ref<UITabBarItem>, selectedItem, setSelectedItem)

  PROPERTY(UIBarStyle, barStyle, setBarStyle)
  PROPERTY(bool, translucent, setTranslucent)
  PROPERTY(Ref<UIColor>, barTintColor, setBarTintColor)
  PROPERTY(Ref<UIImage>, backgroundImage, setBackgroundImage)

  CGSize sizeThatFits(CGSize size) const override { return {size.width, 49}; }
  void drawRect(CGRect rect) override;
  void layoutSubviews() override;
  void tintColorDidChange() override { itemChanged(); }
  void itemChanged() override { content_.setNeedsNewView(*this); }
  void press(const Ref<UIControl>& tab);
  OPERATION("press:", press)

 protected:
  void updateAppearance() override { itemChanged(); }

 private:
  Array items_;
  BarContent content_;
};
