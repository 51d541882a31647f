// A page in front of the one that has opened it: a new window, or a document. It becomes visible as soon as it starts
// to load or has a page, and is removed when its page fails or closes itself.
#pragma once
#include "platform/UIKit/WebPages/PageView.h"

class FrontPage;

// The interface of the view that contains the pages in front. The first two functions are those of `WebPageOwner`.
class FrontPageContainer {
 public:
  virtual bool pageShouldLoad(const Ref<NSURLRequest>& request, UIWebViewNavigationType type) = 0;
  virtual Ref<WebPage> openFrontPage() = 0;
  virtual void showFrontPage(const Ref<FrontPage>& page) = 0;
  virtual void closeFrontPage(const Ref<FrontPage>& page, const Ref<NSError>& error = nullptr) = 0;
  virtual void loadDidStart(PageView& page) = 0;
  virtual void loadDidEnd(PageView& page, const Ref<NSError>& error) = 0;
  virtual void goBack() = 0;

 protected:
  ~FrontPageContainer() = default;
};

class FrontPage : public PageView, public BrowserListener {
  OBJECT(FrontPage, PageView)
  void init() override {}
  void init(const Ref<FrontPageContainer>& container, CGRect frame);
  void pressKey(const KeyInput& key) override;

  void pageDidChange() override;
  void pageDidEnd(const Ref<NSError>& error) override;
  void frameDidStopLoading(bool isMainFrame) override;
  void windowDidClose() override;

 private:
  bool pageShouldLoad(const Ref<NSURLRequest>& request, UIWebViewNavigationType type) override;
  void pageDidStartLoad() override;
  void pageDidEndLoad(const Ref<NSError>& error) override;
  Ref<WebPage> openFrontPage() override;

  Weak<FrontPageContainer> container_;
};
