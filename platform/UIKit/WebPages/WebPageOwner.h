// The interface of the view that shows a web page and decides which addresses it may load.
#pragma once
#include "platform/Foundation/NSError.h"
#include "platform/Foundation/Web/NSURLRequest.h"
#include "platform/Graphics/CGImage.h"
#include "platform/UIKit/WebPages/UIWebViewNavigationType.h"

class UIView;
class WebPage;

class WebPageOwner {
 public:
  // Called before each load, and again for each redirect. Addresses that browsers can't show as a page are never
  // loaded, whatever this returns.
  virtual bool pageShouldLoad(const Ref<NSURLRequest>& request, UIWebViewNavigationType type) = 0;
  virtual void pageDidStartLoad() = 0;
  // The error is null unless the load has failed. Not called for loads that another one has replaced.
  virtual void pageDidEndLoad(const Ref<NSError>& error) = 0;
  virtual void showPageImage(const CGImageRef& image) = 0;  // null when the page has gone
  virtual void pageFieldDidChange() = 0;  // the focused field has changed or moved, or can't be typed in for a while
  virtual void serverDidRefuseFilm(int64_t /*status*/) {}  // a film or sound within the page

  virtual Ref<UIView> viewOfPage() = 0;  // the page's lists open in front of it, beside their elements
  // Returns a new page in front of this one, for a window or a document. Returns null if the view has gone or has
  // too many pages in front.
  virtual Ref<WebPage> openFrontPage() = 0;

 protected:
  ~WebPageOwner() = default;
};
