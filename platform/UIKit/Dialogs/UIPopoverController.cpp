#include "platform/UIKit/Dialogs/UIPopoverController.h"

#include "platform/Runtime/Log.h"
#include "platform/Runtime/Values/NSArray.h"
#include "platform/UIKit/Controllers/UINavigationController.h"
#include "platform/UIKit/Dialogs/DialogShade.h"

IMPLEMENT(UIPopoverController)

void UIPopoverController::init(const Ref<UIViewController>& contentViewController) {
  super::init();
  setContentViewController(contentViewController);
}

// ---- size

// Returns the size that the content controller requests. A navigation controller has the size of its top screen plus
// its bars, unless it requests a size itself.
static CGSize preferredSize(const Ref<UIViewController>& controller) {
  constexpr CGSize defaultSize{320, 1100};
  if (!controller) return defaultSize;
  auto size = controller->contentSizeForViewInPopover();
  auto navigation = as<UINavigationController>(controller);
  if (!navigation || (size.width > 0 && size.height > 0))
    return {size.width > 0 ? size.width : defaultSize.width, size.height > 0 ? size.height : defaultSize.height};
  size = preferredSize(navigation->topViewController());
  if (!navigation->navigationBarHidden()) size.height += navigation->navigationBar()->frame().size.height;
  if (!navigation->toolbarHidden()) size.height += navigation->toolbar()->frame().size.height;
  return size;
}
CGSize UIPopoverController::popoverContentSize() const {
  return size_.width > 0 && size_.height > 0 ? size_ : preferredSize(contentViewController());
}
void UIPopoverController::setPopoverContentSize(CGSize size) {
  change("popoverContentSize", [&] { size_ = size; });
}

// ---- position

Ref<UIView> UIPopoverController::sourceView() const { return item_ ? item_->shownView() : view_.get(); }

UIPopoverController::PositionInputs UIPopoverController::currentPositionInputs() const {
  constexpr CGFloat spacing = 8;
  auto from = sourceView();
  auto window = from ? from->window() : nullptr;
  if (!window || !shade_ || window != shade_->window()) return {};
  auto target = from->convertRectToView(pointsToWholeView_ ? from->bounds() : rect_, shade_);
  return {window, target, CGRectInset(shade_->uncoveredBounds(), spacing, spacing), popoverContentSize()};
}
void UIPopoverController::updatePosition() {
  auto now = currentPositionInputs();
  if (!now.window) return;  // the source view has left the window, and the popover is about to close
  lastPositionInputs_ = now;
  auto place = PopoverPosition::findBest(lastPositionInputs_.target, lastPositionInputs_.size,
                                         lastPositionInputs_.allowedArea, directions_);
  arrow_ = place.arrow;
  bubble_->moveTo(place);
}
// Called at the end of each run-loop pass. That pass has already been drawn, so the popover is moved or closed in the
// next one.
void UIPopoverController::scheduleRepositioningIfNeeded() {
  if (shade_ && currentPositionInputs() != lastPositionInputs_)
    NSRunLoop::mainRunLoop()->performInModesBlock(
        arrayOf(NSRunLoopCommonModes), [self = Ref<UIPopoverController>(this)] { self->repositionOrDismiss(); });
}
void UIPopoverController::repositionOrDismiss() {
  if (!shade_) return;
  auto now = currentPositionInputs();
  if (!now.window) return dismissPopoverAnimated(true);
  if (now != lastPositionInputs_) UIView::animateWithDurationAnimations(0.2, [&] { updatePosition(); });
}

// ---- showing and closing

void UIPopoverController::presentPopoverFromRectInViewPermittedArrowDirectionsAnimated(CGRect rect,
                                                                                       const Ref<UIView>& view,
                                                                                       uint64_t directions,
                                                                                       bool animated) {
  view_ = view;
  rect_ = rect;
  item_ = nullptr;
  pointsToWholeView_ = view && rect == view->bounds();
  schedulePresentation(directions, animated);
}
void UIPopoverController::presentPopoverFromBarButtonItemPermittedArrowDirectionsAnimated(
    const Ref<UIBarButtonItem>& item, uint64_t directions, bool animated) {
  item_ = item;
  pointsToWholeView_ = true;
  schedulePresentation(directions, animated);
}

// Showing and hiding the popover notify the content controller, which may request the opposite meanwhile. `change_`
// delays that request until the current step has started its animation.
void UIPopoverController::schedulePresentation(uint64_t directions, bool animated) {
  directions_ = directions;
  auto from = sourceView();
  if (!from || !from->window() || !contentViewController())
    return assertionFailure("a popover needs a content controller, and a source view in a window");
  visible_ = true;
  change_.runWhenIdle([=, self = Ref<UIPopoverController>(this)] { self->showPopover(animated); });
}
void UIPopoverController::close(bool animated, const std::function<void()>& completion) {
  if (!std::exchange(visible_, false)) return;
  change_.runWhenIdle([=, self = Ref<UIPopoverController>(this)] { self->hidePopover(animated, completion); });
}

void UIPopoverController::showPopover(bool animated) {
  if (shade_) return updatePosition();  // the popover is already shown, and only moves to its new source
  change_.finish();
  auto from = sourceView();
  auto window = from ? from->window() : nullptr;
  if (!window) return void(visible_ = false);  // the source view was removed while the presentation was delayed

  selfWhileShown_ = this;
  auto content = contentViewController();
  content->beginAppearanceTransitionAnimated(true, animated);
  shade_ = make<DialogShade>();
  bubble_ = make<PopoverBubble>(content->view());
  shade_->addSubview(bubble_);
  shade_->passthroughViews = passthroughViews();
  shade_->onTouch = [this] { closeByTouch(); };
  shade_->layOutDialog = [this] { updatePosition(); };
  shade_->coverWindow(window);
  shade_->layoutIfNeeded();
  passCallback_ = NSRunLoop::mainRunLoop()->callAfterEachPass([this] { scheduleRepositioningIfNeeded(); });

  if (animated) shade_->setAlpha(0);
  change_.animate(
      animated, [&] { shade_->setAlpha(1); }, [content] { content->endAppearanceTransition(); });
}

void UIPopoverController::hidePopover(bool animated, const std::function<void()>& completion) {
  change_.finish();
  auto shade = std::exchange(shade_, nullptr);
  if (!shade) return;
  passCallback_ = nullptr;
  shade->onTouch = shade->layOutDialog = nullptr;
  auto content = contentViewController();
  content->view()->endEditing(true);
  content->beginAppearanceTransitionAnimated(false, animated);
  auto self = std::exchange(selfWhileShown_, nullptr);
  change_.animate(
      animated, [&] { shade->setAlpha(0); },
      [=] {
        content->view()->removeFromSuperview();
        shade->removeFromSuperview();
        content->endAppearanceTransition();
        if (completion) completion();
        [[maybe_unused]] auto alive = self;
      });
}
void UIPopoverController::dismissPopoverAnimated(bool animated) { close(animated, nullptr); }
void UIPopoverController::closeByTouch() {
  auto listener = delegate();
  if (listener && !listener->popoverControllerShouldDismissPopover(this)) return;
  close(true, [this] {
    if (auto listener = delegate()) listener->popoverControllerDidDismissPopover(this);
  });
}

bool UIPopoverController::popoverVisible() const { return visible_; }
UIPopoverArrowDirection UIPopoverController::popoverArrowDirection() const {
  return shade_ ? arrow_ : UIPopoverArrowDirectionNone;
}
