// The bar at the top: the title of the current screen, its buttons, and the way back.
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

  // The last one shows, with a way back to the one before it.
  ACCESSORS(Array, items, setItems)
  void setItemsAnimated(const Array& items, bool animated);
  READONLY(Ref<UINavigationItem>, topItem)
  READONLY(Ref<UINavigationItem>, backItem)
  virtual Ref<UINavigationItem> popNavigationItemAnimated(bool animated);  // empty when there is none

  PROPERTY(UIBarStyle, barStyle, setBarStyle)
  PROPERTY(bool, translucent, setTranslucent)
  PROPERTY(Ref<UIColor>, barTintColor, setBarTintColor)  // of the background; tintColor is the buttons'
  PROPERTY(Ref<UIColor>, titleColor, setTitleColor)
  PROPERTY(Ref<UIImage>, shadowImage, setShadowImage)  // at the lower edge, in place of the line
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
  void animateItemChange(const Ref<UIView>& former, const Ref<UIView>& content);
  using Buttons = std::vector<Ref<UIBarButtonItem>>;
  static Buttons newButtons(const UINavigationItem& item);
  void fadeButtons(const Ref<UIView>& former, const Buttons& unseen);
  void addTitle(UIView& content, const UINavigationItem& item, CGRect room);
  void positionTitle(const Ref<UIView>& title);
  Ref<UIColor> textColor() const;

  Array items_;
  BarBackgrounds backgrounds_;
  BarContent content_;
  bool isNextAnimated_ = false, isNextDeeper_ = true;  // how the next content comes
  Weak<UIView> arriving_, leaving_;                    // contents that are on their way
  Weak<UIView> title_;                                 // the view in the title's place
  CGRect titleArea_;                                   // between the buttons
  bool isPositioningTitle_ = false;
};
