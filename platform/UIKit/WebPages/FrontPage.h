// A page in front of the one that has opened it: a new window, or a document. It becomes visible once it has something
// to show, and is removed when its page fails or closes itself.
#pragma once
#include "platform/UIKit/WebPages/PageView.h"

class UIWebView;

class FrontPage : public PageView, public BrowserWindow::Listener {
  OBJECT(FrontPage, PageView)
  void init() override {}
  void init(const Ref<UIWebView>& around, CGRect frame);
  void pressKey(const KeyInput& key) override;

  void pageArrives() override;
  void pageGoes(const Ref<NSError>& why) override;
  void hears(const std::string& event, const Dictionary& values) override;

 private:
  bool pageMayGo(const Ref<NSURLRequest>& request, UIWebViewNavigationType type) override;
  void pageBegins() override;
  void pageEnds(const Ref<NSError>& error) override;
  Ref<WebPage> pageOpens() override;

  Weak<UIWebView> around_;
};
