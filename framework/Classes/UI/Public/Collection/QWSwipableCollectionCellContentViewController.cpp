/*
 * Puts a wrapped content controller into a horizontal scroll view and prepares the buttons behind
 * it. viewDidLoad builds the views for a cell, and the cell keeps them when it goes on to another
 * item, so viewWillAppear has to reset the scroll position, the buttons, the tap gesture and the
 * bindings. Lifecycle calls are passed on to the wrapped content, whose measured size becomes the
 * size of the scroll view and its content. The button widths become the content insets, which make
 * room for dragging. Changes to the actions or to the cell's size arrive through bindings that
 * last from viewWillAppear to viewWillDisappear.
 */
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
#include "platform/UIKit/Gestures/UIPanGestureRecognizer.h"
#include "platform/UIKit/Gestures/UITouch.h"

IMPLEMENT(QWSwipableCollectionCellContentViewController)

using Swipable = QWSwipableCollectionCellContentViewController;

// ---- creation and destruction

void Swipable::init(const Ref<QWCollectionCellContentViewController>& content) {
  super::init();
  // The address makes the context differ between living controllers, so removing the bindings of
  // one doesn't touch those of another.
  internalBindingsContext_ = format("QWSwipableCollectionCellContentViewController_<%p>", this);
  setContentViewController(content);
  // The link back is weak, because this controller owns the content. Two strong references would
  // keep both alive forever.
  parentSwipeableContentViewController.set(*content, this);
}
void Swipable::dealloc() {
  // The blocks of these bindings capture a plain `this`, so they must be gone before the object
  // is.
  removeAllBindingsForContext(internalBindingsContext_);
  super::dealloc();
}

// ---- the views

namespace {
// Moves one item aside. A finger that stops the list can't do that, because it would run the action of an item that was
// gliding past. But a finger can stop the item itself while it moves, and drag it back.
class SwipeView : public UIScrollView, public UIGestureRecognizerDelegate {
  OBJECT(SwipeView, UIScrollView)
  void init(CGRect frame) override {
    super::init(frame);
    panGestureRecognizer()->setDelegate(this);
  }
  bool gestureRecognizerShouldReceiveTouch(Recognizer, const Ref<UITouch>& touch) override {
    auto stopped = touch->stoppedView();
    return !stopped || stopped == this;
  }
};
IMPLEMENT(SwipeView)
}  // namespace

Ref<UIView> Swipable::viewNamed(const char* name) const {
  // The views are looked up by name each time instead of being kept in fields, because they belong
  // to the cell and can pass to the controller of another item.
  return isViewLoaded() ? viewWithName(view(), name) : nullptr;
}
Ref<UIScrollView> Swipable::scrollView() const { return as<UIScrollView>(viewNamed("ScrollView")); }
Ref<UIView> Swipable::scrollContentView() const { return viewNamed("ScrollContentView"); }
Ref<UIView> Swipable::leftActionsViewContainer() const { return viewNamed("LeftActionsViewContainer"); }
Ref<UIView> Swipable::rightActionsViewContainer() const { return viewNamed("RightActionsViewContainer"); }

void Swipable::viewDidLoad() {
  super::viewDidLoad();
  auto scroll = make<SwipeView>(view()->bounds());
  viewName.set(*scroll, "ScrollView");
  scroll->setShowsHorizontalScrollIndicator(false);
  scroll->setScrollsToTop(false);
  scroll->setDecelerationRate(UIScrollViewDecelerationRateFast);
  view()->addSubview(scroll);
  // The containers lie inside the scroll view and would move along with the content, so
  // scrollViewDidScroll puts them back at the edges of the cell after each movement.
  for (auto name : {"LeftActionsViewContainer", "RightActionsViewContainer"}) {
    auto buttons = make<UIView>();
    viewName.set(*buttons, name);
    buttons->setAutoresizingMask(UIViewAutoresizingFlexibleHeight);
    // In the single style, buttons wait and slide outside the bounds of their container, where
    // clipping makes them invisible.
    buttons->setClipsToBounds(true);
    scroll->addSubview(buttons);
  }
  auto content = make<UIView>(view()->bounds());
  viewName.set(*content, "ScrollContentView");
  layoutBox(content).setSizeToFitLayoutBoxes(true);
  content->layer()->setZPosition(1);  // in front of the buttons
  scroll->addSubview(content);
  // The wrapped content needs its content view before its own viewDidLoad runs, because that is
  // where it can add its views.
  contentViewController()->prepareForReuseUsingContentViewContentViewCell(content, contentViewCell());
  contentViewController()->viewDidLoad();
}

