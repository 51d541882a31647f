#include "platform/UIKit/Controllers/UIViewController.h"

#include <algorithm>

#include "platform/CoreAnimation/CAAnimation.h"
#include "platform/Runtime/Exchangeable.h"
#include "platform/Runtime/Log.h"
#include "platform/Runtime/UnderWay.h"
#include "platform/Runtime/Values/Values.h"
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
      assertionFailure(isa().name() + " has loaded no view");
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

// ---- coming and going

// Who is told by hand learns of it in these bodies. Else it knows, and may have moved on while it was told.
void UIViewController::viewWillAppear(bool animated) {
  if (isToldByHand()) stay_.begin(true, animated, Teller::Host);
}
void UIViewController::viewDidAppear(bool) {
  if (isToldByHand()) stay_.hasBeenTold(true);
}
void UIViewController::viewWillDisappear(bool animated) {
  if (isToldByHand()) stay_.begin(false, animated, Teller::Host);
}
void UIViewController::viewDidDisappear(bool) {
  if (isToldByHand()) stay_.hasBeenTold(false);
}
namespace {
struct Telling {
  const UIViewController* screen;
};
}  // namespace
void UIViewController::tell(void (UIViewController::*step)(bool)) {
  UnderWay<Telling> now{{this}};
  (this->*step)(stay_.isAnimated());
}
bool UIViewController::isToldByHand() const {
  return !UnderWay<Telling>::find([&](auto& now) { return now.screen == this; });
}

Array UIViewController::childrenInView() const {
  std::vector<Object> found;
  for (auto& child : children_)
    if (view_ && child->isViewLoaded() && child->view()->isDescendantOfView(view_)) found.push_back(child);
  return make<NSArray>(std::move(found));
}
// The window tells each screen itself. Whoever else begins or ends something tells all that lies in it.
void UIViewController::begin(bool appears, bool animated, Teller teller) {
  if (appears) view();  // it may come to lie in a window, and be told, while it loads
  if (stay_.begin(appears, animated, teller))
    tell(appears ? &UIViewController::viewWillAppear : &UIViewController::viewWillDisappear);
  if (teller == Teller::Window || !shouldAutomaticallyForwardAppearanceMethods()) return;
  for (auto children = childrenInView(); auto& object : children) {
    auto child = as<UIViewController>(object);
    bool isMeant = isShown() == appears && child->parent_.get().root() == this;  // after what the others have done
    if (isMeant && child->stay_.teller() != Teller::Successor) child->begin(appears, animated, Teller::Container);
  }
}
void UIViewController::end(Teller teller) {
  if (stay_.end(teller)) tell(isShown() ? &UIViewController::viewDidAppear : &UIViewController::viewDidDisappear);
  if (teller == Teller::Window || !shouldAutomaticallyForwardAppearanceMethods()) return;
  for (auto all = children(); auto& object : all) {
    auto child = as<UIViewController>(object);
    if (isShown() == child->isShown()) child->end(Teller::Container);
  }
}
void UIViewController::beginAppearanceTransitionAnimated(bool isAppearing, bool animated) {
  begin(isAppearing, animated, Teller::Container);
}
void UIViewController::endAppearanceTransition() { end(Teller::Container); }

void UIViewController::showsSomethingNew() {
  constexpr double untilSeen = 0.6;  // sooner, nobody holds back a finger that was on its way
  unseenUntil_ = Touches::areUnderWay() ? 0 : CACurrentMediaTime() + untilSeen;
}
bool UIViewController::isUnseen() const { return CACurrentMediaTime() < unseenUntil_; }

// A view that is put into a window, or taken out, without a word from any container.
void UIViewController::viewWillMoveToWindow(const Ref<UIWindow>& window) {
  if (!window) followTo(window);  // who comes may still be taken out before it is there
}
void UIViewController::viewDidMoveToWindow() {
  followTo(view_->window());  // who was told of the move may have called it back, or brought it along
  if (isShown() && !isHere())
    view_->setNeedsLayout();  // it has appeared once it is laid out
  else
    viewIsLaidOut();
}
// In a window that doesn't show, only those are told whose parent was: by hand, to be drawn there.
void UIViewController::followTo(const Ref<UIWindow>& window) {
  auto parent = parent_.get();
  bool isHidden = window && window->hidden();
  if (parent ? !parent->shouldAutomaticallyForwardAppearanceMethods() : isHidden) return;
  bool appears = window && (!isHidden || parent->isShown());
  if (appears == isShown()) return;
  bool parentMoves = parent && parent->stay_.isUnderWay(), isWithParent = parentMoves && parent->isShown() == appears;
  if (appears && (stay_.teller() == Teller::Successor || (parentMoves && !isWithParent))) return;
  begin(appears, isWithParent && parent->stay_.isAnimated(),
        isWithParent && parent->stay_.moves() ? Teller::Container : Teller::Window);
}
void UIViewController::viewIsLaidOut() {
  keepClearOfBars();  // its scroll view may lie elsewhere now
  end(Teller::Window);
}

