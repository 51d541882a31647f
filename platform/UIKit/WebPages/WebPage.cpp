#include "platform/UIKit/WebPages/WebPage.h"

#include "platform/Foundation/RunLoops/NSObject+Performing.h"

IMPLEMENT(WebPage)

// The parts are notified in this order. `loads_` comes late because it notifies the owner, by which time the other
// parts must have handled the end of a page.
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
