/*
 * Runs RapidJSON's event parser over the text and keeps the entries of the outermost object.
 * `depth_` counts open brackets, so 1 means the top level. Plain values there are boxed, a list is
 * parsed by NSJSONSerialization once its end is known, and an object is passed to `objectAt` as a
 * range of bytes. Any parse error discards the partial result.
 */
#include "platform/Foundation/JSONSections.h"

#include <rapidjson/reader.h>

#include "platform/Foundation/NSJSONSerialization.h"

namespace {

// Counts levels, and takes the keys and values of the first one.
class Sections {
 public:
  using Length = rapidjson::SizeType;

  Sections(const Data& data, const std::function<Object(NSRange)>& objectAt)
      : stream(data->string().c_str()), data_(data), objectAt_(objectAt) {}

  bool Null() {
    return add([] { return NSNull::null(); });
  }
  bool Bool(bool value) {
    return add([&] { return box(value); });
  }
  bool Int(int value) {
    return add([&] { return box(value); });
  }
  bool Uint(unsigned value) {
    return add([&] { return box(int64_t(value)); });
  }
  bool Int64(int64_t value) {
    return add([&] { return box(value); });
  }
  bool Uint64(uint64_t value) {
    return add([&] { return box(value); });
  }
  bool Double(double value) {
    return add([&] { return box(value); });
  }
  bool RawNumber(const char*, Length, bool) { return false; }  // comes only when asked for
  bool String(const char* text, Length length, bool) {
    return add([&] { return Object(make<NSString>(std::string_view(text, length))); });
  }
  bool Key(const char* text, Length length, bool) {
    // Deeper keys must not replace this one, which is still needed when the nested value ends.
    if (depth_ == 1) key_ = make<NSString>(std::string_view(text, length));
    return true;
  }
  bool StartObject() { return start(); }
  bool EndObject(Length) {
    return end([&](NSRange range) { return objectAt_(range); });
  }
  bool StartArray() { return depth_ > 0 && start(); }
  bool EndArray(Length) {
    return end([&](NSRange range) {
      return NSJSONSerialization::JSONObjectWithData(make<NSData>(data_->bytes() + range.location, range.length));
    });
  }

  rapidjson::StringStream stream;
  MutableDictionary result = make<NSMutableDictionary>();

 private:
  static constexpr int deepest = 500;  // brackets without end must not end the program

  template <class F>
  bool add(F value) {
    // `value` is a function so that nothing is created for values at deeper levels. At depth 0 the
    // result is false, which stops the parser when the text is no object.
    if (depth_ == 1) result->setObjectForKey(value(), key_);
    return depth_ > 0;
  }
  bool start() {
    // The parser has already taken the bracket, hence the 1. In {"a":{"b":1}} the inner object
    // gets `from_` 5, and the stream is at 12 when it ends, so its range is 5 with length 7.
    if (++depth_ == 2) from_ = stream.Tell() - 1;
    return depth_ < deepest;
  }
  template <class F>
  bool end(F value) {
    if (--depth_ == 1) add([&] { return value({from_, stream.Tell() - from_}); });
    return true;
  }

  const Data& data_;
  const std::function<Object(NSRange)>& objectAt_;
  int depth_ = 0;
  size_t from_ = 0;
  Object key_;
};

}  // namespace

Dictionary readJSONSections(const Data& data, const std::function<Object(NSRange)>& objectAt) {
  Sections sections(data, objectAt);
  constexpr auto leniently =
      rapidjson::kParseCommentsFlag | rapidjson::kParseStopWhenDoneFlag | rapidjson::kParseFullPrecisionFlag;
  return rapidjson::Reader().Parse<leniently>(sections.stream, sections) ? sections.result : Dictionary();
}
