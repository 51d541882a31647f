#include "platform/UIKit/Controllers/UIViewController.h"

#include <algorithm>

#include "platform/CoreAnimation/CAAnimation.h"
#include "platform/Runtime/Exchangeable.h"
#include "platform/Runtime/Log.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/Runtime/WorkInProgress.h"
#include "platform/UIKit/Controllers/UINavigationController.h"
#include "platform/UIKit/Controllers/UITabBarController.h"
#include "platform/UIKit/Device/UIDevice.h"
#include "platform/UIKit/Gestures/Touches.h"
#include "platform/UIKit/Scrolling/UIScrollView.h"

IMPLEMENT(UIViewController)

UIViewController::UIViewController() {
  edgesForExtendedLayout_ = UIRectEdgeAll;
  automaticallyAdjustsScrollViewInsets_ = true;
  awaitsInit_ = true;
}
void UIViewController::init() { init(String(), Ref<NSBundle>()); }
void UIViewController::init(const String& nibName, const Ref<NSBundle>&) {
  awaitsInit_ = false;
  nibName_ = nibName;
}
void UIViewController::dealloc() {
  for (auto& child : children_) child->parent_ = nullptr;
  if (view_) view_->setOwner(nullptr);
}
String UIViewController::nibName() const { return nibName_; }

// ---- the view

Ref<UIView> UIViewController::view() const {
  if (!view_) {
    auto self = const_cast<UIViewController*>(this);
    self->loadView();
    if (!view_) {
      assertionFailure(isa().name() + " didn't load a view");
      self->UIViewController::loadView();
    }
    self->viewDidLoad();
  }
  return view_;
}
void UIViewController::setView(Ref<UIView> view) {
  if (view == view_) return;
  if (view_) view_->setOwner(nullptr);
  change("view", [&] { view_ = std::move(view); });
  if (view_) view_->setOwner(this);
}
void UIViewController::loadView() {
  exchangeable<&UIViewController::loadView>(*this, [&] {
    auto view = make<UIView>(UIScreen::mainScreen()->bounds());
    view->setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
    setView(view);
  });
}

// ---- appearing and disappearing

// These functions update the state only if other code calls them directly. Otherwise the state is already up to date,
// and an override may have changed it again.
void UIViewController::viewWillAppear(bool animated) {
  if (isNotifiedFromOutside()) appearance_.beginTransition(true, animated, Notifier::Host);
}
void UIViewController::viewDidAppear(bool) {
  if (isNotifiedFromOutside()) appearance_.setShown(true);
}
void UIViewController::viewWillDisappear(bool animated) {
  if (isNotifiedFromOutside()) appearance_.beginTransition(false, animated, Notifier::Host);
}
void UIViewController::viewDidDisappear(bool) {
  if (isNotifiedFromOutside()) appearance_.setShown(false);
}
namespace {
struct AppearanceCall {
  const UIViewController* screen;
};
}  // namespace
void UIViewController::callAppearanceMethod(void (UIViewController::*method)(bool)) {
  WorkInProgress<AppearanceCall> now{{this}};
  (this->*method)(appearance_.isAnimated());
}
bool UIViewController::isNotifiedFromOutside() const {
  return !WorkInProgress<AppearanceCall>::find([&](auto& now) { return now.screen == this; });
}

