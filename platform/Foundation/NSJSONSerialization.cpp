#include "platform/Foundation/NSJSONSerialization.h"

#include <rapidjson/error/en.h>
#include <rapidjson/reader.h>
#include <rapidjson/stringbuffer.h>
#include <rapidjson/writer.h>

#include <algorithm>
#include <cmath>

IMPLEMENT(NSJSONSerialization)

static constexpr int deepest = 500;  // levels: neither brackets without end nor a list in itself may end the program

// ---- reading

namespace {

// Takes what the parser finds. Keys and values wait until their list or dictionary is complete.
class Builder {
 public:
  using Length = rapidjson::SizeType;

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
    keys_.push_back(shared({text, length}));
    return true;
  }

  bool StartObject() { return ++depth_ <= deepest; }
  bool EndObject(Length count) {
    HashedList entries;
    entries.reserve(count);
    auto key = keys_.end() - count;
    for (auto value = values_.end() - count; value != values_.end(); ++value, ++key)
      entries.set(std::move(key->text), std::move(*value), key->hash);
    keys_.resize(keys_.size() - count);
    return close(count, make<NSMutableDictionary>(std::move(entries)));
  }
  bool StartArray() { return ++depth_ <= deepest; }
  bool EndArray(Length count) {
    return close(count, make<NSMutableArray>(std::vector<Object>(std::make_move_iterator(values_.end() - count),
                                                                 std::make_move_iterator(values_.end()))));
  }

  Object result() const { return values_.front(); }

 private:
  struct Text {
    size_t hash = 0;
    Object text;
  };
  // The same keys and short values come again and again: one object serves them all.
  Text shared(std::string_view text) {
    auto fresh = [&] {
      auto made = make<NSString>(text);
      return Text{made->hash(), made};
    };
    if (text.size() > 40) return fresh();
    size_t hash = std::hash<std::string_view>()(text);
    auto& known = known_[hash % known_.size()];
    if (known.hash != hash || !known.text || static_cast<NSString*>(known.text.root())->utf8() != text) known = fresh();
    return known;
  }
  bool add(Object value) {
    values_.push_back(std::move(value));
    return true;
  }
  bool close(Length count, Object whole) {
    --depth_;
    values_.resize(values_.size() - count);
    return add(std::move(whole));
  }

  std::vector<Text> keys_, known_ = std::vector<Text>(1024);
  std::vector<Object> values_;
  Object yes_ = box(true), no_ = box(false);
  int depth_ = 0;
};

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
      at = std::min(text.find("*/", at + 2), text.size());
    } else if (rest.starts_with("//")) {
      while (at < text.size() && text[at] != '\n' && !oddBreakAt(text, at)) ++at;
    } else if (auto length = oddBreakAt(text, at)) {
      text.replace(at, length, "\n  ", length);
    } else {
      ++at;
    }
  }
  return text;
}

rapidjson::ParseResult parse(std::string& text, Builder& builder) {  // in place: the text is used up
  rapidjson::Reader reader;
  rapidjson::InsituStringStream stream(text.data());
  constexpr auto flags = rapidjson::kParseInsituFlag | rapidjson::kParseCommentsFlag |
                         rapidjson::kParseStopWhenDoneFlag | rapidjson::kParseFullPrecisionFlag;
  return reader.Parse<flags>(stream, builder);
}

}  // namespace

Object NSJSONSerialization::JSONObjectWithData(const Data& data, Ref<NSError>* error) {
  std::string text = data ? data->string() : std::string();
  if (text.starts_with("\uFEFF")) text.replace(0, 3, "   ");
  if (hasOddBreaks(text)) text = tidied(std::move(text));
  auto builder = std::make_unique<Builder>();
  auto result = parse(text, *builder);
  if (result.Code() == rapidjson::kParseErrorStringUnicodeSurrogateInvalid) {
    text = tidied(data->string());
    result = parse(text, *(builder = std::make_unique<Builder>()));
  }
  if (!result.IsError()) return builder->result();
  if (error) {
    auto before = data ? tidied(data->string().substr(0, result.Offset())) : std::string();
    auto line = int64_t(std::count(before.begin(), before.end(), '\n')) + 1;
    auto reason = result.Code() == rapidjson::kParseErrorTermination ? "It is nested too deeply."
                                                                     : rapidjson::GetParseError_En(result.Code());
    *error = make<NSError>(NSFormatErrorDomain, result.Code(),
                           dictionaryOf({{NSLocalizedDescriptionKey, reason}, {lineKey, box(line)}}));
  }
  return {};
}

// ---- writing

using Writer = rapidjson::Writer<rapidjson::StringBuffer>;

static bool writeValue(Writer& writer, const Object& object, int depth) {
  if (depth > deepest) return false;
  auto quoted = [&](const Object& text) {
    auto& utf8 = static_cast<NSString*>(text.root())->utf8();
    return writer.String(utf8.data(), rapidjson::SizeType(utf8.size()));
  };
  if (is<NSString>(object)) return quoted(object);
  if (is<NSNull>(object)) return writer.Null();
  if (auto number = as<NSNumber>(object)) {
    if (number->isBool()) return writer.Bool(number->boolValue());
    auto text = number->stringValue();
    return std::isfinite(number->real()) &&
           writer.RawValue(text->utf8().data(), text->length(), rapidjson::kNumberType);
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
  rapidjson::StringBuffer buffer;
  Writer writer(buffer);
  if (writeValue(writer, object, 0)) return make<NSData>(buffer.GetString(), buffer.GetSize());
  return NSError::report(error, NSFormatErrorDomain, 0, "JSON holds texts, numbers, lists, and dictionaries by texts.");
}
