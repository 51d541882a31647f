// Shows one web page. While it is visible, it loads `URL` again when the device gets a network connection or changes to
// another kind of network. A popover that contains the controller adapts its height to the page.
//
//   auto letters = make<QWWebViewController>(url, [](auto& webView, auto& error) { ... });
#pragma once
#include "framework/Classes/UI/Public/Controllers/QWViewController.h"
#include "platform/Foundation/Web/NetworkReachability.h"
#include "platform/UIKit/WebPages/UIWebView.h"

using QWWebViewDidFinishLoadingBlock = std::function<void(const Ref<UIWebView>& webView, const Ref<NSError>& error)>;

class QWWebViewController : public QWViewController, public UIWebViewDelegate {
  OBJECT(QWWebViewController, QWViewController)
  void init(const Ref<NSURL>& url, const QWWebViewDidFinishLoadingBlock& block = nullptr);

  PROPERTY(Ref<NSURL>, URL, setURL)
  PROPERTY(Ref<UIWebView>, webView, setWebView)  // null until the view is loaded
  PROPERTY(QWWebViewDidFinishLoadingBlock, webViewDidFinishLoadingBlock, setWebViewDidFinishLoadingBlock)
  PROPERTY(Weak<UIWebViewDelegate>, delegate, setDelegate)  // receives the web view's calls after this controller

  void loadURL(const Ref<NSURL>& url);  // immediately, or as soon as the view is loaded
  virtual bool loadCurrentURL();        // returns false without a URL or a web view
  READONLY(Ref<NSURL>, currentURL)      // of the page that is shown, which changes when the user follows links

  static Ref<NetworkReachability> reachability();  // shared by all controllers
  virtual void reachabilityChanged(const Object& notification);
  OPERATION("reachabilityChanged:", reachabilityChanged)

  void loadView() override;
  UIRectEdge edgesForExtendedLayout() const override { return UIRectEdgeNone; }  // keeps the page between the bars
  void viewDidLoad() override;
  void viewWillAppear(bool animated) override;
  void viewWillDisappear(bool animated) override;
  void dealloc() override;

  bool webViewShouldStartLoadWithRequestNavigationType(WebView webView, const Ref<NSURLRequest>& request,
                                                       UIWebViewNavigationType type) override;
  bool answersWebViewShouldStartLoad() const override { return true; }
  void webViewDidStartLoad(WebView webView) override;
  void webViewDidFinishLoad(WebView webView) override;
  void webViewDidFailLoadWithError(WebView webView, const Ref<NSError>& error) override;
};
