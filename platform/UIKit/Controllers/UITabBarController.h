// Shows one of several screens, selected with the tab bar at the bottom. Pressing the selected tab again pops its
// navigation controller to the root.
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
  ACCESSORS(uint64_t, selectedIndex, setSelectedIndex)  // NSNotFound if no tab is selected
  ACCESSORS(Ref<UIViewController>, selectedViewController, setSelectedViewController)
  READONLY(Ref<UITabBar>, tabBar)
  Array childViewControllers() const override { return viewControllers(); }

  void loadView() override;
  void viewWillAppear(bool animated) override;
  void tabBarDidSelectItem(const Ref<UITabBar>& bar, const Ref<UITabBarItem>& item) override;
  void updateTabs();  // call it when a controller's tabBarItem has changed

 private:
  friend class TabsView;
  void showSelectedScreen();
  void layOutShownView();

  Array controllers_;
  Ref<UIViewController> selected_, shown_;  // `shown_` changes once the transition to `selected_` begins
  ScreenChange transition_;
  Ref<UITabBar> bar_;
};
