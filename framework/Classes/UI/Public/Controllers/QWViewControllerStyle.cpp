#include "framework/Classes/Bindings/Public/NSObject+QWBindingContext.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindings.h"
#include "framework/Classes/Foundation/Private/QWResourceManager+UIUpdate.h"
#include "framework/Classes/Foundation/Public/ResourceManager/QWResourceDependencyContext.h"
#include "framework/Classes/Foundation/Public/ResourceManager/QWResourceManager.h"
#include "framework/Classes/Layout/UIView+QWLayout.h"
#include "framework/Classes/Styles/UINavigationController+Style.h"
#include "framework/Classes/Styles/UIView+QWStyle.h"
#include "framework/Classes/UI/Public/Controllers/QWBarSide.h"
#include "framework/Classes/UI/Public/Controllers/QWViewController.h"
#include "platform/CoreAnimation/CATransaction.h"
#include "platform/Foundation/NSNotificationCenter.h"
#include "platform/UIKit/Controllers/UINavigationController.h"
#include "platform/UIKit/Controllers/UITabBarController.h"
#include "platform/UIKit/Device/SystemWords.h"
#include "platform/UIKit/Views/UILabel.h"
#include "platform/UIKit/Views/UIWindow.h"

namespace {
struct WithoutAnimations {  // layer changes within its scope aren't animated
  WithoutAnimations() {
    CATransaction::begin();
    CATransaction::setDisableActions(true);
  }
  ~WithoutAnimations() { CATransaction::commit(); }
};
}  // namespace

// ---- style of the complete screen

// Puts the screen's button back into the navigation bar if another one has replaced it while the screen was hidden.
static void restoreButton(const Ref<UIBarButtonItem>& button, UINavigationItem& item, QWBarSide side, bool animated) {
  if (button && !buttonsOnSide(item, side)->containsObject(button))
    setButtonsOnSide(item, side, arrayOf(button), animated);
}
void QWViewController::applyStylesheet(bool animated) {
  auto manager = styleManager(this);
  bool recordsDependencies = QWResourceManager::isResourceManagerConnected();
  if (recordsDependencies) QWResourceDependencyContext::beginContext();
  if (isInListRow()) {
    WithoutAnimations scope;
    if (!styleHasBeenApplied()) applyStyleOnce();
  } else {
    if (!hasTemporaryButton(QWBarSide::Right))
      restoreButton(rightButton(), *navigationItem(), QWBarSide::Right, animated);
    if (!hasTemporaryButton(QWBarSide::Left)) restoreButton(leftButton(), *navigationItem(), QWBarSide::Left, animated);
    applyStyleForNavigation();
    applyStyleForToolbar();
    notifyNavigationChange(true);
  }
  if (recordsDependencies) manager->registerOnDependencies(QWResourceDependencyContext::endContext());
}
bool QWViewController::isInListRow() const {
  auto list = Class::named("QWCollectionViewController");
  auto container = containerViewController(const_cast<QWViewController&>(*this));
  while (list && container && !container->isa().isKindOf(*list)) container = containerViewController(*container);
  return list && container;
}
void QWViewController::reapplyStylesheet() {
  if (!isViewLoaded()) return;
  setStyleHasBeenApplied(false);
  applyStylesheet(false);
}

MutableDictionary QWViewController::applyStyleOnce() {
  if (styleHasBeenApplied()) return controllerStyle(this);
  setStyleHasBeenApplied(true);
  return applyStyle(Ref<UIViewController>(this));
}
void QWViewController::applyStyleForController() {
  if (styleManager(this)->isEmpty()) return;
  WithoutAnimations scope;
  applyStyle(Ref<UIViewController>(this));
}

// ---- the navigation bar

static MutableDictionary nestedStyle(const MutableDictionary& style, const Object& object, const char* name) {
  return style ? styleForObjectPropertyName(style, object, name) : MutableDictionary();
}

