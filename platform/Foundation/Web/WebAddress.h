// An address in the parts that decide whom we speak to, and where an answer may send us.
#pragma once
#include <optional>
#include <string>

#include "platform/Foundation/Web/NSURLCredential.h"
#include "platform/Foundation/Web/NSURLRequest.h"

struct WebAddress {
  static std::optional<WebAddress> of(const Ref<NSURL>& url);

  std::string scheme, host;  // in small letters
  int port = 0;
  bool isOnThisMachine() const;
};

// An address as people and web pages write it, such as "/été?off=20%", with escapes for all that URLs don't allow. One
// that is a URL stays as it is.
String addMissingEscapes(const String& address);

// Anything else in a request is between the caller and the host that it named: keys, tokens, cookies.
bool maySendToOtherServers(std::string_view field);

// A redirect may have led to whoever asks for a log-in, which was meant for the address that the caller knows.
bool maySendCredential(const Ref<NSURL>& meantFor, const Ref<NSURLProtectionSpace>& asking);

// The request that a redirecting answer asks for. Empty where it leads anywhere but to a server of the web, or would
// show a body to somebody else: forms hold passwords.
Ref<NSURLRequest> redirectedRequest(const Ref<NSURLRequest>& request, int64_t status, const std::string& location);
