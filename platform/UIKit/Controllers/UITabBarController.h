// Screens side by side, one of which shows; tabs at the bottom choose it. The tab of the one that shows leads back to
// where its navigation begins.
#pragma once
#include "platform/UIKit/Bars/UITabBar.h"
#include "platform/UIKit/Controllers/UIViewController.h"

class UITabBarControllerDelegate {
 public:
  using Tabs = const Ref<UITabBarController>&;
  using Chosen = const Ref<UIViewController>&;
  virtual bool tabBarControllerShouldSelectViewController(Tabs, Chosen) { return true; }
  virtual void tabBarControllerDidSelectViewController(Tabs, Chosen) {}

 protected:
  ~UITabBarControllerDelegate() = default;
};

class UITabBarController : public UIViewController, public UITabBarDelegate {
  OBJECT(UITabBarController, UIViewController)
  UITabBarController();
  void init(const String& nibName, const Ref<NSBundle>& bundle) override;
  PROPERTY(Weak<UITabBarControllerDelegate>, delegate, setDelegate)

  ACCESSORS(Array, viewControllers, setViewControllers)
  void setViewControllersAnimated(const Array& controllers, bool) { setViewControllers(controllers); }
  ACCESSORS(uint64_t, selectedIndex, setSelectedIndex)  // NSNotFound while there is none
  ACCESSORS(Ref<UIViewController>, selectedViewController, setSelectedViewController)
  READONLY(Ref<UITabBar>, tabBar)
  Array childViewControllers() const override { return viewControllers(); }

  void loadView() override;
  void viewWillAppear(bool animated) override;
  void tabBarDidSelectItem(const Ref<UITabBar>& bar, const Ref<UITabBarItem>& item) override;
  void showItems();  // the tabs, as the controllers have them now

 private:
  friend class TabsView;
  void exchangeShown();
  void placeSelected();

  Array controllers_;
  Ref<UIViewController> selected_, shown_;
  ScreenChange exchange_;
  Ref<UITabBar> bar_;
};
