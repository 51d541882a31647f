#include "platform/UIKit/WebPages/PageWindows.h"

#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/WebPages/WebPage.h"

IMPLEMENT(PageWindows)

void PageWindows::init(const Ref<BrowserWindow>& window, const Ref<WebPageOwner>& owner, const Ref<PageLoads>& loads) {
  WebPagePart::init(window, owner);
  loads_ = loads;
}

void PageWindows::hears(const std::string& event, const Dictionary& values) {
  if (event == "Page.windowOpen") {
    auto gesture = as<NSNumber>(values["userGesture"]);
    wanted_ = gesture && gesture->boolValue() ? String(textIn(values, "url")) : nullptr;
  }
  if (event == "Target.attachedToTarget") isThere(values);
}
void PageWindows::isThere(const Dictionary& opened) {
  auto wanted = std::exchange(wanted_, nullptr);
  auto owner = owner_.get();
  if (auto page = wanted && owner && PageLoads::isOfPage(wanted->utf8()) ? owner->pageOpens() : nullptr) {
    page->loads()->beginsWith(wanted->utf8());
    return page->window()->take(opened, *window_);
  }
  window_->refuse(opened);
  if (wanted) loads_->leaveTo(wanted->utf8(), UIWebViewNavigationTypeLinkClicked, true);  // to write a mail, say
}