Array UIViewController::embeddedChildren() const {
  std::vector<Object> found;
  for (auto& child : children_)
    if (view_ && child->isViewLoaded() && child->view()->isDescendantOfView(view_)) found.push_back(child);
  return make<NSArray>(std::move(found));
}
// Notifies this controller, then the children in its view. Changes of the window aren't forwarded, because each child's
// view receives them itself.
void UIViewController::beginTransition(bool appears, bool animated, Notifier teller) {
  if (appears) view();  // loading the view may add it to a window, which begins the transition already
  if (appearance_.beginTransition(appears, animated, teller))
    callAppearanceMethod(appears ? &UIViewController::viewWillAppear : &UIViewController::viewWillDisappear);
  if (teller == Notifier::Window || !shouldAutomaticallyForwardAppearanceMethods()) return;
  for (auto children = embeddedChildren(); auto& object : children) {
    auto child = as<UIViewController>(object);
    // A callback of another child may have hidden this controller again, or removed this child.
    bool isConcerned = isShown() == appears && child->parent_.get().root() == this;
    if (isConcerned && child->appearance_.notifier() != Notifier::Successor)
      child->beginTransition(appears, animated, Notifier::Container);
  }
}
void UIViewController::endTransition(Notifier teller) {
  if (appearance_.endTransition(teller))
    callAppearanceMethod(isShown() ? &UIViewController::viewDidAppear : &UIViewController::viewDidDisappear);
  if (teller == Notifier::Window || !shouldAutomaticallyForwardAppearanceMethods()) return;
  for (auto allChildren = children(); auto& object : allChildren) {
    auto child = as<UIViewController>(object);
    if (isShown() == child->isShown()) child->endTransition(Notifier::Container);
  }
}
void UIViewController::beginAppearanceTransitionAnimated(bool isAppearing, bool animated) {
  beginTransition(isAppearing, animated, Notifier::Container);
}
void UIViewController::endAppearanceTransition() { endTransition(Notifier::Container); }

void UIViewController::ignoreTapsBriefly() {
  constexpr double reactionTime = 0.6;  // an earlier tap was meant for the previous screen
  unseenUntil_ = Touches::areBeingHandled() ? 0 : CACurrentMediaTime() + reactionTime;
}
bool UIViewController::hasJustAppearedByItself() const { return CACurrentMediaTime() < unseenUntil_; }

// If a view is added to a window or removed without a call from a container, these two functions notify the controller.
void UIViewController::viewWillMoveToWindow(const Ref<UIWindow>& window) {
  if (!window) updateVisibilityForWindow(window);  // an added view may be removed again before viewDidMoveToWindow()
}
void UIViewController::viewDidMoveToWindow() {
  updateVisibilityForWindow(view_->window());  // the current one: a callback may have moved the view again
  if (isShown() && !hasAppeared())
    view_->setNeedsLayout();  // viewDidAppear follows after the layout
  else
    viewIsLaidOut();
}
// In a hidden window, a controller appears only if its parent is shown: the caller may have notified the parent
// directly, to draw it there.
void UIViewController::updateVisibilityForWindow(const Ref<UIWindow>& window) {
  auto parent = parent_.get();
  bool isHidden = window && window->hidden();
  if (parent ? !parent->shouldAutomaticallyForwardAppearanceMethods() : isHidden) return;
  bool appears = window && (!isHidden || parent->isShown());
  if (appears == isShown()) return;
  bool isParentChanging = parent && parent->appearance_.isInTransition(),
       changesWithParent = isParentChanging && parent->isShown() == appears;
  if (appears && (appearance_.notifier() == Notifier::Successor || (isParentChanging && !changesWithParent))) return;
  beginTransition(appears, changesWithParent && parent->appearance_.isAnimated(),
                  changesWithParent && parent->appearance_.isMoving() ? Notifier::Container : Notifier::Window);
}
void UIViewController::viewIsLaidOut() {
  adjustScrollViewInsets();  // the layout may have moved the scroll view
  endTransition(Notifier::Window);
}

// ---- title, bar items

String UIViewController::title() const { return title_; }
void UIViewController::setTitle(String title) {
  change("title", [&] { title_ = as<NSString>(title ? title->copy() : Object()); });
  if (navigationItem_) navigationItem_->setTitle(title_);
  if (tabBarItem_) tabBarItem_->setTitle(title_);
}
Ref<UINavigationItem> UIViewController::navigationItem() const {
  if (!navigationItem_) const_cast<UIViewController*>(this)->navigationItem_ = make<UINavigationItem>(title_);
  return navigationItem_;
}
Ref<UITabBarItem> UIViewController::tabBarItem() const {
  if (!tabBarItem_) const_cast<UIViewController*>(this)->tabBarItem_ = make<UITabBarItem>(title_, nullptr, 0);
  return tabBarItem_;
}
void UIViewController::setTabBarItem(Ref<UITabBarItem> item) {
  change("tabBarItem", [&] { tabBarItem_ = std::move(item); });
  if (auto tabs = tabBarController()) tabs->updateTabs();
}
Array UIViewController::toolbarItems() const { return toolbarItems_; }
void UIViewController::setToolbarItems(Array items) { setToolbarItemsAnimated(items, false); }
void UIViewController::setToolbarItemsAnimated(const Array& items, bool animated) {
  change("toolbarItems", [&] { toolbarItems_ = items; });
  auto navigation = navigationController();
  if (navigation && navigation->topViewController().root() == this)
    navigation->toolbar()->setItemsAnimated(items, animated);
}
CGSize UIViewController::contentSizeForViewInPopover() const { return preferredContentSize(); }
void UIViewController::setContentSizeForViewInPopover(CGSize size) {
  change("contentSizeForViewInPopover", [&] { setPreferredContentSize(size); });
}

