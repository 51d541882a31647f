#include "platform/Foundation/Archives/JSONText.h"

#include <rapidjson/error/en.h>
#include <rapidjson/reader.h>

#include <algorithm>
#include <bit>
#include <charconv>
#include <cmath>
#include <cstring>

#include "platform/Foundation/Archives/NSJSONSerialization.h"

namespace {

// Receives the elements that the parser reads, and stores them as parts.
class PartCollector {
 public:
  using Length = rapidjson::SizeType;

  explicit PartCollector(std::vector<JSONPart>& parts) : parts_(parts) { parts_.clear(); }

  bool Null() { return add(JSONPart::Null); }
  bool Bool(bool value) { return add(value ? JSONPart::True : JSONPart::False); }
  // Keeps numbers as text, because the library overflows on some and rounds others wrongly. Refuses numbers that are
  // too large for a `double`.
  bool RawNumber(const char* bytes, Length length, bool) {
    std::string_view text(bytes, length);
    bool mayBeLarge = length > 300 || text.find_first_of("eE") != text.npos;
    return add(JSONPart::Number, bytes, length) && (!mayBeLarge || std::isfinite(leadingDecimal(text)));
  }
  // These functions for numbers aren't called, because the parser passes all numbers as text.
  bool Int(int) { return false; }
  bool Uint(unsigned) { return false; }
  bool Int64(int64_t) { return false; }
  bool Uint64(uint64_t) { return false; }
  bool Double(double) { return false; }
  bool String(const char* bytes, Length length, bool) { return add(JSONPart::Text, bytes, length); }
  bool Key(const char* bytes, Length length, bool) { return add(JSONPart::Text, bytes, length); }

  bool StartObject() { return startContainer(JSONPart::Dictionary); }
  bool StartArray() { return startContainer(JSONPart::List); }
  bool EndObject(Length count) { return endContainer(count); }
  bool EndArray(Length count) { return endContainer(count); }

 private:
  bool add(JSONPart::Kind kind, const char* bytes = nullptr, Length size = 0) {
    parts_.push_back({kind, 1, size, bytes});
    return true;
  }
  bool startContainer(JSONPart::Kind kind) {
    openContainers_.push_back(parts_.size());
    return add(kind) && openContainers_.size() <= JSONText::maxDepth;
  }
  bool endContainer(Length count) {
    auto& container = parts_[openContainers_.back()];
    container.length = uint32_t(parts_.size() - openContainers_.back());
    container.size = count;
    openContainers_.pop_back();
    return true;
  }

  std::vector<JSONPart>& parts_;
  std::vector<size_t> openContainers_;
};

constexpr std::string_view unicodeBreaks[] = {"\u2028", "\u2029", "\u0085"};
size_t unicodeBreakLength(std::string_view text, size_t at) {  // 0 if no such line break is at this position
  for (auto lineBreak : unicodeBreaks)
    if (text.substr(at).starts_with(lineBreak)) return lineBreak.size();
  return 0;
}
// Returns whether the text may contain something that the parser would read wrongly: a Unicode line break, or one half
// of an escaped surrogate pair.
bool needsNormalizing(std::string_view text) {
  auto contains = [&](auto part) { return text.find(part) != text.npos; };
  char bits = 0;
  for (char c : text) bits |= c;
  bool isAscii = !(bits & 0x80);  // true for most texts, which then aren't searched for Unicode line breaks
  return (!isAscii && std::any_of(std::begin(unicodeBreaks), std::end(unicodeBreaks), contains)) ||
         (contains('\\') && (contains("\\ud") || contains("\\uD")));
}

// Replaces unpaired halves of escaped surrogate pairs in a quoted string. Returns the position after the string.
size_t normalizeString(std::string& text, size_t at) {
  auto isSurrogateHalf = [&](size_t at, std::string_view digits) {
    return at + 6 <= text.size() && text[at] == '\\' && text[at + 1] == 'u' && (text[at + 2] | 32) == 'd' &&
           digits.find(text[at + 3]) != digits.npos &&
           text.find_first_not_of("0123456789abcdefABCDEF", at + 4) >= at + 6;
  };
  for (++at; at < text.size() && text[at] != '"'; ++at) {
    if (text[at] != '\\') continue;
    bool isHighHalf = isSurrogateHalf(at, "89abAB"), isLowHalf = isSurrogateHalf(at, "cdefCDEF");
    if (isHighHalf && isSurrogateHalf(at + 6, "cdefCDEF"))
      at += 6;
    else if (isHighHalf || isLowHalf)
      text.replace(at, 6, "\\ufffd");
    ++at;
  }
  return at + 1;
}
// Changes 0e309 to 0e000, because the parser would refuse 0e309 as too large. Returns the position after the number.
size_t normalizeNumber(std::string& text, size_t at) {
  auto exponent = text.find_first_not_of("0123456789.", at);
  if (exponent == text.npos || (text[exponent] | 32) != 'e') return exponent;
  bool isZero = std::string_view(text).substr(at, exponent - at).find_first_of("123456789") == text.npos;
  auto end = std::min(text.find_first_not_of("0123456789+-", exponent + 1), text.size());
  if (isZero) std::replace_if(text.begin() + long(exponent), text.begin() + long(end), isdigit, '0');
  return end;
}
// Returns the text without anything that the parser would read wrongly. Its length doesn't change, so the positions of
// errors remain correct.
std::string normalized(std::string text) {
  for (size_t at = 0; at < text.size();) {
    std::string_view rest = std::string_view(text).substr(at);
    if (text[at] == '"') {
      at = normalizeString(text, at);
    } else if (rest.starts_with("/*")) {
      at = std::min(text.find("*/", at + 2), text.size() - 2) + 2;
    } else if (rest.starts_with("//")) {
      while (at < text.size() && text[at] != '\n' && !unicodeBreakLength(text, at)) ++at;
    } else if (isdigit(text[at])) {
      at = normalizeNumber(text, at);
    } else if (auto length = unicodeBreakLength(text, at)) {
      text.replace(at, length, "\n  ", length);
    } else {
      ++at;
    }
  }
  return text;
}

constexpr size_t paddingSize = 8;  // `cachedString` reads whole words, also beyond the end of the text

rapidjson::ParseResult parse(std::string& text, std::vector<JSONPart>& parts) {  // changes `text`
  text.append(paddingSize, '\0');
  rapidjson::Reader reader;
  rapidjson::InsituStringStream stream(text.data());
  PartCollector collector(parts);
  constexpr auto flags = rapidjson::kParseInsituFlag | rapidjson::kParseCommentsFlag |
                         rapidjson::kParseStopWhenDoneFlag | rapidjson::kParseNumbersAsStringsFlag;
  return reader.Parse<flags>(stream, collector);
}

Ref<NSError> errorFor(const rapidjson::ParseResult& result, const std::string& bytes) {
  auto before = normalized(bytes.substr(0, result.Offset()));
  auto line = int64_t(std::count(before.begin(), before.end(), '\n')) + 1;
  auto reason = result.Code() == rapidjson::kParseErrorTermination
                    ? "It is nested too deeply, or has a number that is too large."
                    : rapidjson::GetParseError_En(result.Code());
  return make<NSError>(NSFormatErrorDomain, result.Code(),
                       dictionaryOf({{NSLocalizedDescriptionKey, reason}, {NSJSONSerialization::lineKey, box(line)}}));
}

}  // namespace

