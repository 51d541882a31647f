// The base class of most screens. `state` tells whether the screen is appearing, visible or disappearing, and a block
// can be set for each of these steps. The style sheet is applied to the screen when it first appears, and again after
// the sheet has changed. The navigation bar is styled each time that the screen appears.
//
//   auto about = controllerWithName<QWViewController>("About");
//   about->setViewDidLoadBlock([](auto& screen) { ... });
//   about->setRightButton(barButtonItemWithTitleStyleBlock("Done", UIBarButtonItemStyleBordered, [] { ... }));
#pragma once
#include "framework/Classes/UI/Public/Controllers/Containers/UIViewController+QWContainerViewController.h"
#include "platform/UIKit/Gestures/UIGestureRecognizer.h"

enum class QWBarSide;
class QWInlineDebuggerController;
class QWViewController;
class UILabel;

enum QWViewControllerState : int64_t {
  QWViewControllerStateNone = 1,
  QWViewControllerStateWillAppear = 2,
  QWViewControllerStateDidAppear = 4,
  QWViewControllerStateWillDisappear = 8,
  QWViewControllerStateDidDisappear = 16,
  QWViewControllerStateDidUnload = 32,
  QWViewControllerStateDidLoad = 64
};
// A bit mask of interface orientations. The bit for an orientation is `1 << orientation`.
enum QWInterfaceOrientation : int64_t {
  QWInterfaceOrientationPortrait = 2,
  QWInterfaceOrientationLandscape = 24,
  QWInterfaceOrientationAll = 26
};

using QWViewControllerBlock = std::function<void(const Ref<QWViewController>& controller)>;
using QWViewControllerAppearanceBlock = std::function<void(const Ref<QWViewController>& controller, bool animated)>;
using QWViewControllerOrientationBlock =
    std::function<void(const Ref<QWViewController>& controller, UIInterfaceOrientation orientation)>;
using QWViewControllerEditingBlock = std::function<void(bool editing)>;

class QWViewController : public UIViewController, public UIGestureRecognizerDelegate {
  OBJECT(QWViewController, UIViewController)
  void init(const String& nibName, const Ref<NSBundle>& bundle) override;
  virtual void postInit();         // sets the default values; overrides call the base class first
  PROPERTY(String, name, setName)  // style sheets select the screen by this name

  PROPERTY(QWViewControllerState, state, setState)
  READONLY(bool, isViewDisplayed)  // true from viewWillAppear until viewWillDisappear

  // Most of these blocks run in the function after which they are named: `viewDidLoadBlock` runs in `viewDidLoad`.
  // `viewWillAppearBlock` runs before the style sheet is applied, `viewWillAppearEndBlock` after it.
  // `orientationChangeBlock` runs within the animation of a rotation, `editingBlock` after `editing` has been set.
  PROPERTY(QWViewControllerAppearanceBlock, viewWillAppearBlock, setViewWillAppearBlock)
  PROPERTY(QWViewControllerAppearanceBlock, viewWillAppearEndBlock, setViewWillAppearEndBlock)
  PROPERTY(QWViewControllerAppearanceBlock, viewDidAppearBlock, setViewDidAppearBlock)
  PROPERTY(QWViewControllerAppearanceBlock, viewWillDisappearBlock, setViewWillDisappearBlock)
  PROPERTY(QWViewControllerAppearanceBlock, viewDidDisappearBlock, setViewDidDisappearBlock)
  PROPERTY(QWViewControllerBlock, viewDidLoadBlock, setViewDidLoadBlock)
  PROPERTY(QWViewControllerBlock, viewDidUnloadBlock, setViewDidUnloadBlock)
  PROPERTY(QWViewControllerBlock, deallocBlock, setDeallocBlock)  // runs while the controller can still be used
  PROPERTY(QWViewControllerOrientationBlock, orientationChangeBlock, setOrientationChangeBlock)
  PROPERTY(QWViewControllerEditingBlock, editingBlock, setEditingBlock)
  void viewWillAppear(bool animated) override;
  void viewDidAppear(bool animated) override;
  void viewWillDisappear(bool animated) override;
  void viewDidDisappear(bool animated) override;
  void viewDidLoad() override;
  void viewDidUnload() override;
  void dealloc() override;
  void setEditing(bool editing) override;
  void setEditingAnimated(bool editing, bool animated) override;

  PROPERTY(uint64_t, supportedInterfaceOrientations,
           setSupportedInterfaceOrientations)  // QWInterfaceOrientation values
  bool shouldAutorotateToInterfaceOrientation(UIInterfaceOrientation orientation) const override;
  void willAnimateRotationToInterfaceOrientationDuration(UIInterfaceOrientation to, double duration) override;

  bool isInListRow() const;  // a screen inside a row of a list doesn't change the bars
  bool disablesAutomaticKeyboardDismissal() const override { return false; }
  Ref<UINavigationController> navigationController() const override;  // the container's, if it has one

  // Buttons that the screen puts back into its navigation bar each time it appears, in case others have replaced them.
  ACCESSORS(Ref<UIBarButtonItem>, leftButton, setLeftButton)
  ACCESSORS(Ref<UIBarButtonItem>, rightButton, setRightButton)
  void setLeftButtonAnimated(const Ref<UIBarButtonItem>& button, bool animated);
  void setRightButtonAnimated(const Ref<UIBarButtonItem>& button, bool animated);

