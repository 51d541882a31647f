#include "framework/Classes/UI/Public/Collection/QWSwipableCollectionCellContentViewController.h"

#include <limits>

#include "framework/Classes/Bindings/Public/NSObject+QWBindingContext.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindings.h"
#include "framework/Classes/Bindings/Public/UIControl+QWBindings.h"
#include "framework/Classes/Foundation/Public/CascadingTree/NSMutableDictionary+QWCascadingTree.h"
#include "framework/Classes/Foundation/Public/Helpers/Looks/UIView+QWName.h"
#include "framework/Classes/Layout/UIView+QWLayout.h"
#include "framework/Classes/Styles/UIView+QWStyle.h"
#include "framework/Classes/UI/Public/Views/UIView+Positioning.h"
#include "platform/CoreAnimation/CALayer.h"
#include "platform/Foundation/RunLoops/DispatchQueue.h"
#include "platform/UIKit/Controls/UIButton.h"

IMPLEMENT(QWSwipableCollectionCellContentViewController)

using Swipable = QWSwipableCollectionCellContentViewController;

// ---- beginning and end

void Swipable::init(const Ref<QWCollectionCellContentViewController>& content) {
  super::init();
  internalBindingsContext_ = format("QWSwipableCollectionCellContentViewController_<%p>", this);
  setContentViewController(content);
  parentSwipeableContentViewController.set(*content, this);
}
void Swipable::dealloc() {
  removeAllBindingsForContext(internalBindingsContext_);
  super::dealloc();
}

// ---- the views

Ref<UIView> Swipable::viewNamed(const char* name) const {
  return isViewLoaded() ? viewWithName(view(), name) : nullptr;
}
Ref<UIScrollView> Swipable::scrollView() const { return as<UIScrollView>(viewNamed("ScrollView")); }
Ref<UIView> Swipable::scrollContentView() const { return viewNamed("ScrollContentView"); }
Ref<UIView> Swipable::leftActionsViewContainer() const { return viewNamed("LeftActionsViewContainer"); }
Ref<UIView> Swipable::rightActionsViewContainer() const { return viewNamed("RightActionsViewContainer"); }

void Swipable::viewDidLoad() {
  super::viewDidLoad();
  auto scroll = make<UIScrollView>(view()->bounds());
  viewName.set(*scroll, "ScrollView");
  scroll->setShowsHorizontalScrollIndicator(false);
  scroll->setScrollsToTop(false);
  scroll->setDecelerationRate(UIScrollViewDecelerationRateFast);
  view()->addSubview(scroll);
  for (auto name : {"LeftActionsViewContainer", "RightActionsViewContainer"}) {
    auto buttons = make<UIView>();
    viewName.set(*buttons, name);
    buttons->setAutoresizingMask(UIViewAutoresizingFlexibleHeight);
    buttons->setClipsToBounds(true);
    scroll->addSubview(buttons);
  }
  auto content = make<UIView>(view()->bounds());
  viewName.set(*content, "ScrollContentView");
  layoutBox(content).setSizeToFitLayoutBoxes(true);
  content->layer()->setZPosition(1);  // covers the buttons
  scroll->addSubview(content);
  contentViewController()->prepareForReuseUsingContentViewContentViewCell(content, contentViewCell());
  contentViewController()->viewDidLoad();
}

// ---- an item's content

void Swipable::setCollectionCellController(Ref<QWCollectionCellController> controller) {
  super::setCollectionCellController(controller);
  contentViewController()->setCollectionCellController(controller);
}
void Swipable::prepareForReuseUsingContentViewContentViewCell(const Ref<UIView>& content, const Ref<UIView>& cell) {
  super::prepareForReuseUsingContentViewContentViewCell(content, cell);
  contentViewController()->prepareForReuseUsingContentViewContentViewCell(content ? scrollContentView() : nullptr,
                                                                          cell);
}
String Swipable::reuseIdentifier() {
  return format("%@-%@", super::reuseIdentifier(), contentViewController()->reuseIdentifier());
}
CGSize Swipable::preferredSizeConstraintToSize(CGSize size) {
  return contentViewController()->preferredSizeConstraintToSize(size);
}

