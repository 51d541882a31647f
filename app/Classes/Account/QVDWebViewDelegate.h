// Opens links outside of the application, so that the web view keeps showing its page.
#pragma once
#include "platform/UIKit/WebPages/UIWebView.h"

class QVDWebViewDelegate : public NSObject, public UIWebViewDelegate {
  OBJECT(QVDWebViewDelegate, NSObject)
  bool webViewShouldStartLoadWithRequestNavigationType(WebView view, const Ref<NSURLRequest>& request,
                                                       UIWebViewNavigationType type) override;
};