// ---- what others show of it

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
  if (auto tabs = tabBarController()) tabs->showItems();
}
Array UIViewController::toolbarItems() const { return toolbarItems_; }
void UIViewController::setToolbarItems(Array items) { setToolbarItemsAnimated(items, false); }
void UIViewController::setToolbarItemsAnimated(const Array& items, bool animated) {
  change("toolbarItems", [&] { toolbarItems_ = items; });
  auto around = navigationController();
  if (around && around->topViewController().root() == this) around->toolbar()->setItemsAnimated(items, animated);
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

// What keeps clear of the bars by itself does so when it is laid out, however deep it lies.
static void layOutAgain(const UIViewController& controller) {
  if (!controller.isViewLoaded()) return;
  controller.view()->setNeedsLayout();
  for (auto children = controller.childViewControllers(); auto& child : children)
    layOutAgain(*as<UIViewController>(child));
}
void UIViewController::setBarInsets(UIEdgeInsets insets) {
  if (std::exchange(barInsets_, insets) != insets) layOutAgain(*this);
  keepClearOfBars();
}
static UIEdgeInsets without(UIEdgeInsets insets, const UIEdgeInsets& taken) {
  insets.top -= taken.top;
  insets.bottom -= taken.bottom;
  return insets;
}
// Where a scroll view ends before a bar begins, there is nothing to keep clear.
void UIViewController::keepClearOfBars() {
  if (barInsets_ == UIEdgeInsets() && keptClear_ == UIEdgeInsets()) return;
  auto scrolled = as<UIScrollView>(view());
  auto place = scrolled ? CGRect{{}, view()->bounds().size} : CGRect();
  if (!scrolled && (scrolled = as<UIScrollView>(view()->subviews()->firstObject()))) place = scrolled->frame();
  if (!scrolled || !automaticallyAdjustsScrollViewInsets()) return;
  if (auto former = keptClearIn_.get(); former != scrolled) {
    auto taken = std::exchange(keptClear_, {});
    if (former) former->setContentInset(without(former->contentInset(), taken));
    keptClearIn_ = scrolled;
  }
  bool underTop = place.origin.y < barInsets_.top;
  bool underBottom = CGRectGetMaxY(place) > view()->bounds().size.height - barInsets_.bottom;
  UIEdgeInsets insets{underTop ? barInsets_.top : 0, 0, underBottom ? barInsets_.bottom : 0, 0};
  if (insets == keptClear_) return;

  auto former = std::exchange(keptClear_, insets), own = scrolled->contentInset();
  own.top += insets.top - former.top;
  own.bottom += insets.bottom - former.bottom;
  auto offset = scrolled->contentOffset();
  bool wasAtTop = offset.y <= -scrolled->contentInset().top;
  scrolled->setContentInset(own);
  if (wasAtTop) scrolled->setContentOffset({offset.x, -own.top});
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

void UIViewController::addChildViewController(const Ref<UIViewController>& given) {
  Ref<UIViewController> child = given;
  if (!child || child->parent_.get().root() == this) return;
  for (Ref<UIViewController> around = this; around; around = around->parent_.get())
    if (around == child) return assertionFailure("a controller can't be its own child");
  if (child->parent_.get()) child->removeFromParentViewController();
  child->willMoveToParentViewController(this);
  children_.push_back(child);
  child->parent_ = this;
}
void UIViewController::removeFromParentViewController() {
  auto parent = parent_.get();
  if (!parent) return;
  Ref<UIViewController> kept = this;
  std::erase(parent->children_, kept);
  parent_ = nullptr;
  // No window says that it goes when it was still to be placed, and its container ends nothing any more.
  if (isShown() && !view()->window()) begin(false, false, Teller::Container);
  if (!isShown()) end(stay_.teller());
  didMoveToParentViewController(nullptr);
}

template <class T>
static Ref<T> around(const UIViewController& controller) {
  for (auto c = controller.parentViewController(); c; c = c->parentViewController())
    if (auto found = as<T>(c)) return found;
  return {};
}
Ref<UINavigationController> UIViewController::navigationController() const {
  return around<UINavigationController>(*this);
}
Ref<UITabBarController> UIViewController::tabBarController() const { return around<UITabBarController>(*this); }

// ---- turning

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
        for (auto& c : childrenInView()) {
          auto child = as<UIViewController>(c);
          child->turns_ = true;
          child->willRotateToInterfaceOrientationDuration(to, duration);
        }
      },
      to, duration);
}
Array UIViewController::turningChildren() const {
  std::vector<Object> found;
  for (auto& child : children_)
    if (child->turns_) found.push_back(child);
  return make<NSArray>(std::move(found));
}
void UIViewController::willAnimateRotationToInterfaceOrientationDuration(UIInterfaceOrientation to, double duration) {
  for (auto& c : turningChildren())
    as<UIViewController>(c)->willAnimateRotationToInterfaceOrientationDuration(to, duration);
}
void UIViewController::didRotateFromInterfaceOrientation(UIInterfaceOrientation from) {
  for (auto& c : turningChildren()) {
    auto child = as<UIViewController>(c);
    child->turns_ = false;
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

// A view answers whose it is by this name alone.
static Ref<UIViewController> screenOf(UIView& view) { return as<UIViewController>(Object(view.owner())); }
[[maybe_unused]] static const bool extended = UIView::theClass().extend({operation<screenOf>("_viewDelegate")});
