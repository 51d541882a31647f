// Shows the top screen of a stack, below a navigation bar with a back button.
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

  // The stack starts with the root, which is never popped: the pop functions return null if only the root is left.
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
  READONLY(Ref<UIViewController>, visibleViewController)  // the presented controller, or else the top one
  Array childViewControllers() const override { return viewControllers(); }
  Ref<UITabBarItem> tabBarItem() const override;  // the root's, unless this one has a title or an image

  // A swipe from the left edge pops the top screen, unless its navigation item hides the back button.
  READONLY(Ref<UIGestureRecognizer>, interactivePopGestureRecognizer)
  void handleBackSwipe();
  OPERATION("handleBackSwipe", handleBackSwipe)

  // The toolbar shows the items of the top controller.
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
  bool navigationBarShouldPopItem(Bar bar, Item item) override;  // the back button was pressed

 private:
  friend class NavigationView;
  // The top screen is popped as soon as a swipe begins, and put back on the stack if the swipe is cancelled.
  bool canSwipeBack() const;
  void beginSwipeBack();
  void endSwipeBack(bool pops);
  void cancelSwipeBack();
  void putSwipedScreenBack();

  void showStack(const Array& stack, bool animated);
  void updateBarItems(bool animated);
  void replaceShownScreen(const Ref<UIViewController>& to, CGFloat startOffset, bool animated,
                          const ScreenChange::Step& then);
  void insertScreenView();
  void layOutWithPendingAnimation();
  void layOutBarsAndScreen();
  CGRect setBarInsetsAndReturnFrame(
      UIViewController& controller) const;  // sets its bar insets, and returns its view's frame
  void setBarHidden(bool& state, const char* key, const Ref<UIView>& bar, bool hidden, bool animated);

  Array stack_;
  Ref<UIViewController> shown_;  // the top controller, once the transition to it has begun
  Ref<UINavigationBar> bar_;
  Ref<UIToolbar> toolbar_;
  bool barHidden_ = false, toolbarHidden_ = true;
  bool animatesNextLayout_ = false;  // because a bar is shown or hidden with an animation
  ScreenChange transition_;
  Ref<UIGestureRecognizer> swipeRecognizer_;
  std::shared_ptr<struct SwipedScreen> swipedScreen_;     // the screen that follows the finger
  std::shared_ptr<struct SwipedScreen> returningScreen_;  // the screen that slides back after a cancelled swipe
};

EXCHANGEABLE(&UINavigationController::pushViewControllerAnimated)
EXCHANGEABLE(&UINavigationController::popViewControllerAnimated)
EXCHANGEABLE(&UINavigationController::popToViewControllerAnimated)
EXCHANGEABLE(&UINavigationController::popToRootViewControllerAnimated)
EXCHANGEABLE(&UINavigationController::setToolbarHidden)
EXCHANGEABLE(&UINavigationController::setToolbarHiddenAnimated)
