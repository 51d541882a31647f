/*
 * Converts JSON text to objects and back. For reading, the bytes are copied, unusual line breaks
 * are replaced, and RapidJSON parses the copy in place while a Builder turns its events into
 * objects. If an escaped surrogate is invalid, a tidied copy is parsed once more. For writing,
 * writeValue walks through the object recursively and gives up at the first value that JSON can't
 * express.
 */
#include "platform/Foundation/NSJSONSerialization.h"

// In a namespace of its own: elsewhere the library may be built without these instructions.
#define RAPIDJSON_NAMESPACE quickjson
#if defined(__SSE2__)
#define RAPIDJSON_SSE2
#elif defined(__ARM_NEON)
#define RAPIDJSON_NEON
#endif
#include <rapidjson/error/en.h>
#include <rapidjson/reader.h>
#include <rapidjson/stringbuffer.h>
#include <rapidjson/writer.h>

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstring>

IMPLEMENT(NSJSONSerialization)

static constexpr size_t deepest = 500;  // levels: neither brackets without end nor a list in itself may end the program

// ---- reading

namespace {

// Takes what the parser finds. Values wait until their list or dictionary is complete.
class Builder {
 public:
  using Length = quickjson::SizeType;

  // The number of places is a power of two, because shared() picks one with a bit mask. A text of
  // 100000 bytes gives 781, rounded up to 1024.
  Builder(const NSJSONSerialization::MakeDictionary& dictionary, size_t length)
      : dictionary_(dictionary), known_(std::bit_ceil(std::clamp(length / 128, size_t(64), size_t(8192)))) {}

  bool Null() { return add(NSNull::null()); }
  bool Bool(bool value) { return add(value ? yes_ : no_); }
  bool Int(int value) { return add(box(value)); }
  bool Uint(unsigned value) { return add(box(int64_t(value))); }
  bool Int64(int64_t value) { return add(box(value)); }
  bool Uint64(uint64_t value) { return add(box(value)); }
  bool Double(double value) { return add(box(value)); }
  bool RawNumber(const char*, Length, bool) { return false; }  // comes only when asked for
  bool String(const char* text, Length length, bool) { return add(shared({text, length}).text); }

