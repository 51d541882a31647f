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

// A block may be exchanged while it runs.
template <class... A>
static void run(std::function<void(A...)> block, const std::type_identity_t<A>&... a) {
  if (block) block(a...);
}

// ---- beginning and end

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
  observeNotifications();
}
void QWViewController::observeNotifications() {
  static constexpr std::pair<const char*, const char*> notices[] = {
      {QWStyleManagerDidReloadNotification, "styleManagerDidUpdate:"},
      {UINavigationControllerWillDisplayToolbar, "toolbarGetsDisplayed:"},
      {UINavigationControllerWillHideToolbar, "toolbarGetsHidden:"}};
  auto& center = *NSNotificationCenter::defaultCenter();
  for (auto [name, operation] : notices) {
    center.removeObserverNameObject(this, name, nullptr);  // some are initialised twice
    center.addObserverSelectorNameObject(this, operation, name, nullptr);
  }
}
void QWViewController::dealloc() {
  removeAllBindingsForContext(navigationItemsBindingContext());
  removeAllBindingsForContext(navigationTitleBindingContext());
  clearBindingsContext(this);
  run(deallocBlock(), this);
  setInlineDebuggerController(nullptr);  // which looks at a whole screen
  super::dealloc();
}

// ---- coming and going

bool QWViewController::isViewDisplayed() const {
  return state() & (QWViewControllerStateWillAppear | QWViewControllerStateDidAppear);
}

void QWViewController::viewDidLoad() {
  setState(QWViewControllerStateDidLoad);
  super::viewDidLoad();
  run(viewDidLoadBlock(), this);
  setStyleHasBeenApplied(false);
  auto style = controllerStyle(this);
  if (style && style->objectForKey("contentSizeForViewInPopover"))
    setContentSizeForViewInPopover(cgSizeForKey(style, "contentSizeForViewInPopover"));
  createInspector();
}
void QWViewController::viewWillAppear(bool animated) {
  if (isViewLoaded() && state() == QWViewControllerStateNone)
    assertionFailure(isa().name() + " has a viewDidLoad that doesn't call the one of its base");
  setState(QWViewControllerStateWillAppear);
  run(viewWillAppearBlock(), this, animated);
  applyStylesheet(animated);
  super::viewWillAppear(animated);
  run(viewWillAppearEndBlock(), this, animated);
  if (!containerViewController(*this)) sendToInspector("start");
  auto navigation = navigationController();
  adjustStyleViewWithToolbarHiddenAnimated(navigation && navigation->toolbarHidden(), animated);
}
void QWViewController::viewDidAppear(bool animated) {
  setState(QWViewControllerStateDidAppear);
  super::viewDidAppear(animated);
  run(viewDidAppearBlock(), this, animated);
}
void QWViewController::viewWillDisappear(bool animated) {
  setState(QWViewControllerStateWillDisappear);
  super::viewWillDisappear(animated);
  run(viewWillDisappearBlock(), this, animated);
}
void QWViewController::viewDidDisappear(bool animated) {
  setState(QWViewControllerStateDidDisappear);
  super::viewDidDisappear(animated);
  run(viewDidDisappearBlock(), this, animated);
  removeAllBindingsForContext(navigationItemsBindingContext());
  removeAllBindingsForContext(navigationTitleBindingContext());
  sendToInspector("stop");  // also when a container has taken the screen since it was started
}
void QWViewController::viewDidUnload() {
  setState(QWViewControllerStateDidUnload);
  super::viewDidUnload();
  run(viewDidUnloadBlock(), this);
  setInlineDebuggerController(nullptr);
}

// ---- the inspector, which lies above: it is found by its name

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

// ---- turning

bool QWViewController::shouldAutorotateToInterfaceOrientation(UIInterfaceOrientation orientation) const {
  bool isPortrait =
      orientation == UIInterfaceOrientationPortrait || orientation == UIInterfaceOrientationPortraitUpsideDown;
  return supportedInterfaceOrientations() &
         (isPortrait ? QWInterfaceOrientationPortrait : QWInterfaceOrientationLandscape);
}
void QWViewController::willAnimateRotationToInterfaceOrientationDuration(UIInterfaceOrientation to, double duration) {
  run(orientationChangeBlock(), this, to);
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
  run(editingBlock(), editing);
}
void QWViewController::setEditingAnimated(bool editing, bool animated) {
  super::setEditingAnimated(editing, animated);
  run(editingBlock(), editing);
}

// ---- around it

Ref<UINavigationController> QWViewController::navigationController() const {
  auto around = containerViewController(const_cast<QWViewController&>(*this));
  auto navigation = around ? around->navigationController() : nullptr;
  return navigation ? navigation : super::navigationController();
}

// ---- what texts of sheets stand for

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
