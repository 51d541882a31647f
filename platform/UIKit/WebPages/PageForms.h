// Lets a page send the same data by POST only once until the response arrives. Otherwise an impatient viewer who taps
// "Pay" twice, or presses Return again, would pay twice.
#pragma once
#include "platform/UIKit/WebPages/WebPagePart.h"

class PageForms : public WebPagePart {
  OBJECT(PageForms, WebPagePart)
  void windowWillOpen() override;
  void pageDidChange() override { sentForms_.clear(); }
  void pageDidEnd(const Ref<NSError>&) override { sentForms_.clear(); }
  void scriptDidReport(const ScriptReport& report) override;
  void requestWillBeSent(const SentRequest& request) override;
  void requestDidFail(const std::string& id, const Ref<NSError>&) override { releaseForms(id); }
  void frameDidChange(const std::string& load) override { releaseForms(load); }

  void releaseFormsWithoutRequest();
  OPERATION("releaseFormsWithoutRequest", releaseFormsWithoutRequest)

 private:
  struct SentForm {
    int64_t document;          // the browser's ID of the document with the form
    int64_t index;             // in the list of that document's script
    std::string request = "";  // the browser's ID of the form's request, or empty while there is none
  };
  void releaseForms(const std::string& request);

  std::vector<SentForm> sentForms_;  // those that wait for their response
};
