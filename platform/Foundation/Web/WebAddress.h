// The server that a URL leads to, and the rules for what may be sent to another server after a redirect.
#pragma once
#include <optional>
#include <string>

#include "platform/Foundation/Web/NSURLCredential.h"
#include "platform/Foundation/Web/NSURLRequest.h"

struct WebAddress {
  static std::optional<WebAddress> of(const Ref<NSURL>& url);

  std::string scheme, host;  // in lower case
  int port = 0;
  bool isOnThisMachine() const;
};

// Escapes characters in an address that a person or a web page has written: "/été?off=20%" becomes
// "/%C3%A9t%C3%A9?off=20%25". A valid URL stays as it is.
String addMissingEscapes(const String& address);

// Returns whether a header field may be sent to another server after a redirect. False for all fields that may be
// secret, such as keys, tokens and cookies.
bool maySendToOtherServers(std::string_view field);

// Returns whether the server that asks for a login is the one that the login is meant for. After a redirect, it may be
// another server.
bool maySendCredential(const Ref<NSURL>& intendedURL, const Ref<NSURLProtectionSpace>& challenger);

// Returns the request that follows a redirect. Returns null if the redirect doesn't lead to a web server, or if it
// would send a body to another server: forms may contain passwords.
Ref<NSURLRequest> redirectedRequest(const Ref<NSURLRequest>& request, int64_t status, const std::string& location);
