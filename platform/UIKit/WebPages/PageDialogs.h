// Shows the dialogs of a web page (`alert` and `confirm`) as alert views, while the page's scripts wait for the answer.
#pragma once
#include "platform/UIKit/Dialogs/UIAlertView.h"
#include "platform/UIKit/WebPages/PageLoads.h"

class PageDialogs : public WebPagePart, public UIAlertViewDelegate {
  OBJECT(PageDialogs, WebPagePart)
  void setLoads(const Ref<PageLoads>& loads) { loads_ = loads; }
  void setPageVisible(bool isVisible);  // a page behind another one counts as visible, so it can show dialogs
  bool isOpen() const { return bool(alert_); }

  void pageDidChange() override;
  void pageDidEnd(const Ref<NSError>&) override { dismissAlert(); }
  void dialogDidOpen(const PageDialog& dialog) override;
  void dialogDidClose() override { dismissAlert(); }
  void alertViewDidDismissWithButtonIndex(const Ref<UIAlertView>& alert, int64_t index) override;

 private:
  void setAlert(const Ref<UIAlertView>& alert);
  void dismissAlert();

  Ref<PageLoads> loads_;
  Ref<UIAlertView> alert_;
  int count_ = 0;          // number of dialogs of the current page
  double latestTime_ = 0;  // when the page arrived, or when its latest dialog opened or closed
  bool isPageVisible_ = false;
  bool isBlocked_ = false;  // the viewer wants no more dialogs of the current page
};