bool JSONText::read(const Data& data, Ref<NSError>* error) {
  static const auto& noBytes = *new std::string;
  auto& bytes = data ? data->string() : noBytes;
  parts_.reserve(bytes.size() / 8);  // more than most texts need, but unused memory costs nothing
  for (bool isNormalized = needsNormalizing(bytes);; isNormalized = true) {
    text_.clear();
    text_.reserve(bytes.size() + paddingSize);  // avoids a second copy when the padding is added
    text_ += bytes;
    if (text_.starts_with("\uFEFF")) text_.replace(0, 3, "   ");
    if (isNormalized) text_ = normalized(std::move(text_));
    auto result = parse(text_, parts_);
    if (!result.IsError()) break;
    if (!isNormalized && result.Code() == rapidjson::kParseErrorNumberTooBig) continue;
    if (error) *error = errorFor(result, bytes);
    return false;
  }
  cachedStrings_.resize(std::bit_ceil(std::clamp(bytes.size() / 256, size_t(64), size_t(1024))));
  return true;
}

// ---- objects

static uint64_t readWord(const char* at) {
  uint64_t w;
  std::memcpy(&w, at, sizeof w);
  return w;
}
JSONText::CachedString& JSONText::cachedString(std::string_view bytes) {
  size_t size = bytes.size();
  // These reads may go beyond the end of the string, but not beyond the padding after the text.
  uint64_t start = !size ? 0 : size < 8 ? readWord(bytes.data()) << (64 - 8 * size) % 64 : readWord(bytes.data());
  uint64_t end = size < 8 ? 0 : readWord(bytes.data() + size - 8);
  auto hash = (start * 0x9E3779B97F4A7C15 ^ end * 0xC2B2AE3D27D4EB4F ^ size) >> 48;
  auto& entry = size > 40 ? longString_ : cachedStrings_[hash & (cachedStrings_.size() - 1)];
  bool isSame = entry.start == start && entry.end == end && entry.size == size && entry.text;
  if (!isSame || (size > 16 && static_cast<NSString*>(entry.text.root())->utf8() != bytes))
    entry = {make<NSString>(bytes), 0, size, start, end};
  return entry;
}
const JSONText::CachedString& JSONText::cachedKey(const JSONPart& part) {
  auto& key = cachedString(part.text());
  if (!key.hash) key.hash = key.text->hash();
  return key;
}

static Object number(std::string_view text) {
  auto parsesAs = [&](auto& value) {
    auto read = std::from_chars(text.data(), text.data() + text.size(), value);
    return read.ec == std::errc() && read.ptr == text.data() + text.size();
  };
  int64_t integer;
  uint64_t unsignedInteger;
  return parsesAs(integer)           ? box(integer)
         : parsesAs(unsignedInteger) ? box(unsignedInteger)
                                     : box(leadingDecimal(text));
}
const Object& JSONText::numberForDigit(char character) {
  auto& object = digits_[character - '0'];
  if (!object) object = box(int64_t(character - '0'));
  return object;
}
Object JSONText::scalarObject(const JSONPart& part) {
  switch (part.kind) {
    case JSONPart::Text: return cachedString(part.text()).text;
    case JSONPart::Number: return part.size > 1 ? number(part.text()) : numberForDigit(*part.bytes);
    case JSONPart::True: return true_;
    case JSONPart::False: return false_;
    default: return NSNull::null();
  }
}
