// Shows the dialogs of a web page (`alert` and `confirm`) as alert views, while the page's scripts wait for the answer.
#pragma once
#include "platform/UIKit/Dialogs/UIAlertView.h"
#include "platform/UIKit/WebPages/WebPagePart.h"

class PageQuestions : public WebPagePart, public UIAlertViewDelegate {
  OBJECT(PageQuestions, WebPagePart)
  void setShown(bool isShown);  // dialogs are shown only while the page is visible
  bool areOpen() const { return bool(alert_); }

  void pageArrives() override;
  void pageGoes(const Ref<NSError>&) override { withdraw(); }
  void hears(const std::string& event, const Dictionary& values) override;
  void alertViewDidDismissWithButtonIndex(const Ref<UIAlertView>& alert, int64_t index) override;

 private:
  void ask(const Dictionary& question);
  void withdraw();
  void show(const Ref<UIAlertView>& alert);

  Ref<UIAlertView> alert_;
  int count_ = 0;  // number of dialogs of the current page
  bool isShown_ = false, areUnwanted_ = false;
};
