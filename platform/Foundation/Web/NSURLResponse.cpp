#include "platform/Foundation/Web/NSURLResponse.h"

#include <charconv>

IMPLEMENT(NSURLResponse)
IMPLEMENT(NSHTTPURLResponse)

void NSURLResponse::init(const Ref<NSURL>& url, const String& MIMEType, int64_t expectedContentLength,
                         const String& textEncodingName) {
  url_ = url;
  type_ = MIMEType;
  expectedLength_ = expectedContentLength;
  encoding_ = textEncodingName;
}

// ---- parsing header fields

static std::string_view takeUntil(std::string_view& text, char mark) {
  auto at = std::min(text.find(mark), text.size());
  auto part = text.substr(0, at);
  text.remove_prefix(std::min(at + 1, text.size()));
  return trimmed(part);
}
static std::optional<int64_t> number(std::string_view digits) {
  int64_t value;
  auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), value);
  if (error != std::errc() || end != digits.data() + digits.size() || value < 0) return {};
  return value;
}

// Servers may send names in lower case: "content-type" becomes "Content-Type".
static std::string capitalizedName(std::string_view name) {
  std::string result(name);
  for (size_t i = 0; i < result.size(); ++i)
    if (i == 0 || result[i - 1] == '-') result[i] = uppercaseAscii(result[i]);
  return result;
}

static String characterSet(std::string_view parameters) {
  while (!parameters.empty()) {
    auto value = takeUntil(parameters, ';');
    if (!equalIgnoringCase(takeUntil(value, '='), "charset")) continue;
    if (value.size() > 1 && value.front() == '"' && value.back() == '"') value = value.substr(1, value.size() - 2);
    return value.empty() ? nullptr : make<NSString>(value);
  }
  return {};
}

void NSHTTPURLResponse::init(const Ref<NSURL>& url, int statusCode, const HeaderFields& fields) {
  status_ = statusCode;
  for (auto& [name, value] : fields) fields_.add(capitalizedName(name), value);
  auto type = fields_.find("Content-Type"), length = fields_.find("Content-Length");
  auto contentEncoding = fields_.find("Content-Encoding");
  std::string_view parameters = type ? std::string_view(*type) : "application/octet-stream";
  auto MIMEType = make<NSString>(takeUntil(parameters, ';'))->lowercaseString();
  bool isCompressed = contentEncoding && !equalIgnoringCase(*contentEncoding, "identity");
  bool isChunked = fields_.find("Transfer-Encoding");  // then the field "Content-Length" is meaningless
  auto knownLength = length && !isCompressed && !isChunked ? number(*length) : std::nullopt;
  super::init(url, MIMEType, knownLength.value_or(NSURLResponseUnknownLength), characterSet(parameters));
}

std::optional<NSHTTPURLResponse::Range> NSHTTPURLResponse::contentRange() const {
  auto field = fields_.find("Content-Range");
  if (!field) return {};
  std::string_view rest = *field;
  if (!equalIgnoringCase(takeUntil(rest, ' '), "bytes")) return {};
  auto part = takeUntil(rest, '/');
  auto totalLength = number(rest).value_or(NSURLResponseUnknownLength);
  if (part == "*") return Range{-1, -1, totalLength};
  auto first = number(takeUntil(part, '-')), last = number(part);
  if (!first || !last || *last < *first) return {};
  return Range{*first, *last, totalLength};
}

String NSHTTPURLResponse::version() const {
  auto tag = fields_.value("ETag");
  return tag ? tag : fields_.value("Last-Modified");
}

String NSHTTPURLResponse::localizedStringForStatusCode(int64_t status) {
  static constexpr std::pair<int64_t, const char*> texts[] = {{200, "no error"},
                                                              {400, "bad request"},
                                                              {401, "unauthorized"},
                                                              {402, "payment required"},
                                                              {403, "forbidden"},
                                                              {404, "not found"},
                                                              {405, "method not allowed"},
                                                              {406, "unacceptable"},
                                                              {407, "proxy authentication required"},
                                                              {408, "request timed out"},
                                                              {409, "conflict"},
                                                              {410, "no longer exists"},
                                                              {412, "precondition failed"},
                                                              {413, "request too large"},
                                                              {416, "requested range not satisfiable"},
                                                              {500, "internal server error"},
                                                              {501, "unimplemented"},
                                                              {502, "bad gateway"},
                                                              {503, "service unavailable"},
                                                              {504, "gateway timed out"}};
  static constexpr const char* classes[] = {"informational", "success", "redirected", "client error", "server error"};
  for (auto& [code, text] : texts)
    if (code == status) return text;
  return status >= 100 && status < 600 ? classes[status / 100 - 1] : "server error";
}
