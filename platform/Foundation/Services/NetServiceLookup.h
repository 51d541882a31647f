// A question to the machine's discovery daemon. The answers come on the run loop that asked, until this is gone.
#pragma once
#include "platform/Foundation/Services/NSNetServiceBrowser.h"

class NetServiceLookup {
 public:
  struct Found {
    enum Kind { Appeared, Disappeared, Resolved, Failed } kind;
    std::string name, host, address;
  };
  using Callback = std::function<void(const Found&)>;

  // Null when there is no daemon.
  static std::unique_ptr<NetServiceLookup> services(const String& type, const String& domain, Callback answer);
  // Two answers come, one for each kind of address: it was resolved, or failed.
  static std::unique_ptr<NetServiceLookup> addresses(const NSNetService& service, Callback answer);
  ~NetServiceLookup();

 private:
  explicit NetServiceLookup(std::unique_ptr<struct NetServiceQuery> question);
  std::unique_ptr<struct NetServiceQuery> query_;
};
