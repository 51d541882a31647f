#include "framework/Classes/UI/Public/Controllers/Containers/QWSplitViewController.h"

#include <algorithm>

#include "framework/Classes/Foundation/Private/QWResourceManager+UIUpdate.h"
#include "framework/Classes/UI/Public/Controllers/Containers/ChildList.h"
#include "platform/UIKit/Controllers/ChildExchange.h"

IMPLEMENT(QWSplitViewController)

void QWSplitViewController::init(const Array& viewControllers) {
  super::init();
  setViewControllers(viewControllers);
}
void QWSplitViewController::init(const Array& viewControllers, QWSplitViewOrientation orientation) {
  init(viewControllers);
  setOrientation(orientation);
}

// ---- children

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
  auto combinedItems = make<NSArray>();
  for (auto& child : viewControllers_ ? viewControllers_ : make<NSArray>())
    if (auto items = as<UIViewController>(child)->toolbarItems())
      combinedItems = combinedItems->arrayByAddingObjectsFromArray(items);
  return combinedItems;
}
void QWSplitViewController::setToolbarItemsAnimated(const Array&, bool animated) {
  super::setToolbarItemsAnimated(toolbarItems(), animated);
}

// ---- changing the list

void QWSplitViewController::setViewControllers(Array viewControllers) {
  setViewControllersAnimationDurationStartAnimationBlockAnimationBlockEndAnimationBlock(viewControllers, 0, nullptr,
                                                                                        nullptr, nullptr);
}
void QWSplitViewController::setViewControllersAnimationDurationStartAnimationBlockAnimationBlockEndAnimationBlock(
    const Array& viewControllers, double duration, const QWSplitViewTransitionBlock& start,
    const QWSplitViewTransitionBlock& animation, const QWSplitViewTransitionBlock& end) {
  auto oldChildren = viewControllers_, newChildren = listOf<UIViewController>(viewControllers);
  change("viewControllers", [&] { viewControllers_ = newChildren; });
  adoptChildren(*this, newChildren);
  if (!isViewDisplayed()) {
    releaseChildren(*this, without(oldChildren, newChildren));
    showsCurrentList_ = false;
    return;
  }
  childrenChange_.runWhenIdle([=, self = Ref<QWSplitViewController>(this)] {
    self->replaceChildren(oldChildren, {duration, start, animation, end});
  });
}

// Lists the children of the old and the new list. A removed child stays between the same remaining children, so it
// shrinks there.
std::vector<QWSplitViewController::AnimatedChild> QWSplitViewController::childrenToAnimate(const Array& oldList) const {
  auto oldChildren = oldList ? oldList : make<NSArray>();
  std::vector<AnimatedChild> entries;
  for (auto& object : viewControllers_) {
    bool isKept = oldChildren->indexOfObjectIdenticalTo(object) != NSNotFound;
    auto state = isKept ? QWSplitViewTransition::Kept : QWSplitViewTransition::Added;
    entries.push_back({as<UIViewController>(object), state, {}, {}});
  }
  auto position = entries.begin();
  for (auto& object : oldChildren) {
    auto child = as<UIViewController>(object);
    auto existing = std::find_if(entries.begin(), entries.end(), [&](auto& entry) { return entry.child == child; });
    if (existing != entries.end())
      position = existing + 1;
    else
      position = entries.insert(position, {child, QWSplitViewTransition::Removed, {}, {}});
  }

  auto noSpace = QWSplitViewConstraints::constraints();
  noSpace->setType(QWSplitViewConstraintsTypeFixedSizeInPixels);
  noSpace->setSize(0);
  auto framesIfCollapsed = [&](QWSplitViewTransition state) {
    std::vector<Ref<QWSplitViewConstraints>> constraints;
    for (auto& entry : entries)
      constraints.push_back(entry.state == state ? noSpace : splitViewConstraints(*entry.child));
    return splitView()->computeFramesForViewsWithConstraints(constraints);
  };
  auto starts = framesIfCollapsed(QWSplitViewTransition::Added),
       ends = framesIfCollapsed(QWSplitViewTransition::Removed);
  for (size_t i = 0; i < entries.size(); ++i) {
    auto& child = entries[i].child;
    bool isInSplitView = child->isViewLoaded() && child->view()->superview() == splitView();  // it may still be moving
    entries[i].start = isInSplitView ? child->view()->layer()->presentationLayer()->frame() : starts[i];
    entries[i].end = CGRectIntegral(ends[i]);
  }
  return entries;
}

// While views move, children that stay are drawn above new ones, and new ones above those that are removed.
static CGFloat zPositionOf(QWSplitViewTransition state) { return 11 + int(state); }

void QWSplitViewController::replaceChildren(const Array& oldChildren, const ChangeAnimation& animation) {
  bool isAnimated = animation.duration > 0 && isShown();
  showsCurrentList_ = isShown();
  auto entries = childrenToAnimate(oldChildren);
  auto runForEachChild = [entries](const QWSplitViewTransitionBlock& block) {
    for (auto& entry : entries)
      if (block) block(entry.child, entry.state, entry.start, entry.end);
  };
  auto changeZPositions = [entries, isAnimated](int direction) {
    for (auto& entry : entries) {
      auto& layer = *entry.child->view()->layer();
      if (isAnimated) layer.setZPosition(layer.zPosition() + direction * zPositionOf(entry.state));
    }
  };
  auto childrenWithState = [&](QWSplitViewTransition state) {
    ChildExchange::Children children;
    for (auto& entry : entries)
      if (entry.state == state) children.push_back(entry.child);
    return children;
  };
  auto placeViews = [&] {
    reloadSplitView();
    if (!isAnimated) return;
    splitView()->layoutIfNeeded();
    for (auto& entry : entries) entry.child->view()->setFrame(entry.start);
    changeZPositions(1);
    runForEachChild(animation.start);
  };
  auto runAnimation = [&](const ScreenChange::Step& endTransition) {
    auto animate = [&] {
      if (animation.animation) return runForEachChild(animation.animation);
      for (auto& entry : entries) entry.child->view()->setFrame(entry.end);
    };
    UIView::animateWithDurationAnimationsCompletion(animation.duration, animate,
                                                    [endTransition](bool) { endTransition(); });
  };
  auto finish = [=, self = Ref<QWSplitViewController>(this), endBlock = animation.end] {
    changeZPositions(-1);
    if (isAnimated) runForEachChild(endBlock);
    releaseChildren(*self, without(oldChildren, self->viewControllers_));
    if (self->splitView()) self->splitView()->setNeedsLayout();
  };
  ChildExchange{.container = this,
                .from = childrenWithState(QWSplitViewTransition::Removed),
                .to = childrenWithState(QWSplitViewTransition::Added),
                .animated = isAnimated,
                .placeViews = placeViews,
                .runTransition = runAnimation,
                .completion = finish}
      .run(childrenChange_);
}

// ---- view events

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

// Styles only the container itself, because the children reload their own styles.
static void reloadSplitStyle(QWSplitViewController& split) { split.reapplyStylesheet(); }
[[maybe_unused]] static const bool extended =
    QWSplitViewController::theClass().extend({operation<reloadSplitStyle>("resourceManagerReloadUI")});
