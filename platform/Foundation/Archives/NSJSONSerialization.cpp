#include "platform/Foundation/Archives/NSJSONSerialization.h"

// In a namespace of its own: elsewhere the library is as it comes.
#define RAPIDJSON_NAMESPACE quickjson
#include <rapidjson/error/en.h>
#include <rapidjson/reader.h>

#include <algorithm>
#include <bit>
#include <charconv>
#include <cmath>
#include <cstring>

IMPLEMENT(NSJSONSerialization)

static constexpr size_t deepest = 500;  // levels: neither brackets without end nor a list in itself may end the program

// ---- reading

using Stream = quickjson::InsituStringStream;

// Where the library lets a stream pass over plain characters at once. Eight are looked at in one go.
template <>
template <>
inline void quickjson::Reader::ScanCopyUnescapedString(Stream& text, Stream&) {
  if (text.src_ != text.dst_) return;  // behind an escape they have to move
  constexpr uint64_t each = ~uint64_t(0) / 255;
  for (uint64_t ends = 0; !ends; text.src_ += ends ? std::countr_zero(ends) / 8 : 8) {
    uint64_t eight;
    std::memcpy(&eight, text.src_, 8);
    auto below = [&](uint64_t bytes, uint64_t limit) { return (bytes - each * limit) & ~bytes & each * 128; };
    ends = below(eight ^ each * '"', 1) | below(eight ^ each * '\\', 1) | below(eight, ' ');
  }
  text.dst_ = text.src_;
}

namespace {

// Takes what the parser finds. Values wait until their list or dictionary is complete.
class Builder {
 public:
  using Length = quickjson::SizeType;

  Builder(const NSJSONSerialization::MakeDictionary& dictionary, size_t length)
      : dictionary_(dictionary), known_(std::bit_ceil(std::clamp(length / 128, size_t(64), size_t(8192)))) {}

  bool Null() { return add(NSNull::null()); }
  bool Bool(bool value) { return add(value ? yes_ : no_); }
  // The parser finds numbers, but can't be trusted with their values: it overflows on some, and rounds others wrongly.
  bool RawNumber(const char* text, Length length, bool) { return number({text, length}); }
  bool Int(int) { return false; }  // these don't come then
  bool Uint(unsigned) { return false; }
  bool Int64(int64_t) { return false; }
  bool Uint64(uint64_t) { return false; }
  bool Double(double) { return false; }
  bool String(const char* text, Length length, bool) { return add(shared({text, length}).text); }

  bool Key(const char* text, Length length, bool) {
    auto& key = shared({text, length});
    waiting_.push_back({key.text, {}, key.hash});
    return true;
  }
  bool StartObject() { return start(true); }
  bool StartArray() { return start(false); }
  bool EndObject(Length count) {
    std::vector<HashedList::Entry> entries(std::make_move_iterator(waiting_.end() - count),
                                           std::make_move_iterator(waiting_.end()));
    return end(count, dictionary_(HashedList(std::move(entries))));
  }
  bool EndArray(Length count) {
    std::vector<Object> objects;
    objects.reserve(count);
    for (auto e = waiting_.end() - count; e != waiting_.end(); ++e) objects.push_back(std::move(e->value));
    return end(count, make<NSMutableArray>(std::move(objects)));
  }

  Object result() const { return waiting_.front().value; }

 private:
  // The same keys and short values come again and again: one object serves them all.
  struct Text {
    Object text;
    size_t hash = 0;
    size_t size = 0;
    uint64_t start = 0, end = 0;  // the first and the last eight bytes
  };
  const Text& shared(std::string_view bytes) {
    size_t size = bytes.size();
    // The parser's buffer has room for whole words.
    uint64_t start = !size ? 0 : size < 8 ? word(bytes.data()) << (64 - 8 * size) % 64 : word(bytes.data());
    uint64_t end = size < 8 ? 0 : word(bytes.data() + size - 8);
    auto place = (start * 0x9E3779B97F4A7C15 ^ end * 0xC2B2AE3D27D4EB4F ^ size) >> 48;
    auto& known = size > 40 ? long_ : known_[place & (known_.size() - 1)];
    bool same = known.start == start && known.end == end && known.size == size && known.text;
    if (!same || (size > 16 && static_cast<NSString*>(known.text.root())->utf8() != bytes)) {
      auto text = make<NSString>(bytes);
      known = {text, text->hash(), size, start, end};
    }
    return known;
  }
  static uint64_t word(const char* at) {
    uint64_t w;
    std::memcpy(&w, at, sizeof w);
    return w;
  }

