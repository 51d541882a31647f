// Opens links outside of the application: the page stays where it is.
#pragma once
#include "platform/UIKit/WebPages/UIWebView.h"

class QVDWebViewDelegate : public NSObject, public UIWebViewDelegate {
  OBJECT(QVDWebViewDelegate, NSObject)
  bool webViewShouldStartLoadWithRequestNavigationType(WebView view, const Ref<NSURLRequest>& request,
                                                       UIWebViewNavigationType type) override;
};