void QWViewController::applyStyleForNavigation() {
  if (styleManager(this)->isEmpty()) return;
  notifyNavigationChange(false);
  {
    WithoutAnimations scope;
    auto style = applyStyleOnce();
    auto navigation = navigationController();
    auto navigationStyle = navigation ? nestedStyle(style, navigation, "navigationController") : nullptr;
    auto bar = navigationStyle ? applyStylePropertyName(navigation->navigationBar(), navigationStyle, "navigationBar")
                               : nullptr;
    auto leftButton = buttonOnSide(*navigationItem(), QWBarSide::Left);
    if (leftButton && leftButton != navigationItem()->backBarButtonItem()) styleButtonsOnSide(QWBarSide::Left, bar);
    styleBackButton(bar, bool(leftButton));
    styleButtonsOnSide(QWBarSide::Right, bar);
    styleTitleView(bar);
  }
  notifyNavigationChange(true);
  if (auto navigation = navigationController()) navigation->interactivePopGestureRecognizer()->setDelegate(this);
}

static const char* styleKeyForSide(QWBarSide side) {
  return side == QWBarSide::Left ? "leftBarButtonItem" : "rightBarButtonItem";
}
void QWViewController::styleButtonsOnSide(QWBarSide side, const MutableDictionary& barStyle) {
  auto buttons = buttonsOnSide(*navigationItem(), side);
  if (!buttons->count()) return;
  for (auto& button : buttons) {
    if (auto style = nestedStyle(barStyle, button, styleKeyForSide(side))) applyStyle(button, style);
    resizeToFitBar(as<UIBarButtonItem>(button)->customView());
  }
  setButtonsOnSide(*navigationItem(), side, buttons, false);
}
void QWViewController::resizeToFitBar(const Ref<UIView>& view) const {
  auto navigation = navigationController();
  if (!view || !navigation) return;
  invalidateLayout(*view);  // its content may have changed since it was last measured
  auto size = layoutBox(view).preferredSizeConstraintToSize(navigation->navigationBar()->bounds().size);
  view->setFrame({view->frame().origin, size});
}

// ---- the back button. The platform provides one, unless the style sheet defines a style for it.

void QWViewController::styleBackButton(const MutableDictionary& barStyle, bool hasLeftButton) {
  auto& item = *navigationItem();
  if (item.hidesBackButton()) {
    if (!hasTemporaryButton(QWBarSide::Left)) {
      item.setLeftBarButtonItem(nullptr);
      item.setLeftBarButtonItems(make<NSArray>());
    }
    item.setBackBarButtonItem(nullptr);
  } else if (auto back = item.backBarButtonItem()) {
    if (auto style = nestedStyle(barStyle, back, "backBarButtonItem")) applyStyle(back, style);
    resizeToFitBar(back->customView());
  } else if (!hasLeftButton) {
    createBackButton(barStyle);
  }
}
void QWViewController::createBackButton(const MutableDictionary& barStyle) {
  auto style = nestedStyle(barStyle, nullptr, "backBarButtonItem");
  auto navigation = navigationController();
  auto stack = navigation ? navigation->viewControllers() : make<NSArray>();
  if (!style || isEmpty(style) || stack->count() < 2) return;
  auto title = as<UIViewController>(stack[stack->count() - 2])->title();
  if (!title) title = systemWord("Back");
  auto back = make<UIBarButtonItem>(title, UIBarButtonItemStyleBordered, this, "popViewController");
  applyStyle(back, style);
  resizeToFitBar(back->customView());
  navigationItem()->setBackBarButtonItem(back);
  setButtonsOnSide(*navigationItem(), QWBarSide::Left, arrayOf(back), false);
}
void QWViewController::popViewController() {
  if (auto navigation = navigationController()) navigation->popViewControllerAnimated(true);
}

// ---- the title

