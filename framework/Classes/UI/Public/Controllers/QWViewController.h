// The base of all screens. It says where it stands between coming and going, runs a block at each step, and is styled
// by its sheet: itself when it first comes, and again when the sheet has changed; the navigation bar each time.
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
// A bit for each UIInterfaceOrientation.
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
  virtual void postInit();         // the defaults; subclasses add theirs after the base's
  PROPERTY(String, name, setName)  // sheets address it by this one

  PROPERTY(QWViewControllerState, state, setState)
  READONLY(bool, isViewDisplayed)  // from the moment before it comes until the moment before it goes

  // Each step is a block and an operation. The first one runs before the screen is styled, the next one afterwards.
  PROPERTY(QWViewControllerAppearanceBlock, viewWillAppearBlock, setViewWillAppearBlock)
  PROPERTY(QWViewControllerAppearanceBlock, viewWillAppearEndBlock, setViewWillAppearEndBlock)
  PROPERTY(QWViewControllerAppearanceBlock, viewDidAppearBlock, setViewDidAppearBlock)
  PROPERTY(QWViewControllerAppearanceBlock, viewWillDisappearBlock, setViewWillDisappearBlock)
  PROPERTY(QWViewControllerAppearanceBlock, viewDidDisappearBlock, setViewDidDisappearBlock)
  PROPERTY(QWViewControllerBlock, viewDidLoadBlock, setViewDidLoadBlock)
  PROPERTY(QWViewControllerBlock, viewDidUnloadBlock, setViewDidUnloadBlock)
  PROPERTY(QWViewControllerBlock, deallocBlock, setDeallocBlock)  // the screen is still whole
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

  PROPERTY(uint64_t, supportedInterfaceOrientations, setSupportedInterfaceOrientations)  // of QWInterfaceOrientation
  bool shouldAutorotateToInterfaceOrientation(UIInterfaceOrientation orientation) const override;
  void willAnimateRotationToInterfaceOrientationDuration(UIInterfaceOrientation to, double duration) override;

  bool isInListRow() const;  // in the content of a row, which leaves the bars alone
  bool disablesAutomaticKeyboardDismissal() const override { return false; }
  Ref<UINavigationController> navigationController() const override;  // the one around its container, first of all

  // Buttons that the screen puts into its navigation bar again whenever it comes. Others may stand there meanwhile.
  ACCESSORS(Ref<UIBarButtonItem>, leftButton, setLeftButton)
  ACCESSORS(Ref<UIBarButtonItem>, rightButton, setRightButton)
  void setLeftButtonAnimated(const Ref<UIBarButtonItem>& button, bool animated);
  void setRightButtonAnimated(const Ref<UIBarButtonItem>& button, bool animated);

  // ---- its style

  PROPERTY(bool, styleHasBeenApplied, setStyleHasBeenApplied)  // its own: not that of the bar
  virtual void applyStylesheet(bool animated);                 // all of it, as when it comes
  void reapplyStylesheet();                                    // the same at once and from scratch, once it is loaded
  void applyStyleForController();

  // The bar, its buttons and the title. What is styled is first of all the screen's own navigation item.
  virtual void applyStyleForNavigation();
  void applyStyleForLeftBarButtonItem();
  void applyStyleForRightBarButtonItem();
  void applyStyleForBackBarButtonItem();
  void applyStyleForToolbar();                              // and the items in it, while it shows
  virtual void observerNavigationChanges(bool /*done*/) {}  // around the changes that a style makes there

  // For those who exchange a button. The argument doesn't count.
  void leftItemChanged(const Object&);
  void rightItemChanged(const Object&) { applyStyleForRightBarButtonItem(); }
  void backItemChanged(const Object&) { applyStyleForBackBarButtonItem(); }
  OPERATION("leftItemChanged:", leftItemChanged)
  OPERATION("rightItemChanged:", rightItemChanged)
  OPERATION("backItemChanged:", backItemChanged)
  void popViewController();  // what the way back does that a style brings
  OPERATION("popViewController", popViewController)

  void styleManagerDidUpdate(const Object& notification);
  void toolbarGetsDisplayed(const Object& notification);
  void toolbarGetsHidden(const Object& notification);
  OPERATION("styleManagerDidUpdate:", styleManagerDidUpdate)
  OPERATION("toolbarGetsDisplayed:", toolbarGetsDisplayed)
  OPERATION("toolbarGetsHidden:", toolbarGetsHidden)

  // The view that draws the background reaches below a toolbar.
  virtual void adjustStyleViewWithToolbarHiddenAnimated(bool hidden, bool animated);
  virtual UIEdgeInsets navigationControllerTransparencyInsets() const;  // what bars cover of the view

  // The contexts of what is bound to its navigation item, and of what its title is bound to. Both end when it has gone.
  PROPERTY(String, navigationItemsBindingContext, setNavigationItemsBindingContext)
  PROPERTY(String, navigationTitleBindingContext, setNavigationTitleBindingContext)

  // Answers questions about the screen while the application runs. It is made by its name, with
  // initWithViewController:, and told to start and stop; there is none where its class is missing.
  PROPERTY(Ref<QWInlineDebuggerController>, inlineDebuggerController, setInlineDebuggerController)

 protected:
  // Whether a label in the title's place follows the screen's title. A container shows those of others there: it
  // answers for the one that it has made.
  virtual bool showsTitleIn(const Ref<UILabel>&) const { return true; }
  bool hasCreatedLabel(const Ref<UILabel>& label) const;
  MutableDictionary navigationBarStyle() const;  // the sheet's, for the bar around this screen
  // Whether the screen shows another button there for now, behind which its own one waits.
  virtual bool hasTemporaryButton(QWBarSide) const { return false; }

 private:
  void observeNotifications();
  void createInspector();
  void sendToInspector(Key operation, std::initializer_list<Object> arguments = {});
  void notifyNavigationChange(bool done);
  void setBarButton(Ref<UIBarButtonItem>& kept, const char* key, QWBarSide side, const Ref<UIBarButtonItem>& button,
                    bool animated);

  MutableDictionary applyStyleOnce();  // applied when that is due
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

// New screens of any class. A sheet is named without its extension.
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
