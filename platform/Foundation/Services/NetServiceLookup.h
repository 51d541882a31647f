// Asks the system's Avahi daemon for services on the local network. Calls `onAnswer` on the run loop where the lookup
// was started, until this object is destroyed.
#pragma once
#include "platform/Foundation/Services/NSNetServiceBrowser.h"

class NetServiceLookup {
 public:
  struct Found {
    enum Kind { Appeared, Disappeared, Resolved, Failed } kind;
    std::string name, host, address;
  };
  using Callback = std::function<void(const Found&)>;

  // Searches for services of a type. Returns null if the daemon isn't running or refuses the type or the domain.
  static std::unique_ptr<NetServiceLookup> searchServices(const String& type, const String& domain, Callback onAnswer);
  // Searches for the addresses of a service. Returns null if the daemon isn't running or refuses the service's name,
  // type or domain. Calls `onAnswer` twice, for IPv4 and for IPv6, each time with `Resolved` or `Failed`.
  static std::unique_ptr<NetServiceLookup> resolveAddresses(const NSNetService& service, Callback onAnswer);
  ~NetServiceLookup();

 private:
  explicit NetServiceLookup(std::unique_ptr<struct NetServiceQuery> query);
  std::unique_ptr<struct NetServiceQuery> query_;
};
