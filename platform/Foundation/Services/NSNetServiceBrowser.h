// Searches the local network for services of one type, and reports which ones appear and disappear.
#pragma once
#include "platform/Foundation/Services/NSNetService.h"

class NSNetServiceBrowser;

// The methods do nothing by default, so a delegate overrides just those it needs.
class NSNetServiceBrowserDelegate {
 public:
  using Browser = const Ref<NSNetServiceBrowser>&;
  virtual void netServiceBrowserWillSearch(Browser) {}
  virtual void netServiceBrowserDidStopSearch(Browser) {}
  virtual void netServiceBrowserDidNotSearch(Browser, const Dictionary&) {}
  // `NSNetServiceBrowser` reports services one at a time and passes false as the last argument.
  virtual void netServiceBrowserDidFindServiceMoreComing(Browser, const Ref<NSNetService>&, bool) {}
  virtual void netServiceBrowserDidRemoveServiceMoreComing(Browser, const Ref<NSNetService>&, bool) {}

 protected:
  // Protected and not virtual, so a delegate can't be deleted through this interface.
  ~NSNetServiceBrowserDelegate() = default;
};

class NSNetServiceBrowser : public NSObject {
  OBJECT(NSNetServiceBrowser, NSObject)
  NSNetServiceBrowser();
  PROPERTY(Weak<NSNetServiceBrowserDelegate>, delegate, setDelegate)

  virtual void searchForServicesOfTypeInDomain(const String& type, const String& domain);
  virtual void stop();

 protected:
  ~NSNetServiceBrowser() override;

 private:
  // Null unless a search is running. The type is incomplete here, so the destructor is defined
  // where it is complete.
  std::unique_ptr<class NetServiceLookup> lookup_;
};
