#include "platform/Foundation/Web/NSURL.h"

#include <algorithm>
#include <array>
#include <cctype>
#include <filesystem>

IMPLEMENT(NSURL)

static constexpr std::string_view marks = "-_.!~*'();/?:@&=+$,";  // what stands in URLs beside letters and digits

static bool isOneOf(std::string_view characters, char c) { return characters.find(c) != characters.npos; }
static bool isLetterOrDigit(char c) { return c > 0 && isalnum(c); }
static int hexDigit(char c) {
  if (c >= '0' && c <= '9') return c - '0';
  c |= 32;
  return c >= 'a' && c <= 'f' ? c - 'a' + 10 : -1;
}
// The byte that an escape at this place gives, or -1.
static int escapedByte(std::string_view text, size_t at) {
  if (at + 2 >= text.size()) return -1;
  int high = hexDigit(text[at + 1]), low = hexDigit(text[at + 2]);
  return high < 0 || low < 0 ? -1 : high * 16 + low;
}

// ---- escapes

String addPercentEscapes(const String& text, Key leave, Key escape) {
  std::string_view all = text->utf8();
  std::string result;
  for (size_t at = 0, size; at < all.size(); at += size) {
    for (size = 1; at + size < all.size() && (all[at + size] & 0xC0) == 0x80;) ++size;
    auto character = all.substr(at, size);
    bool allowed = size == 1 && (isLetterOrDigit(all[at]) || isOneOf(marks, all[at]));
    if (leave.find(character) != leave.npos || (allowed && escape.find(character) == escape.npos))
      result += character;
    else
      for (auto byte : character) result += format("%%%02X", byte & 255)->utf8();
  }
  return result;
}
String removePercentEscapes(const String& text) {
  std::string_view all = text->utf8();
  if (all.find('%') == all.npos) return as<NSString>(text->copy());
  std::string bytes;
  for (size_t at = 0; at < all.size(); ++at) {
    int byte = all[at] == '%' ? escapedByte(all, at) : all[at];
    if (all[at] == '%') {
      if (byte < 0) return {};
      at += 2;
    }
    bytes += char(byte);
  }
  auto result = make<NSString>(std::string_view(bytes));
  return result->utf8() == bytes ? result : nullptr;
}

// ---- URLs

struct NSURL::Parts {
  explicit Parts(Key url) {
    std::string_view rest = url;
    take(rest, '#', fragment);
    take(rest, '?', query);
    auto colon = rest.find(':');
    if (colon != rest.npos && colon < rest.find('/') && isScheme(rest.substr(0, colon))) {
      scheme = rest.substr(0, colon);
      rest.remove_prefix(colon + 1);
    }
    if (rest.starts_with("//")) {
      host = rest.substr(2, std::min(rest.find('/', 2), rest.size()) - 2);
      rest.remove_prefix(2 + host.size());
      host.remove_prefix(host.rfind('@') + 1);
      if (auto port = host.rfind(':'); port != host.npos && host.find(']', port) == host.npos)
        host = host.substr(0, port);
    }
    path = rest;
  }
  static void take(std::string_view& rest, char mark, std::string_view& part) {
    if (auto at = rest.find(mark); at != rest.npos) {
      part = rest.substr(at + 1);
      rest = rest.substr(0, at);
    }
  }
  static bool isScheme(std::string_view text) {
    return !text.empty() && !isOneOf("0123456789+-.", text[0]) &&
           std::all_of(text.begin(), text.end(), [](char c) { return isLetterOrDigit(c) || isOneOf("+-.", c); });
  }
  std::string_view scheme, host, path, query, fragment;  // without data where there is none
};

static String orNothing(std::string_view part) { return part.data() ? make<NSString>(part) : nullptr; }

static bool isValid(std::string_view text) {
  static const auto plain = [] {
    std::array<bool, 256> allowed{};
    for (int c = 0; c < 128; ++c)
      allowed[size_t(c)] = isLetterOrDigit(char(c)) || isOneOf(marks, char(c)) || isOneOf("[]", char(c));
    return allowed;
  }();
  bool isInFragment = false;  // a second one is an error
  for (size_t at = 0; at < text.size(); ++at) {
    char c = text[at];
    if (plain[uint8_t(c)]) continue;
    if (c == '%' ? escapedByte(text, at) < 0 : c != '#' || std::exchange(isInFragment, true)) return false;
  }
  return !text.empty();
}

Ref<NSURL> NSURL::URLWithString(const String& text) {
  if (!text || !isValid(text->utf8())) return {};
  auto url = make<NSURL>();
  url->text_ = String::adopt(text->copy().giveUp());
  return url;
}
Ref<NSURL> NSURL::fileURLWithPath(const String& path) {
  auto full = std::filesystem::absolute(path->utf8()).string();
  return URLWithString(String("file://")->stringByAppendingString(addPercentEscapes(full, "", "?;")));
}

bool NSURL::isFileURL() const { return equal(scheme(), "file"); }
String NSURL::scheme() const { return orNothing(Parts(text_).scheme); }
String NSURL::host() const {
  Parts parts(text_);
  return parts.host.empty() ? nullptr : orNothing(parts.host);
}
String NSURL::path() const { return removePercentEscapes(make<NSString>(Parts(text_).path)); }
String NSURL::query() const { return orNothing(Parts(text_).query); }
String NSURL::fragment() const { return orNothing(Parts(text_).fragment); }

bool NSURL::isEqual(const Object& other) const {
  auto url = as<NSURL>(other);
  return url && Key(url->text_) == Key(text_);
}

void NSURL::encodeWithCoder(NSCoder& coder) { coder.encodeObjectForKey(absoluteString(), "text"); }
bool NSURL::initWithCoder(NSCoder& coder) {
  auto text = as<NSString>(coder.decodeObjectForKey("text"));
  text_ = text ? as<NSString>(text->copy()) : text;
  return isValid(Key(text_));
}
