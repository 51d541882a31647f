/*
 * Checks and stores URLs as text and adds or removes percent escapes. A URL keeps only its text;
 * each accessor splits it again into views and makes a string of the one it needs. Creating a URL
 * from text and decoding one from an archive use the same check, so the accessors can rely on
 * complete escapes and at most one "#".
 */
#include "platform/Foundation/Web/NSURL.h"

#include <algorithm>
#include <array>
#include <cctype>
#include <filesystem>

IMPLEMENT(NSURL)

static constexpr std::string_view allowedMarks = "-_.!~*'();/?:@&=+$,";  // allowed in URLs besides letters and digits

static bool isOneOf(std::string_view characters, char c) { return characters.find(c) != characters.npos; }
// `isalnum` must not get a negative number, which bytes of characters beyond ASCII are where
// `char` is signed.
static bool isLetterOrDigit(char c) { return c > 0 && isalnum(c); }
static int hexDigit(char c) {
  if (c >= '0' && c <= '9') return c - '0';
  // Turns upper case letters into lower case, so "A" and "a" both give 10.
  c |= 32;
  return c >= 'a' && c <= 'f' ? c - 'a' + 10 : -1;
}
// Returns the byte for the escape at a position, such as 32 for "%20", or -1 if it is incomplete.
static int escapedByte(std::string_view text, size_t at) {
  if (at + 2 >= text.size()) return -1;
  int high = hexDigit(text[at + 1]), low = hexDigit(text[at + 2]);
  return high < 0 || low < 0 ? -1 : high * 16 + low;
}

// ---- escapes

String addPercentEscapes(const String& text, Key unescaped, Key alsoEscaped) {
  std::string_view utf8 = text->utf8();
  std::string result;
  for (size_t position = 0, length; position < utf8.length(); position += length) {
    // Finds the end of the character by its continuation bytes, which start with the bits 10. So
    // "é" is handled as a whole and becomes "%C3%A9".
    for (length = 1; position + length < utf8.length() && (utf8[position + length] & 0xC0) == 0x80;) ++length;
    auto character = utf8.substr(position, length);
    bool allowed = length == 1 && (isLetterOrDigit(utf8[position]) || isOneOf(allowedMarks, utf8[position]));
    // `unescaped` takes precedence: a character in both lists stays as it is. The percent sign
    // isn't among the allowed marks, so existing escapes are escaped again unless it is listed
    // there.
    if (unescaped.find(character) != unescaped.npos || (allowed && alsoEscaped.find(character) == alsoEscaped.npos))
      result += character;
    else
      for (auto byte : character) result += format("%%%02X", byte & 255)->utf8();
  }
  return result;
}
String removePercentEscapes(const String& text) {
  std::string_view utf8 = text->utf8();
  if (utf8.find('%') == utf8.npos) return as<NSString>(text->copy());
  std::string bytes;
  for (size_t at = 0; at < utf8.size(); ++at) {
    int byte = utf8[at] == '%' ? escapedByte(utf8, at) : utf8[at];
    if (utf8[at] == '%') {
      if (byte < 0) return {};
      // Skips the two digits; the loop itself skips the percent sign.
      at += 2;
    }
    bytes += char(byte);
  }
  auto result = make<NSString>(std::string_view(bytes));
  // Escapes can stand for any bytes. If the string doesn't give the same bytes back, they weren't
  // valid text, and the result is null.
  return result->utf8() == bytes ? result : nullptr;
}

// ---- URLs

