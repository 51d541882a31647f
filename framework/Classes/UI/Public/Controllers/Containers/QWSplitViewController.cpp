#include "framework/Classes/UI/Public/Controllers/Containers/QWSplitViewController.h"

#include <algorithm>

#include "framework/Classes/Foundation/Private/QWResourceManager+UIUpdate.h"
#include "framework/Classes/UI/Public/Controllers/Containers/ChildList.h"
#include "platform/UIKit/Controllers/ChildExchange.h"

IMPLEMENT(QWSplitViewController)

void QWSplitViewController::init(const Array& viewControllers) {
  init();
  setViewControllers(viewControllers);
}
void QWSplitViewController::init(const Array& viewControllers, QWSplitViewOrientation orientation) {
  init(viewControllers);
  setOrientation(orientation);
}

// ---- the children

Array QWSplitViewController::viewControllers() const { return viewControllers_; }
Ref<UIViewController> QWSplitViewController::childAtIndex(int64_t index) const {
  return as<UIViewController>(viewControllers_->objectAtIndex(size_t(index)));
}
int64_t QWSplitViewController::numberOfViewsInSplitView(const Ref<QWSplitView>&) {
  return viewControllers_ ? int64_t(viewControllers_->count()) : 0;
}
Ref<UIView> QWSplitViewController::splitViewViewAtIndex(const Ref<QWSplitView>&, int64_t index) {
  return childAtIndex(index)->view();
}
Ref<QWSplitViewConstraints> QWSplitViewController::splitViewConstraintsForViewAtIndex(const Ref<QWSplitView>&,
                                                                                      int64_t index) {
  return splitViewConstraints(*childAtIndex(index));
}

void QWSplitViewController::reloadSplitView() {
  loadViews(viewControllers_);
  splitView()->reloadData();
}

Array QWSplitViewController::toolbarItems() const {
  auto all = make<NSArray>();
  for (auto& child : viewControllers_ ? viewControllers_ : make<NSArray>())
    if (auto items = as<UIViewController>(child)->toolbarItems()) all = all->arrayByAddingObjectsFromArray(items);
  return all;
}
void QWSplitViewController::setToolbarItemsAnimated(const Array&, bool animated) {
  super::setToolbarItemsAnimated(toolbarItems(), animated);
}

// ---- another list

void QWSplitViewController::setViewControllers(Array viewControllers) {
  setViewControllersAnimationDurationStartAnimationBlockAnimationBlockEndAnimationBlock(viewControllers, 0, nullptr,
                                                                                        nullptr, nullptr);
}
void QWSplitViewController::setViewControllersAnimationDurationStartAnimationBlockAnimationBlockEndAnimationBlock(
    const Array& viewControllers, double duration, const QWSplitViewTransitionBlock& start,
    const QWSplitViewTransitionBlock& animation, const QWSplitViewTransitionBlock& end) {
  auto former = viewControllers_, next = listOf<UIViewController>(viewControllers);
  change("viewControllers", [&] { viewControllers_ = next; });
  adoptChildren(*this, next);
  if (!isViewDisplayed()) {
    letGo(*this, without(former, next));
    showsCurrentList_ = false;
    return;
  }
  childrenChange_.runInTurn([=, self = Ref<QWSplitViewController>(this)] {
    self->replaceChildren(former, {duration, start, animation, end});
  });
}

// Who leaves shrinks at the place where it stood.
std::vector<QWSplitViewController::AnimatedChild> QWSplitViewController::animatedChildren(const Array& given) const {
  auto former = given ? given : make<NSArray>();
  std::vector<AnimatedChild> parts;
  for (auto& object : viewControllers_) {
    bool isKept = former->indexOfObjectIdenticalTo(object) != NSNotFound;
    auto state = isKept ? QWSplitViewTransition::Kept : QWSplitViewTransition::Added;
    parts.push_back({as<UIViewController>(object), state, {}, {}});
  }
  auto next = parts.begin();
  for (auto& object : former) {
    auto child = as<UIViewController>(object);
    auto kept = std::find_if(parts.begin(), parts.end(), [&](auto& part) { return part.child == child; });
    if (kept != parts.end())
      next = kept + 1;
    else
      next = parts.insert(next, {child, QWSplitViewTransition::Removed, {}, {}});
  }

  auto nothing = QWSplitViewConstraints::constraints();
  nothing->setType(QWSplitViewConstraintsTypeFixedSizeInPixels);
  nothing->setSize(0);
  auto framesWithout = [&](QWSplitViewTransition state) {
    std::vector<Ref<QWSplitViewConstraints>> constraints;
    for (auto& part : parts) constraints.push_back(part.state == state ? nothing : splitViewConstraints(*part.child));
    return splitView()->computeFramesForViewsWithConstraints(constraints);
  };
  auto starts = framesWithout(QWSplitViewTransition::Added), ends = framesWithout(QWSplitViewTransition::Removed);
  for (size_t i = 0; i < parts.size(); ++i) {
    auto& child = parts[i].child;
    bool isSeen = child->isViewLoaded() && child->view()->superview() == splitView();  // maybe on its way
    parts[i].start = isSeen ? child->view()->layer()->presentationLayer()->frame() : starts[i];
    parts[i].end = CGRectIntegral(ends[i]);
  }
  return parts;
}

