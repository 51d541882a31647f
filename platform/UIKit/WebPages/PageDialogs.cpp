#include "platform/UIKit/WebPages/PageDialogs.h"

#include "platform/CoreAnimation/CAAnimation.h"
#include "platform/Foundation/Web/WebAddress.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Device/SystemWords.h"

IMPLEMENT(PageDialogs)

void PageDialogs::setPageVisible(bool isVisible) {
  if (std::exchange(isPageVisible_, isVisible) == isVisible) return;
  window_->setAllowsDialogs(isVisible && !isBlocked_);
  if (!isVisible) dismissAlert();
}
void PageDialogs::pageDidChange() {
  dismissAlert();
  // A page that soon replaces itself counts as the same one. Otherwise it could show dialogs forever, and the viewer
  // could hardly leave it. After a quiet while, the next page may ask again, for example once a slow payment is done.
  constexpr double quietTime = 5;
  double previousTime = std::exchange(latestTime_, CACurrentMediaTime());
  if (!loads_->isLoadWanted() && latestTime_ < previousTime + quietTime) return;
  count_ = 0;
  isBlocked_ = false;
  window_->setAllowsDialogs(isPageVisible_);
}

// The alert's title is the site that shows it, so that a page can't pretend to be the application, nor a frame to be
// the page around it.
static String siteOf(const std::string& url) {
  auto address = NSURL::URLWithString(addMissingEscapes(url));
  auto host = address ? address->host() : nullptr;
  return host ? host : systemWord("Web Page");
}
static std::string shortened(std::string text) {
  size_t end = 2000;  // longer texts would take long to lay out, and nobody reads them
  if (text.size() <= end) return text;
  while ((text[end] & 0xC0) == 0x80) --end;  // don't cut within a UTF-8 character
  return text.substr(0, end) + "…";
}
void PageDialogs::dialogDidOpen(const PageDialog& dialog) {
  constexpr int countBeforeBlocking = 3;
  auto alert = make<UIAlertView>(siteOf(dialog.url), shortened(dialog.message), this,
                                 dialog.isQuestion ? systemWord("Cancel") : nullptr, arrayOf(systemWord("OK")));
  alert->setPreferredButtonIndex(alert->cancelButtonIndex() + 1);  // OK is preferred, as in browsers
  if (++count_ > countBeforeBlocking) alert->addButtonWithTitle(systemWord("Don't Show Again"));
  alert->show();
  setAlert(alert);
}
void PageDialogs::alertViewDidDismissWithButtonIndex(const Ref<UIAlertView>& alert, int64_t index) {
  if (alert_ != alert) return;  // `dismissAlert` has closed it
  setAlert(nullptr);
  auto okButton = alert->preferredButtonIndex();
  isBlocked_ = index > okButton;
  isBlocked_ ? window_->setAllowsDialogs(false) : window_->answerDialog(index == okButton);
}
void PageDialogs::dismissAlert() {
  auto alert = alert_;
  if (!alert) return;
  setAlert(nullptr);
  window_->answerDialog(false);  // an unanswered dialog of a crashed page would block the next page's input
  alert->dismissWithClickedButtonIndexAnimated(-1, true);
}
// Typing in the page is disabled while an alert is open.
void PageDialogs::setAlert(const Ref<UIAlertView>& alert) {
  alert_ = alert;
  latestTime_ = CACurrentMediaTime();
  if (auto owner = owner_.get()) owner->pageFieldDidChange();
}
