#include "platform/Foundation/Archives/JSONText.h"

// In a namespace of its own: elsewhere the library is as it comes.
#define RAPIDJSON_NAMESPACE quickjson
#include <rapidjson/error/en.h>
#include <rapidjson/reader.h>

#include <algorithm>
#include <bit>
#include <charconv>
#include <cmath>
#include <cstring>

#include "platform/Foundation/Archives/NSJSONSerialization.h"

using Stream = quickjson::InsituStringStream;

static constexpr uint64_t each = ~uint64_t(0) / 255;  // of eight bytes
static uint64_t word(const char* at) {
  uint64_t w;
  std::memcpy(&w, at, sizeof w);
  return w;
}

// Where the library lets a stream pass over plain characters at once. Eight are looked at in one go.
template <>
template <>
inline void quickjson::Reader::ScanCopyUnescapedString(Stream& text, Stream&) {
  if (text.src_ != text.dst_) return;  // behind an escape they have to move
  for (uint64_t ends = 0; !ends; text.src_ += ends ? std::countr_zero(ends) / 8 : 8) {
    auto eight = word(text.src_);
    auto below = [&](uint64_t bytes, uint64_t limit) { return (bytes - each * limit) & ~bytes & each * 128; };
    ends = below(eight ^ each * '"', 1) | below(eight ^ each * '\\', 1) | below(eight, ' ');
  }
  text.dst_ = text.src_;
}

namespace {

// Takes what the parser finds.
class Row {
 public:
  using Length = quickjson::SizeType;

  explicit Row(std::vector<JSONPart>& parts) : parts_(parts) { parts_.clear(); }

  bool Null() { return add(JSONPart::Null); }
  bool Bool(bool value) { return add(value ? JSONPart::True : JSONPart::False); }
  // The parser finds numbers, but can't be trusted with their values: it overflows on some, and rounds others wrongly.
  bool RawNumber(const char* bytes, Length length, bool) {
    std::string_view text(bytes, length);
    bool mayBeLarge = length > 300 || text.find_first_of("eE") != text.npos;
    return add(JSONPart::Number, bytes, length) && (!mayBeLarge || std::isfinite(leadingDecimal(text)));
  }
  bool Int(int) { return false; }  // these don't come then
  bool Uint(unsigned) { return false; }
  bool Int64(int64_t) { return false; }
  bool Uint64(uint64_t) { return false; }
  bool Double(double) { return false; }
  bool String(const char* bytes, Length length, bool) { return add(JSONPart::Text, bytes, length); }
  bool Key(const char* bytes, Length length, bool) { return add(JSONPart::Text, bytes, length); }

  bool StartObject() { return start(JSONPart::Dictionary); }
  bool StartArray() { return start(JSONPart::List); }
  bool EndObject(Length count) { return end(count); }
  bool EndArray(Length count) { return end(count); }

 private:
  bool add(JSONPart::Kind kind, const char* bytes = nullptr, Length size = 0) {
    parts_.push_back({kind, 1, size, bytes});
    return true;
  }
  bool start(JSONPart::Kind kind) {
    open_.push_back(parts_.size());
    return add(kind) && open_.size() <= JSONText::maxDepth;
  }
  bool end(Length count) {
    auto& whole = parts_[open_.back()];
    whole.length = uint32_t(parts_.size() - open_.back());
    whole.size = count;
    open_.pop_back();
    return true;
  }

