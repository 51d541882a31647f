#include "platform/UIKit/WebPages/WebPage.h"

#include "platform/Foundation/RunLoops/NSObject+Performing.h"

IMPLEMENT(WebPage)

// The window notifies the parts in this order. `loads_` comes late because it notifies the owner, and the other parts
// must have handled the end of a page by then.
void WebPage::init(const Ref<WebPageOwner>& owner) {
  window_ = make<BrowserWindow>();
  fields_ = make<PageFields>(window_, owner);
  images_ = make<PageImages>(window_, owner);
  lists_ = make<PageLists>(window_, owner);
  input_ = make<PageInput>(window_, owner, fields_, lists_);
  clipboard_ = make<PageClipboard>(window_, owner);
  dialogs_ = make<PageDialogs>(window_, owner);
  documents_ = make<PageDocuments>(window_, owner);
  films_ = make<PageFilms>(window_, owner);
  loads_ = make<PageLoads>(window_, owner);
  windows_ = make<PageWindows>(window_, owner);

  auto openFrontPage = [weak = Weak<WebPageOwner>(owner)] {
    auto alive = weak.get();
    return alive ? alive->openFrontPage() : nullptr;
  };
  dialogs_->setLoads(loads_);
  input_->setLoads(loads_);
  documents_->setLoads(loads_);
  documents_->openFrontPage = [openFrontPage] {
    auto page = openFrontPage();
    return page ? page->documents() : nullptr;
  };
  windows_->setLoads(loads_);
  windows_->showInFront = [openFrontPage](auto& opened, auto& opener, auto& url) {
    auto page = openFrontPage();
    if (!page) return false;
    page->loads()->expectLink(url);
    page->window()->showOpenedWindow(opened, opener);
    return true;
  };
}
void WebPage::close() {
  for (const Object& part : {Object(images_), Object(input_), Object(loads_)})
    cancelPreviousPerformRequestsWithTarget(part);
  window_->close();
}
