#include "platform/Foundation/Web/WebAddress.h"

#include <algorithm>

#include "platform/Foundation/Web/URLParts.h"

namespace {

std::string small(std::string text) {
  for (auto& c : text) c = smallLetter(c);
  return text;
}

bool mayHearAll(const WebAddress& former, const WebAddress& next) {
  bool secured = former.scheme == "http" && next.scheme == "https" && former.port == 80 && next.port == 443;
  return former.host == next.host && ((former.scheme == next.scheme && former.port == next.port) || secured);
}

}  // namespace

String addMissingEscapes(const String& address) {
  auto& all = address->utf8();
  auto isHex = [&](size_t at) { return at < all.size() && isxdigit(uint8_t(all[at])); };
  std::string result;
  for (size_t at = 0, fragment = all.find('#'); at < all.size(); ++at) {
    if (all[at] == '%' && !(isHex(at + 1) && isHex(at + 2)))
      result += "%25";
    else if (all[at] == '#' && at != fragment)
      result += "%23";
    else
      result += all[at];
  }
  return addPercentEscapes(result, "%#[]");
}

bool maySendToOtherServers(std::string_view field) {
  static constexpr std::string_view known[] = {"Accept",     "Accept-Encoding", "Accept-Language", "Cache-Control",
                                               "User-Agent", "Content-Type",    "Range",           "If-Range"};
  return std::any_of(std::begin(known), std::end(known), [&](auto name) { return equalButForCapitals(name, field); });
}

bool maySendCredential(const Ref<NSURL>& meantFor, const Ref<NSURLProtectionSpace>& asking) {
  auto address = WebAddress::of(meantFor);
  return address && mayHearAll(*address, {asking->protocol()->utf8(), asking->host()->utf8(), asking->port()});
}

std::optional<WebAddress> WebAddress::of(const Ref<NSURL>& url) {
  URLParts parsed(url ? url->absoluteString()->utf8() : "");
  if (!parsed.valid()) return {};
  auto port = parsed.part(CURLUPART_PORT, CURLU_DEFAULT_PORT);
  return WebAddress{small(parsed.part(CURLUPART_SCHEME)), small(parsed.part(CURLUPART_HOST)),
                    port.empty() ? 0 : std::stoi(port)};
}
bool WebAddress::isOnThisMachine() const {
  return host == "localhost" || host.ends_with(".localhost") || host.starts_with("127.") || host == "[::1]";
}

Ref<NSURLRequest> redirectedRequest(const Ref<NSURLRequest>& request, int64_t status, const std::string& location) {
  URLParts target(request->URL()->absoluteString()->utf8());
  if (!target.set(addMissingEscapes(location)->utf8())) return {};
  auto url = NSURL::URLWithString(target.part(CURLUPART_URL));
  auto former = WebAddress::of(request->URL()), next = WebAddress::of(url);
  if (!former || !next || (next->scheme != "http" && next->scheme != "https")) return {};

  auto result = as<NSMutableURLRequest>(request->mutableCopy());
  result->setURL(url);
  bool isRead = equal(request->HTTPMethod(), "GET") || equal(request->HTTPMethod(), "HEAD");
  if (!isRead && (status == 303 || ((status == 301 || status == 302) && equal(request->HTTPMethod(), "POST")))) {
    result->setHTTPMethod("GET");
    result->setHTTPBody(nullptr);
    result->setValueForHTTPHeaderField(nullptr, "Content-Type");
  }
  if (mayHearAll(*former, *next)) return result;
  if (result->HTTPBody() && result->HTTPBody()->length()) return {};
  for (auto& [name, value] : request->headerFields())
    if (!maySendToOtherServers(name)) result->setValueForHTTPHeaderField(nullptr, name);
  return result;
}
