#include "framework/Classes/Debugger/Public/QWInlineDebuggerController.h"

#include "framework/Classes/Bindings/Public/NSObject+QWBindingContext.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindings.h"
#include "framework/Classes/Debugger/Private/DocumentsPage.h"
#include "framework/Classes/Debugger/Private/TouchShield.h"
#include "framework/Classes/Debugger/Private/UIViewController+InlineDebugger.h"
#include "framework/Classes/Debugger/Public/UIView+QWViewController.h"
#include "framework/Classes/Foundation/Public/Localization/QWLocalizedString.h"
#include "framework/Classes/Foundation/Public/NSObject+QWSingleton.h"
#include "framework/Classes/Foundation/Public/QWConfiguration.h"
#include "framework/Classes/UI/Public/Controllers/QWBarSide.h"
#include "platform/UIKit/Controllers/UINavigationController.h"
#include "platform/UIKit/Gestures/UILongPressGestureRecognizer.h"

IMPLEMENT(QWInlineDebuggerController)

void QWInlineDebuggerController::initWithViewController(const Ref<UIViewController>& controller) {
  setViewControllerRef(QWWeakRef::weakRefWithObject(controller));
  setCustomGestures(make<NSMutableArray>());
  setSupperHighlightViews(make<NSMutableArray>());
  setConfigCheckBindingContext(format("<%p>_configurationCheck", this));
  QWBindingsContext context(configCheckBindingContext());
  bindWithBlock(sharedInstance<QWConfiguration>(), "inlineDebuggerEnabled",
                [self = Weak<QWInlineDebuggerController>(this)](auto& enabled) {
                  if (auto inspector = self.get()) inspector->applyEnabledSetting(unboxed<bool>(enabled));
                });
}
void QWInlineDebuggerController::dealloc() {
  removeAllBindingsForContext(configCheckBindingContext());
  stop();
  highlightView(nullptr);
  super::dealloc();
}
Ref<UIViewController> QWInlineDebuggerController::viewController() const {
  return viewControllerRef() ? as<UIViewController>(viewControllerRef()->object()) : nullptr;
}

// ---- starting and stopping

void QWInlineDebuggerController::start() {
  if (!sharedInstance<QWConfiguration>()->inlineDebuggerEnabled()) return;
  setStarted(true);
  if (!mainGesture()) {
    setMainGesture(make<UITapGestureRecognizer>(this, "twoTapGesture:"));
    mainGesture()->setNumberOfTapsRequired(2);
  }
  auto screen = viewController();
  auto navigation = screen ? screen->navigationController() : nullptr;
  if (navigation && mainGesture()->view() != navigation->navigationBar())
    navigation->navigationBar()->addGestureRecognizer(mainGesture());
}
// Removes the recognizer from the bar that it is in, because the screen may have left its navigation controller.
void QWInlineDebuggerController::stop() {
  if (auto bar = mainGesture() ? mainGesture()->view() : nullptr) bar->removeGestureRecognizer(mainGesture());
  endInspection();
  setStarted(false);
}

// Returns whether the screen is the top one. The other screens use the same navigation bar, so they start when they
// appear.
bool QWInlineDebuggerController::isTopScreen() const {
  auto screen = viewController();
  if (!screen || containerViewController(*screen)) return false;
  auto navigation = screen->navigationController();
  return !navigation || navigation->topViewController() == screen;
}
void QWInlineDebuggerController::applyEnabledSetting(bool isEnabled) {
  if (!isEnabled && started()) stop();
  if (isEnabled && !started() && isTopScreen()) start();
}

// ---- inspecting the screen

