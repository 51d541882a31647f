// A small web browser. Its toolbar has buttons for back, forward and refresh, and one that the caller can add.
//
//   auto browser = make<QWWebBrowserViewController>(url);
//   browser->setShowDocumentTitle(true);
//   navigation->pushViewControllerAnimated(browser, true);
#pragma once
#include "framework/Classes/UI/Public/Controllers/QWWebViewController.h"
#include "platform/UIKit/Bars/UIToolbar.h"

// The buttons of the toolbar. The values are also their tags. While a page loads, a spinner with the refresh button's
// tag replaces that button.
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

  ACCESSORS(Ref<NSURL>, homeURL, setHomeURL)  // loaded when the browser appears
  READONLY(Ref<NSURL>, currentURL)
  PROPERTY(bool, showDocumentTitle, setShowDocumentTitle)  // uses the page's title as the browser's title
  // Shows the navigation bar and the toolbar while the browser is visible, and restores their previous state
  // afterwards.
  PROPERTY(bool, autoManageNavigationAndToolBar, setAutoManageNavigationAndToolBar)
  PROPERTY(bool, wasUsingToolbar, setWasUsingToolbar)
  PROPERTY(bool, wasUsingNavigationbar, setWasUsingNavigationbar)
  PROPERTY(QWWebViewDidFinishLoadingBlock, webViewDidFinishLoadingBlock, setWebViewDidFinishLoadingBlock)

  PROPERTY(Ref<QWWebViewController>, webController, setWebController)
  PROPERTY(Ref<UIWebView>, webView, setWebView)

  // The buttons of the toolbar. All except the action button call the browser itself, whatever target and action the
  // caller passes.
  PROPERTY(Ref<UIBarButtonItem>, backButtonItem, setBackButtonItem)
  PROPERTY(Ref<UIBarButtonItem>, forwardButtonItem, setForwardButtonItem)
  PROPERTY(Ref<UIBarButtonItem>, refreshButtonItem, setRefreshButtonItem)
  PROPERTY(Ref<UIBarButtonItem>, actionButtonItem, setActionButtonItem)  // null unless the caller adds one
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

  UIRectEdge edgesForExtendedLayout() const override { return UIRectEdgeNone; }  // keeps the page between the bars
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