// Who stays lies above those who come, and these above those who leave.
static CGFloat heightOf(QWSplitViewTransition state) { return 11 + int(state); }

void QWSplitViewController::replaceChildren(const Array& former, const ChangeAnimation& movement) {
  bool moves = movement.duration > 0 && isShown();
  showsCurrentList_ = isShown();
  auto parts = animatedChildren(former);
  auto tell = [parts](const QWSplitViewTransitionBlock& block) {
    for (auto& part : parts)
      if (block) block(part.child, part.state, part.start, part.end);
  };
  auto raise = [parts, moves](int direction) {
    for (auto& part : parts) {
      auto& layer = *part.child->view()->layer();
      if (moves) layer.setZPosition(layer.zPosition() + direction * heightOf(part.state));
    }
  };
  auto those = [&](QWSplitViewTransition state) {
    ChildExchange::Children children;
    for (auto& part : parts)
      if (part.state == state) children.push_back(part.child);
    return children;
  };
  auto place = [&] {
    reloadSplitView();
    if (!moves) return;
    splitView()->layoutIfNeeded();
    for (auto& part : parts) part.child->view()->setFrame(part.start);
    raise(1);
    tell(movement.start);
  };
  auto transition = [&](const ScreenChange::Step& arrived) {
    auto animate = [&] {
      if (movement.animation) return tell(movement.animation);
      for (auto& part : parts) part.child->view()->setFrame(part.end);
    };
    UIView::animateWithDurationAnimationsCompletion(movement.duration, animate, [arrived](bool) { arrived(); });
  };
  auto end = [=, self = Ref<QWSplitViewController>(this), told = movement.end] {
    raise(-1);
    if (moves) tell(told);
    letGo(*self, without(former, self->viewControllers_));
    if (self->splitView()) self->splitView()->setNeedsLayout();
  };
  ChildExchange{.container = this,
                .from = those(QWSplitViewTransition::Removed),
                .to = those(QWSplitViewTransition::Added),
                .animated = moves,
                .placeViews = place,
                .runTransition = transition,
                .completion = end}
      .run(childrenChange_);
}

// ---- its own view

void QWSplitViewController::loadView() {
  super::loadView();
  if (!splitView()) {
    auto split = make<QWSplitView>(view()->bounds());
    split->setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
    split->setClipsToBounds(true);
    setSplitView(split);
    view()->addSubview(split);
  }
  splitView()->setOrientation(orientation());
  if (!splitView()->delegate()) splitView()->setDelegate(this);
}
void QWSplitViewController::viewDidUnload() {
  setSplitView(nullptr);
  showsCurrentList_ = false;
  super::viewDidUnload();
}
void QWSplitViewController::viewWillAppear(bool animated) {
  super::viewWillAppear(animated);
  if (std::exchange(showsCurrentList_, true)) return;
  UIView::performWithoutAnimation([&] { reloadSplitView(); });
}
void QWSplitViewController::viewDidLayoutSubviews() {
  super::viewDidLayoutSubviews();
  if (automaticallyAdjustInsetsToMatchNavigationControllerTransparency())
    splitView()->setFrame(UIEdgeInsetsInsetRect(view()->bounds(), navigationControllerTransparencyInsets()));
}

// The children renew themselves.
static void restyle(QWSplitViewController& split) { split.reapplyStylesheet(); }
[[maybe_unused]] static const bool extended =
    QWSplitViewController::theClass().extend({operation<restyle>("resourceManagerReloadUI")});