static void setDefaultTitleStyle(const Ref<UILabel>& label, const Ref<UINavigationBar>& bar) {
  auto color = titleColorOn(bar);
  bool isDark = equal(color, UIColor::blackColor());
  label->setFont(UIFont::boldSystemFontOfSize(20));
  label->setTextColor(color);
  label->setShadowOffset({0, -1});
  label->setShadowColor(isDark ? UIColor::clearColor() : UIColor::darkGrayColor());
  label->setBackgroundColor(UIColor::clearColor());
}
bool QWViewController::hasCreatedLabel(const Ref<UILabel>& label) const {
  return label && label == createdTitleLabel_.get();
}

void QWViewController::styleTitleView(const MutableDictionary& barStyle) {
  auto view = navigationItem()->titleView();
  auto label = view ? as<UILabel>(view) : make<UILabel>();
  if (!view) createdTitleLabel_ = label;
  if (hasCreatedLabel(label)) {
    auto navigation = navigationController();
    setDefaultTitleStyle(label, navigation ? navigation->navigationBar() : nullptr);
    label->setText(title());  // the binding is removed while the screen is hidden, so the text may be outdated
  }
  if (!view) navigationItem()->setTitleView(view = label);
  applyStylePropertyName(view, barStyle, "titleView");
  if (!label) return resizeToFitBar(view);
  label->sizeToFit();
  if (showsTitleIn(label)) bindTitleLabel(label);
}
void QWViewController::bindTitleLabel(const Ref<UILabel>& label) {
  QWBindingsContext context(navigationTitleBindingContext());
  bindWithBlock(this, "title", [label](auto& title) { label->setText(as<NSString>(title)); });
  bindWithBlock(label, "text", [label = Weak<UILabel>(label)](auto&) {
    if (auto titleLabel = label.get()) titleLabel->sizeToFit();
  });
}

// ---- single buttons

// Only looks up the style of the navigation bar, without applying it.
MutableDictionary QWViewController::navigationBarStyle() const {
  Ref<QWViewController> self = const_cast<QWViewController*>(this);
  auto navigation = navigationController();
  return nestedStyle(nestedStyle(controllerStyle(self), navigation, "navigationController"), navigation,
                     "navigationBar");
}
void QWViewController::restyleButtonsOnSide(QWBarSide side) {
  if (styleManager(this)->isEmpty()) return;
  notifyNavigationChange(false);
  styleButtonsOnSide(side, navigationBarStyle());
  notifyNavigationChange(true);
}
void QWViewController::applyStyleForLeftBarButtonItem() { restyleButtonsOnSide(QWBarSide::Left); }
void QWViewController::applyStyleForRightBarButtonItem() { restyleButtonsOnSide(QWBarSide::Right); }
void QWViewController::applyStyleForBackBarButtonItem() {
  if (styleManager(this)->isEmpty()) return;
  notifyNavigationChange(false);
  if (auto back = navigationItem()->backBarButtonItem())
    if (auto style = nestedStyle(navigationBarStyle(), back, "backBarButtonItem")) applyStyle(back, style);
  notifyNavigationChange(true);
}
void QWViewController::leftItemChanged(const Object&) {
  auto back = navigationItem()->backBarButtonItem();
  bool isBackButton = back && back == buttonOnSide(*navigationItem(), QWBarSide::Left);
  isBackButton ? applyStyleForBackBarButtonItem() : applyStyleForLeftBarButtonItem();
}

Ref<UIBarButtonItem> QWViewController::leftButton() const { return leftButton_; }
Ref<UIBarButtonItem> QWViewController::rightButton() const { return rightButton_; }
void QWViewController::setLeftButton(Ref<UIBarButtonItem> button) { setLeftButtonAnimated(button, false); }
void QWViewController::setRightButton(Ref<UIBarButtonItem> button) { setRightButtonAnimated(button, false); }
void QWViewController::setLeftButtonAnimated(const Ref<UIBarButtonItem>& button, bool animated) {
  setBarButton(leftButton_, "leftButton", QWBarSide::Left, button, animated);
}
void QWViewController::setRightButtonAnimated(const Ref<UIBarButtonItem>& button, bool animated) {
  setBarButton(rightButton_, "rightButton", QWBarSide::Right, button, animated);
}
void QWViewController::setBarButton(Ref<UIBarButtonItem>& storedButton, const char* key, QWBarSide side,
                                    const Ref<UIBarButtonItem>& newButton, bool animated) {
  auto button = newButton;
  change(key, [&] { storedButton = button; });
  if (hasTemporaryButton(side)) return;
  auto buttons = button ? arrayOf(button) : make<NSArray>();
  setButtonsOnSide(*navigationItem(), side, buttons, animated && isViewDisplayed());
  if (isViewDisplayed()) restyleButtonsOnSide(side);
}