bool UIViewController::wantsFullScreenLayout() const {
  return exchangeable<&UIViewController::wantsFullScreenLayout>(*this, [&] { return wantsFullScreenLayout_; });
}
void UIViewController::setWantsFullScreenLayout(bool wants) {
  change("wantsFullScreenLayout", [&] { wantsFullScreenLayout_ = wants; });
}

// Controllers that adjust their own views to the bars do so during layout, so all descendants are laid out again.
static void setTreeNeedsLayout(const UIViewController& controller) {
  if (!controller.isViewLoaded()) return;
  controller.view()->setNeedsLayout();
  for (auto children = controller.childViewControllers(); auto& child : children)
    setTreeNeedsLayout(*as<UIViewController>(child));
}
void UIViewController::setBarInsets(UIEdgeInsets insets) {
  if (std::exchange(barInsets_, insets) != insets) setTreeNeedsLayout(*this);
  adjustScrollViewInsets();
}
static UIEdgeInsets subtract(UIEdgeInsets insets, const UIEdgeInsets& applied) {
  insets.top -= applied.top;
  insets.bottom -= applied.bottom;
  return insets;
}
// Insets the content of the scroll view (the view itself or its first subview) where bars overlap it.
void UIViewController::adjustScrollViewInsets() {
  if (barInsets_ == UIEdgeInsets() && appliedInsets_ == UIEdgeInsets()) return;
  auto scrollView = as<UIScrollView>(view());
  auto frame = scrollView ? CGRect{{}, view()->bounds().size} : CGRect();
  if (!scrollView && (scrollView = as<UIScrollView>(view()->subviews()->firstObject()))) frame = scrollView->frame();
  if (!scrollView || !automaticallyAdjustsScrollViewInsets()) return;
  if (auto previous = adjustedScrollView_.get(); previous != scrollView) {
    auto applied = std::exchange(appliedInsets_, {});
    if (previous) previous->setContentInset(subtract(previous->contentInset(), applied));
    adjustedScrollView_ = scrollView;
  }
  bool underTop = frame.origin.y < barInsets_.top;
  bool underBottom = CGRectGetMaxY(frame) > view()->bounds().size.height - barInsets_.bottom;
  UIEdgeInsets insets{underTop ? barInsets_.top : 0, 0, underBottom ? barInsets_.bottom : 0, 0};
  if (insets == appliedInsets_) return;

  auto previous = std::exchange(appliedInsets_, insets), total = scrollView->contentInset();
  total.top += insets.top - previous.top;
  total.bottom += insets.bottom - previous.bottom;
  auto offset = scrollView->contentOffset();
  bool wasAtTop = offset.y <= -scrollView->contentInset().top;
  scrollView->setContentInset(total);
  if (wasAtTop) scrollView->setContentOffset({offset.x, -total.top});
}

bool UIViewController::editing() const { return editing_; }
void UIViewController::setEditing(bool editing) { UIViewController::setEditingAnimated(editing, false); }
void UIViewController::setEditingAnimated(bool editing, bool) {
  change("editing", [&] { editing_ = editing; });
}

// ---- children

Array UIViewController::children() const {
  return make<NSArray>(std::vector<Object>(children_.begin(), children_.end()));
}
Array UIViewController::childViewControllers() const { return children(); }
Ref<UIViewController> UIViewController::parentViewController() const { return parent_.get(); }