int64_t QWInlineDebuggerController::state() const { return shield_ ? 1 : 0; }
void QWInlineDebuggerController::setState(int64_t state) { setActiveWithView(state, debuggingView()); }
void QWInlineDebuggerController::setActiveWithView(bool active, const Ref<UIView>& view) {
  auto screen = viewController();
  if (!active || !screen) {
    endInspection();
    return highlightView(nullptr);
  }
  if (!state()) change("state", [&] { beginInspection(screen->view()); });
  highlightView(view ? view : screen->view());
}
void QWInlineDebuggerController::beginInspection(const Ref<UIView>& inspected) {
  auto press = make<UILongPressGestureRecognizer>(this, "longGesture:");
  press->setAllowableMovement(10000);
  customGestures()->setArray(arrayOf(make<UITapGestureRecognizer>(this, "tapGesture:"), press));
  for (auto& gesture : customGestures()) inspected->addGestureRecognizer(as<UIGestureRecognizer>(gesture));
  shield_ = make<TouchShield>(customGestures());
  shield_->cover(inspected);
  showInspectorButtons();
}
void QWInlineDebuggerController::endInspection() {
  if (!state()) return;
  change("state", [&] { std::exchange(shield_, nullptr)->uncover(); });
  for (auto& object : customGestures())
    if (auto gesture = as<UIGestureRecognizer>(object); auto view = gesture->view())
      view->removeGestureRecognizer(gesture);
  restoreBarButtons();
}

void QWInlineDebuggerController::twoTapGesture(const Ref<UIGestureRecognizer>& recognizer) {
  auto screen = viewController();
  if (!screen || recognizer->state() != UIGestureRecognizerStateEnded) return;
  setActiveWithView(!state(), hitTest(recognizer->locationInView(screen->view())));
}
void QWInlineDebuggerController::tapGesture(const Ref<UIGestureRecognizer>& recognizer) {
  if (state() && debuggingView() && recognizer->state() == UIGestureRecognizerStateEnded)
    updateGestureWithPointAllowSuperView(recognizer->locationInView(recognizer->view()), true);
}
void QWInlineDebuggerController::longGesture(const Ref<UIGestureRecognizer>& recognizer) {
  if (state()) updateGestureWithPointAllowSuperView(recognizer->locationInView(recognizer->view()), false);
}

// ---- buttons in the navigation bar

// The navigation item's buttons, and where the inspector saves them. Single buttons are restored before the lists,
// because setting a single button removes a list that has less than two buttons.
static constexpr struct BarPart {
  const char *itemKey, *savedKey;
  QWBarSide side;
  bool isList;
} barParts[] = {{"rightBarButtonItem", "oldRightButtonItem", QWBarSide::Right, false},
                {"rightBarButtonItems", "oldRightButtonItems", QWBarSide::Right, true},
                {"leftBarButtonItem", "oldLeftButtonItem", QWBarSide::Left, false},
                {"leftBarButtonItems", "oldLeftButtonItems", QWBarSide::Left, true}};

void QWInlineDebuggerController::showInspectorButtons() {
  auto item = viewController()->navigationItem();
  for (auto& part : barParts) {
    setValueForKey(item->valueForKey(part.itemKey), part.savedKey);
    item->addObserverForKeyPathOptionsContext(this, part.itemKey, 0);
  }
  unstyledSides_.clear();
  showInspectorButton(QWBarSide::Right);
  showInspectorButton(QWBarSide::Left);
}
void QWInlineDebuggerController::showInspectorButton(QWBarSide side) {
  auto& item = *viewController()->navigationItem();
  auto button = [&](const char* title, Selector action) {
    return arrayOf(
        make<UIBarButtonItem>(QWLocalizedStringWithString(title), UIBarButtonItemStyleBordered, this, action));
  };
  isReplacingButtons_ = true;
  if (side == QWBarSide::Right) {
    item.setRightBarButtonItem(nullptr);
    item.setRightBarButtonItems(button("Inspector", "inspector:"));
  } else {
    item.setLeftBarButtonItem(nullptr);
    item.setLeftBarButtonItems(button("Documents", "documents:"));
  }
  isReplacingButtons_ = false;
}
void QWInlineDebuggerController::restoreBarButtons() {
  auto screen = viewController();
  if (!screen) return;
  auto item = screen->navigationItem();
  for (auto& part : barParts) item->removeObserverForKeyPath(this, part.itemKey);
  for (auto& part : barParts) {
    item->setValueForKey(valueForKey(part.savedKey), part.itemKey);
    setValueForKey(nullptr, part.savedKey);
  }
  auto unstyled = std::exchange(unstyledSides_, {});
  auto controller = as<QWViewController>(screen);
  if (!controller) return;
  if (unstyled.count(QWBarSide::Left)) controller->applyStyleForLeftBarButtonItem();
  if (unstyled.count(QWBarSide::Right)) controller->applyStyleForRightBarButtonItem();
}

