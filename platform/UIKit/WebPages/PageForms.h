// Ignores further taps on a button that has sent a form by POST until the response arrives. Otherwise an impatient
// viewer who taps "Pay" twice, or presses Return again, would pay twice.
#pragma once
#include <set>

#include "platform/UIKit/WebPages/WebPagePart.h"

class PageForms : public WebPagePart {
  OBJECT(PageForms, WebPagePart)
  void windowWillOpen() override;
  void pageDidChange() override { forgetPage(); }
  void pageDidEnd(const Ref<NSError>&) override { forgetPage(); }
  void scriptDidReport(const ScriptReport& report) override;
  void requestWillBeSent(const SentRequest& request) override;
  void requestDidFail(const std::string& id, const Ref<NSError>&) override { requestDidEnd(id); }
  void frameDidChange(const std::string& load) override { requestDidEnd(load); }

  void releaseButtons();
  OPERATION("releaseButtons", releaseButtons)

 private:
  void requestDidEnd(const std::string& id);
  void releaseButtonsAfter(double delay);
  void forgetPage() {
    documents_.clear();
    requests_.clear();
  }

  std::set<int64_t> documents_;     // the browser's IDs of those with a button that has sent a form
  bool mayRequestFollow_ = false;   // shortly after a tap that has sent a form
  std::set<std::string> requests_;  // the browser's IDs of the forms' requests that wait for their response
};