void UIViewController::addChildViewController(const Ref<UIViewController>& newChild) {
  Ref<UIViewController> child = newChild;
  if (!child || child->parent_.get().root() == this) return;
  for (Ref<UIViewController> ancestor = this; ancestor; ancestor = ancestor->parent_.get())
    if (ancestor == child) return assertionFailure("a controller can't be its own child");
  if (child->parent_.get()) child->removeFromParentViewController();
  child->willMoveToParentViewController(this);
  children_.push_back(child);
  child->parent_ = this;
}
void UIViewController::removeFromParentViewController() {
  auto parent = parent_.get();
  if (!parent) return;
  Ref<UIViewController> self = this;
  std::erase(parent->children_, self);
  parent_ = nullptr;
  // If the view isn't in a window yet, no window change will notify this controller, nor will its previous parent.
  if (isShown() && !view()->window()) beginTransition(false, false, Notifier::Container);
  if (!isShown()) endTransition(appearance_.notifier());
  didMoveToParentViewController(nullptr);
}

template <class T>
static Ref<T> nearestAncestor(const UIViewController& controller) {
  for (auto c = controller.parentViewController(); c; c = c->parentViewController())
    if (auto found = as<T>(c)) return found;
  return {};
}
Ref<UINavigationController> UIViewController::navigationController() const {
  return nearestAncestor<UINavigationController>(*this);
}
Ref<UITabBarController> UIViewController::tabBarController() const {
  return nearestAncestor<UITabBarController>(*this);
}

// ---- rotation

UIInterfaceOrientation UIViewController::interfaceOrientation() const {
  return exchangeable<&UIViewController::interfaceOrientation>(
      *this, [] { return UIApplication::sharedApplication()->statusBarOrientation(); });
}
bool UIViewController::shouldAutorotateToInterfaceOrientation(UIInterfaceOrientation orientation) const {
  return supportedInterfaceOrientations() & (uint64_t(1) << orientation);
}
uint64_t UIViewController::supportedInterfaceOrientations() const {
  bool isPad = isTablet();
  return isPad ? UIInterfaceOrientationMaskAll : UIInterfaceOrientationMaskAllButUpsideDown;
}
void UIViewController::willRotateToInterfaceOrientationDuration(UIInterfaceOrientation to, double duration) {
  exchangeable<&UIViewController::willRotateToInterfaceOrientationDuration>(
      *this,
      [&](UIInterfaceOrientation to, double duration) {
        for (auto& c : embeddedChildren()) {
          auto child = as<UIViewController>(c);
          child->isRotating_ = true;
          child->willRotateToInterfaceOrientationDuration(to, duration);
        }
      },
      to, duration);
}
Array UIViewController::rotatingChildren() const {
  std::vector<Object> found;
  for (auto& child : children_)
    if (child->isRotating_) found.push_back(child);
  return make<NSArray>(std::move(found));
}
void UIViewController::willAnimateRotationToInterfaceOrientationDuration(UIInterfaceOrientation to, double duration) {
  for (auto& c : rotatingChildren())
    as<UIViewController>(c)->willAnimateRotationToInterfaceOrientationDuration(to, duration);
}
void UIViewController::didRotateFromInterfaceOrientation(UIInterfaceOrientation from) {
  for (auto& c : rotatingChildren()) {
    auto child = as<UIViewController>(c);
    child->isRotating_ = false;
    child->didRotateFromInterfaceOrientation(from);
  }
}

UIStatusBarStyle UIViewController::preferredStatusBarStyle() const { return UIStatusBarStyleDefault; }
bool UIViewController::prefersStatusBarHidden() const { return false; }
UIStatusBarAnimation UIViewController::preferredStatusBarUpdateAnimation() const { return UIStatusBarAnimationFade; }
bool UIViewController::disablesAutomaticKeyboardDismissal() const {
  return exchangeable<&UIViewController::disablesAutomaticKeyboardDismissal>(
      *this, [&] { return modalPresentationStyle_ == UIModalPresentationFormSheet; });
}

Ref<UIResponder> UIViewController::nextResponder() const { return view_ ? view_->superview() : Ref<UIView>(); }

// `view->valueForKey("_viewDelegate")` returns the view's controller.
static Ref<UIViewController> controllerOf(UIView& view) { return as<UIViewController>(Object(view.owner())); }
[[maybe_unused]] static const bool extended = UIView::theClass().extend({operation<controllerOf>("_viewDelegate")});
