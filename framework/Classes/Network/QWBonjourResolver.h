// Finds services of one type on the local network and resolves their addresses.
#pragma once
#include "platform/Foundation/Services/NSNetServiceBrowser.h"

class QWBonjourResolver;

class QWBonjourResolverDelegate {
 public:
  virtual void bonjourResolverDidResolveServiceNamedHostNameInetEndPoints(const Ref<QWBonjourResolver>& resolver,
                                                                          const String& name, const String& hostName,
                                                                          const Array& endPoints) = 0;
  virtual void bonjourResolverDidRemoveServiceNamed(const Ref<QWBonjourResolver>& resolver, const String& name) = 0;

 protected:
  ~QWBonjourResolverDelegate() = default;
};

class QWBonjourResolver : public NSObject, public NSNetServiceBrowserDelegate, public NSNetServiceDelegate {
  OBJECT(QWBonjourResolver, NSObject)
  void init() override { init(make<NSNetServiceBrowser>()); }
  void init(const Ref<NSNetServiceBrowser>& browser);

  PROPERTY(Weak<QWBonjourResolverDelegate>, delegate, setDelegate)
  PROPERTY(String, nameRegex, setNameRegex, Copy)  // must match the complete name; null means all

  void searchForServicesOfTypeInDomain(const String& type, const String& domain) {
    searchForServicesOfTypeInDomainWithNameMatchingRegex(type, domain, nullptr);
  }
  void searchForServicesOfTypeInDomainWithNameMatchingRegex(const String& type, const String& domain,
                                                            const String& regex);
  void cancel();

  void netServiceBrowserWillSearch(Browser) override { searching_ = true; }
  void netServiceBrowserDidStopSearch(Browser) override { searching_ = false; }
  void netServiceBrowserDidNotSearch(Browser, const Dictionary&) override { searching_ = false; }
  void netServiceBrowserDidFindServiceMoreComing(Browser, const Ref<NSNetService>& service, bool more) override;
  void netServiceBrowserDidRemoveServiceMoreComing(Browser, const Ref<NSNetService>& service, bool more) override;
  void netServiceDidResolveAddress(const Ref<NSNetService>& service) override;
  void netServiceDidNotResolve(const Ref<NSNetService>& service, const Dictionary&) override { stopResolving(service); }

 private:
  bool matchesNameRegex(const Ref<NSNetService>& service) const;
  void stopResolving(const Ref<NSNetService>& service);

  Ref<NSNetServiceBrowser> browser_;
  std::vector<Ref<NSNetService>> unresolvedServices_;
  bool searching_ = false;
};
