#include "platform/UIKit/WebPages/FrontPage.h"

#include "platform/Graphics/UIColor.h"
#include "platform/Runtime/KeepAlive.h"

IMPLEMENT(FrontPage)

void FrontPage::init(const Ref<FrontPageContainer>& container, CGRect frame) {
  PageView::init(frame);
  container_ = container;
  setBackgroundColor(UIColor::whiteColor());  // browsers show a white page until the first content arrives
  page()->window()->addListener(this);
}

// ---- loading and closing

bool FrontPage::pageShouldLoad(const Ref<NSURLRequest>& request, UIWebViewNavigationType type) {
  KeepAlive alive(this);
  auto container = container_.get();
  bool shouldLoad = container && container->pageShouldLoad(request, type);
  if (!shouldLoad && !superview() && container) container->closeFrontPage(this);
  return shouldLoad;
}
void FrontPage::pageDidStartLoad() {
  auto container = container_.get();
  if (!container) return;
  container->showFrontPage(this);
  container->loadDidStart(*this);
}
void FrontPage::pageDidChange() {  // a window that its opener fills by a script never starts a load
  if (auto container = container_.get()) container->showFrontPage(this);
}
void FrontPage::pageDidEndLoad(const Ref<NSError>& error) {
  auto container = container_.get();
  if (!container) return;
  bool isEmpty = !page()->window()->hasPage() || page()->window()->isBlank();
  isEmpty ? container->closeFrontPage(this, error) : container->loadDidEnd(*this, error);
}
void FrontPage::pageDidEnd(const Ref<NSError>& error) {
  auto container = container_.get();
  if (error && container) container->closeFrontPage(this);
}
// Closes this page if its load has ended without anything to show.
void FrontPage::frameDidStopLoading(bool isMainFrame) {
  bool isEmpty = isMainFrame && !superview() && !page()->documents()->expectsDownload();
  auto container = container_.get();
  if (isEmpty && container) container->closeFrontPage(this);
}
void FrontPage::windowDidClose() {
  if (auto container = container_.get()) container->closeFrontPage(this);
}
Ref<WebPage> FrontPage::openFrontPage() {
  auto container = container_.get();
  return container ? container->openFrontPage() : nullptr;
}

// Escape goes back, and so does Return in a document. While a field or a list of the page is in use, the page gets
// these keys instead.
void FrontPage::pressKey(const KeyInput& key) {
  bool isDocument = page()->documents()->isOpen();
  bool goesBack = key.key == KeyInput::Key::Escape || (key.key == KeyInput::Key::Return && isDocument);
  auto container = container_.get();
  if (!container || !goesBack || key.repeats || acceptsText() || page()->lists()->isOpen())
    return PageView::pressKey(key);
  container->goBack();
}
