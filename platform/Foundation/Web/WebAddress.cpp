#include "platform/Foundation/Web/WebAddress.h"

#include <algorithm>

#include "platform/Foundation/Web/URLParts.h"

namespace {

std::string lowercased(std::string text) {
  for (auto& c : text) c = lowercaseAscii(c);
  return text;
}

bool isSameServer(const WebAddress& previous, const WebAddress& next) {
  bool secured = previous.scheme == "http" && next.scheme == "https" && previous.port == 80 && next.port == 443;
  return previous.host == next.host && ((previous.scheme == next.scheme && previous.port == next.port) || secured);
}

}  // namespace

String addMissingEscapes(const String& address) {
  auto& utf8 = address->utf8();
  auto isHex = [&](size_t at) { return at < utf8.size() && isxdigit(uint8_t(utf8[at])); };
  std::string result;
  for (size_t at = 0, fragment = utf8.find('#'); at < utf8.size(); ++at) {
    if (utf8[at] == '%' && !(isHex(at + 1) && isHex(at + 2)))
      result += "%25";
    else if (utf8[at] == '#' && at != fragment)
      result += "%23";
    else
      result += utf8[at];
  }
  return addPercentEscapes(result, "%#[]");
}

bool maySendToOtherServers(std::string_view field) {
  static constexpr std::string_view harmless[] = {"Accept",     "Accept-Encoding", "Accept-Language", "Cache-Control",
                                                  "User-Agent", "Content-Type",    "Range",           "If-Range"};
  return std::any_of(std::begin(harmless), std::end(harmless),
                     [&](auto name) { return equalIgnoringCase(name, field); });
}

bool maySendCredential(const Ref<NSURL>& intendedURL, const Ref<NSURLProtectionSpace>& challenger) {
  auto address = WebAddress::of(intendedURL);
  return address &&
         isSameServer(*address, {challenger->protocol()->utf8(), challenger->host()->utf8(), challenger->port()});
}

std::optional<WebAddress> WebAddress::of(const Ref<NSURL>& url) {
  URLParts parsed(url ? url->absoluteString()->utf8() : "");
  if (!parsed.valid()) return {};
  auto port = parsed.part(CURLUPART_PORT, CURLU_DEFAULT_PORT);
  return WebAddress{lowercased(parsed.part(CURLUPART_SCHEME)), lowercased(parsed.part(CURLUPART_HOST)),
                    port.empty() ? 0 : std::stoi(port)};
}
bool WebAddress::isOnThisMachine() const {
  return host == "localhost" || host.ends_with(".localhost") || host.starts_with("127.") || host == "[::1]";
}

Ref<NSURLRequest> redirectedRequest(const Ref<NSURLRequest>& request, int64_t status, const std::string& location) {
  URLParts target(request->URL()->absoluteString()->utf8());
  if (!target.set(addMissingEscapes(location)->utf8())) return {};
  auto url = NSURL::URLWithString(target.part(CURLUPART_URL));
  auto previous = WebAddress::of(request->URL()), next = WebAddress::of(url);
  if (!previous || !next || (next->scheme != "http" && next->scheme != "https")) return {};

  auto result = as<NSMutableURLRequest>(request->mutableCopy());
  result->setURL(url);
  bool isReadOnly = equal(request->HTTPMethod(), "GET") || equal(request->HTTPMethod(), "HEAD");
  if (!isReadOnly && (status == 303 || ((status == 301 || status == 302) && equal(request->HTTPMethod(), "POST")))) {
    result->setHTTPMethod("GET");
    result->setHTTPBody(nullptr);
    result->setValueForHTTPHeaderField(nullptr, "Content-Type");
  }
  if (isSameServer(*previous, *next)) return result;
  if (result->HTTPBody() && result->HTTPBody()->length()) return {};
  for (auto& [name, value] : request->headerFields())
    if (!maySendToOtherServers(name)) result->setValueForHTTPHeaderField(nullptr, name);
  return result;
}