bool QWInlineDebuggerController::hasInspectorButton(const UINavigationItem& item, QWBarSide side) const {
  auto button = buttonOnSide(item, side);
  return button && button->target().root() == this;
}
void QWInlineDebuggerController::saveAndReplaceButtons(const BarPart& part) {
  auto next = viewController()->navigationItem()->valueForKey(part.itemKey);
  if (!equal(next, valueForKey(part.savedKey))) unstyledSides_.erase(part.side);
  setValueForKey(next, part.savedKey);
  showInspectorButton(part.side);
}
void QWInlineDebuggerController::observeValueForKeyPathOfObjectChangeContext(Key keyPath, const Object& object,
                                                                             const NSKeyValueChange&, const void*) {
  if (isReplacingButtons_ || !viewController()) return;
  for (auto& part : barParts) {
    if (keyPath != part.itemKey) continue;
    if (isApplyingStyle_)
      unstyledSides_.insert(part.side);
    else if (!part.isList || !hasInspectorButton(*as<UINavigationItem>(object), part.side))
      saveAndReplaceButtons(part);
  }
}
// Shows the inspector's buttons again if a style has replaced or removed them.
void QWInlineDebuggerController::observerNavigationChanges(bool done) {
  isApplyingStyle_ = !done;
  if (!done || !state() || !viewController()) return;
  for (auto& part : barParts)
    if (part.isList && !hasInspectorButton(*viewController()->navigationItem(), part.side)) saveAndReplaceButtons(part);
}

// ---- pages

void QWInlineDebuggerController::inspector(const Object&) {
  if (auto parent = topmostViewController())
    presentInlineDebuggerForSubViewFromParentController(debuggingView(), parent);
}
void QWInlineDebuggerController::documents(const Object&) {
  if (auto parent = topmostViewController()) presentInlineDebuggerForDocumentsfromParentController(parent);
}
Ref<UIViewController> QWInlineDebuggerController::topmostViewController() const {
  auto screen = viewController();
  auto navigation = screen ? screen->navigationController() : nullptr;
  return navigation ? navigation->topViewController() : nullptr;
}
void QWInlineDebuggerController::presentInlineDebuggerForSubViewFromParentController(
    const Ref<UIView>& view, const Ref<UIViewController>& parent) {
  auto owner = findParentActivity(view);
  auto page = owner ? inlineDebuggerForSubView(*owner, view) : nullptr;
  if (!page) return;
  page->setTitle(format("%s <%p>", view->isa().name().c_str(), view.root()));
  presentPage(page, parent);
}
void QWInlineDebuggerController::presentInlineDebuggerForDocumentsfromParentController(
    const Ref<UIViewController>& parent) {
  presentPage(documentsPage(), parent);
}

void QWInlineDebuggerController::presentPage(const Ref<QWViewController>& page, const Ref<UIViewController>& parent) {
  page->setLeftButton(
      make<UIBarButtonItem>(QWLocalizedStringWithString("Done"), UIBarButtonItemStyleBordered, this, "closeDebug:"));
  auto navigation = make<UINavigationController>(Ref<UIViewController>(page));
  navigation->setModalPresentationStyle(UIModalPresentationPageSheet);
  setDebugModalController(page);
  parent->presentModalViewControllerAnimated(navigation, true);
}
void QWInlineDebuggerController::closeDebug(const Object&) {
  if (debugModalController()) debugModalController()->dismissModalViewControllerAnimated(true);
  setDebugModalController(nullptr);
}
