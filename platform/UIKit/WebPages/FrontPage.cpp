#include "platform/UIKit/WebPages/FrontPage.h"

#include "platform/Graphics/UIColor.h"
#include "platform/Runtime/KeepAlive.h"
#include "platform/UIKit/WebPages/UIWebView.h"

IMPLEMENT(FrontPage)

void FrontPage::init(const Ref<UIWebView>& around, CGRect frame) {
  PageView::init(frame);
  around_ = around;
  setContentScaleFactor(around->contentScaleFactor());
  setScalesPageToFit(around->scalesPageToFit());
  setBackgroundColor(UIColor::whiteColor());  // browsers show a white page until the first content arrives
  page()->window()->tell(this);
}

// ---- loading and closing

bool FrontPage::pageMayGo(const Ref<NSURLRequest>& request, UIWebViewNavigationType type) {
  KeepAlive alive(this);
  auto around = around_.get();
  bool may = around && around->pageMayGo(request, type);
  if (!may && !superview() && around) around->close(this);
  return may;
}
void FrontPage::pageBegins() {
  auto around = around_.get();
  if (!around) return;
  around->show(this);
  around->begins(*this);
}
void FrontPage::pageArrives() {  // a window that its opener fills by a script never starts a load
  if (auto around = around_.get()) around->show(this);
}
void FrontPage::pageEnds(const Ref<NSError>& error) {
  auto around = around_.get();
  if (!around) return;
  bool isEmpty = !page()->window()->hasPage() || page()->window()->isBlank();
  isEmpty ? around->close(this, error) : around->ends(*this, error);
}
void FrontPage::pageGoes(const Ref<NSError>& why) {
  auto around = around_.get();
  if (why && around) around->close(this);
}
// Closes this page if its window has closed, or if its load has ended without anything to show.
void FrontPage::hears(const std::string& event, const Dictionary& values) {
  bool isEmpty = event == "Page.frameStoppedLoading" && page()->window()->is(textIn(values, "frameId")) &&
                 !superview() && !page()->documents()->isExpected();
  auto around = around_.get();
  if (around && (isEmpty || event == "Target.detachedFromTarget")) around->close(this);
}
Ref<WebPage> FrontPage::pageOpens() {
  auto around = around_.get();
  return around ? around->pageOpens() : nullptr;
}

// Escape goes back, and so does Return in a document. While a field or a list of the page is in use, the page gets
// these keys instead.
void FrontPage::pressKey(const KeyInput& key) {
  bool isDocument = page()->documents()->isOpen();
  bool isMeant = key.key == KeyInput::Key::Escape || (key.key == KeyInput::Key::Return && isDocument);
  auto around = around_.get();
  if (!around || !isMeant || key.repeats || acceptsText() || page()->lists()->isOpen()) return PageView::pressKey(key);
  around->goBack();
}
