// JSON, read into lists and dictionaries that can be edited, and written.
#pragma once
#include "platform/Foundation/Files/NSData.h"

class NSJSONSerialization : public NSObject {
  OBJECT(NSJSONSerialization, NSObject)
  // In the error's user info: the line that can't be read, as a number.
  static constexpr char lineKey[] = "NSJSONSerializationLine";

  // Reads leniently: comments, any Unicode line break, damaged UTF-8 and text after the value are no errors.
  static Object JSONObjectWithData(const Data& data, Ref<NSError>* error = nullptr);
  // The same, with dictionaries of the caller's own kind.
  using MakeDictionary = Passing<MutableDictionary(HashedList&&)>;
  static Object JSONObjectWithData(const Data& data, MakeDictionary dictionary, Ref<NSError>* error = nullptr);
  // Texts, numbers, NSNull, lists, and dictionaries with texts as keys.
  static Data dataWithJSONObject(const Object& object, Ref<NSError>* error = nullptr);
  static void appendQuoted(std::string_view text, std::string& json);  // appends it as it stands there
  static std::string quoted(std::string_view text) {
    std::string json;
    appendQuoted(text, json);
    return json;
  }
};
