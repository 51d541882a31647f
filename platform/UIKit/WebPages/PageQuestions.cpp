#include "platform/UIKit/WebPages/PageQuestions.h"

#include "platform/Foundation/Web/WebAddress.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Device/SystemWords.h"

IMPLEMENT(PageQuestions)

void PageQuestions::setShown(bool isShown) {
  if (std::exchange(isShown_, isShown) == isShown) return;
  window_->letAsk(isShown_ && !areUnwanted_);
  if (!isShown) withdraw();
}
void PageQuestions::pageArrives() {
  withdraw();
  count_ = 0;
  areUnwanted_ = false;
  window_->letAsk(isShown_);
}
void PageQuestions::hears(const std::string& event, const Dictionary& values) {
  if (event == "Page.javascriptDialogOpening") ask(values);
  if (event == "Page.javascriptDialogClosed") withdraw();
}

// The alert's title is the site that shows it, so that no page can pass for the application, and no frame for the page
// around it.
static String siteOf(const Dictionary& question) {
  auto address = NSURL::URLWithString(addMissingEscapes(textIn(question, "url")));
  auto host = address ? address->host() : nullptr;
  return host ? host : systemWord("Web Page");
}
static std::string shortened(std::string text) {
  size_t end = 2000;  // longer texts would take long to lay out, and nobody reads them
  if (text.size() <= end) return text;
  while ((text[end] & 0xC0) == 0x80) --end;  // don't cut within a UTF-8 character
  return text.substr(0, end) + "…";
}
void PageQuestions::ask(const Dictionary& question) {
  constexpr int patience = 3;
  bool hasChoice = textIn(question, "type") == "confirm";
  auto alert = make<UIAlertView>(siteOf(question), shortened(textIn(question, "message")), this,
                                 hasChoice ? systemWord("Cancel") : nullptr, arrayOf(systemWord("OK")));
  alert->setPreferredButtonIndex(alert->cancelButtonIndex() + 1);  // OK is preferred, as in browsers
  if (++count_ > patience) alert->addButtonWithTitle(systemWord("Don't Show Again"));
  alert->show();
  show(alert);
}
void PageQuestions::alertViewDidDismissWithButtonIndex(const Ref<UIAlertView>& alert, int64_t index) {
  if (alert_ != alert) return;  // the page has gone, and its alert was withdrawn
  show(nullptr);
  auto agreement = alert->preferredButtonIndex();
  areUnwanted_ = index > agreement;
  window_->answer(index == agreement);
  if (areUnwanted_) window_->letAsk(false);
}
void PageQuestions::withdraw() {
  auto alert = alert_;
  if (!alert) return;
  show(nullptr);
  window_->answer(false);  // an unanswered dialog of a crashed page would block the next page's input
  alert->dismissWithClickedButtonIndexAnimated(-1, true);
}
// Typing in the page is disabled while an alert is open.
void PageQuestions::show(const Ref<UIAlertView>& alert) {
  alert_ = alert;
  if (auto owner = owner_.get()) owner->pageIsTypedIn();
}
