// The proxies through which the browser reaches servers: the same as libcurl's, which come from the environment
// (https_proxy, http_proxy, all_proxy, no_proxy).
#pragma once
#include <map>
#include <string>

#include "platform/Runtime/Values/NSDictionary.h"

struct BrowserProxies {
  std::string servers;     // by scheme and without passwords: "http=http://proxy.example:3128;https=..."
  std::string exceptions;  // hosts that are reached directly: "example.org,*.example.org"
  struct Login {
    std::string user, password;
    bool operator==(const Login&) const = default;
  };
  std::map<std::string, Login> logins;  // by the proxy's address, such as "http://proxy.example:3128"
  bool operator==(const BrowserProxies&) const = default;

  static BrowserProxies current();
  // Returns the login that answers a challenge, or null if there is none: websites never get one.
  const Login* loginFor(const Dictionary& challenge) const;
};
