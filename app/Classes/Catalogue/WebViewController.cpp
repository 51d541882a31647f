#include "app/Classes/Catalogue/WebViewController.h"

#include "app/Classes/Catalogue/WebDataSingleton.h"
#include "framework/Classes/Foundation/Public/Helpers/Looks/UIView+QWName.h"
#include "framework/Classes/Foundation/Public/Localization/QWLocalizedString.h"
#include "framework/Classes/Layout/UIView+QWLayout.h"
#include "framework/Classes/Styles/UINavigationController+Style.h"
#include "platform/CoreAnimation/CALayer.h"
#include "platform/Foundation/RunLoops/NSObject+Performing.h"
#include "platform/UIKit/Controllers/UINavigationController.h"
#include "platform/UIKit/Controls/UIButton.h"
#include "platform/UIKit/Views/UILabel.h"

IMPLEMENT(WebViewController)

void WebViewController::viewDidLoad() {
  super::viewDidLoad();
  if (auto navigation = navigationController()) styleNavigationBar(*navigation, this);
  navigationItem()->setLeftBarButtonItem(
      make<UIBarButtonItem>(QWLocalizedStringWithString("Cancel"), UIBarButtonItemStyleDone, this, "dismissMe"));
  setEdgesForExtendedLayout(UIRectEdgeNone);
  setUpWebView();
  setUpLoadingView();
}
void WebViewController::setUpWebView() {
  setWebView(make<UIWebView>(view()->bounds()));
  webView()->setBackgroundColor(UIColor::blackColor());  // visible until the first page is shown
  webView()->setDelegate(this);
  webView()->setScalesPageToFit(true);
  view()->addSubview(webView());
}
void WebViewController::setUpLoadingView() {
  auto viewSize = view()->frame().size;
  auto panel = make<UIView>(CGRectMake((viewSize.width - 100) / 2, viewSize.height / 3, 100, 100));
  panel->setAutoresizingMask(UIViewAutoresizingFlexibleLeftMargin | UIViewAutoresizingFlexibleRightMargin |
                             UIViewAutoresizingFlexibleTopMargin | UIViewAutoresizingFlexibleBottomMargin);
  panel->setBackgroundColor(UIColor::colorWithWhiteAlpha(64 / 255.0, 0.8));
  panel->layer()->setCornerRadius(10);
  panel->setClipsToBounds(true);
  panel->setUserInteractionEnabled(false);  // the page below can be used while its images are still loading
  panel->setAlpha(0);
  setActivityIndicator(make<UIActivityIndicatorView>(UIActivityIndicatorViewStyleWhiteLarge));
  activityIndicator()->setFrame(panel->bounds());
  activityIndicator()->startAnimating();
  panel->addSubview(activityIndicator());
  setLoadingView(panel);
  view()->addSubview(panel);
}
void WebViewController::setUpFailureView() {
  failureView_ = inflatePartFromStyleWithId("SiteFailure");
  requiredViewWithName<UILabel>(failureView_, "message")
      ->setText(QWLocalizedStringWithString("Could not validate with server. Please try again"));
  auto retryButton = requiredViewWithName<UIButton>(failureView_, "again");
  retryButton->setTitleForState(QWLocalizedStringWithString("Retry"), UIControlStateNormal);
  retryButton->addTargetActionForControlEvents(this, "load", UIControlEventTouchUpInside);
  failureView_->setFrame(webView()->frame());
  failureView_->setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
  view()->insertSubviewBelowSubview(failureView_, loadingView());
}
void WebViewController::viewWillLayoutSubviews() {
  super::viewWillLayoutSubviews();
  webView()->setFrame(view()->bounds());
}

void WebViewController::viewDidAppear(bool animated) {
  super::viewDidAppear(animated);
  webView()->becomeFirstResponder();
  isFailureDelayed_ = false;
  load();
}
void WebViewController::load() {
  if (auto page = url() ? make<NSURLRequest>(url()) : Ref<NSURLRequest>(request())) webView()->loadRequest(page);
}
// Fetches the rentals, however the page is closed: the member may have rented a film on it.
void WebViewController::viewWillDisappear(bool animated) {
  super::viewWillDisappear(animated);
  cancelPreviousPerformRequestsWithTargetSelectorObject(this, "showNextFailure", nullptr);
  WebDataSingleton::getMyRentals();
}
void WebViewController::dismissMe() {
  auto navigation = navigationController();
  if (!navigation || !isShown()) return;  // it is being dismissed already
  if (navigation->viewControllers()->count() > 1)
    navigation->popViewControllerAnimated(true);
  else
    navigation->dismissViewControllerAnimatedCompletion(true, nullptr);
}

bool WebViewController::webViewShouldStartLoadWithRequestNavigationType(WebView, const Ref<NSURLRequest>& request,
                                                                        UIWebViewNavigationType type) {
  if (!equal(request->URL()->scheme(), "zuvode")) return true;
  // The site redirects here once the film is rented. A link to here can also be tapped without renting.
  if (film() && type != UIWebViewNavigationTypeLinkClicked) WebDataSingleton::markFilmAsRented(film());
  dismissMe();
  return true;
}
void WebViewController::webViewDidStartLoad(WebView) {
  failureMessage_ = nullptr;
  setFailureViewVisible(false);
  showLoading(true);
}
void WebViewController::webViewDidFailLoadWithError(WebView, const Ref<NSError>& error) {
  NSLog("Failed to load a page of the site: %@", error->localizedDescription());
  showLoading(false);
  bool hasPage = bool(webView()->layer()->contents());  // it stays visible, since the member may be filling in a form
  setFailureViewVisible(!hasPage);
  if (!hasPage) return;
  auto text = [](const char* key) { return QWLocalizedStringWithString(key); };
  auto message = error->code() == NSURLErrorCannotDecodeContentData ? "This file can't be shown"
                 : error->code() == NSURLErrorResourceUnavailable   ? "This page can't be shown again"
                                                                  : "Could not validate with server. Please try again";
  failureMessage_ = text(message);
  if (!isFailureDelayed_) showNextFailure();
}
void WebViewController::showNextFailure() {
  isFailureDelayed_ = bool(failureMessage_);
  if (!isFailureDelayed_) return;
  make<UIAlertView>(QWLocalizedStringWithString("Error"), std::exchange(failureMessage_, nullptr), this,
                    QWLocalizedStringWithString("Ok"), nullptr)
      ->show();
}
// A page may fail again and again by itself, for example with downloads. The viewer gets some seconds to leave it.
void WebViewController::alertViewDidDismissWithButtonIndex(const Ref<UIAlertView>&, int64_t) {
  constexpr double timeToLeave = 3;
  if (isShown()) performSelectorWithObjectAfterDelay(this, "showNextFailure", nullptr, timeToLeave);
}
void WebViewController::setFailureViewVisible(bool hasFailed) {
  if (hasFailed && !failureView_) setUpFailureView();
  if (failureView_) failureView_->setHidden(!hasFailed);
  webView()->setHidden(hasFailed);
}
void WebViewController::showLoading(bool loads) {
  UIView::animateWithDurationAnimations(0.5, [&] { loadingView()->setAlpha(loads); });
}