  bool number(std::string_view text) {
    auto holds = [&](auto& value) {
      auto read = std::from_chars(text.data(), text.data() + text.size(), value);
      return read.ec == std::errc() && read.ptr == text.data() + text.size();
    };
    int64_t whole;
    uint64_t large;
    if (holds(whole)) return add(box(whole));
    if (holds(large)) return add(box(large));
    double value = leadingDecimal(text);
    return std::isfinite(value) && add(box(value));
  }
  bool add(Object value) {
    if (inDictionary_.back())
      waiting_.back().value = std::move(value);
    else
      waiting_.push_back({{}, std::move(value), 0});
    return true;
  }
  bool start(bool dictionary) {
    inDictionary_.push_back(dictionary);
    return inDictionary_.size() <= deepest + 1;
  }
  bool end(Length count, Object whole) {
    inDictionary_.pop_back();
    waiting_.resize(waiting_.size() - count);
    return add(std::move(whole));
  }

  const NSJSONSerialization::MakeDictionary& dictionary_;
  std::vector<HashedList::Entry> waiting_;
  std::vector<char> inDictionary_ = {false};
  std::vector<Text> known_;
  Text long_;
  Object yes_ = box(true), no_ = box(false);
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

constexpr size_t roomBehind = 16;                                    // it is read in steps of that
quickjson::ParseResult parse(std::string& text, Builder& builder) {  // in place: the text is used up
  text.append(roomBehind, '\0');
  quickjson::Reader reader;
  Stream stream(text.data());
  constexpr auto flags = quickjson::kParseInsituFlag | quickjson::kParseCommentsFlag |
                         quickjson::kParseStopWhenDoneFlag | quickjson::kParseNumbersAsStringsFlag;
  return reader.Parse<flags>(stream, builder);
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

Object NSJSONSerialization::JSONObjectWithData(const Data& data, Ref<NSError>* error) {
  return JSONObjectWithData(
      data, [](HashedList&& entries) { return make<NSMutableDictionary>(std::move(entries)); }, error);
}
Object NSJSONSerialization::JSONObjectWithData(const Data& data, MakeDictionary dictionary, Ref<NSError>* error) {
  static const std::string nothing;
  auto& bytes = data ? data->string() : nothing;
  for (bool isTidy = needsTidying(bytes);; isTidy = true) {
    std::string text;
    text.reserve(bytes.size() + roomBehind);  // it is copied just once
    text += bytes;
    if (text.starts_with("\uFEFF")) text.replace(0, 3, "   ");
    if (isTidy) text = tidied(std::move(text));
    Builder builder(dictionary, text.size());
    auto result = parse(text, builder);
    if (!result.IsError()) return builder.result();
    if (!isTidy && result.Code() == quickjson::kParseErrorNumberTooBig) continue;
    if (error) *error = errorFor(result, bytes);
    return {};
  }
}

// ---- writing

std::string NSJSONSerialization::quoted(std::string_view text) {
  static constexpr std::string_view special = "\"\\\n\r\t\b\f", letters = "\"\\nrtbf";
  auto isPlain = [](char c) { return c != '"' && c != '\\' && uint8_t(c) >= ' '; };
  std::string result;
  result.reserve(text.size() + 2);
  result += '"';
  if (std::all_of(text.begin(), text.end(), isPlain)) return (result += text) + '"';
  for (char c : text) {
    if (auto i = special.find(c); i != special.npos)
      (result += '\\') += letters[i];
    else if (c >= 0 && c < ' ')
      result += format("\\u%04x", c)->utf8();
    else
      result += c;
  }
  return result + '"';
}

static bool writeValue(std::string& json, const Object& object, size_t depth) {
  if (depth == deepest && (is<NSArray>(object) || is<NSDictionary>(object))) return false;
  auto goOn = [&] { json += json.ends_with('[') || json.ends_with('{') ? "" : ","; };
  if (auto list = as<NSArray>(object)) {
    json += '[';
    for (auto& element : *list) {
      goOn();
      if (!writeValue(json, element, depth + 1)) return false;
    }
    json += ']';
  } else if (auto dictionary = as<NSDictionary>(object)) {
    json += '{';
    for (auto& entry : *dictionary) {
      goOn();
      if (!is<NSString>(entry.key) || !writeValue(json, entry.key, depth + 1)) return false;
      json += ':';
      if (!writeValue(json, entry.value, depth + 1)) return false;
    }
    json += '}';
  } else if (auto text = as<NSString>(object)) {
    json += NSJSONSerialization::quoted(text->utf8());
  } else if (auto number = as<NSNumber>(object)) {
    json += number->isBool() ? number->boolValue() ? "true" : "false" : number->stringValue()->utf8();
    return std::isfinite(number->real());
  } else {
    json += "null";
    return is<NSNull>(object);
  }
  return true;
}
Data NSJSONSerialization::dataWithJSONObject(const Object& object, Ref<NSError>* error) {
  std::string json;
  if (writeValue(json, object, 0)) return make<NSData>(std::move(json));
  return NSError::report(error, NSFormatErrorDomain, 0, "JSON holds texts, numbers, lists, and dictionaries by texts.");
}
