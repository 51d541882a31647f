#include "platform/UIKit/WebPages/UIWebView.h"

#include <cmath>

#include "platform/CoreAnimation/CALayer.h"
#include "platform/Runtime/KeepAlive.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Device/UIScreen.h"
#include "platform/UIKit/Gestures/Touches.h"
#include "platform/UIKit/Gestures/UIPanGestureRecognizer.h"
#include "platform/UIKit/Text/Keyboard.h"
#include "platform/UIKit/Views/UIWindow.h"

IMPLEMENT(UIWebView)

void UIWebView::init(CGRect frame) {
  UIView::init(frame);
  page_ = make<WebPage>(this);
  setClipsToBounds(true);
  setMultipleTouchEnabled(true);
  setContentMode(UIViewContentModeTopLeft);  // until the page knows its new size
  fitPage();
}
void UIWebView::dealloc() {
  page_->close();
  UIView::dealloc();
}

// ---- loads

void UIWebView::loadRequest(const Ref<NSURLRequest>& request) { page_->loads()->load(request); }
void UIWebView::loadHTMLStringBaseURL(const String& html, const Ref<NSURL>& baseURL) {
  page_->loads()->load(html, baseURL);
}
void UIWebView::reload() { page_->loads()->reload(); }
void UIWebView::goBack() { page_->loads()->moveInHistory(-1); }
void UIWebView::goForward() { page_->loads()->moveInHistory(1); }
bool UIWebView::canGoBack() const { return page_->loads()->canMoveInHistory(-1); }
bool UIWebView::canGoForward() const { return page_->loads()->canMoveInHistory(1); }
bool UIWebView::loading() const { return page_->loads()->isLoading(); }
String UIWebView::stringByEvaluatingJavaScriptFromString(const String& script) {
  return page_->window()->evaluate(script);
}

bool UIWebView::pageMayGo(const Ref<NSURLRequest>& request, UIWebViewNavigationType type) {
  KeepAlive alive(this);
  auto asked = delegate();
  return !asked || asked->webViewShouldStartLoadWithRequestNavigationType(this, request, type);
}
void UIWebView::pageBegins() {
  KeepAlive alive(this);
  if (auto told = delegate()) told->webViewDidStartLoad(this);
}
void UIWebView::pageEnds(const Ref<NSError>& error) {
  KeepAlive alive(this);
  auto told = delegate();
  if (told) error ? told->webViewDidFailLoadWithError(this, error) : told->webViewDidFinishLoad(this);
}

// ---- what it shows

void UIWebView::pageShows(const CGImageRef& picture) { layer()->setContents(picture); }
void UIWebView::fitPage() {
  page_->pictures()->setLook(
      {bounds().size, contentScaleFactor(), scalesPageToFit_, opaque() ? nullptr : backgroundColor()});
  page_->pictures()->setShown(bool(window()));
  page_->questions()->setShown(bool(window()));
}
void UIWebView::showChange() { fitPage(); }
void UIWebView::layoutSubviews() {
  UIView::layoutSubviews();
  fitPage();
}
void UIWebView::didMoveToWindow() {
  UIView::didMoveToWindow();
  fitPage();
}

// ---- what it feels

int64_t UIWebView::numberOf(const Ref<UITouch>& touch) {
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
// The page is told where all fingers are that are still on it.
void UIWebView::tellPage(const char* kind, const Ref<UIEvent>& event) {
  std::vector<std::pair<int64_t, CGPoint>> fingers;
  auto touches = event->touchesForView(this);
  for (auto& object : touches) {
    auto touch = as<UITouch>(object);
    if (touch->isDown() && touch->isWithView()) fingers.push_back({numberOf(touch), touch->locationInView(this)});
  }
  page_->input()->touch(kind, fingers, event->timestamp());
}
void UIWebView::touchesBeganWithEvent(const Ref<NSSet>&, const Ref<UIEvent>& event) {
  becomeFirstResponder();
  tellPage("touchStart", event);
}
void UIWebView::touchesMovedWithEvent(const Ref<NSSet>&, const Ref<UIEvent>& event) { tellPage("touchMove", event); }
void UIWebView::touchesEndedWithEvent(const Ref<NSSet>&, const Ref<UIEvent>& event) { tellPage("touchEnd", event); }
void UIWebView::touchesCancelledWithEvent(const Ref<NSSet>&, const Ref<UIEvent>& event) {
  tellPage("touchCancel", event);
}

// What can be scrolled around it gets the drags from side to side. Up and down scrolls the page.
bool UIWebView::gestureRecognizerShouldBegin(const Ref<UIGestureRecognizer>& recognizer) {
  if (!is<UIPanGestureRecognizer>(recognizer)) return UIView::gestureRecognizerShouldBegin(recognizer);
  auto way = as<UIPanGestureRecognizer>(recognizer)->translationInView(this);
  return std::abs(way.x) > std::abs(way.y);
}
bool UIWebView::turnWheel(CGPoint way) {
  page_->input()->turnWheel(UIScreen::mainScreen()->stage()->convertPointToLayer(Touches::wheelPlace(), layer()), way);
  return true;
}

void UIWebView::insertText(const String& text) { page_->input()->press({KeyInput::Key::Text, text->utf8()}); }
void UIWebView::deleteBackward() { page_->input()->press({KeyInput::Key::Backspace}); }
void UIWebView::pressKey(const KeyInput& key) { page_->input()->press(key); }
void UIWebView::didResignFirstResponder() {
  page_->input()->endTyping();
  Keyboard::current().typingEnded();
}

const KeyboardTraits& UIWebView::traits() const {
  static constexpr KeyboardTraits none;
  return takesText() ? page_->fields()->current()->traits : none;
}
// Of a field that goes on outside of the page, what can be seen.
CGRect UIWebView::frameOnScreen() const {
  if (!takesText()) return {};
  return layer()->convertRectToLayer(CGRectIntersection(page_->fields()->current()->place, bounds()),
                                     UIScreen::mainScreen()->stage());
}
void UIWebView::pageIsTypedIn() {
  Keyboard::current().passTo([this] { return isFirstResponder() && takesText(); });
}
