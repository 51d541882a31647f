#include "platform/UIKit/WebPages/PageView.h"

#include <cmath>

#include "platform/CoreAnimation/CALayer.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Device/UIScreen.h"
#include "platform/UIKit/Gestures/Touches.h"
#include "platform/UIKit/Gestures/UIPanGestureRecognizer.h"
#include "platform/UIKit/Text/Keyboard.h"
#include "platform/UIKit/Views/UIWindow.h"

IMPLEMENT(PageView)

void PageView::init(CGRect frame) {
  UIView::init(frame);
  page_ = make<WebPage>(this);
  setClipsToBounds(true);
  setMultipleTouchEnabled(true);
  setContentMode(UIViewContentModeTopLeft);  // keeps the image unscaled until the page has its new size
  updatePageAppearance();
}
void PageView::dealloc() {
  page_->close();
  UIView::dealloc();
}

// ---- appearance

void PageView::showPageImage(const CGImageRef& image) { layer()->setContents(image); }
void PageView::updatePageAppearance() {
  page_->images()->setAppearance(
      {bounds().size, contentScaleFactor(), scalesPageToFit_, opaque() ? nullptr : backgroundColor()});
  page_->images()->setVisible(window() && !isCovered_);
  page_->dialogs()->setPageVisible(bool(window()));
}
void PageView::setCovered(bool isCovered) {
  isCovered_ = isCovered;
  page_->loads()->setCovered(isCovered);
  updatePageAppearance();
}
void PageView::updateAppearance() { updatePageAppearance(); }
void PageView::layoutSubviews() {
  UIView::layoutSubviews();
  updatePageAppearance();
}
void PageView::didMoveToWindow() {
  UIView::didMoveToWindow();
  updatePageAppearance();
}

// ---- touches and keys

int64_t PageView::fingerNumberOf(const Ref<UITouch>& touch) {
  for (size_t i = 0; i < fingers_.size(); ++i)
    if (fingers_[i].pointsTo(touch.root())) return int64_t(i);
  auto hasEnded = [](auto& weak) {
    auto previous = weak.get();
    return !previous || !previous->isDown();
  };
  auto finger = std::find_if(fingers_.begin(), fingers_.end(), hasEnded);
  if (finger == fingers_.end()) finger = fingers_.emplace(finger);
  *finger = touch;
  return finger - fingers_.begin();
}
// Each event lists all fingers that are still on the page.
void PageView::sendTouches(PageInput::TouchPhase phase, const Ref<UIEvent>& event) {
  PageInput::Fingers fingers;
  auto touches = event->touchesForView(this);
  for (auto& object : touches) {
    auto touch = as<UITouch>(object);
    if (touch->isDown() && touch->isDeliveredToView())
      fingers.push_back({fingerNumberOf(touch), touch->locationInView(this)});
  }
  page_->input()->handleTouches(phase, fingers, event->timestamp());
}
void PageView::touchesBeganWithEvent(const Ref<NSSet>&, const Ref<UIEvent>& event) {
  becomeFirstResponder();
  sendTouches(PageInput::TouchPhase::Start, event);
}
void PageView::touchesMovedWithEvent(const Ref<NSSet>&, const Ref<UIEvent>& event) {
  sendTouches(PageInput::TouchPhase::Move, event);
}
void PageView::touchesEndedWithEvent(const Ref<NSSet>&, const Ref<UIEvent>& event) {
  sendTouches(PageInput::TouchPhase::End, event);
}
void PageView::touchesCancelledWithEvent(const Ref<NSSet>&, const Ref<UIEvent>& event) {
  sendTouches(PageInput::TouchPhase::Cancel, event);
}

// Horizontal drags are left to scroll views around the page. Vertical ones scroll the page itself.
bool PageView::gestureRecognizerShouldBegin(const Ref<UIGestureRecognizer>& recognizer) {
  if (!is<UIPanGestureRecognizer>(recognizer)) return UIView::gestureRecognizerShouldBegin(recognizer);
  auto distance = as<UIPanGestureRecognizer>(recognizer)->translationInView(this);
  return std::abs(distance.x) > std::abs(distance.y);
}
bool PageView::scrollByWheel(CGPoint distance) {
  auto position = UIScreen::mainScreen()->stage()->convertPointToLayer(Touches::wheelPosition(), layer());
  page_->input()->scrollByWheel(position, distance);
  return true;
}

void PageView::insertText(const String& text) { page_->input()->pressKey({KeyInput::Key::Text, text->utf8()}); }
void PageView::deleteBackward() { page_->input()->pressKey({KeyInput::Key::Backspace}); }
void PageView::pressKey(const KeyInput& key) { page_->input()->pressKey(key); }
void PageView::didResignFirstResponder() {
  if (!isCovered_) page_->input()->removeFocus();
  Keyboard::current().updateAfterEditing();
}

const KeyboardTraits& PageView::traits() const {
  static constexpr KeyboardTraits defaults;
  return acceptsText() ? page_->fields()->current()->traits : defaults;
}
// Returns the visible part of the field's frame.
CGRect PageView::frameOnScreen() const {
  if (!acceptsText()) return {};
  return layer()->convertRectToLayer(CGRectIntersection(page_->fields()->current()->frame, bounds()),
                                     UIScreen::mainScreen()->stage());
}
void PageView::pageFieldDidChange() {
  if (isCovered_) return;
  Keyboard::current().changeFocus([this] { return isFirstResponder() && acceptsText(); });
}