  std::vector<JSONPart>& parts_;
  std::vector<size_t> open_;
};

constexpr std::string_view oddBreaks[] = {"\u2028", "\u2029", "\u0085"};
size_t oddBreakAt(std::string_view text, size_t at) {  // its length
  for (auto odd : oddBreaks)
    if (text.substr(at).starts_with(odd)) return odd.size();
  return 0;
}
// What the parser doesn't read as it should: those breaks, and escaped surrogates that stand alone.
bool needsTidying(std::string_view text) {
  auto isThere = [&](auto part) { return text.find(part) != text.npos; };
  char all = 0;
  for (char c : text) all |= c;
  bool isAscii = !(all & 0x80);  // as most texts are, which need no search for the breaks
  return (!isAscii && std::any_of(std::begin(oddBreaks), std::end(oddBreaks), isThere)) ||
         (isThere('\\') && (isThere("\\ud") || isThere("\\uD")));
}

// Replaces the halves of escaped surrogate pairs in a quoted text, and answers where it ends.
size_t tidyQuoted(std::string& text, size_t at) {
  auto half = [&](size_t at, std::string_view digits) {
    return at + 6 <= text.size() && text[at] == '\\' && text[at + 1] == 'u' && (text[at + 2] | 32) == 'd' &&
           digits.find(text[at + 3]) != digits.npos &&
           text.find_first_not_of("0123456789abcdefABCDEF", at + 4) >= at + 6;
  };
  for (++at; at < text.size() && text[at] != '"'; ++at) {
    if (text[at] != '\\') continue;
    bool first = half(at, "89abAB"), second = half(at, "cdefCDEF");
    if (first && half(at + 6, "cdefCDEF"))
      at += 6;
    else if (first || second)
      text.replace(at, 6, "\\ufffd");
    ++at;
  }
  return at + 1;
}
// The parser takes 0e309 for a number that is too large. Answers where the number ends.
size_t tidyNumber(std::string& text, size_t at) {
  auto exponent = text.find_first_not_of("0123456789.", at);
  if (exponent == text.npos || (text[exponent] | 32) != 'e') return exponent;
  bool isZero = std::string_view(text).substr(at, exponent - at).find_first_of("123456789") == text.npos;
  auto end = std::min(text.find_first_not_of("0123456789+-", exponent + 1), text.size());
  if (isZero) std::replace_if(text.begin() + long(exponent), text.begin() + long(end), isdigit, '0');
  return end;
}
// The same, as long as before, with plain line breaks, whole characters and plain zeros.
std::string tidied(std::string text) {
  for (size_t at = 0; at < text.size();) {
    std::string_view rest = std::string_view(text).substr(at);
    if (text[at] == '"') {
      at = tidyQuoted(text, at);
    } else if (rest.starts_with("/*")) {
      at = std::min(text.find("*/", at + 2), text.size() - 2) + 2;
    } else if (rest.starts_with("//")) {
      while (at < text.size() && text[at] != '\n' && !oddBreakAt(text, at)) ++at;
    } else if (isdigit(text[at])) {
      at = tidyNumber(text, at);
    } else if (auto length = oddBreakAt(text, at)) {
      text.replace(at, length, "\n  ", length);
    } else {
      ++at;
    }
  }
  return text;
}

constexpr size_t roomBehind = 16;  // the text is read in steps of that

quickjson::ParseResult parse(std::string& text, std::vector<JSONPart>& parts) {  // in place: the text is used up
  text.append(roomBehind, '\0');
  quickjson::Reader reader;
  Stream stream(text.data());
  Row row(parts);
  constexpr auto flags = quickjson::kParseInsituFlag | quickjson::kParseCommentsFlag |
                         quickjson::kParseStopWhenDoneFlag | quickjson::kParseNumbersAsStringsFlag;
  return reader.Parse<flags>(stream, row);
}

Ref<NSError> errorFor(const quickjson::ParseResult& result, const std::string& bytes) {
  auto before = tidied(bytes.substr(0, result.Offset()));
  auto line = int64_t(std::count(before.begin(), before.end(), '\n')) + 1;
  auto reason = result.Code() == quickjson::kParseErrorTermination
                    ? "It is nested too deeply, or has a number that is too large."
                    : quickjson::GetParseError_En(result.Code());
  return make<NSError>(NSFormatErrorDomain, result.Code(),
                       dictionaryOf({{NSLocalizedDescriptionKey, reason}, {NSJSONSerialization::lineKey, box(line)}}));
}

}  // namespace

bool JSONText::read(const Data& data, Ref<NSError>* error) {
  static const auto& nothing = *new std::string;
  auto& bytes = data ? data->string() : nothing;
  parts_.reserve(bytes.size() / 8);  // more than most texts need: what isn't used costs nothing
  for (bool isTidy = needsTidying(bytes);; isTidy = true) {
    text_.clear();
    text_.reserve(bytes.size() + roomBehind);  // it is copied just once
    text_ += bytes;
    if (text_.starts_with("\uFEFF")) text_.replace(0, 3, "   ");
    if (isTidy) text_ = tidied(std::move(text_));
    auto result = parse(text_, parts_);
    if (!result.IsError()) break;
    if (!isTidy && result.Code() == quickjson::kParseErrorNumberTooBig) continue;
    if (error) *error = errorFor(result, bytes);
    return false;
  }
  sharedStrings_.resize(std::bit_ceil(std::clamp(bytes.size() / 256, size_t(64), size_t(1024))));
  return true;
}

// ---- objects

JSONText::SharedString& JSONText::sharedString(std::string_view bytes) {
  size_t size = bytes.size();
  // There is room for whole words behind the text.
  uint64_t start = !size ? 0 : size < 8 ? word(bytes.data()) << (64 - 8 * size) % 64 : word(bytes.data());
  uint64_t end = size < 8 ? 0 : word(bytes.data() + size - 8);
  auto place = (start * 0x9E3779B97F4A7C15 ^ end * 0xC2B2AE3D27D4EB4F ^ size) >> 48;
  auto& known = size > 40 ? longString_ : sharedStrings_[place & (sharedStrings_.size() - 1)];
  bool same = known.start == start && known.end == end && known.size == size && known.text;
  if (!same || (size > 16 && static_cast<NSString*>(known.text.root())->utf8() != bytes))
    known = {make<NSString>(bytes), 0, size, start, end};
  return known;
}
const JSONText::SharedString& JSONText::sharedKey(const JSONPart& part) {
  auto& key = sharedString(part.text());
  if (!key.hash) key.hash = key.text->hash();
  return key;
}

static Object number(std::string_view text) {
  auto holds = [&](auto& value) {
    auto read = std::from_chars(text.data(), text.data() + text.size(), value);
    return read.ec == std::errc() && read.ptr == text.data() + text.size();
  };
  int64_t whole;
  uint64_t large;
  return holds(whole) ? box(whole) : holds(large) ? box(large) : box(leadingDecimal(text));
}
const Object& JSONText::numberForDigit(char letter) {
  auto& known = digits_[letter - '0'];
  if (!known) known = box(int64_t(letter - '0'));
  return known;
}
Object JSONText::scalarObject(const JSONPart& part) {
  switch (part.kind) {
    case JSONPart::Text: return sharedString(part.text()).text;
    case JSONPart::Number: return part.size > 1 ? number(part.text()) : numberForDigit(*part.bytes);
    case JSONPart::True: return true_;
    case JSONPart::False: return false_;
    default: return NSNull::null();
  }
}
