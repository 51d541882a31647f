// Runs one screen: it makes its view when somebody first asks for it, and is told when that view comes and goes.
#pragma once
#include "platform/UIKit/Application/UIApplication.h"
#include "platform/UIKit/Views/ScreenChange.h"
#include "platform/UIKit/Views/ScreenStay.h"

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
  void init() override;  // ends in the one below
  virtual void init(const String& nibName, const Ref<NSBundle>& bundle);
  READONLY(String, nibName)

  // The view. Reading it loads it.
  ACCESSORS(Ref<UIView>, view, setView)
  virtual bool isViewLoaded() const { return bool(view_); }
  virtual void loadView();  // sets a plain one, unless a subclass makes its own
  virtual void viewDidLoad() {}
  virtual void viewDidUnload() {}
  virtual void didReceiveMemoryWarning() {}
  OPERATION("loadView", loadView)
  OPERATION("viewDidLoad", viewDidLoad)

  // Coming and going, told as ScreenStay.h describes, also when the view is just put into a window. Containers may send
  // them by hand; whoever has been told is not told again.
  virtual void viewWillAppear(bool animated);
  virtual void viewDidAppear(bool animated);
  virtual void viewWillDisappear(bool animated);
  virtual void viewDidDisappear(bool animated);
  OPERATION("viewWillAppear:", viewWillAppear)
  OPERATION("viewDidAppear:", viewDidAppear)
  OPERATION("viewWillDisappear:", viewWillDisappear)
  OPERATION("viewDidDisappear:", viewDidDisappear)
  // For containers that move a child's view: the first before, the second when it has arrived.
  void beginAppearanceTransitionAnimated(bool isAppearing, bool animated);
  void endAppearanceTransition();
  virtual bool shouldAutomaticallyForwardAppearanceMethods() const { return true; }
  bool isShown() const { return stay_.isShown(); }
  bool isHere() const { return stay_.isHere(); }
  bool isComing() const override { return stay_.isComing(); }
  bool isLeaving() const override { return stay_.isLeaving(); }
  bool isUnseen() const override;

  // Around each layout of the view.
  void viewWillLayoutSubviews() override {}
  void viewDidLayoutSubviews() override {}

  // What bars and containers show of it.
  ACCESSORS(String, title, setTitle, Copy)
  READONLY(Ref<UINavigationItem>, navigationItem)
  ACCESSORS(Ref<UITabBarItem>, tabBarItem, setTabBarItem)
  ACCESSORS(Array, toolbarItems, setToolbarItems)
  virtual void setToolbarItemsAnimated(const Array& items, bool animated);
  PROPERTY(CGSize, preferredContentSize, setPreferredContentSize)
  ACCESSORS(CGSize, contentSizeForViewInPopover, setContentSizeForViewInPopover)  // its older name
  PROPERTY(UIRectEdge, edgesForExtendedLayout, setEdgesForExtendedLayout)         // where it lies under bars
  PROPERTY(bool, automaticallyAdjustsScrollViewInsets, setAutomaticallyAdjustsScrollViewInsets)
  ACCESSORS(bool, wantsFullScreenLayout, setWantsFullScreenLayout)  // from version 7 on, the edges count
  void setBarInsets(UIEdgeInsets insets);  // what bars cover of the view: a scroll view there keeps its content clear

  ACCESSORS(bool, editing, setEditing)  // neither of the two calls the other
  virtual void setEditingAnimated(bool editing, bool animated);

  // Children are owned, and belong to one parent at a time. Their views are for the parent to place.
  READONLY(Array, childViewControllers)
  READONLY(Ref<UIViewController>, parentViewController)
  virtual void addChildViewController(const Ref<UIViewController>& child);
  virtual void removeFromParentViewController();
  virtual void willMoveToParentViewController(const Ref<UIViewController>&) {}
  virtual void didMoveToParentViewController(const Ref<UIViewController>&) {}
  READONLY(Ref<UINavigationController>, navigationController)  // the nearest around it
  READONLY(Ref<UITabBarController>, tabBarController)

  // Another controller over the whole window, or as a sheet on a tablet.
  using Completion = const std::function<void()>&;
  virtual void presentViewControllerAnimatedCompletion(const Ref<UIViewController>& controller, bool animated,
                                                       Completion completion);
  // Closes what this one or its parents present, or else the presentation that this one is in.
  virtual void dismissViewControllerAnimatedCompletion(bool animated, Completion completion);
  // Runs the change when all that comes and goes in front of this one has begun to: at once, as a rule.
  void changeInTurn(const ScreenChange::Step& change);
  READONLY(Ref<UIViewController>, presentedViewController)
  READONLY(Ref<UIViewController>, presentingViewController)
  PROPERTY(UIModalPresentationStyle, modalPresentationStyle, setModalPresentationStyle)
  // The older names.
  READONLY(Ref<UIViewController>, modalViewController)
  void presentModalViewControllerAnimated(const Ref<UIViewController>& controller, bool animated);
  void dismissModalViewControllerAnimated(bool animated);

  // Turning with the device. The inherited bodies tell the children on the screen, and these hear of the end too,
  // wherever they are by then. Whoever is covered finds its new size when it comes back.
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
  Array children() const;  // as they are now, whatever a subclass answers for its list

  // How it lies over the controller that presents it: all over it, or as a sheet that leaves it in sight.
  virtual bool showsSheet() const;
  virtual CGRect frameIn(CGRect room) const;
  virtual void placeInRoom(CGRect room, bool away);  // away: where it comes from, and where it leaves to

 private:
  friend class SheetShade;
  friend struct ChildExchange;
  using Teller = ScreenStay::Teller;
  void begin(bool appears, bool animated, Teller teller);
  void end(Teller teller);
  void tell(void (UIViewController::*step)(bool animated));
  void showsSomethingNew();
  bool isToldByHand() const;
  void followTo(const Ref<UIWindow>& window);
  Array childrenInView() const;
  Array turningChildren() const;
  Ref<UIViewController> outermost() const;
  void stopTyping();
  void keepClearOfBars();
  void present(const Ref<UIViewController>& shown, bool animated, Completion completion);
  void close(bool animated, Completion completion);
  void passBy(const Ref<UIViewController>& between);
  void returnTo(const Ref<UIView>& stage, const Ref<UIViewController>& leaving, bool animated);

  ScreenStay stay_;
  double unseenUntil_ = 0;
  bool editing_ = false, wantsFullScreenLayout_ = false;
  bool turns_ = false;  // it was told that the device turns, and waits for the end
  String nibName_, title_;
  Ref<UIView> view_;
  Ref<UIView> shade_;         // under a sheet that this one presents
  Weak<UIResponder> typing_;  // what was typed in until something else was presented
  Ref<UINavigationItem> navigationItem_;
  Ref<UITabBarItem> tabBarItem_;
  Array toolbarItems_;
  std::vector<Ref<UIViewController>> children_;
  Weak<UIViewController> parent_, presenting_;
  Ref<UIViewController> presented_;
  ScreenChange change_;
  UIEdgeInsets barInsets_, keptClear_;  // what bars cover, and how much of it a scroll view knows
  Weak<UIScrollView> keptClearIn_;
};

EXCHANGEABLE(&UIViewController::loadView)
EXCHANGEABLE(&UIViewController::interfaceOrientation)
EXCHANGEABLE(&UIViewController::disablesAutomaticKeyboardDismissal)
EXCHANGEABLE(&UIViewController::wantsFullScreenLayout)
EXCHANGEABLE(&UIViewController::willRotateToInterfaceOrientationDuration)
