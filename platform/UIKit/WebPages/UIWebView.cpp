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
void UIWebView::reload() { visiblePage().page()->loads()->reload(); }
void UIWebView::goBack() {
  auto& loads = *visiblePage().page()->loads();
  if (&visiblePage() == this || loads.canMoveInHistory(-1)) return loads.moveInHistory(-1);
  closeFrontPage(frontPages_.back());
}
void UIWebView::goForward() { visiblePage().page()->loads()->moveInHistory(1); }
bool UIWebView::canGoBack() const { return &visiblePage() != this || page()->loads()->canMoveInHistory(-1); }
bool UIWebView::canGoForward() const { return visiblePage().page()->loads()->canMoveInHistory(1); }
bool UIWebView::loading() const { return visiblePage().page()->loads()->isLoading(); }
String UIWebView::stringByEvaluatingJavaScriptFromString(const String& script) {
  return visiblePage().page()->window()->evaluate(script);
}
void UIWebView::evaluateJavaScriptCompletion(const String& script,
                                             std::function<void(const String& result)> completion) {
  visiblePage().page()->window()->evaluate(script, std::move(completion));
}
bool UIWebView::becomeFirstResponder() {
  auto& page = visiblePage();
  return &page == this ? PageView::becomeFirstResponder() : page.becomeFirstResponder();
}

// ---- pages in front

static constexpr CGFloat barHeight = 44;

PageView& UIWebView::visiblePage() const {
  if (!frontPages_.empty() && frontPages_.back()->superview()) return *frontPages_.back();
  return const_cast<UIWebView&>(*this);
}
Ref<WebPage> UIWebView::openFrontPage() {
  constexpr size_t maxCount = 5;  // a page can open documents without a tap, and converting each takes much memory
  if (frontPages_.size() >= maxCount) return {};
  auto size = bounds().size;
  auto page = make<FrontPage>(this, CGRectMake(0, 0, size.width, size.height - barHeight));
  page->setContentScaleFactor(contentScaleFactor());
  page->setScalesPageToFit(scalesPageToFit());
  frontPages_.insert(frontPages_.begin(), page);
  updateShield();
  return page->page();
}
// Blocks touches while a page is opening. A second tap would open another page, and in a shop the viewer might pay
// twice.
void UIWebView::updateShield() {
  bool isPageOpening = !frontPages_.empty() && !frontPages_.front()->superview();
  if (isPageOpening == bool(shield_)) return;
  if (!isPageOpening) return std::exchange(shield_, nullptr)->removeFromSuperview();
  visiblePage().page()->input()->cancelInput();
  shield_ = make<UIControl>(CGRectMake(0, 0, bounds().size.width, bounds().size.height));
  shield_->addTargetActionForControlEvents(this, "removeStuckShield", UIControlEventTouchDown);
  shieldTime_ = CACurrentMediaTime();
  addSubview(shield_);
}
// If the new page doesn't appear within a second, a tap makes the current page usable again.
void UIWebView::removeStuckShield() {
  constexpr double timeout = 1;
  if (shield_ && CACurrentMediaTime() - shieldTime_ > timeout)  // the second finger of one tap may touch it, too
    std::exchange(shield_, nullptr)->removeFromSuperview();
}
void UIWebView::showFrontPage(const Ref<FrontPage>& page) {
  if (page->superview() || !std::erase(frontPages_, page)) return;  // the viewer may have closed it just now
  auto& previous = visiblePage();
  bool isTypedIn = previous.isFirstResponder();
  previous.setCovered(true);
  frontPages_.push_back(page);
  addSubview(page);
  updateShield();
  updateBar();
  if (isTypedIn) page->becomeFirstResponder();
}
void UIWebView::closeFrontPage(const Ref<FrontPage>& page, const Ref<NSError>& error) {
  KeepAlive alive(this), alivePage(page);
  bool isVisible = &visiblePage() == page.get(), isTypedIn = page->isFirstResponder();
  if (!std::erase(frontPages_, page)) return;
  page->removeFromSuperview();
  updateShield();
  if (!isVisible) return;
  auto& next = visiblePage();
  next.setCovered(false);
  updateBar();
  if (isTypedIn) next.becomeFirstResponder();

  // From now on, the delegate is notified of the loads of the page that is visible now. It must learn how that page's
  // latest load has ended. If that load has led to the document in front, it hasn't failed.
  auto& loads = *next.page()->loads();
  auto coveredError = std::exchange(next.errorWhileCovered, nullptr);
  bool isDocument = coveredError && coveredError->code() == NSURLErrorCannotDecodeContentData;
  auto reportedError = error || isDocument ? error : coveredError;
  if (reportedError && !hasNotifiedStart_) notifyLoadStart();
  if (reportedError || (hasNotifiedStart_ && !loads.isLoading())) notifyLoadEnd(reportedError);
  if (loads.isLoading() && !hasNotifiedStart_) notifyLoadStart();
}
void UIWebView::closeFrontPages() {
  while (!frontPages_.empty()) closeFrontPage(frontPages_.back());
}

// The bar lies above the view's origin, so positions in the view stay relative to the page.
void UIWebView::updateBar() {
  bool isNeeded = &visiblePage() != this;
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
  auto size = bounds().size;
  if (bar_) bar_->setFrame(CGRectMake(0, -barHeight, size.width, barHeight));
  for (auto& page : frontPages_) page->setFrame(CGRectMake(0, 0, size.width, size.height - barHeight));
}
bool UIWebView::navigationBarShouldPopItem(Bar, Item) {
  goBack();
  return false;
}

// ---- notifying the delegate

bool UIWebView::pageShouldLoad(const Ref<NSURLRequest>& request, UIWebViewNavigationType type) {
  KeepAlive alive(this);
  auto listener = delegate();
  return !listener || listener->webViewShouldStartLoadWithRequestNavigationType(this, request, type);
}
void UIWebView::loadDidStart(PageView& page) {
  page.errorWhileCovered = nullptr;
  if (&page == &visiblePage()) notifyLoadStart();
}
void UIWebView::loadDidEnd(PageView& page, const Ref<NSError>& error) {
  &page == &visiblePage() ? notifyLoadEnd(error) : void(page.errorWhileCovered = error);
}
void UIWebView::notifyLoadStart() {
  KeepAlive alive(this);
  hasNotifiedStart_ = true;
  if (auto listener = delegate()) listener->webViewDidStartLoad(this);
}
void UIWebView::notifyLoadEnd(const Ref<NSError>& error) {
  KeepAlive alive(this);
  hasNotifiedStart_ = false;
  auto listener = delegate();
  if (listener) error ? listener->webViewDidFailLoadWithError(this, error) : listener->webViewDidFinishLoad(this);
}
void UIWebView::serverDidRefuseFilm(int64_t status) {
  KeepAlive alive(this);
  if (auto listener = delegate()) listener->webViewIsRefusedFilmWithStatus(this, status);
}
