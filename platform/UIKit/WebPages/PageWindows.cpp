#include "platform/UIKit/WebPages/PageWindows.h"

#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/WebPages/WebPage.h"

IMPLEMENT(PageWindows)

void PageWindows::init(const Ref<BrowserWindow>& window, const Ref<WebPageOwner>& owner, const Ref<PageLoads>& loads) {
  WebPagePart::init(window, owner);
  loads_ = loads;
}

// Scripts may open a window for a few seconds after the viewer's tap. Afterwards open() must return null, so that a
// page can offer a button instead. The browser returns the refused window, which is already closed, so this script
// replaces it with null.
void PageWindows::windowOpens() {
  static constexpr char script[] = R"(window.open = new Proxy(open, {
    apply(open, page, values) {
      const opened = Reflect.apply(open, page, values);
      return opened?.closed ? null : opened;
    }
  }))";
  window_->send("Page.addScriptToEvaluateOnNewDocument", dictionaryOf({{"source", script}}));
}
void PageWindows::hears(const std::string& event, const Dictionary& values) {
  if (event == "Page.windowOpen") {
    auto gesture = as<NSNumber>(values["userGesture"]);
    wanted_ = gesture && gesture->boolValue() ? String(textIn(values, "url")) : nullptr;
  }
  if (event == "Target.attachedToTarget") handleOpenedWindow(values);
}
void PageWindows::handleOpenedWindow(const Dictionary& opened) {
  auto wanted = std::exchange(wanted_, nullptr);
  if (!wanted) return window_->refuse(opened);
  auto owner = owner_.get();
  if (auto page = owner && PageLoads::isOfPage(wanted->utf8()) ? owner->pageOpens() : nullptr) {
    page->loads()->beginsWith(wanted->utf8());
    return page->window()->take(opened, *window_);
  }
  window_->closeOpened(opened);
  loads_->leaveTo(wanted->utf8(), UIWebViewNavigationTypeLinkClicked, true);  // such as a "mailto:" address
}