struct NSURL::Parts {
  explicit Parts(Key url) {
    std::string_view rest = url;
    cutOffAfter(rest, '#', fragment);
    cutOffAfter(rest, '?', query);
    auto colon = rest.find(':');
    // A colon after the first slash belongs to the path: "a/b:c" has no scheme.
    if (colon != rest.npos && colon < rest.find('/') && isScheme(rest.substr(0, colon))) {
      scheme = rest.substr(0, colon);
      rest.remove_prefix(colon + 1);
    }
    if (rest.starts_with("//")) {
      host = rest.substr(2, std::min(rest.find('/', 2), rest.size()) - 2);
      // Must come before the host is shortened, since its size still includes the user and port
      // here.
      rest.remove_prefix(2 + host.size());
      // Without an "@", `rfind` returns `npos`, and adding 1 gives 0, so nothing is removed.
      host.remove_prefix(host.rfind('@') + 1);
      // A colon with a "]" after it is part of an IPv6 address: "[::1]" stays whole, while
      // "[::1]:80" loses its port.
      if (auto port = host.rfind(':'); port != host.npos && host.find(']', port) == host.npos)
        host = host.substr(0, port);
    }
    path = rest;
  }
  static void cutOffAfter(std::string_view& rest, char mark, std::string_view& part) {
    if (auto at = rest.find(mark); at != rest.npos) {
      // If the mark is the last character, the part is empty but its `data()` isn't null. So "a?"
      // has an empty query, and "a" has none.
      part = rest.substr(at + 1);
      rest = rest.substr(0, at);
    }
  }
  static bool isScheme(std::string_view text) {
    return !text.empty() && !isOneOf("0123456789+-.", text[0]) &&
           std::all_of(text.begin(), text.end(), [](char c) { return isLetterOrDigit(c) || isOneOf("+-.", c); });
  }
  std::string_view scheme, host, path, query, fragment;  // `data()` is null if the URL has no such part
};

static String stringOrNull(std::string_view part) { return part.data() ? make<NSString>(part) : nullptr; }

static bool isValid(std::string_view text) {
  static const auto isAllowed = [] {
    std::array<bool, 256> allowed{};
    for (int c = 0; c < 128; ++c)
      allowed[size_t(c)] = isLetterOrDigit(char(c)) || isOneOf(allowedMarks, char(c)) || isOneOf("[]", char(c));
    return allowed;
  }();
  bool isInFragment = false;  // only the first "#" starts a fragment; a second one is an error
  for (size_t at = 0; at < text.size(); ++at) {
    char c = text[at];
    if (isAllowed[uint8_t(c)]) continue;
    // `exchange` returns the former value, so the first "#" passes and the second one fails.
    if (c == '%' ? escapedByte(text, at) < 0 : c != '#' || std::exchange(isInFragment, true)) return false;
  }
  return !text.empty();
}

Ref<NSURL> NSURL::URLWithString(const String& text) {
  if (!text || !isValid(text->utf8())) return {};
  auto url = make<NSURL>();
  // Copied, so that later changes to a mutable string don't affect the URL.
  url->text_ = String::adopt(text->copy().releaseOwnership());
  return url;
}
Ref<NSURL> NSURL::fileURLWithPath(const String& path) {
  // A relative path is completed with the working directory.
  auto full = std::filesystem::absolute(path->utf8()).string();
  return URLWithString(String("file://")->stringByAppendingString(addPercentEscapes(full, "", "?;")));
}

bool NSURL::isFileURL() const { return equal(scheme(), "file"); }
String NSURL::scheme() const { return stringOrNull(Parts(text_).scheme); }
String NSURL::host() const {
  Parts parts(text_);
  return parts.host.empty() ? nullptr : stringOrNull(parts.host);
}
String NSURL::path() const { return removePercentEscapes(make<NSString>(Parts(text_).path)); }
String NSURL::query() const { return stringOrNull(Parts(text_).query); }
String NSURL::fragment() const { return stringOrNull(Parts(text_).fragment); }

bool NSURL::isEqual(const Object& other) const {
  auto url = as<NSURL>(other);
  // Compares the exact text, so URLs that differ only in the case of the host aren't equal.
  return url && Key(url->text_) == Key(text_);
}

void NSURL::encodeWithCoder(NSCoder& coder) { coder.encodeObjectForKey(absoluteString(), "text"); }
bool NSURL::initWithCoder(NSCoder& coder) {
  auto text = as<NSString>(coder.decodeObjectForKey("text"));
  text_ = text ? as<NSString>(text->copy()) : text;
  // An archive can contain any text, so decoding fails unless it passes the same check as in
  // `URLWithString`.
  return isValid(Key(text_));
}