// ---- changes of the style sheet

static void resetStyle(QWViewController& controller) {
  controller.setStyleHasBeenApplied(false);
  if (controller.isViewLoaded()) invalidateStylesheetForAllViews(controller);  // a hidden screen is styled later
  resourceManagerReloadUI.callSuper<QWViewController>(controller);
}
static MutableDictionary styleOfController(QWViewController& controller) { return controllerStyle(&controller); }

// Does nothing until the view is loaded: before that, nothing is styled, and the screen may not have its style sheet
// yet.
void QWViewController::styleManagerDidUpdate(const Object& notification) {
  if (isViewLoaded() && as<NSNotification>(notification)->object() == styleManager(this))
    resourceManagerReloadUI(*this);
}

[[maybe_unused]] static const bool extended = QWViewController::theClass().extend({
    operation<styleOfController>("stylesheet"),
    operation<resetStyle>("resourceManagerReloadUI"),
});

// ---- toolbar and covered areas

void QWViewController::applyStyleForToolbar() {
  auto navigation = navigationController();
  if (navigation && !navigation->toolbarHidden()) styleToolbar(*navigation, this);
}

static bool isFromNavigationOf(const Object& notification, const QWViewController& screen) {
  return as<NSNotification>(notification)->object() == screen.navigationController();
}
static bool isAnimated(const Object& notification) {
  return unboxed<bool>(as<NSNotification>(notification)->userInfo()["animated"]);
}
void QWViewController::toolbarGetsDisplayed(const Object& notification) {
  if (isFromNavigationOf(notification, *this))
    adjustStyleViewWithToolbarHiddenAnimated(false, isAnimated(notification));
}
void QWViewController::toolbarGetsHidden(const Object& notification) {
  if (isFromNavigationOf(notification, *this)) adjustStyleViewWithToolbarHiddenAnimated(true, isAnimated(notification));
}
void QWViewController::adjustStyleViewWithToolbarHiddenAnimated(bool hidden, bool) {
  auto background = isViewDisplayed() ? as<QWStyleView>(view()->subviews()->firstObject()) : nullptr;
  if (!background) return;
  auto frame = view()->bounds();
  auto navigation = navigationController();
  if (!hidden && navigation) frame.size.height += navigation->toolbar()->bounds().size.height;
  background->setFrame(frame);
}

UIEdgeInsets QWViewController::navigationControllerTransparencyInsets() const {
  if (!isViewLoaded() || !view()->window()) return {};
  auto navigation = navigationController();
  auto tabs = tabBarController();
  Ref<UIView> outerView = navigation ? navigation->view() : view()->window();
  auto frameInOuterView = [&](const Ref<UIView>& each) { return each->convertRectToView(each->bounds(), outerView); };
  auto frame = frameInOuterView(view());
  bool hasBar = navigation && !navigation->navigationBarHidden();
  CGFloat top =
      hasBar ? CGRectGetMaxY(frameInOuterView(navigation->navigationBar())) - frame.origin.y : -frame.origin.y;
  CGFloat bottom = tabs ? CGRectGetMaxY(frame) - frameInOuterView(tabs->tabBar()).origin.y : 0;
  bottom = std::max(0.0, bottom);
  if (navigation && !navigation->toolbarHidden() && navigation->toolbar()->translucent())
    bottom += navigation->toolbar()->bounds().size.height;
  return {std::max(0.0, top), 0, bottom, 0};
}
