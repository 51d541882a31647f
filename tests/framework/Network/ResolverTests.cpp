/*
 * Plays the part of the network for a Bonjour resolver: a browser that just counts searches, and
 * services whose addresses the test supplies. The test calls the resolver's delegate methods in
 * the order in which a real browser would, and the resolver sets itself as delegate of the
 * services it accepts. A listener collects what the resolver reports in one string, which is
 * compared at the end.
 */
#include <arpa/inet.h>
#include <gtest/gtest.h>

#include "framework/Classes/Network/QWBonjourResolver.h"

namespace {

class Television : public NSNetService {
  OBJECT(Television, NSNetService)
  void resolveWithTimeout(NSTimeInterval) override {}  // the test reports the result itself
  // Stores addresses and host name before it tells the delegate, which can then read them from the
  // service. It needs a delegate, so it suits services that the resolver has accepted.
  void resolve(std::initializer_list<std::string> found) {
    auto all = make<NSMutableArray>();
    for (auto& address : found) all->addObject(make<NSData>(address));
    setAddresses(all);
    setHostName("tv.local");
    as<NSNetServiceDelegate>(delegate())->netServiceDidResolveAddress(this);
  }
};
IMPLEMENT(Television)

class Neighbourhood : public NSNetServiceBrowser {
  OBJECT(Neighbourhood, NSNetServiceBrowser)
  void searchForServicesOfTypeInDomain(const String&, const String&) override { ++searches; }
  int searches = 0;
};
IMPLEMENT(Neighbourhood)

class Viewer : public NSObject, public QWBonjourResolverDelegate {
  OBJECT(Viewer, NSObject)
  void bonjourResolverDidResolveServiceNamedHostNameInetEndPoints(const Ref<QWBonjourResolver>&, const String& name,
                                                                  const String&, const Array& endPoints) override {
    reports += "+" + name->utf8();
    for (auto& endPoint : endPoints) reports += " " + endPoint->description()->utf8();
  }
  void bonjourResolverDidRemoveServiceNamed(const Ref<QWBonjourResolver>&, const String& name) override {
    reports += "-" + name->utf8();
  }
  std::string reports;
};
IMPLEMENT(Viewer)

std::string v4(const char* text, uint16_t port) {
  sockaddr_in address{};
  address.sin_family = AF_INET;
  address.sin_port = htons(port);
  inet_pton(AF_INET, text, &address.sin_addr);
  // Services hand out addresses as the raw bytes of a socket address, so the structure is copied
  // byte by byte, with the port in network order.
  return std::string(reinterpret_cast<char*>(&address), sizeof address);
}
std::string v6() {
  sockaddr_in6 address{};
  address.sin6_family = AF_INET6;
  return std::string(reinterpret_cast<char*>(&address), sizeof address);
}

TEST(ServiceResolver, ReportsTheAddressesOfServices) {
  auto browser = make<Neighbourhood>();
  auto resolver = make<QWBonjourResolver>(browser);
  auto listener = make<Viewer>();
  resolver->setDelegate(listener);
  auto findService = [&](const char* name) {
    auto service = make<Television>("local.", "_tv._tcp", name);
    resolver->netServiceBrowserDidFindServiceMoreComing(browser, service, false);
    return service;
  };

  resolver->searchForServicesOfTypeInDomainWithNameMatchingRegex("_tv._tcp", "local.", "TV.*");
  // Until the browser confirms that it is searching, a repeated call starts another search. After
  // the confirmation the third call below leaves the count at 2.
  resolver->searchForServicesOfTypeInDomainWithNameMatchingRegex("_tv._tcp", "local.", "TV.*");
  EXPECT_EQ(browser->searches, 2);
  resolver->netServiceBrowserWillSearch(browser);
  resolver->searchForServicesOfTypeInDomain("_tv._tcp", "local.");
  EXPECT_EQ(browser->searches, 2);

  // The name contains "TV" but does not begin with it, so it does not match "TV.*" and the service
  // gets no delegate.
  EXPECT_FALSE(findService("Living room TV")->delegate());
  // Of these three addresses the IPv4 one is reported; the IPv6 address and the data that is too
  // short are left out. "TV-2" has no usable address and is still reported, with an empty list.
  findService("TV-1")->resolve({v6(), v4("192.168.1.5", 8080), "short"});
  findService("TV-2")->resolve({v6()});
  // This service is removed before it was resolved, and its removal is reported all the same.
  resolver->netServiceBrowserDidRemoveServiceMoreComing(browser, findService("TV-3"), false);
  EXPECT_EQ(listener->reports, "+TV-1 192.168.1.5:8080+TV-2-TV-3");
}

}  // namespace
