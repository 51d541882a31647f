// A page of the catalogue's site over the other screens, for what members do there: renting a film, say. It closes when
// the site leads back to the application. Where a page doesn't come, it says so and offers to begin again.
#pragma once
#include "platform/UIKit/Controllers/UIViewController.h"
#include "platform/UIKit/Views/UIActivityIndicatorView.h"
#include "platform/UIKit/WebPages/UIWebView.h"

class WebViewController : public UIViewController, public UIWebViewDelegate {
  OBJECT(WebViewController, UIViewController)
  // What to open, anew each time that the screen appears: an address, or else a whole request.
  PROPERTY(Ref<NSURL>, url, setUrl)
  PROPERTY(Ref<NSMutableURLRequest>, request, setRequest)
  PROPERTY(String, token, setToken, Copy)  // the member's; the request carries it already
  PROPERTY(String, film, setFilm, Copy)    // that is rented here

  PROPERTY(Ref<UIWebView>, webView, setWebView)
  PROPERTY(Ref<UIView>, loadingView, setLoadingView)
  PROPERTY(Ref<UIActivityIndicatorView>, activityIndicator, setActivityIndicator)

  void setUpWebView();
  void load();  // from the first page on
  void dismissMe();
  OPERATION("load", load)
  OPERATION("dismissMe", dismissMe)

  void viewDidLoad() override;
  void viewWillLayoutSubviews() override;
  void viewDidAppear(bool animated) override;
  void viewWillDisappear(bool animated) override;

  bool webViewShouldStartLoadWithRequestNavigationType(WebView view, const Ref<NSURLRequest>& request,
                                                       UIWebViewNavigationType type) override;
  void webViewDidStartLoad(WebView) override;
  void webViewDidFinishLoad(WebView) override { showLoading(false); }
  void webViewDidFailLoadWithError(WebView, const Ref<NSError>& error) override;

 private:
  void setUpLoadingView();
  void setUpFailureView();
  void showLoading(bool loads);
  void showFailure(bool hasFailed);

  Ref<UIView> failureView_;  // in place of the browser's own words
};
