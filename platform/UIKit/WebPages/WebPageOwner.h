// Who shows a web page, and decides where it leads.
#pragma once
#include "platform/Foundation/NSError.h"
#include "platform/Foundation/Web/NSURLRequest.h"
#include "platform/Graphics/CGImage.h"

// Why a page makes way for another.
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
  // Before each step to another address, also where a server leads on. Whatever is answered, addresses that aren't
  // those of pages lead nowhere.
  virtual bool pageMayGo(const Ref<NSURLRequest>& request, UIWebViewNavigationType type) = 0;
  virtual void pageBegins() = 0;                          // to load
  virtual void pageEnds(const Ref<NSError>& error) = 0;   // with none when it is there. Nothing is said of loads that
                                                          // others have replaced
  virtual void pageShows(const CGImageRef& picture) = 0;  // nothing once it has gone
  virtual void pageIsTypedIn() = 0;                       // in another field, or at another place, or not any more
  virtual void pageIsRefusedFilm(int64_t) {}              // or a sound, or the rest of one: with the server's status

  virtual Ref<UIView> viewOfPage() = 0;  // beside which lists open
  virtual Ref<WebPage> pageOpens() = 0;  // another one in front of it, for a window or a document; nothing
                                         // where it has gone itself

 protected:
  ~WebPageOwner() = default;
};
