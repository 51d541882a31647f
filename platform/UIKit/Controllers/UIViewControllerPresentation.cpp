#include <algorithm>
#include <cmath>

#include "platform/Graphics/UIColor.h"
#include "platform/Runtime/Log.h"
#include "platform/UIKit/Controllers/ChildExchange.h"
#include "platform/UIKit/Controllers/SheetShade.h"
#include "platform/UIKit/Controllers/UIViewController.h"
#include "platform/UIKit/Device/UIDevice.h"

IMPLEMENT(SheetShade)

void SheetShade::init(const Ref<UIViewController>& sheet, CGRect frame) {
  UIView::init(frame);
  sheet_ = sheet;
  setBackgroundColor(UIColor::colorWithWhiteAlpha(0, 0.4));
  setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
}
void SheetShade::layoutSubviews() {
  UIView::layoutSubviews();
  if (auto sheet = sheet_.get(); sheet && sheet->isShown()) sheet->layOutPresentedView(frame(), false);
}

Ref<UIViewController> UIViewController::outermostController() const {
  Ref<UIViewController> last = const_cast<UIViewController*>(this);
  while (auto parent = last->parent_.get()) last = parent;
  return last;
}
Ref<UIViewController> UIViewController::presentedViewController() const { return outermostController()->presented_; }
Ref<UIViewController> UIViewController::presentingViewController() const {
  return outermostController()->presenting_.get();
}
Ref<UIViewController> UIViewController::modalViewController() const { return presentedViewController(); }
void UIViewController::presentModalViewControllerAnimated(const Ref<UIViewController>& controller, bool animated) {
  presentViewControllerAnimatedCompletion(controller, animated, nullptr);
}
void UIViewController::dismissModalViewControllerAnimated(bool animated) {
  dismissViewControllerAnimatedCompletion(animated, nullptr);
}

bool UIViewController::isPresentedAsSheet() const {
  bool isSheet = modalPresentationStyle_ == UIModalPresentationPageSheet ||
                 modalPresentationStyle_ == UIModalPresentationFormSheet;
  return isSheet && isTablet();
}
CGRect UIViewController::presentedFrameIn(CGRect bounds) const {
  if (!isPresentedAsSheet()) return bounds;
  CGSize size =
      modalPresentationStyle_ == UIModalPresentationFormSheet ? CGSize{540, 620} : CGSize{768, bounds.size.height};
  if (preferredContentSize_.width > 0 && preferredContentSize_.height > 0) size = preferredContentSize_;
  size = {std::min(size.width, bounds.size.width), std::min(size.height, bounds.size.height)};
  return {{std::round((bounds.size.width - size.width) / 2), std::round((bounds.size.height - size.height) / 2)}, size};
}
void UIViewController::layOutPresentedView(CGRect bounds, bool isDismissed) {
  auto frame = presentedFrameIn(bounds);
  if (isDismissed) frame.origin.y = CGRectGetMaxY(bounds);
  view()->setFrame(frame);
}

void UIViewController::presentViewControllerAnimatedCompletion(const Ref<UIViewController>& controller, bool animated,
                                                               Completion completion) {
  auto from = outermostController();
  from->presentation_.runWhenIdle(
      [=, then = std::function(completion)] { from->startPresenting(controller, animated, then); });
}
void UIViewController::startPresenting(const Ref<UIViewController>& controller, bool animated, Completion completion) {
  Ref<UIViewController> from = this;
  // A controller that is being dismissed would take the new one with it, so its presenter presents the new one instead.
  if (auto presenter = presenting_.get(); presenter && !presented_ && isTransitioningOut())
    return presenter->presentViewControllerAnimatedCompletion(controller, animated, completion);
  from->presentation_.finish();
  auto superview = from->view()->superview();
  if (!controller || controller->parent_.get() || controller->presenting_.get() || from->presented_ || !superview ||
      !superview->window())
    return assertionFailure(
        "can't present: the controller is missing or in use, or its presenter is hidden or already presents another "
        "one");

  controller->ignoreTapsBriefly();
  from->presented_ = controller;
  controller->presenting_ = from;
  bool covers = !controller->isPresentedAsSheet();
  from->suspendTyping();
  controller->beginAppearanceTransitionAnimated(true, animated);
  if (covers)
    from->beginAppearanceTransitionAnimated(false, animated);
  else
    superview->addSubview(from->shade_ = make<SheetShade>(controller, superview->bounds()));
  controller->layOutPresentedView(superview->bounds(), false);
  if (covers)
    controller->view()->setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
  superview->addSubview(controller->view());
  controller->view()->layoutIfNeeded();

  if (animated) controller->layOutPresentedView(superview->bounds(), true);
  if (animated && !covers) from->shade_->setAlpha(0);
  from->presentation_.animate(
      animated,
      [&] {
        controller->layOutPresentedView(superview->bounds(), false);
        if (!covers) from->shade_->setAlpha(1);
      },
      [from, controller, covers, completion = std::function(completion)] {
        if (covers) {
          removeDisappearedView(from->view());
          from->endAppearanceTransition();
        }
        controller->endAppearanceTransition();
        if (completion) completion();
      });
}

