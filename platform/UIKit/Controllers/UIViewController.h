// Manages one screen: creates its view on first use, and is notified when the view appears and disappears.
#pragma once
#include "platform/UIKit/Application/UIApplication.h"
#include "platform/UIKit/Views/ScreenAppearance.h"
#include "platform/UIKit/Views/ScreenChange.h"

class NSBundle;
class UIBarButtonItem;
class UINavigationController;
class UINavigationItem;
class UIScrollView;
class UITabBarController;
class UITabBarItem;

enum UIRectEdge : uint64_t {
  UIRectEdgeNone = 0,
  UIRectEdgeTop = 1,
  UIRectEdgeLeft = 2,
  UIRectEdgeBottom = 4,
  UIRectEdgeRight = 8,
  UIRectEdgeAll = 15
};
enum UIModalPresentationStyle : int64_t {
  UIModalPresentationFullScreen,
  UIModalPresentationPageSheet,
  UIModalPresentationFormSheet,
  UIModalPresentationCurrentContext
};
enum UIStatusBarStyle : int64_t {
  UIStatusBarStyleDefault,
  UIStatusBarStyleLightContent,
  UIStatusBarStyleBlackTranslucent = UIStatusBarStyleLightContent,  // the older name
  UIStatusBarStyleBlackOpaque
};
enum UIStatusBarAnimation : int64_t { UIStatusBarAnimationNone, UIStatusBarAnimationFade, UIStatusBarAnimationSlide };

// One bit for each UIInterfaceOrientation.
inline constexpr uint64_t UIInterfaceOrientationMaskPortrait = 2, UIInterfaceOrientationMaskPortraitUpsideDown = 4,
                          UIInterfaceOrientationMaskLandscape = 24, UIInterfaceOrientationMaskAllButUpsideDown = 26,
                          UIInterfaceOrientationMaskAll = 30;

class UIViewController : public UIResponder, public UIViewOwner {
  OBJECT(UIViewController, UIResponder)
  UIViewController();
  void init() override;  // calls the overload below
  virtual void init(const String& nibName, const Ref<NSBundle>& bundle);
  READONLY(String, nibName)

  // `view()` loads the view if necessary.
  ACCESSORS(Ref<UIView>, view, setView)
  virtual bool isViewLoaded() const { return bool(view_); }
  virtual void loadView();  // sets an empty view; subclasses override it to create their own
  virtual void viewDidLoad() {}
  virtual void viewDidUnload() {}
  virtual void didReceiveMemoryWarning() {}
  OPERATION("loadView", loadView)
  OPERATION("viewDidLoad", viewDidLoad)

  // Called in the order that ScreenAppearance.h describes, also when the view is simply added to a window. If a
  // container calls one of them itself, it isn't called again.
  virtual void viewWillAppear(bool animated);
  virtual void viewDidAppear(bool animated);
  virtual void viewWillDisappear(bool animated);
  virtual void viewDidDisappear(bool animated);
  OPERATION("viewWillAppear:", viewWillAppear)
  OPERATION("viewDidAppear:", viewDidAppear)
  OPERATION("viewWillDisappear:", viewWillDisappear)
  OPERATION("viewDidDisappear:", viewDidDisappear)
  // A container calls the first function before it moves a child's view, and the second one after the animation.
  void beginAppearanceTransitionAnimated(bool isAppearing, bool animated);
  void endAppearanceTransition();
  virtual bool shouldAutomaticallyForwardAppearanceMethods() const { return true; }
  bool isShown() const { return appearance_.isShown(); }          // from viewWillAppear until viewWillDisappear
  bool hasAppeared() const { return appearance_.hasAppeared(); }  // from viewDidAppear until viewWillDisappear
  bool isTransitioningIn() const override { return appearance_.isTransitioningIn(); }
  bool isTransitioningOut() const override { return appearance_.isTransitioningOut(); }
  bool hasJustAppearedByItself() const override;

  // Called before and after each layout of the view.
  void viewWillLayoutSubviews() override {}
  void viewDidLayoutSubviews() override {}

  // Used by the bars and containers around this controller.
  ACCESSORS(String, title, setTitle, Copy)
  READONLY(Ref<UINavigationItem>, navigationItem)
  ACCESSORS(Ref<UITabBarItem>, tabBarItem, setTabBarItem)
  ACCESSORS(Array, toolbarItems, setToolbarItems)
  virtual void setToolbarItemsAnimated(const Array& items, bool animated);
  PROPERTY(CGSize, preferredContentSize, setPreferredContentSize)
  ACCESSORS(CGSize, contentSizeForViewInPopover, setContentSizeForViewInPopover)  // the older name of the above
  PROPERTY(UIRectEdge, edgesForExtendedLayout, setEdgesForExtendedLayout)         // where the view extends under bars
  PROPERTY(bool, automaticallyAdjustsScrollViewInsets, setAutomaticallyAdjustsScrollViewInsets)
  ACCESSORS(bool, wantsFullScreenLayout, setWantsFullScreenLayout)  // no effect: edgesForExtendedLayout replaces it
  void setBarInsets(UIEdgeInsets insets);  // the parts of the view under bars: its scroll view gets matching insets

  ACCESSORS(bool, editing, setEditing)  // doesn't call an overridden setEditingAnimated()
  virtual void setEditingAnimated(bool editing, bool animated);