void Swipable::viewWillAppear(bool animated) {
  super::viewWillAppear(animated);
  bool stays = isComputingSize() && view()->window();  // measured where it shows, it stays as it has been dragged
  removeAllBindingsForContext(internalBindingsContext_);
  layoutBox(scrollContentView()).setInvalidatedLayoutBlock(nullptr);
  hasAppeared_ = false;
  if (!stays) {
    scrollView()->setDelegate(this);  // no longer that of the cell's former item
    setupButtons();
    setupTapGestureRecognizer();
    applyStyleToActions();
  }
  contentViewController()->viewWillAppear(animated);
  if (!stays) {
    layoutActionViews();
    scrollView()->setContentOffset({});
    updatesScrollViewContentSize(true);
  }
  layoutBox(scrollContentView()).setInvalidatedLayoutBlock([weak = Weak<Swipable>(this)](auto&) {
    auto self = weak.get();
    if (!self || !self->updatesScrollViewContentSize(false) || !self->hasAppeared_) return;
    if (auto item = self->collectionCellController()) item->invalidateSize();
  });
  {
    QWBindingsContext context(internalBindingsContext_);
    observeSize(stays ? view()->bounds().size : CGSize());
    setupActionViewsBindings();
  }
  if (!stays) setupEnableState();
}
void Swipable::viewDidAppear(bool animated) {
  super::viewDidAppear(animated);
  hasAppeared_ = true;
  contentViewController()->viewDidAppear(animated);
}
void Swipable::viewWillDisappear(bool animated) {
  super::viewWillDisappear(animated);
  contentViewController()->viewWillDisappear(animated);
  removeAllBindingsForContext(internalBindingsContext_);
}
void Swipable::viewDidDisappear(bool animated) {
  super::viewDidDisappear(animated);
  contentViewController()->viewDidDisappear(animated);
}

// ---- its size

void Swipable::observeSize(CGSize fitted) {
  bindExecuteBlockImmediatlyWithBlock(view(), "frame", true, [this, known = fitted](auto&) mutable {
    if (!isViewLoaded() || !view()->window() || view()->bounds().size == known) return;
    known = view()->bounds().size;
    updatesScrollViewContentSize(true);
  });
}
bool Swipable::updatesScrollViewContentSize(bool force) {
  auto scroll = scrollView();
  auto content = scrollContentView();
  if (!scroll || !content) return false;
  if (force) content->setFrame(view()->bounds());  // what doesn't measure itself fills the cell
  auto size = preferredSizeConstraintToSize({view()->bounds().size.width, std::numeric_limits<float>::max()});
  if (!force && content->frame().size == size) return false;
  content->setFrame({{}, size});
  // It may be on its way to an open side, which stays within reach meanwhile.
  scroll->setContentSize({std::max(size.width, scroll->contentSize().width), size.height});
  scroll->setFrame({{}, size});
  scroll->setContentSize(size);
  scrollViewDidScroll(scroll);  // the edges have moved
  return true;
}

// ---- the buttons

std::array<Swipable::Side, 2> Swipable::sides() const {
  return {Side{leftActions_, leftActionsViewContainer(), -1}, Side{rightActions_, rightActionsViewContainer(), 1}};
}
Ref<UIButton> Swipable::buttonForAction(const Side& side, const Ref<Action>& action) {
  if (!side.buttons || !action) return {};
  auto buttons = side.buttons->subviews();
  for (auto& button : buttons)
    if (equal(viewName(*button), action->name())) return as<UIButton>(button);
  return {};
}
void Swipable::forEachAction(const Side& side, Passing<void(const Ref<Action>&, const Ref<UIButton>&)> use) {
  if (!side.group || !side.group->actions()) return;
  auto actions = side.group->actions();
  for (auto& each : actions)
    if (auto action = as<Action>(each))
      if (auto button = buttonForAction(side, action)) use(action, button);
}

