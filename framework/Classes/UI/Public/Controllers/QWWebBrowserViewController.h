// A small browser: a page of the web, with back, forward and refresh in the toolbar, and a button of its owner's
// choice.
//
//   auto browser = make<QWWebBrowserViewController>(url);
//   browser->setShowDocumentTitle(true);
//   navigation->pushViewControllerAnimated(browser, true);
#pragma once
#include "framework/Classes/UI/Public/Controllers/QWWebViewController.h"
#include "platform/UIKit/Bars/UIToolbar.h"

// Also the tags of the buttons. What shows that a page loads stands in the place of the refresh button, and has its
// tag.
enum QWWebBrowserItemType : int64_t {
  QWWebBrowserItemTypeBack,
  QWWebBrowserItemTypeForward,
  QWWebBrowserItemTypeRefresh,
  QWWebBrowserItemTypeAction
};

class QWWebBrowserViewController : public QWViewController, public UIWebViewDelegate {
  OBJECT(QWWebBrowserViewController, QWViewController)
  void init(const Ref<NSURL>& url, const QWWebViewDidFinishLoadingBlock& block = nullptr);
  static Ref<QWWebBrowserViewController> webBrowserWithUrl(const Ref<NSURL>& url);

  ACCESSORS(Ref<NSURL>, homeURL, setHomeURL)  // loaded each time that the browser comes on the screen
  READONLY(Ref<NSURL>, currentURL)
  PROPERTY(bool, showDocumentTitle, setShowDocumentTitle)  // as the browser's own
  // Shows both bars while the browser is on the screen. Afterwards they are as they were.
  PROPERTY(bool, autoManageNavigationAndToolBar, setAutoManageNavigationAndToolBar)
  PROPERTY(bool, wasUsingToolbar, setWasUsingToolbar)
  PROPERTY(bool, wasUsingNavigationbar, setWasUsingNavigationbar)
  PROPERTY(QWWebViewDidFinishLoadingBlock, webViewDidFinishLoadingBlock, setWebViewDidFinishLoadingBlock)

  PROPERTY(Ref<QWWebViewController>, webController, setWebController)
  PROPERTY(Ref<UIWebView>, webView, setWebView)

  // The buttons. All but the action have targets and actions of the browser's own, whatever the caller passes.
  PROPERTY(Ref<UIBarButtonItem>, backButtonItem, setBackButtonItem)
  PROPERTY(Ref<UIBarButtonItem>, forwardButtonItem, setForwardButtonItem)
  PROPERTY(Ref<UIBarButtonItem>, refreshButtonItem, setRefreshButtonItem)
  PROPERTY(Ref<UIBarButtonItem>, actionButtonItem, setActionButtonItem)  // the last one in the toolbar
  PROPERTY(Ref<UIBarButtonItem>, spinnerItem, setSpinnerItem)
  void setBarButtonItemForItemTypeTargetAction(const Ref<UIBarButtonItem>& item, int64_t type, const Object& target,
                                               Selector action);
  void setButtonItemWithSystemItemTypeTargetAction(UIBarButtonSystemItem systemItem, int64_t type, const Object& target,
                                                   Selector action);
  void setButtonItemWithImageTypeTargetAction(const Ref<UIImage>& image, int64_t type, const Object& target,
                                              Selector action);
  void replaceItemWithTagWithItemInToolbar(int64_t tag, const Ref<UIBarButtonItem>& item,
                                           const Ref<UIToolbar>& toolbar);
  void actionGoBack();
  void actionGoForward();
  void actionRefresh();
  OPERATION("actionGoBack", actionGoBack)
  OPERATION("actionGoForward", actionGoForward)
  OPERATION("actionRefresh", actionRefresh)

  UIRectEdge edgesForExtendedLayout() const override { return UIRectEdgeNone; }  // a page lies between the bars
  void viewDidLoad() override;
  void viewDidUnload() override;
  void viewWillAppear(bool animated) override;
  void viewWillDisappear(bool animated) override;
  bool shouldAutorotateToInterfaceOrientation(UIInterfaceOrientation) const override { return true; }

  void webViewDidStartLoad(WebView webView) override;
  void webViewDidFinishLoad(WebView webView) override;
  void webViewDidFailLoadWithError(WebView webView, const Ref<NSError>& error) override;

 private:
  void updateToolbarItems();
  void updateHistoryButtons();
  void replaceRefreshButton(const Ref<UIBarButtonItem>& item);

  Ref<NSURL> homeURL_;
};
