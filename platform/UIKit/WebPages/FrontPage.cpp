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
  setBackgroundColor(UIColor::whiteColor());  // as browsers show a page that has yet to come
  page()->window()->tell(this);
}

// ---- it comes and goes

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
void FrontPage::pageArrives() {  // one that its opener fills loads nothing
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
// It may have ended by itself, or had nothing to show.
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

// Documents need no keys, and pages no Escape where nobody types: both lead back.
void FrontPage::pressKey(const KeyInput& key) {
  bool isDocument = page()->documents()->isOpen();
  bool isMeant = key.key == KeyInput::Key::Escape || (key.key == KeyInput::Key::Return && isDocument);
  auto around = around_.get();
  if (!around || !isMeant || key.repeats || acceptsText() || page()->lists()->isOpen()) return PageView::pressKey(key);
  around->goBack();
}
