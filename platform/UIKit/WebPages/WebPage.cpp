#include "platform/UIKit/WebPages/WebPage.h"

#include "platform/Foundation/RunLoops/NSObject+Performing.h"

IMPLEMENT(WebPage)

// They hear of the window in this order: when a page has gone, its owner is told last.
void WebPage::init(const Ref<WebPageOwner>& owner) {
  window_ = make<BrowserWindow>();
  fields_ = make<PageFields>(window_, owner);
  pictures_ = make<PagePictures>(window_, owner);
  lists_ = make<PageLists>(window_, owner);
  input_ = make<PageInput>(window_, owner, fields_, lists_);
  clipboard_ = make<PageClipboard>(window_, owner);
  questions_ = make<PageQuestions>(window_, owner);
  documents_ = make<PageDocuments>(window_, owner);
  films_ = make<PageFilms>(window_, owner);
  loads_ = make<PageLoads>(window_, owner);
  documents_->setLoads(loads_);
  windows_ = make<PageWindows>(window_, owner, loads_);
}
void WebPage::close() {
  for (const Object& part : {Object(pictures_), Object(input_), Object(loads_)})
    cancelPreviousPerformRequestsWithTarget(part);
  window_->close();
}
