// A stack of screens: the top one shows, below a bar that leads back.
#pragma once
#include "platform/UIKit/Bars/UINavigationBar.h"
#include "platform/UIKit/Bars/UIToolbar.h"
#include "platform/UIKit/Controllers/UIViewController.h"

class UINavigationControllerDelegate {
 public:
  using Navigation = const Ref<UINavigationController>&;
  using Shown = const Ref<UIViewController>&;
  virtual void navigationControllerWillShowViewControllerAnimated(Navigation, Shown, bool) {}
  virtual void navigationControllerDidShowViewControllerAnimated(Navigation, Shown, bool) {}

 protected:
  ~UINavigationControllerDelegate() = default;
};

class UINavigationController : public UIViewController, public UINavigationBarDelegate {
  OBJECT(UINavigationController, UIViewController)
  UINavigationController();
  void init(const String& nibName, const Ref<NSBundle>& bundle) override;
  void init(const Ref<UIViewController>& rootViewController);
  PROPERTY(Weak<UINavigationControllerDelegate>, delegate, setDelegate)

  // The stack, from the root up. These four can be exchanged. The root is never popped: nothing is answered then.
  virtual void pushViewControllerAnimated(const Ref<UIViewController>& controller, bool animated);
  virtual Ref<UIViewController> popViewControllerAnimated(bool animated);
  virtual Array popToViewControllerAnimated(const Ref<UIViewController>& controller, bool animated);
  virtual Array popToRootViewControllerAnimated(bool animated);
  OPERATION("pushViewController:animated:", pushViewControllerAnimated)
  OPERATION("popViewControllerAnimated:", popViewControllerAnimated)
  OPERATION("popToViewController:animated:", popToViewControllerAnimated)
  OPERATION("popToRootViewControllerAnimated:", popToRootViewControllerAnimated)
  ACCESSORS(Array, viewControllers, setViewControllers)
  void setViewControllersAnimated(const Array& controllers, bool animated);
  READONLY(Ref<UIViewController>, topViewController)
  READONLY(Ref<UIViewController>, visibleViewController)  // what is presented over it, or the top one
  Array childViewControllers() const override { return viewControllers(); }
  Ref<UITabBarItem> tabBarItem() const override;  // the root's, unless its own says something

  // A finger that comes in from the left edge pulls the top screen away, where that one shows a way back.
  READONLY(Ref<UIGestureRecognizer>, interactivePopGestureRecognizer)
  void followFinger();
  OPERATION("followFinger", followFinger)

  // The bars. The toolbar shows the items of the top controller.
  READONLY(Ref<UINavigationBar>, navigationBar)
  ACCESSORS(bool, navigationBarHidden, setNavigationBarHidden)
  virtual void setNavigationBarHiddenAnimated(bool hidden, bool animated);
  READONLY(Ref<UIToolbar>, toolbar)
  ACCESSORS(bool, toolbarHidden, setToolbarHidden)
  virtual void setToolbarHiddenAnimated(bool hidden, bool animated);
  OPERATION("setToolbarHidden:", setToolbarHidden)
  OPERATION("setToolbarHidden:animated:", setToolbarHiddenAnimated)

  void loadView() override;
  void viewWillAppear(bool animated) override;
  bool navigationBarShouldPopItem(Bar bar, Item item) override;  // the way back was pressed

 private:
  friend class NavigationView;
  bool mayBePulled() const;
  void beginPull();
  void endPull(bool leaves);
  void takeBack();
  void comeBack();

  void show(const Array& stack, bool animated);
  void showItems(bool animated);
  void exchangeTop(const Ref<UIViewController>& to, CGFloat begin, bool animated, const ScreenChange::Step& then);
  void placeTop();
  void layOut();
  void arrange();
  CGRect frameOf(UIViewController& controller) const;
  void hideBar(bool& state, const char* key, const Ref<UIView>& bar, bool hidden, bool animated);

  Array stack_;
  Ref<UIViewController> shown_;  // the top one, as soon as it has begun to come
  Ref<UINavigationBar> bar_;
  Ref<UIToolbar> toolbar_;
  bool barHidden_ = false, toolbarHidden_ = true;
  bool barsMove_ = false;  // with the next layout
  ScreenChange movement_;
  Ref<UIGestureRecognizer> swipe_;
  std::shared_ptr<struct PulledScreen> pull_;  // while a finger has the top screen
  std::shared_ptr<struct PulledScreen> returning_;
};

EXCHANGEABLE(&UINavigationController::pushViewControllerAnimated)
EXCHANGEABLE(&UINavigationController::popViewControllerAnimated)
EXCHANGEABLE(&UINavigationController::popToViewControllerAnimated)
EXCHANGEABLE(&UINavigationController::popToRootViewControllerAnimated)
EXCHANGEABLE(&UINavigationController::setToolbarHidden)
EXCHANGEABLE(&UINavigationController::setToolbarHiddenAnimated)
