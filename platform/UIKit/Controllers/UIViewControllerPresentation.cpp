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
  if (auto sheet = sheet_.get(); sheet && sheet->isShown()) sheet->placeInRoom(frame(), false);
}

Ref<UIViewController> UIViewController::outermost() const {
  Ref<UIViewController> last = const_cast<UIViewController*>(this);
  while (auto parent = last->parent_.get()) last = parent;
  return last;
}
Ref<UIViewController> UIViewController::presentedViewController() const { return outermost()->presented_; }
Ref<UIViewController> UIViewController::presentingViewController() const { return outermost()->presenting_.get(); }
Ref<UIViewController> UIViewController::modalViewController() const { return presentedViewController(); }
void UIViewController::presentModalViewControllerAnimated(const Ref<UIViewController>& controller, bool animated) {
  presentViewControllerAnimatedCompletion(controller, animated, nullptr);
}
void UIViewController::dismissModalViewControllerAnimated(bool animated) {
  dismissViewControllerAnimatedCompletion(animated, nullptr);
}

bool UIViewController::showsSheet() const {
  bool isSheet = modalPresentationStyle_ == UIModalPresentationPageSheet ||
                 modalPresentationStyle_ == UIModalPresentationFormSheet;
  return isSheet && isTablet();
}
CGRect UIViewController::frameIn(CGRect room) const {
  if (!showsSheet()) return room;
  CGSize size =
      modalPresentationStyle_ == UIModalPresentationFormSheet ? CGSize{540, 620} : CGSize{768, room.size.height};
  if (preferredContentSize_.width > 0 && preferredContentSize_.height > 0) size = preferredContentSize_;
  size = {std::min(size.width, room.size.width), std::min(size.height, room.size.height)};
  return {{std::round((room.size.width - size.width) / 2), std::round((room.size.height - size.height) / 2)}, size};
}
void UIViewController::placeInRoom(CGRect room, bool away) {
  auto frame = frameIn(room);
  if (away) frame.origin.y = CGRectGetMaxY(room);
  view()->setFrame(frame);
}

void UIViewController::presentViewControllerAnimatedCompletion(const Ref<UIViewController>& controller, bool animated,
                                                               Completion completion) {
  auto from = outermost();
  from->change_.begin([=, then = std::function(completion)] { from->present(controller, animated, then); });
}
void UIViewController::present(const Ref<UIViewController>& shown, bool animated, Completion completion) {
  Ref<UIViewController> from = this;
  // Who leaves would take along what it presents. The one behind it can.
  if (auto behind = presenting_.get(); behind && !presented_ && isLeaving())
    return behind->presentViewControllerAnimatedCompletion(shown, animated, completion);
  from->change_.finish();
  auto stage = from->view()->superview();
  if (!shown || shown->parent_.get() || shown->presenting_.get() || from->presented_ || !stage || !stage->window())
    return assertionFailure("a controller is presented by one that is on the screen, and one at a time");

  shown->showsSomethingNew();
  from->presented_ = shown;
  shown->presenting_ = from;
  bool covers = !shown->showsSheet();
  from->stopTyping();
  shown->beginAppearanceTransitionAnimated(true, animated);
  if (covers)
    from->beginAppearanceTransitionAnimated(false, animated);
  else
    stage->addSubview(from->shade_ = make<SheetShade>(shown, stage->bounds()));
  shown->placeInRoom(stage->bounds(), false);
  if (covers) shown->view()->setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
  stage->addSubview(shown->view());
  shown->view()->layoutIfNeeded();

  if (animated) shown->placeInRoom(stage->bounds(), true);
  if (animated && !covers) from->shade_->setAlpha(0);
  from->change_.run(
      animated,
      [&] {
        shown->placeInRoom(stage->bounds(), false);
        if (!covers) from->shade_->setAlpha(1);
      },
      [from, shown, covers, completion = std::function(completion)] {
        if (covers) {
          takeAway(from->view());
          from->endAppearanceTransition();
        }
        shown->endAppearanceTransition();
        if (completion) completion();
      });
}

// What is typed is no longer meant for a view that is covered. It gets the keys back when it is free again.
void UIViewController::stopTyping() {
  auto window = view()->window();
  auto typing = window->firstResponder();
  typing_ = view()->endEditing(true) ? typing : nullptr;
}

void UIViewController::dismissViewControllerAnimatedCompletion(bool animated, Completion completion) {
  auto from = outermost();
  if (from->presented_)
    from->changeInTurn([=, then = std::function(completion)] { from->close(animated, then); });
  else if (auto presenting = from->presenting_.get())
    presenting->dismissViewControllerAnimatedCompletion(animated, completion);
}
void UIViewController::changeInTurn(const ScreenChange::Step& change) {
  auto own = [=, self = Ref<UIViewController>(this)] { self->change_.begin(change); };
  presented_ ? presented_->changeInTurn(own) : own();
}
// One between this and the front leaves without a movement.
void UIViewController::passBy(const Ref<UIViewController>& between) {
  auto next = between->presented_;
  between->beginAppearanceTransitionAnimated(false, false);
  between->view()->removeFromSuperview();
  if (auto shade = std::exchange(between->shade_, nullptr)) shade->removeFromSuperview();
  between->presented_ = nullptr;
  between->presenting_ = nullptr;
  presented_ = next;
  next->presenting_ = this;
  between->endAppearanceTransition();
}
void UIViewController::returnTo(const Ref<UIView>& stage, const Ref<UIViewController>& leaving, bool animated) {
  beginAppearanceTransitionAnimated(true, animated);
  presenting_.get() ? placeInRoom(stage->bounds(), false) : view()->setFrame(stage->bounds());
  stage->insertSubviewBelowSubview(view(), leaving->view());
  view()->layoutIfNeeded();
}
void UIViewController::close(bool animated, Completion completion) {
  change_.finish();
  for (auto next = presented_; next && next->presented_; next = presented_) {
    next->change_.finish();
    if (next == presented_ && next->presented_) passBy(next);
  }
  Ref<UIViewController> from = this, shown = presented_;
  if (!shown) return;
  showsSomethingNew();
  auto stage = shown->view()->superview();
  auto room = stage ? stage->bounds() : shown->view()->frame();
  auto shade = std::exchange(shade_, nullptr);
  shown->beginAppearanceTransitionAnimated(false, animated);
  if (!shade && stage) returnTo(stage, shown, animated);
  change_.run(
      animated,
      [&] {
        if (animated) shown->placeInRoom(room, true);
        if (shade) shade->setAlpha(0);
      },
      [from, shown, shade, completion = std::function(completion)] {
        takeAway(shown->view());
        if (shade) shade->removeFromSuperview();
        from->presented_ = nullptr;
        shown->presenting_ = nullptr;
        shown->endAppearanceTransition();
        from->endAppearanceTransition();
        if (auto typing = std::exchange(from->typing_, {}).get()) typing->becomeFirstResponder();
        if (completion) completion();
      });
}