  bool Key(const char* text, Length length, bool) {
    auto& key = shared({text, length});
    // The value stays empty until add() fills it in. The hash goes along with the key for the
    // HashedList.
    waiting_.push_back({key.text, {}, key.hash});
    return true;
  }
  bool StartObject() { return start(true); }
  bool StartArray() { return start(false); }
  bool EndObject(Length count) {
    // The last `count` entries of `waiting_` belong to this object, since inner lists and
    // dictionaries have already been reduced to one value each.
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
    // Tells an unused place from the empty string, whose size and words are zero too.
    Object text;
    size_t hash = 0;
    size_t size = 0;
    uint64_t start = 0, end = 0;  // the first and the last eight bytes
  };
  // Returns the string object for these bytes, from the cache if its place holds the same text.
  // The reference is good until the next call, which may overwrite that place, so callers copy
  // what they need at once.
  const Text& shared(std::string_view bytes) {
    size_t size = bytes.size();
    // The parser's buffer has room for whole words.
    uint64_t start = !size ? 0 : size < 8 ? word(bytes.data()) << (64 - 8 * size) % 64 : word(bytes.data());
    // Up to 16 bytes, the two words cover the whole text: with 12 bytes, they hold bytes 0 to 7
    // and 4 to 11. Longer texts have a gap between them, so their bytes are compared below.
    uint64_t end = size < 8 ? 0 : word(bytes.data() + size - 8);
    auto place = (start * 0x9E3779B97F4A7C15 ^ end * 0xC2B2AE3D27D4EB4F ^ size) >> 48;
    // Texts above 40 bytes share a single place, so they don't push short ones out of the table.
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

  // In a dictionary, the value completes the entry that Key() has just added. In a list, or at the
  // top, it becomes an entry without a key.
  bool add(Object value) {
    if (inDictionary_.back())
      waiting_.back().value = std::move(value);
    else
      waiting_.push_back({{}, std::move(value), 0});
    return true;
  }
  bool start(bool dictionary) {
    inDictionary_.push_back(dictionary);
    // The vector starts with one element for the top, so 499 levels are accepted and the next one
    // stops the parser.
    return inDictionary_.size() <= deepest;
  }
  // Replaces the parts by the whole. For [1,{"a":2}], `waiting_` holds 1 and a:2 when the inner
  // object ends, then 1 and the dictionary, and finally just the list.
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

// The parser doesn't skip these as white space. Within quoted texts they are ordinary characters
// and remain.
constexpr std::string_view oddBreaks[] = {"\u2028", "\u2029", "\u0085"};
size_t oddBreakAt(std::string_view text, size_t at) {  // its length
  for (auto odd : oddBreaks)
    if (text.substr(at).starts_with(odd)) return odd.size();
  return 0;
}
bool hasOddBreaks(std::string_view text) {
  return std::any_of(std::begin(oddBreaks), std::end(oddBreaks), [&](auto odd) { return text.find(odd) != text.npos; });
}

// Replaces the halves of escaped surrogate pairs in a quoted text, and answers where it ends.
size_t tidyQuoted(std::string& text, size_t at) {
  // Recognizes one escaped half by its first two digits: d8 to db begin a pair, dc to df end it.
  auto half = [&](size_t at, std::string_view digits) {
    return at + 6 <= text.size() && text[at] == '\\' && text[at + 1] == 'u' && (text[at + 2] | 32) == 'd' &&
           digits.find(text[at + 3]) != digits.npos;
  };
  for (++at; at < text.size() && text[at] != '"'; ++at) {
    if (text[at] != '\\') continue;
    bool first = half(at, "89abAB"), second = half(at, "cdefCDEF");
    if (first && half(at + 6, "cdefCDEF"))
      at += 6;
    else if (first || second)
      text.replace(at, 6, "\\ufffd");
    // Skips the escaped character, so the mark in \" doesn't end the text.
    ++at;
  }
  return at + 1;
}
// The same, as long as before, with plain line breaks and whole characters.
std::string tidied(std::string text) {
  for (size_t at = 0; at < text.size();) {
    std::string_view rest = std::string_view(text).substr(at);
    if (text[at] == '"') {
      at = tidyQuoted(text, at);
    } else if (rest.starts_with("/*")) {
      // Quotation marks in a comment must not start a text. If the comment has no end, `find`
      // returns npos, and the minimum is the end of the text.
      at = std::min(text.find("*/", at + 2), text.size());
    } else if (rest.starts_with("//")) {
      while (at < text.size() && text[at] != '\n' && !oddBreakAt(text, at)) ++at;
    } else if (auto length = oddBreakAt(text, at)) {
      // Takes as many bytes as the break had, a line feed and one or two spaces, so the parser's
      // offsets still fit the original data.
      text.replace(at, length, "\n  ", length);
    } else {
      ++at;
    }
  }
  return text;
}

constexpr size_t roomBehind = 16;                                    // it is read in steps of that
quickjson::ParseResult parse(std::string& text, Builder& builder) {  // in place: the text is used up
  // The zeros end the text for the parser. They also let word() read eight bytes from a short
  // string at the very end.
  text.append(roomBehind, '\0');
  quickjson::Reader reader;
  quickjson::InsituStringStream stream(text.data());
  constexpr auto flags = quickjson::kParseInsituFlag | quickjson::kParseCommentsFlag |
                         quickjson::kParseStopWhenDoneFlag | quickjson::kParseFullPrecisionFlag;
  return reader.Parse<flags>(stream, builder);
}

}  // namespace

Object NSJSONSerialization::JSONObjectWithData(const Data& data, Ref<NSError>* error) {
  return JSONObjectWithData(
      data, [](HashedList&& entries) { return make<NSMutableDictionary>(std::move(entries)); }, error);
}
// `dictionary` is called for every object in the text, inner ones first. If a second attempt is
// needed, it is called again for the same objects.
Object NSJSONSerialization::JSONObjectWithData(const Data& data, MakeDictionary dictionary, Ref<NSError>* error) {
  std::string text;
  text.reserve((data ? data->length() : 0) + roomBehind);  // it is copied just once
  if (data) text += data->string();
  // Three spaces replace the three bytes of the byte order mark, which keeps offsets unchanged.
  if (text.starts_with("\uFEFF")) text.replace(0, 3, "   ");
  if (hasOddBreaks(text)) text = tidied(std::move(text));
  auto builder = std::make_unique<Builder>(dictionary, text.size());
  auto result = parse(text, *builder);
  if (result.Code() == quickjson::kParseErrorStringUnicodeSurrogateInvalid) {
    // Starts again from the data, because parsing has overwritten `text`, and with a new builder,
    // because the old one holds unfinished values. `data` isn't null here: an empty text gives a
    // different error.
    text = tidied(data->string());
    result = parse(text, *(builder = std::make_unique<Builder>(dictionary, text.size())));
  }
  if (!result.IsError()) return builder->result();
  if (error) {
    auto before = data ? tidied(data->string().substr(0, result.Offset())) : std::string();
    auto line = int64_t(std::count(before.begin(), before.end(), '\n')) + 1;
    // The parser reports a termination when the builder returns false, which happens in start() at
    // too many levels.
    auto reason = result.Code() == quickjson::kParseErrorTermination ? "It is nested too deeply."
                                                                     : quickjson::GetParseError_En(result.Code());
    *error = make<NSError>(NSFormatErrorDomain, result.Code(),
                           dictionaryOf({{NSLocalizedDescriptionKey, reason}, {lineKey, box(line)}}));
  }
  return {};
}

// ---- writing

using Writer = quickjson::Writer<quickjson::StringBuffer>;

static bool writeValue(Writer& writer, const Object& object, size_t depth) {
  if (depth > deepest) return false;
  auto quoted = [&](const Object& text) {
    auto& utf8 = static_cast<NSString*>(text.root())->utf8();
    return writer.String(utf8.data(), quickjson::SizeType(utf8.size()));
  };
  if (is<NSString>(object)) return quoted(object);
  if (is<NSNull>(object)) return writer.Null();
  if (auto number = as<NSNumber>(object)) {
    // Comes before the other numbers, so that a boolean is written as true or false.
    if (number->isBool()) return writer.Bool(number->boolValue());
    auto text = number->stringValue();
    // JSON has no notation for infinity or NaN, so these make the whole conversion fail.
    return std::isfinite(number->real()) &&
           writer.RawValue(text->utf8().data(), text->length(), quickjson::kNumberType);
  }
  if (auto list = as<NSArray>(object)) {
    writer.StartArray();
    return std::all_of(list->begin(), list->end(), [&](auto& o) { return writeValue(writer, o, depth + 1); }) &&
           writer.EndArray();
  }
  if (auto dictionary = as<NSDictionary>(object)) {
    writer.StartObject();
    for (auto& entry : *dictionary)
      if (!is<NSString>(entry.key) || !quoted(entry.key) || !writeValue(writer, entry.value, depth + 1)) return false;
    return writer.EndObject();
  }
  return false;
}
Data NSJSONSerialization::dataWithJSONObject(const Object& object, Ref<NSError>* error) {
  quickjson::StringBuffer buffer;
  Writer writer(buffer);
  // After a failure the buffer may hold the beginning of the text, which is dropped.
  if (writeValue(writer, object, 0)) return make<NSData>(buffer.GetString(), buffer.GetSize());
  return NSError::report(error, NSFormatErrorDomain, 0, "JSON holds texts, numbers, lists, and dictionaries by texts.");
}
