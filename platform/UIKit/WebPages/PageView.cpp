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
  fitPage();
}
void PageView::dealloc() {
  page_->close();
  UIView::dealloc();
}

// ---- appearance

void PageView::pageShows(const CGImageRef& picture) { layer()->setContents(picture); }
void PageView::fitPage() {
  page_->pictures()->setLook(
      {bounds().size, contentScaleFactor(), scalesPageToFit_, opaque() ? nullptr : backgroundColor()});
  page_->pictures()->setShown(window() && !isCovered_);
  page_->questions()->setShown(bool(window()));
}
void PageView::setCovered(bool isCovered) {
  isCovered_ = isCovered;
  page_->loads()->setCovered(isCovered);
  fitPage();
}
void PageView::updateAppearance() { fitPage(); }
void PageView::layoutSubviews() {
  UIView::layoutSubviews();
  fitPage();
}
void PageView::didMoveToWindow() {
  UIView::didMoveToWindow();
  fitPage();
}

// ---- touches and keys

int64_t PageView::numberOf(const Ref<UITouch>& touch) {
  for (size_t i = 0; i < fingers_.size(); ++i)
    if (fingers_[i].pointsTo(touch.root())) return int64_t(i);
  auto isFree = [](auto& weak) {
    auto former = weak.get();
    return !former || !former->isDown();
  };
  auto place = std::find_if(fingers_.begin(), fingers_.end(), isFree);
  if (place == fingers_.end()) place = fingers_.emplace(place);
  *place = touch;
  return place - fingers_.begin();
}
// Each event lists all fingers that are still on the page.
void PageView::tellPage(const char* kind, const Ref<UIEvent>& event) {
  std::vector<std::pair<int64_t, CGPoint>> fingers;
  auto touches = event->touchesForView(this);
  for (auto& object : touches) {
    auto touch = as<UITouch>(object);
    if (touch->isDown() && touch->isDeliveredToView())
      fingers.push_back({numberOf(touch), touch->locationInView(this)});
  }
  page_->input()->touch(kind, fingers, event->timestamp());
}
void PageView::touchesBeganWithEvent(const Ref<NSSet>&, const Ref<UIEvent>& event) {
  becomeFirstResponder();
  tellPage("touchStart", event);
}
void PageView::touchesMovedWithEvent(const Ref<NSSet>&, const Ref<UIEvent>& event) { tellPage("touchMove", event); }
void PageView::touchesEndedWithEvent(const Ref<NSSet>&, const Ref<UIEvent>& event) { tellPage("touchEnd", event); }
void PageView::touchesCancelledWithEvent(const Ref<NSSet>&, const Ref<UIEvent>& event) {
  tellPage("touchCancel", event);
}

// Horizontal drags are left to scroll views around the page. Vertical ones scroll the page itself.
bool PageView::gestureRecognizerShouldBegin(const Ref<UIGestureRecognizer>& recognizer) {
  if (!is<UIPanGestureRecognizer>(recognizer)) return UIView::gestureRecognizerShouldBegin(recognizer);
  auto way = as<UIPanGestureRecognizer>(recognizer)->translationInView(this);
  return std::abs(way.x) > std::abs(way.y);
}
bool PageView::scrollByWheel(CGPoint way) {
  page_->input()->turnWheel(UIScreen::mainScreen()->stage()->convertPointToLayer(Touches::wheelPosition(), layer()),
                            way);
  return true;
}

void PageView::insertText(const String& text) { page_->input()->press({KeyInput::Key::Text, text->utf8()}); }
void PageView::deleteBackward() { page_->input()->press({KeyInput::Key::Backspace}); }
void PageView::pressKey(const KeyInput& key) { page_->input()->press(key); }
void PageView::didResignFirstResponder() {
  if (!isCovered_) page_->input()->endTyping();
  Keyboard::current().updateAfterEditing();
}

const KeyboardTraits& PageView::traits() const {
  static constexpr KeyboardTraits none;
  return acceptsText() ? page_->fields()->current()->traits : none;
}
// Returns the visible part of the field's frame.
CGRect PageView::frameOnScreen() const {
  if (!acceptsText()) return {};
  return layer()->convertRectToLayer(CGRectIntersection(page_->fields()->current()->place, bounds()),
                                     UIScreen::mainScreen()->stage());
}
void PageView::pageIsTypedIn() {
  if (isCovered_) return;
  Keyboard::current().changeFocus([this] { return isFirstResponder() && acceptsText(); });
}
