#include "platform/UIKit/WebPages/BrowserProxies.h"

#include <algorithm>
#include <cstdlib>

#include "platform/Foundation/Web/URLParts.h"
#include "platform/Foundation/Web/WebAddress.h"
#include "platform/Runtime/Values/NSString.h"

static std::string firstSet(std::initializer_list<const char*> variables) {
  for (auto variable : variables)
    if (auto value = getenv(variable); value && *value) return value;
  return "";
}

// "HTTP://Proxy.example" becomes "http://proxy.example:80". Returns an empty string for an invalid address.
static std::string fullAddress(const std::string& text) {
  auto address = WebAddress::of(NSURL::URLWithString(text));
  return address ? address->scheme + "://" + address->host + ":" + std::to_string(address->port) : "";
}

// Converts libcurl's name for a kind of proxy to the browser's.
static std::string schemeInBrowser(const std::string& scheme) {
  static const std::map<std::string, std::string> names{
      {"socks", "socks4"}, {"socks4a", "socks4"}, {"socks5h", "socks5"}};
  auto name = names.find(scheme);
  return name == names.end() ? scheme : name->second;
}

// Converts no_proxy to the browser's format. Each name applies to the host and all its subdomains. In libcurl, a name
// with a wildcard matches no host, so such names are left out.
static std::string exceptionsOf(const std::string& hosts) {
  std::string result;
  constexpr char separators[] = ", \t";
  for (size_t start = 0, end; (start = hosts.find_first_not_of(separators, start)) != hosts.npos; start = end) {
    end = std::min(hosts.find_first_of(separators, start), hosts.size());
    auto host = hosts.substr(start, end - start);
    if (host.front() == '.') host.erase(0, 1);
    if (!host.empty() && host.back() == '.') host.pop_back();
    if (host.empty() || host.find('*') != host.npos) continue;
    bool isRange = host.find('/') != host.npos, isIPv6 = host.find(':') != host.npos;
    result += (result.empty() ? "" : ",") + (isRange ? host : isIPv6 ? "[" + host + "]" : host + ",*." + host);
  }
  return result;
}

BrowserProxies BrowserProxies::current() {
  BrowserProxies result;
  auto hosts = firstSet({"no_proxy", "NO_PROXY"});
  auto add = [&](const std::string& scheme, const std::string& proxy) {
    if (proxy.empty() || hosts == "*") return;
    URLParts parts(proxy, CURLU_GUESS_SCHEME);
    auto kind = schemeInBrowser(parts.part(CURLUPART_SCHEME)), port = parts.part(CURLUPART_PORT);
    if (port.empty()) port = kind == "https" ? "443" : "1080";
    auto address = fullAddress(kind + "://" + parts.part(CURLUPART_HOST) + ":" + port);
    if (address.empty()) return;
    result.servers += (result.servers.empty() ? "" : ";") + scheme + "=" + address;
    Login login{parts.part(CURLUPART_USER, CURLU_URLDECODE), parts.part(CURLUPART_PASSWORD, CURLU_URLDECODE)};
    if (login != Login()) result.logins[address] = login;
  };
  add("http",
      firstSet({"http_proxy", "all_proxy", "ALL_PROXY"}));  // not HTTP_PROXY, which a client can set in CGI programs
  add("https", firstSet({"https_proxy", "HTTPS_PROXY", "all_proxy", "ALL_PROXY"}));
  if (result.servers.empty()) result.servers = "direct://";
  result.exceptions = exceptionsOf(hosts);
  return result;
}

const BrowserProxies::Login* BrowserProxies::loginFor(const Dictionary& challenge) const {
  auto text = [&](const char* key) { return as<NSString>(challenge[key]); };
  if (!challenge || !equal(text("source"), "Proxy")) return nullptr;
  auto login = logins.find(fullAddress(text("origin")->utf8()));
  return login == logins.end() ? nullptr : &login->second;
}
