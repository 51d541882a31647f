#include "framework/Classes/UI/Public/Controllers/QWViewController.h"

#include "framework/Classes/Bindings/Public/NSObject+QWBindingContext.h"
#include "framework/Classes/Foundation/Private/Additions/PropertyAdditions.h"
#include "framework/Classes/Styles/NSMutableDictionary+QWStyleParsing.h"
#include "framework/Classes/Styles/UINavigationController+Style.h"
#include "framework/Classes/Styles/UIView+QWStyle.h"
#include "platform/Foundation/NSNotificationCenter.h"
#include "platform/Runtime/Log.h"
#include "platform/UIKit/Controllers/UINavigationController.h"

IMPLEMENT(QWViewController)

// Calls a copy of the block, because a running block may replace the original.
template <class... A>
static void runBlock(std::function<void(A...)> block, const std::type_identity_t<A>&... a) {
  if (block) block(a...);
}

// ---- initialization and destruction

void QWViewController::init(const String& nibName, const Ref<NSBundle>& bundle) {
  super::init(nibName, bundle);
  postInit();
}
void QWViewController::postInit() {
  setStyleHasBeenApplied(false);
  setNavigationItemsBindingContext(format("<%p>_navigationItems", this));
  setNavigationTitleBindingContext(format("<%p>_navigationTitle", this));
  setSupportedInterfaceOrientations(QWInterfaceOrientationAll);
  setState(QWViewControllerStateNone);
  observeStyleAndToolbarChanges();
}
void QWViewController::observeStyleAndToolbarChanges() {
  static constexpr std::pair<const char*, const char*> notifications[] = {
      {QWStyleManagerDidReloadNotification, "styleManagerDidUpdate:"},
      {UINavigationControllerWillDisplayToolbar, "toolbarGetsDisplayed:"},
      {UINavigationControllerWillHideToolbar, "toolbarGetsHidden:"}};
  auto& center = *NSNotificationCenter::defaultCenter();
  for (auto [name, operation] : notifications) {
    center.removeObserverNameObject(this, name, nullptr);  // avoids a second registration if postInit is called again
    center.addObserverSelectorNameObject(this, operation, name, nullptr);
  }
}
void QWViewController::dealloc() {
  removeAllBindingsForContext(navigationItemsBindingContext());
  removeAllBindingsForContext(navigationTitleBindingContext());
  clearBindingsContext(this);
  runBlock(deallocBlock(), this);
  setInlineDebuggerController(nullptr);  // it may still use this controller, so it is released first
  super::dealloc();
}

// ---- appearing and disappearing

bool QWViewController::isViewDisplayed() const {
  return state() & (QWViewControllerStateWillAppear | QWViewControllerStateDidAppear);
}

void QWViewController::viewDidLoad() {
  setState(QWViewControllerStateDidLoad);
  super::viewDidLoad();
  runBlock(viewDidLoadBlock(), this);
  setStyleHasBeenApplied(false);
  auto style = controllerStyle(this);
  if (style && style->objectForKey("contentSizeForViewInPopover"))
    setContentSizeForViewInPopover(cgSizeForKey(style, "contentSizeForViewInPopover"));
  createInspector();
}
void QWViewController::viewWillAppear(bool animated) {
  if (isViewLoaded() && state() == QWViewControllerStateNone)
    assertionFailure(isa().name() + "'s viewDidLoad doesn't call the one of its base class");
  setState(QWViewControllerStateWillAppear);
  runBlock(viewWillAppearBlock(), this, animated);
  applyStylesheet(animated);
  super::viewWillAppear(animated);
  runBlock(viewWillAppearEndBlock(), this, animated);
  if (!containerViewController(*this)) sendToInspector("start");
  auto navigation = navigationController();
  adjustStyleViewWithToolbarHiddenAnimated(navigation && navigation->toolbarHidden(), animated);
}
void QWViewController::viewDidAppear(bool animated) {
  setState(QWViewControllerStateDidAppear);
  super::viewDidAppear(animated);
  runBlock(viewDidAppearBlock(), this, animated);
}
void QWViewController::viewWillDisappear(bool animated) {
  setState(QWViewControllerStateWillDisappear);
  super::viewWillDisappear(animated);
  runBlock(viewWillDisappearBlock(), this, animated);
}
void QWViewController::viewDidDisappear(bool animated) {
  setState(QWViewControllerStateDidDisappear);
  super::viewDidDisappear(animated);
  runBlock(viewDidDisappearBlock(), this, animated);
  removeAllBindingsForContext(navigationItemsBindingContext());
  removeAllBindingsForContext(navigationTitleBindingContext());
  sendToInspector("stop");  // even if a container has adopted the screen since the inspector was started
}
void QWViewController::viewDidUnload() {
  setState(QWViewControllerStateDidUnload);
  super::viewDidUnload();
  runBlock(viewDidUnloadBlock(), this);
  setInlineDebuggerController(nullptr);
}