// Takes the focus from a view that is about to be covered. dismissPresented() gives it back.
void UIViewController::suspendTyping() {
  auto window = view()->window();
  auto responder = window->firstResponder();
  suspendedResponder_ = view()->endEditing(true) ? responder : nullptr;
}

void UIViewController::dismissViewControllerAnimatedCompletion(bool animated, Completion completion) {
  auto from = outermostController();
  if (from->presented_)
    from->queueChange([=, then = std::function(completion)] { from->dismissPresented(animated, then); });
  else if (auto presenting = from->presenting_.get())
    presenting->dismissViewControllerAnimatedCompletion(animated, completion);
}
void UIViewController::queueChange(const ScreenChange::Step& change) {
  auto queueHere = [=, self = Ref<UIViewController>(this)] { self->presentation_.runWhenIdle(change); };
  presented_ ? presented_->queueChange(queueHere) : queueHere();
}
// Removes, without an animation, a controller that this one presents and that itself presents another.
void UIViewController::removeIntermediateController(const Ref<UIViewController>& controller) {
  auto next = controller->presented_;
  controller->beginAppearanceTransitionAnimated(false, false);
  controller->view()->removeFromSuperview();
  if (auto shade = std::exchange(controller->shade_, nullptr)) shade->removeFromSuperview();
  controller->presented_ = nullptr;
  controller->presenting_ = nullptr;
  presented_ = next;
  next->presenting_ = this;
  controller->endAppearanceTransition();
}
// Shows this controller again behind `leaving`, which is being dismissed.
void UIViewController::reappearBehind(const Ref<UIView>& superview, const Ref<UIViewController>& leaving,
                                      bool animated) {
  beginAppearanceTransitionAnimated(true, animated);
  presenting_.get() ? layOutPresentedView(superview->bounds(), false) : view()->setFrame(superview->bounds());
  superview->insertSubviewBelowSubview(view(), leaving->view());
  view()->layoutIfNeeded();
}
void UIViewController::dismissPresented(bool animated, Completion completion) {
  presentation_.finish();
  for (auto next = presented_; next && next->presented_; next = presented_) {
    next->presentation_.finish();
    if (next == presented_ && next->presented_) removeIntermediateController(next);
  }
  Ref<UIViewController> from = this, dismissed = presented_;
  if (!dismissed) return;
  ignoreTapsBriefly();
  auto superview = dismissed->view()->superview();
  auto bounds = superview ? superview->bounds() : dismissed->view()->frame();
  auto shade = std::exchange(shade_, nullptr);
  dismissed->beginAppearanceTransitionAnimated(false, animated);
  if (!shade && superview) reappearBehind(superview, dismissed, animated);
  presentation_.animate(
      animated,
      [&] {
        if (animated) dismissed->layOutPresentedView(bounds, true);
        if (shade) shade->setAlpha(0);
      },
      [from, dismissed, shade, completion = std::function(completion)] {
        removeDisappearedView(dismissed->view());
        if (shade) shade->removeFromSuperview();
        from->presented_ = nullptr;
        dismissed->presenting_ = nullptr;
        dismissed->endAppearanceTransition();
        from->endAppearanceTransition();
        if (auto responder = std::exchange(from->suspendedResponder_, {}).get()) responder->becomeFirstResponder();
        if (completion) completion();
      });
}