  // ---- style

  PROPERTY(bool, styleHasBeenApplied, setStyleHasBeenApplied)  // for the screen itself, not for the navigation bar
  virtual void applyStylesheet(bool animated);                 // styles the screen and its bars
  void reapplyStylesheet();                                    // styles them again, even if nothing has changed
  void applyStyleForController();

  // These functions style the navigation bar and the title and buttons of the screen's own `navigationItem`.
  virtual void applyStyleForNavigation();
  void applyStyleForLeftBarButtonItem();
  void applyStyleForRightBarButtonItem();
  void applyStyleForBackBarButtonItem();
  void applyStyleForToolbar();                              // includes its items; skipped if the toolbar is hidden
  virtual void observerNavigationChanges(bool /*done*/) {}  // called before (false) and after (true) a style is applied

  // Call these after replacing a button of the navigation item. The argument is ignored.
  void leftItemChanged(const Object&);
  void rightItemChanged(const Object&) { applyStyleForRightBarButtonItem(); }
  void backItemChanged(const Object&) { applyStyleForBackBarButtonItem(); }
  OPERATION("leftItemChanged:", leftItemChanged)
  OPERATION("rightItemChanged:", rightItemChanged)
  OPERATION("backItemChanged:", backItemChanged)
  void popViewController();  // the action of a back button that a style sheet defines
  OPERATION("popViewController", popViewController)

  void styleManagerDidUpdate(const Object& notification);
  void toolbarGetsDisplayed(const Object& notification);
  void toolbarGetsHidden(const Object& notification);
  OPERATION("styleManagerDidUpdate:", styleManagerDidUpdate)
  OPERATION("toolbarGetsDisplayed:", toolbarGetsDisplayed)
  OPERATION("toolbarGetsHidden:", toolbarGetsHidden)

  // Resizes the view that draws the background, so that it also fills the area behind a visible toolbar.
  virtual void adjustStyleViewWithToolbarHiddenAnimated(bool hidden, bool animated);
  virtual UIEdgeInsets navigationControllerTransparencyInsets() const;  // how far bars cover the view

  // The binding contexts of the navigation item and of the title. Their bindings are removed when the screen has
  // disappeared.
  PROPERTY(String, navigationItemsBindingContext, setNavigationItemsBindingContext)
  PROPERTY(String, navigationTitleBindingContext, setNavigationTitleBindingContext)

  // Lets developers inspect the screen while the application runs. The controller is created by its class name with
  // `initWithViewController:`, and receives `start` and `stop`. It is null if that class isn't linked.
  PROPERTY(Ref<QWInlineDebuggerController>, inlineDebuggerController, setInlineDebuggerController)

 protected:
  // Returns whether the label in the navigation bar shows this screen's title. For a container, that is only true for
  // the label that it created itself, because other labels belong to its children.
  virtual bool showsTitleIn(const Ref<UILabel>&) const { return true; }
  bool hasCreatedLabel(const Ref<UILabel>& label) const;
  MutableDictionary navigationBarStyle() const;  // the style sheet's entry for the navigation bar
  // Returns whether a temporary button currently replaces the screen's own button on this side of the navigation bar.
  virtual bool hasTemporaryButton(QWBarSide) const { return false; }

 private:
  void observeStyleAndToolbarChanges();
  void createInspector();
  void sendToInspector(Key operation, std::initializer_list<Object> arguments = {});
  void notifyNavigationChange(bool done);
  void setBarButton(Ref<UIBarButtonItem>& storedButton, const char* key, QWBarSide side,
                    const Ref<UIBarButtonItem>& button, bool animated);

  MutableDictionary applyStyleOnce();  // applies the screen's style unless that has been done
  void styleButtonsOnSide(QWBarSide side, const MutableDictionary& barStyle);
  void restyleButtonsOnSide(QWBarSide side);
  void styleBackButton(const MutableDictionary& barStyle, bool hasLeftButton);
  void createBackButton(const MutableDictionary& barStyle);
  void styleTitleView(const MutableDictionary& barStyle);
  void bindTitleLabel(const Ref<UILabel>& label);
  void resizeToFitBar(const Ref<UIView>& view) const;

  Ref<UIBarButtonItem> leftButton_, rightButton_;
  Weak<UILabel> createdTitleLabel_;
};

// These functions create screens of any class. `sheet` is the name of a style sheet without its extension.
template <std::derived_from<QWViewController> T>
Ref<T> controllerWithName(const String& name) {
  auto controller = make<T>();
  controller->setName(name);
  return controller;
}
template <std::derived_from<QWViewController> T>
Ref<T> controllerWithNameStylesheetFileName(const String& name, const String& sheet) {
  auto controller = controllerWithName<T>(name);
  stylesheetFileName.set(*controller, sheet);
  return controller;
}
template <std::derived_from<QWViewController> T>
Ref<T> controllerWithStylesheetFileName(const String& sheet) {
  return controllerWithNameStylesheetFileName<T>(nullptr, sheet);
}