// ---- the inspector. This folder can't include its header, so it is created and called by name.

static constexpr Open<void(NSObject&, const Ref<UIViewController>&)> initWithViewController{"initWithViewController:"};

void QWViewController::createInspector() {
  auto c = Class::named("QWInlineDebuggerController");
  auto inspector = c ? c->create() : Object();
  if (inspector) initWithViewController(*inspector, this);
  setInlineDebuggerController(Ref<QWInlineDebuggerController>::known(inspector.root()));
}
void QWViewController::sendToInspector(Key operation, std::initializer_list<Object> arguments) {
  Object inspector = inlineDebuggerController();
  if (inspector) send(*inspector, operation, arguments);
}
void QWViewController::notifyNavigationChange(bool done) {
  sendToInspector("observerNavigationChanges:", {box(done)});
  observerNavigationChanges(done);
}

// ---- rotation

bool QWViewController::shouldAutorotateToInterfaceOrientation(UIInterfaceOrientation orientation) const {
  bool isPortrait =
      orientation == UIInterfaceOrientationPortrait || orientation == UIInterfaceOrientationPortraitUpsideDown;
  return supportedInterfaceOrientations() &
         (isPortrait ? QWInterfaceOrientationPortrait : QWInterfaceOrientationLandscape);
}
void QWViewController::willAnimateRotationToInterfaceOrientationDuration(UIInterfaceOrientation to, double duration) {
  runBlock(orientationChangeBlock(), this, to);
  super::willAnimateRotationToInterfaceOrientationDuration(to, duration);
  applyStyleToViewAppliedStackDelegate(view()->isa(), appliedStyle(*view()), view(), nullptr, nullptr);
  applyStyleForToolbar();
  applyStyleForNavigation();
  auto navigation = navigationController();
  adjustStyleViewWithToolbarHiddenAnimated(navigation && navigation->toolbarHidden(), false);
}

// ---- editing

void QWViewController::setEditing(bool editing) {
  super::setEditing(editing);
  runBlock(editingBlock(), editing);
}
void QWViewController::setEditingAnimated(bool editing, bool animated) {
  super::setEditingAnimated(editing, animated);
  runBlock(editingBlock(), editing);
}

// ---- containers

Ref<UINavigationController> QWViewController::navigationController() const {
  auto container = containerViewController(const_cast<QWViewController&>(*this));
  auto navigation = container ? container->navigationController() : nullptr;
  return navigation ? navigation : super::navigationController();
}

// ---- names that style sheets can use for values

[[maybe_unused]] static const bool described = describe<QWViewController>({
    {"supportedInterfaceOrientations",
     BIT_LABELS(QWInterfaceOrientation, QWInterfaceOrientationPortrait, QWInterfaceOrientationLandscape,
                UIInterfaceOrientationMaskPortrait, UIInterfaceOrientationMaskLandscape, QWInterfaceOrientationAll)},
    {"state", LABELS(QWViewControllerState, QWViewControllerStateNone, QWViewControllerStateWillAppear,
                     QWViewControllerStateDidAppear, QWViewControllerStateWillDisappear,
                     QWViewControllerStateDidDisappear, QWViewControllerStateDidUnload, QWViewControllerStateDidLoad)},
    {"preferredStatusBarStyle", LABELS(UIStatusBarStyle, UIStatusBarStyleDefault, UIStatusBarStyleLightContent,
                                       UIStatusBarStyleBlackTranslucent, UIStatusBarStyleBlackOpaque)},
    {"preferredStatusBarUpdateAnimation",
     LABELS(UIStatusBarAnimation, UIStatusBarAnimationNone, UIStatusBarAnimationFade, UIStatusBarAnimationSlide)},
});