  // A controller owns its children. A child has one parent at a time, which adds and positions the child's view.
  READONLY(Array, childViewControllers)
  READONLY(Ref<UIViewController>, parentViewController)
  virtual void addChildViewController(const Ref<UIViewController>& child);
  virtual void removeFromParentViewController();
  virtual void willMoveToParentViewController(const Ref<UIViewController>&) {}
  virtual void didMoveToParentViewController(const Ref<UIViewController>&) {}
  READONLY(Ref<UINavigationController>, navigationController)  // the nearest ancestor of that class
  READONLY(Ref<UITabBarController>, tabBarController)

  // Shows `controller` over the whole window, or on a tablet as a sheet, if its `modalPresentationStyle` says so.
  using Completion = const std::function<void()>&;
  virtual void presentViewControllerAnimatedCompletion(const Ref<UIViewController>& controller, bool animated,
                                                       Completion completion);
  // Dismisses `presentedViewController()` and everything in front of it. If it is null, dismisses the presented
  // controller that this one belongs to.
  virtual void dismissViewControllerAnimatedCompletion(bool animated, Completion completion);
  // Runs `change`, usually at once. If this controller or one in front of it is just starting or ending a transition,
  // `change` runs after that.
  void queueChange(const ScreenChange::Step& change);
  READONLY(Ref<UIViewController>, presentedViewController)
  READONLY(Ref<UIViewController>, presentingViewController)
  PROPERTY(UIModalPresentationStyle, modalPresentationStyle, setModalPresentationStyle)
  // The older names of the functions above.
  READONLY(Ref<UIViewController>, modalViewController)
  void presentModalViewControllerAnimated(const Ref<UIViewController>& controller, bool animated);
  void dismissModalViewControllerAnimated(bool animated);

  // Rotation of the device. The base class forwards `will...` and `did...` to the children whose views are in its view.
  // Covered controllers aren't notified: they are resized when they reappear.
  READONLY(UIInterfaceOrientation, interfaceOrientation)
  virtual bool shouldAutorotate() const { return true; }
  virtual bool shouldAutorotateToInterfaceOrientation(UIInterfaceOrientation orientation) const;
  virtual uint64_t supportedInterfaceOrientations() const;
  virtual void willRotateToInterfaceOrientationDuration(UIInterfaceOrientation to, double duration);
  virtual void willAnimateRotationToInterfaceOrientationDuration(UIInterfaceOrientation to, double duration);
  virtual void didRotateFromInterfaceOrientation(UIInterfaceOrientation from);
  OPERATION("willRotateToInterfaceOrientation:duration:", willRotateToInterfaceOrientationDuration)

  READONLY(UIStatusBarStyle, preferredStatusBarStyle)
  READONLY(bool, prefersStatusBarHidden)
  READONLY(UIStatusBarAnimation, preferredStatusBarUpdateAnimation)
  READONLY(bool, disablesAutomaticKeyboardDismissal)

  Ref<UIResponder> nextResponder() const override;
  void viewWillMoveToWindow(const Ref<UIWindow>& window) override;
  void viewDidMoveToWindow() override;
  void viewIsLaidOut() override;

 protected:
  void dealloc() override;
  Array children() const;  // all children, even if a subclass overrides childViewControllers()

  // A sheet leaves the presenting controller visible. Other presented controllers cover it completely.
  virtual bool isPresentedAsSheet() const;
  virtual CGRect presentedFrameIn(CGRect bounds) const;
  virtual void layOutPresentedView(CGRect bounds, bool isDismissed);  // isDismissed: below the screen

 private:
  friend class SheetShade;
  friend struct ChildExchange;
  using Notifier = ScreenAppearance::Notifier;
  void beginTransition(bool appears, bool animated, Notifier teller);
  void endTransition(Notifier teller);
  void callAppearanceMethod(void (UIViewController::*method)(bool animated));
  void ignoreTapsBriefly();  // taps still work if a touch has caused the change of screens
  bool isNotifiedFromOutside() const;
  void updateVisibilityForWindow(const Ref<UIWindow>& window);
  Array embeddedChildren() const;  // those whose views are in this controller's view
  Array rotatingChildren() const;
  Ref<UIViewController> outermostController() const;
  void suspendTyping();
  void adjustScrollViewInsets();
  void startPresenting(const Ref<UIViewController>& controller, bool animated, Completion completion);
  void dismissPresented(bool animated, Completion completion);
  void removeIntermediateController(const Ref<UIViewController>& controller);
  void reappearBehind(const Ref<UIView>& superview, const Ref<UIViewController>& leaving, bool animated);

  ScreenAppearance appearance_;
  double unseenUntil_ = 0;
  bool editing_ = false, wantsFullScreenLayout_ = false;
  bool isRotating_ = false;  // between willRotate... and didRotate...
  String nibName_, title_;
  Ref<UIView> view_;
  Ref<UIView> shade_;                     // darkens the screen behind the sheet that this controller presents
  Weak<UIResponder> suspendedResponder_;  // gets the focus back after a dismissal
  Ref<UINavigationItem> navigationItem_;
  Ref<UITabBarItem> tabBarItem_;
  Array toolbarItems_;
  std::vector<Ref<UIViewController>> children_;
  Weak<UIViewController> parent_, presenting_;
  Ref<UIViewController> presented_;
  ScreenChange presentation_;
  UIEdgeInsets barInsets_, appliedInsets_;  // appliedInsets_ have been added to adjustedScrollView_
  Weak<UIScrollView> adjustedScrollView_;
};

EXCHANGEABLE(&UIViewController::loadView)
EXCHANGEABLE(&UIViewController::interfaceOrientation)
EXCHANGEABLE(&UIViewController::disablesAutomaticKeyboardDismissal)
EXCHANGEABLE(&UIViewController::wantsFullScreenLayout)
EXCHANGEABLE(&UIViewController::willRotateToInterfaceOrientationDuration)
