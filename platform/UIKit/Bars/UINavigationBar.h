// The bar at the top of a screen. It shows the title of the screen, its buttons and the back button.
#pragma once
#include "platform/UIKit/Bars/BarContent.h"
#include "platform/UIKit/Bars/UINavigationItem.h"

class UINavigationBar;

class UINavigationBarDelegate {
 public:
  using Bar = const Ref<UINavigationBar>&;
  using Item = const Ref<UINavigationItem>&;
  virtual bool navigationBarShouldPopItem(Bar, Item) { return true; }
  virtual void navigationBarDidPopItem(Bar, Item) {}

 protected:
  ~UINavigationBarDelegate() = default;
};

class UINavigationBar : public UIView, public UIBarItemOwner {
  OBJECT(UINavigationBar, UIView)
  UINavigationBar();
  void init(CGRect frame) override;
  PROPERTY(Weak<UINavigationBarDelegate>, delegate, setDelegate)

  // The bar shows the last item, with a back button that leads to the item before it.
  ACCESSORS(Array, items, setItems)
  void setItemsAnimated(const Array& items, bool animated);
  READONLY(Ref<UINavigationItem>, topItem)
  READONLY(Ref<UINavigationItem>, backItem)
  // Returns null if there is no item, or if the delegate refuses.
  virtual Ref<UINavigationItem> popNavigationItemAnimated(bool animated);

  PROPERTY(UIBarStyle, barStyle, setBarStyle)
  PROPERTY(bool, translucent, setTranslucent)
  PROPERTY(Ref<UIColor>, barTintColor, setBarTintColor)  // colour of the background. Buttons use `tintColor`
  PROPERTY(Ref<UIColor>, titleColor, setTitleColor)
  PROPERTY(Ref<UIImage>, shadowImage, setShadowImage)  // drawn at the lower edge, instead of the line
  void setBackgroundImageForBarMetrics(const Ref<UIImage>& image, UIBarMetrics metrics);
  Ref<UIImage> backgroundImageForBarPositionBarMetrics(UIBarPosition position, UIBarMetrics metrics) const;
  void setBackgroundImageForBarPositionBarMetrics(const Ref<UIImage>& image, UIBarPosition position,
                                                  UIBarMetrics metrics);

  CGSize sizeThatFits(CGSize size) const override;
  void drawRect(CGRect rect) override;
  void layoutSubviews() override;
  void itemChanged() override;
  void observeValueForKeyPathOfObjectChangeContext(Key keyPath, const Object& object, const NSKeyValueChange& change,
                                                   const void* context) override;
  void goBack();
  OPERATION("goBack", goBack)

 protected:
  void updateAppearance() override { itemChanged(); }

 private:
  void addItemViews(UIView& content);
  void animateItemChange(const Ref<UIView>& previous, const Ref<UIView>& content);
  using Buttons = std::vector<Ref<UIBarButtonItem>>;
  static Buttons buttonsNotYetShown(const UINavigationItem& item);
  void fadeButtons(const Ref<UIView>& previous, const Buttons& added);
  void addTitle(UIView& content, const UINavigationItem& item, CGRect area);
  void positionTitle(const Ref<UIView>& title);
  Ref<UIColor> textColor() const;

  Array items_;
  BarBackgroundImages backgrounds_;
  BarContent content_;
  bool isNextAnimated_ = false, isNextDeeper_ = true;  // whether the next content is animated, and in which direction
  Weak<UIView> incomingContent_, outgoingContent_;     // the contents that slide in and out during an animation
  Weak<UIView> title_;                                 // the title view of the current item, if it has one
  CGRect titleArea_;                                   // the area between the buttons
  bool isPositioningTitle_ = false;
};
