// The interface of the view that shows a web page and decides which addresses it may load.
#pragma once
#include "platform/Foundation/NSError.h"
#include "platform/Foundation/Web/NSURLRequest.h"
#include "platform/Graphics/CGImage.h"

// The reason for a navigation.
enum UIWebViewNavigationType : int64_t {
  UIWebViewNavigationTypeLinkClicked,
  UIWebViewNavigationTypeFormSubmitted,
  UIWebViewNavigationTypeBackForward,
  UIWebViewNavigationTypeReload,
  UIWebViewNavigationTypeFormResubmitted,
  UIWebViewNavigationTypeOther
};

class UIView;
class WebPage;

class WebPageOwner {
 public:
  // Called before each load, and again for each redirect. Addresses that browsers can't show as a page are never
  // loaded, whatever this returns.
  virtual bool pageMayGo(const Ref<NSURLRequest>& request, UIWebViewNavigationType type) = 0;
  virtual void pageBegins() = 0;                          // a load has started
  virtual void pageEnds(const Ref<NSError>& error) = 0;   // a load has ended, with null if it succeeded. Not called for
                                                          // loads that another one has replaced
  virtual void pageShows(const CGImageRef& picture) = 0;  // null when the page has gone
  virtual void pageIsTypedIn() = 0;           // the field that is typed in has changed or moved, or has lost the focus
  virtual void pageIsRefusedFilm(int64_t) {}  // a server has refused a film or sound with this status

  virtual Ref<UIView> viewOfPage() = 0;  // lists of the page open beside it
  virtual Ref<WebPage>
  pageOpens() = 0;  // returns a new page in front of this one, for a window or a document, or null if the owner is gone

 protected:
  ~WebPageOwner() = default;
};
