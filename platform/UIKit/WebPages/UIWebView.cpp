#include "platform/UIKit/WebPages/UIWebView.h"

#include "platform/CoreAnimation/CAAnimation.h"
#include "platform/Runtime/KeepAlive.h"
#include "platform/Runtime/Values/Values.h"

IMPLEMENT(UIWebView)

// ---- operations

void UIWebView::loadRequest(const Ref<NSURLRequest>& request) {
  closeFrontPages();
  page()->loads()->load(request);
}
void UIWebView::loadHTMLStringBaseURL(const String& html, const Ref<NSURL>& baseURL) {
  closeFrontPages();
  page()->loads()->load(html, baseURL);
}
void UIWebView::reload() { front().page()->loads()->reload(); }
void UIWebView::goBack() {
  auto& page = front();
  if (&page == this || page.page()->loads()->canMoveInHistory(-1)) return page.page()->loads()->moveInHistory(-1);
  close(others_.back());
}
void UIWebView::goForward() { front().page()->loads()->moveInHistory(1); }
bool UIWebView::canGoBack() const { return &front() != this || page()->loads()->canMoveInHistory(-1); }
bool UIWebView::canGoForward() const { return front().page()->loads()->canMoveInHistory(1); }
bool UIWebView::loading() const { return front().page()->loads()->isLoading(); }
String UIWebView::stringByEvaluatingJavaScriptFromString(const String& script) {
  return front().page()->window()->evaluate(script);
}
void UIWebView::evaluateJavaScriptCompletion(const String& script,
                                             std::function<void(const String& result)> completion) {
  front().page()->window()->evaluate(script, std::move(completion));
}
bool UIWebView::becomeFirstResponder() {
  auto& page = front();
  return &page == this ? PageView::becomeFirstResponder() : page.becomeFirstResponder();
}

// ---- pages in front

static constexpr CGFloat barHeight = 44;

PageView& UIWebView::front() const {
  if (!others_.empty() && others_.back()->superview()) return *others_.back();
  return const_cast<UIWebView&>(*this);
}
Ref<WebPage> UIWebView::pageOpens() {
  auto room = bounds().size;
  auto page = make<FrontPage>(this, CGRectMake(0, 0, room.width, room.height - barHeight));
  others_.insert(others_.begin(), page);
  updateShield();
  return page->page();
}
// Blocks touches while a page is opening. A second tap would open another page, and in a shop the viewer might pay
// twice.
void UIWebView::updateShield() {
  bool opens = !others_.empty() && !others_.front()->superview();
  if (opens == bool(shield_)) return;
  if (!opens) return std::exchange(shield_, nullptr)->removeFromSuperview();
  front().page()->input()->letGo();
  shield_ = make<UIControl>(CGRectMake(0, 0, bounds().size.width, bounds().size.height));
  shield_->addTargetActionForControlEvents(this, "touchShield", UIControlEventTouchDown);
  shieldedSince_ = CACurrentMediaTime();
  addSubview(shield_);
}
// If the new page doesn't appear within a second, a tap makes the current page usable again.
void UIWebView::touchShield() {
  constexpr double patience = 1;
  if (shield_ &&
      CACurrentMediaTime() - shieldedSince_ > patience)  // the second finger of the same tap may touch it, too
    std::exchange(shield_, nullptr)->removeFromSuperview();
}
void UIWebView::show(const Ref<FrontPage>& page) {
  if (page->superview() || !std::erase(others_, page)) return;  // the viewer may have closed it just now
  auto& below = front();
  bool isTypedIn = below.isFirstResponder();
  below.setCovered(true);
  others_.push_back(page);
  addSubview(page);
  updateShield();
  updateBar();
  if (isTypedIn) page->becomeFirstResponder();
}
void UIWebView::close(const Ref<FrontPage>& page, const Ref<NSError>& why) {
  KeepAlive alive(this), leaving(page);
  bool isFront = &front() == page.get(), isTypedIn = page->isFirstResponder();
  if (!std::erase(others_, page)) return;
  page->removeFromSuperview();
  updateShield();
  if (!isFront) return;
  auto& next = front();
  next.setCovered(false);
  updateBar();
  if (isTypedIn) next.becomeFirstResponder();

  // From now on, the delegate is notified of the loads of the page that is in front now.
  auto& its = *next.page();
  auto failure = std::exchange(next.failure, nullptr);
  bool isFile =
      failure &&
      failure->code() == NSURLErrorCannotDecodeContentData;  // no failure: the document was shown in front instead
  auto error = why || isFile ? why : failure;
  if (error && !isToldToLoad_) notifyLoadStart();
  if (error || (isToldToLoad_ && !its.loads()->isLoading())) notifyLoadEnd(error);
  if (its.loads()->isLoading() && !isToldToLoad_) notifyLoadStart();
}
void UIWebView::closeFrontPages() {
  while (!others_.empty()) close(others_.back());
}

// The bar lies above the view's origin, so positions in the view stay relative to the page.
void UIWebView::updateBar() {
  bool isNeeded = &front() != this;
  if (isNeeded == bool(bar_)) return;
  if (!isNeeded) {
    std::exchange(bar_, nullptr)->removeFromSuperview();
  } else {
    bar_ = make<UINavigationBar>();
    bar_->setBarStyle(UIBarStyleBlack);
    bar_->setTranslucent(false);
    bar_->setTintColor(UIColor::whiteColor());
    bar_->setItems(arrayOf(make<UINavigationItem>(), make<UINavigationItem>()));
    bar_->setDelegate(this);
    addSubview(bar_);
  }
  setBounds({{0, isNeeded ? -barHeight : 0}, bounds().size});
  setNeedsLayout();
}
void UIWebView::layoutSubviews() {
  PageView::layoutSubviews();
  auto room = bounds().size;
  if (bar_) bar_->setFrame(CGRectMake(0, -barHeight, room.width, barHeight));
  for (auto& each : others_) each->setFrame(CGRectMake(0, 0, room.width, room.height - barHeight));
}
bool UIWebView::navigationBarShouldPopItem(Bar, Item) {
  goBack();
  return false;
}

// ---- notifying the delegate

bool UIWebView::pageMayGo(const Ref<NSURLRequest>& request, UIWebViewNavigationType type) {
  KeepAlive alive(this);
  auto asked = delegate();
  return !asked || asked->webViewShouldStartLoadWithRequestNavigationType(this, request, type);
}
void UIWebView::begins(PageView& page) {
  page.failure = nullptr;
  if (&page == &front()) notifyLoadStart();
}
void UIWebView::ends(PageView& page, const Ref<NSError>& error) {
  &page == &front() ? notifyLoadEnd(error) : void(page.failure = error);
}
void UIWebView::notifyLoadStart() {
  KeepAlive alive(this);
  isToldToLoad_ = true;
  if (auto told = delegate()) told->webViewDidStartLoad(this);
}
void UIWebView::notifyLoadEnd(const Ref<NSError>& error) {
  KeepAlive alive(this);
  isToldToLoad_ = false;
  auto told = delegate();
  if (told) error ? told->webViewDidFailLoadWithError(this, error) : told->webViewDidFinishLoad(this);
}
void UIWebView::pageIsRefusedFilm(int64_t status) {
  KeepAlive alive(this);
  if (auto told = delegate()) told->webViewIsRefusedFilmWithStatus(this, status);
}