// ---- the wrapped content

void Swipable::setCollectionCellController(Ref<QWCollectionCellController> controller) {
  super::setCollectionCellController(controller);
  contentViewController()->setCollectionCellController(controller);
}
void Swipable::prepareForReuseUsingContentViewContentViewCell(const Ref<UIView>& content, const Ref<UIView>& cell) {
  super::prepareForReuseUsingContentViewContentViewCell(content, cell);
  // The wrapped content lives in the inner view instead of the cell's content view. A null content
  // is passed on as null, so that the wrapped controller lets go of its view too.
  contentViewController()->prepareForReuseUsingContentViewContentViewCell(content ? scrollContentView() : nullptr,
                                                                          cell);
}
String Swipable::reuseIdentifier() {
  // Includes the identifier of the wrapped content, because the cell keeps the views that this
  // content has created. The actions don't count, since setupButtons adds missing buttons to a
  // reused cell.
  return format("%@-%@", super::reuseIdentifier(), contentViewController()->reuseIdentifier());
}
CGSize Swipable::preferredSizeConstraintToSize(CGSize size) {
  return contentViewController()->preferredSizeConstraintToSize(size);
}

void Swipable::viewWillAppear(bool animated) {
  super::viewWillAppear(animated);
  bool keepsScrollPosition = isComputingSize() && view()->window();  // measuring a visible cell must not close it
  // This method can run again without viewWillDisappear in between, for example for measuring.
  // Removing the bindings first keeps them from being registered twice.
  removeAllBindingsForContext(internalBindingsContext_);
  // Filling in the content below changes its layout. Without the block, these changes don't
  // invalidate the size of the item that is just being set up.
  layoutBox(scrollContentView()).setInvalidatedLayoutBlock(nullptr);
  hasAppeared_ = false;
  if (!keepsScrollPosition) {
    scrollView()->setDelegate(this);  // replaces the controller of the cell's previous item
    // The buttons must exist before the steps that follow, because styling, layout and bindings
    // reach the actions through forEachAction, which skips an action without a button.
    setupButtons();
    setupTapGestureRecognizer();
    applyStyleToActions();
  }
  contentViewController()->viewWillAppear(animated);
  if (!keepsScrollPosition) {
    layoutActionViews();
    // Comes after layoutActionViews, which would hold a side open if the cell's previous item had
    // left it open.
    scrollView()->setContentOffset({});
    updatesScrollViewContentSize(true);
  }
  // The block stays with the cell's view and may outlive this controller, hence the weak
  // reference. The order of the tests matters: the frames are updated even before the item has
  // appeared, but the list is asked for a new size only afterwards, and only if the size has
  // changed.
  layoutBox(scrollContentView()).setInvalidatedLayoutBlock([weak = Weak<Swipable>(this)](auto&) {
    auto self = weak.get();
    if (!self || !self->updatesScrollViewContentSize(false) || !self->hasAppeared_) return;
    if (auto item = self->collectionCellController()) item->invalidateSize();
  });
  {
    QWBindingsContext context(internalBindingsContext_);
    // The block in observeViewSize also runs immediately. Starting from the current size, it finds
    // no change and leaves a visible cell alone; starting from zero, it updates the size of a cell
    // in a window.
    observeViewSize(keepsScrollPosition ? view()->bounds().size : CGSize());
    setupActionViewsBindings();
  }
  // Also moves the content back to offset 0, so it must not run while a visible cell is only being
  // measured.
  if (!keepsScrollPosition) setupEnableState();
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

// ---- size

void Swipable::observeViewSize(CGSize measuredSize) {
  bindExecuteBlockImmediatlyWithBlock(view(), "frame", true, [this, lastSize = measuredSize](auto&) mutable {
    // The frame also changes when the cell merely moves, so only a new size counts. The last size
    // is kept inside the block.
    if (!isViewLoaded() || !view()->window() || view()->bounds().size == lastSize) return;
    lastSize = view()->bounds().size;
    updatesScrollViewContentSize(true);
  });
}
bool Swipable::updatesScrollViewContentSize(bool force) {
  auto scroll = scrollView();
  auto content = scrollContentView();
  if (!scroll || !content) return false;
  if (force) content->setFrame(view()->bounds());  // content that doesn't measure itself fills the cell
  // The width is fixed to that of the cell and the height is left open, so the content decides how
  // tall it is.
  auto size = preferredSizeConstraintToSize({view()->bounds().size.width, std::numeric_limits<float>::max()});
  if (!force && content->frame().size == size) return false;
  content->setFrame({{}, size});
  // Sets the frame before reducing the content size. Otherwise the scroll view, which may be revealing the buttons of a
  // side, would jump back.
  scroll->setContentSize({std::max(size.width, scroll->contentSize().width), size.height});
  scroll->setFrame({{}, size});
  // When the cell narrows from 400 to 320, the content size stays 400 wide until the frame is 320
  // wide, and drops to 320 only here.
  scroll->setContentSize(size);
  scrollViewDidScroll(scroll);  // moves the buttons to the new edges
  return true;
}

// ---- buttons

std::array<Swipable::Side, 2> Swipable::sides() const {
  // Index 0 is the left side and index 1 the right side, and other methods rely on this order. A
  // negative scroll offset reveals the left buttons, hence the sign of -1.
  return {Side{leftActions_, leftActionsViewContainer(), -1}, Side{rightActions_, rightActionsViewContainer(), 1}};
}
Ref<UIButton> Swipable::buttonForAction(const Side& side, const Ref<Action>& action) {
  if (!side.buttonContainer || !action) return {};
  auto buttons = side.buttonContainer->subviews();
  for (auto& button : buttons)
    if (equal(viewName(*button), action->name())) return as<UIButton>(button);
  return {};
}
void Swipable::forEachAction(const Side& side, FunctionRef<void(const Ref<Action>&, const Ref<UIButton>&)> function) {
  // Visits the actions in the order of the group, which determines both the positions of the
  // buttons and the drag distance at which a single action is reached.
  if (!side.group || !side.group->actions()) return;
  auto actions = side.group->actions();
  for (auto& each : actions)
    if (auto action = as<Action>(each))
      if (auto button = buttonForAction(side, action)) function(action, button);
}

// Hides the buttons of the cell's previous item, and creates those that are missing for this item.
void Swipable::setupButtons() {
  setCurrentLeftAction(nullptr);
  setCurrentRightAction(nullptr);
  for (auto& side : sides()) {
    auto previousButtons = side.buttonContainer->subviews();
    for (auto& view : previousButtons)
      if (auto button = as<UIButton>(view)) button->setHidden(true);
    if (!side.group || !side.group->actions()) continue;
    auto actions = side.group->actions();
    for (auto& each : actions) {
      auto action = as<Action>(each);
      // A button with the same name, left by an earlier item, is used again. It stays hidden until
      // the layout shows it.
      if (!action || buttonForAction(side, action)) continue;
      auto button = make<UIButton>();
      viewName.set(*button, action->name());
      button->setHidden(true);
      button->setAutoresizingMask(UIViewAutoresizingFlexibleHeight);
      side.buttonContainer->addSubview(button);
    }
  }
}
void Swipable::applyStyleToActions() {
  // The style comes from the wrapped content, so its stylesheet can also define the scroll view
  // and the containers. Views that already have a style keep it.
  auto style = controllerStyle(contentViewController());
  std::pair<Ref<UIView>, const char*> views[] = {{scrollView(), "scrollView"},
                                                 {leftActionsViewContainer(), "leftActionsViewContainer"},
                                                 {rightActionsViewContainer(), "rightActionsViewContainer"}};
  for (auto& [view, property] : views)
    if (auto knownStyle = appliedStyle(*view); !knownStyle || isEmpty(knownStyle))
      findAndApplyStyleFromStylesheetPropertyName(view, style, property);
  for (auto& side : sides()) {
    if (side.group && side.group->setupActionGroupViewAppearance())
      side.group->setupActionGroupViewAppearance()(side.buttonContainer);
    forEachAction(side, [](auto& action, auto& button) {
      if (auto setAppearance = action->setupActionViewAppearance()) setAppearance(button);
    });
  }
}

// Lets the content be dragged to each side by the total width of that side's buttons.
void Swipable::layoutActionViews() {
  auto scroll = scrollView();
  if (!scroll) return;
  auto bothSides = sides();
  // Read before the insets change, so that the loop below judges the position that the user left.
  auto offset = scroll->contentOffset().x;
  scroll->setContentInset(
      {0, resizeContainerAndReturnButtonWidth(bothSides[0]), 0, resizeContainerAndReturnButtonWidth(bothSides[1])});
  for (auto& side : bothSides) {
    // A side that is open stays open and follows its new width: if a button of 60 joins one of 80,
    // the offset goes from 80 to 140. While a finger is down, the end of the drag decides instead.
    if (!side.staysOpen() || offset * side.sign <= 0 || scroll->isTracking()) continue;
    // Needed because resizeContainerAndReturnButtonWidth has just made the buttons untouchable.
    setButtonsTouchable(side, true);
    scroll->setContentOffset({side.sign * width(*side.buttonContainer), 0});
  }
  scrollViewDidScroll(scroll);
}
CGFloat Swipable::resizeContainerAndReturnButtonWidth(const Side& side) {
  constexpr int margin = 20;
  side.buttonContainer->setHidden(!enabled());
  int total = 0, widest = 0;
  forEachAction(side, [&](auto& action, auto& button) {
    if (!action->enabled()) return button->setHidden(true);
    button->setUserInteractionEnabled(false);
    auto buttonWidth = int(button->sizeThatFits(scrollView()->bounds().size).width);
    total += buttonWidth;
    widest = std::max(widest, buttonWidth);
  });
  // For buttons of 60 and 80, the container is 140 wide if all are shown side by side, and 80 + 20
  // = 100 wide in the single style. The returned total is 140 in both cases. Disabled actions add
  // nothing.
  setWidth(*side.buttonContainer, side.showsSingleAction() ? (widest ? widest + margin : 0) : total);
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
        // A new layout would change insets and offset in the middle of the animation. It is
        // postponed until isAnimatingPendingAction becomes false, and then done once, however many
        // actions have changed.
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

// ---- enabling and disabling

bool Swipable::enabled() const { return enabled_; }
void Swipable::setEnabled(bool enabled) {
  if (enabled == enabled_) return;
  change("enabled", [&] { enabled_ = enabled; });
  // Without views there is nothing to update yet; viewWillAppear applies the value later.
  if (scrollView()) setupEnableState();
}
void Swipable::setupEnableState() {
  // Closes an open item, whether it is being enabled or disabled.
  scrollView()->setContentOffset({});
  scrollView()->setScrollEnabled(enabled() && !isAnimatingPendingAction());
  for (auto& side : sides()) side.buttonContainer->setHidden(!enabled());
}
