// Presents a page of the catalogue's web site, for example to rent a film or to reset a password. It closes when the
// site redirects to a zuvode:// address. If the first page can't be loaded, it shows an error with a Retry button.
#pragma once
#include "platform/UIKit/Controllers/UIViewController.h"
#include "platform/UIKit/Dialogs/UIAlertView.h"
#include "platform/UIKit/Views/UIActivityIndicatorView.h"
#include "platform/UIKit/WebPages/UIWebView.h"

class WebViewController : public UIViewController, public UIWebViewDelegate, public UIAlertViewDelegate {
  OBJECT(WebViewController, UIViewController)
  // The first page, loaded each time that the screen appears. `request` is used if there is no `url`.
  PROPERTY(Ref<NSURL>, url, setUrl)
  PROPERTY(Ref<NSMutableURLRequest>, request, setRequest)
  PROPERTY(String, token, setToken, Copy)  // the member's, which `request` already contains
  PROPERTY(String, film, setFilm, Copy)    // the slug of the film to rent; null on other pages

  PROPERTY(Ref<UIWebView>, webView, setWebView)
  PROPERTY(Ref<UIView>, loadingView, setLoadingView)
  PROPERTY(Ref<UIActivityIndicatorView>, activityIndicator, setActivityIndicator)

  void setUpWebView();
  void load();  // loads the first page
  void dismissMe();
  void showNextFailure();  // if there was one during the latest alert or soon after it
  OPERATION("load", load)
  OPERATION("dismissMe", dismissMe)
  OPERATION("showNextFailure", showNextFailure)

  void viewDidLoad() override;
  void viewWillLayoutSubviews() override;
  void viewDidAppear(bool animated) override;
  void viewWillDisappear(bool animated) override;

  bool webViewShouldStartLoadWithRequestNavigationType(WebView view, const Ref<NSURLRequest>& request,
                                                       UIWebViewNavigationType type) override;
  void webViewDidStartLoad(WebView) override;
  void webViewDidFinishLoad(WebView) override { showLoading(false); }
  void webViewDidFailLoadWithError(WebView, const Ref<NSError>& error) override;
  void alertViewDidDismissWithButtonIndex(const Ref<UIAlertView>&, int64_t) override;

 private:
  void setUpLoadingView();
  void setUpFailureView();
  void showLoading(bool loads);
  void setFailureViewVisible(bool hasFailed);

  String failureMessage_;          // of the latest failure, until an alert shows it
  bool isFailureDelayed_ = false;  // from the start of an alert until some seconds after its end
  Ref<UIView> failureView_;        // shown instead of the browser's own error page; null until the first failure
};
