// Shows one page of the web, and loads it again when the network returns while it is on the screen. A popover around it
// grows and shrinks to the page.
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
  PROPERTY(Ref<UIWebView>, webView, setWebView)  // there is none until the view is loaded
  PROPERTY(QWWebViewDidFinishLoadingBlock, webViewDidFinishLoadingBlock, setWebViewDidFinishLoadingBlock)
  PROPERTY(Weak<UIWebViewDelegate>, delegate, setDelegate)  // told of what the web view tells, after this controller

  void loadURL(const Ref<NSURL>& url);  // now, or as soon as the view is loaded
  virtual bool loadCurrentURL();        // false without an address or a view
  READONLY(Ref<NSURL>, currentURL)      // of the page that shows: links may have led away

  static Ref<NetworkReachability> reachability();  // one for all of them
  virtual void reachabilityChanged(const Object& notification);
  OPERATION("reachabilityChanged:", reachabilityChanged)

  void loadView() override;
  UIRectEdge edgesForExtendedLayout() const override { return UIRectEdgeNone; }  // a page lies between the bars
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