// The cell has shown items with other actions.
void Swipable::setupButtons() {
  setCurrentLeftAction(nullptr);
  setCurrentRightAction(nullptr);
  for (auto& side : sides()) {
    auto former = side.buttons->subviews();
    for (auto& view : former)
      if (auto button = as<UIButton>(view)) button->setHidden(true);
    if (!side.group || !side.group->actions()) continue;
    auto actions = side.group->actions();
    for (auto& each : actions) {
      auto action = as<Action>(each);
      if (!action || buttonForAction(side, action)) continue;
      auto button = make<UIButton>();
      viewName.set(*button, action->name());
      button->setHidden(true);
      button->setAutoresizingMask(UIViewAutoresizingFlexibleHeight);
      side.buttons->addSubview(button);
    }
  }
}
void Swipable::applyStyleToActions() {
  auto style = controllerStyle(contentViewController());
  std::pair<Ref<UIView>, const char*> views[] = {{scrollView(), "scrollView"},
                                                 {leftActionsViewContainer(), "leftActionsViewContainer"},
                                                 {rightActionsViewContainer(), "rightActionsViewContainer"}};
  for (auto& [view, property] : views)
    if (auto own = appliedStyle(*view); !own || isEmpty(own))
      findAndApplyStyleFromStylesheetPropertyName(view, style, property);
  for (auto& side : sides()) {
    if (side.group && side.group->setupActionGroupViewAppearance())
      side.group->setupActionGroupViewAppearance()(side.buttons);
    forEachAction(side, [](auto& action, auto& button) {
      if (auto dress = action->setupActionViewAppearance()) dress(button);
    });
  }
}

// Each side can be dragged as far as all of its buttons are wide.
void Swipable::layoutActionViews() {
  auto scroll = scrollView();
  if (!scroll) return;
  auto all = sides();
  auto at = scroll->contentOffset().x;
  scroll->setContentInset({0, resizeButtonContainer(all[0]), 0, resizeButtonContainer(all[1])});
  for (auto& side : all) {
    if (!side.staysOpen() || at * side.way <= 0 || scroll->isTracking()) continue;
    setButtonsTouchable(side, true);
    scroll->setContentOffset({side.way * width(*side.buttons), 0});
  }
  scrollViewDidScroll(scroll);
}
CGFloat Swipable::resizeButtonContainer(const Side& side) {
  constexpr int margin = 20;
  side.buttons->setHidden(!enabled());
  int total = 0, widest = 0;
  forEachAction(side, [&](auto& action, auto& button) {
    if (!action->enabled()) return button->setHidden(true);
    button->setUserInteractionEnabled(false);
    auto fitting = int(button->sizeThatFits(scrollView()->bounds().size).width);
    total += fitting;
    widest = std::max(widest, fitting);
  });
  setWidth(*side.buttons, side.isSingle() ? (widest ? widest + margin : 0) : total);
  return total;
}
void Swipable::scheduleActionViewsLayout() {
  DispatchQueue::mainQueue()->async([self = Ref<Swipable>(this)] { self->layoutActionViews(); });
}

void Swipable::setupActionViewsBindings() {
  needsLayout_ = false;
  for (auto& side : sides())
    forEachAction(side, [&](auto& action, auto& button) {
      bindEventWithBlock(button, UIControlEventTouchUpInside, [this, action] { triggerAction(action); });
      bindWithBlock(action, "enabled", [this](auto&) {
        if (!isViewLoaded()) return;
        if (isAnimatingPendingAction())
          needsLayout_ = true;
        else
          scheduleActionViewsLayout();
      });
    });
  bindWithBlock(this, "isAnimatingPendingAction", [this](auto&) {
    if (!isAnimatingPendingAction() && std::exchange(needsLayout_, false)) scheduleActionViewsLayout();
  });
}

// ---- whether it can be swiped

bool Swipable::enabled() const { return enabled_; }
void Swipable::setEnabled(bool enabled) {
  if (enabled == enabled_) return;
  change("enabled", [&] { enabled_ = enabled; });
  if (scrollView()) setupEnableState();
}
void Swipable::setupEnableState() {
  scrollView()->setContentOffset({});
  scrollView()->setScrollEnabled(enabled() && !isAnimatingPendingAction());
  for (auto& side : sides()) side.buttons->setHidden(!enabled());
}
