// Reads JSON into mutable lists and dictionaries, and writes objects as JSON.
#pragma once
#include "platform/Foundation/Files/NSData.h"

class NSJSONSerialization : public NSObject {
  OBJECT(NSJSONSerialization, NSObject)
  // The key in an error's user info for the number of the line that can't be read.
  static constexpr char lineKey[] = "NSJSONSerializationLine";

  // Accepts comments, the line breaks U+0085, U+2028 and U+2029, damaged UTF-8 and text after the value.
  static Object JSONObjectWithData(const Data& data, Ref<NSError>* error = nullptr);
  // Reads JSON like the function above, but calls `dictionary` to create each dictionary.
  using MakeDictionary = FunctionRef<MutableDictionary(HashedList&&)>;
  static Object JSONObjectWithData(const Data& data, MakeDictionary dictionary, Ref<NSError>* error = nullptr);
  // `object` may consist of strings, numbers, `NSNull`, lists, and dictionaries with strings as keys.
  static Data dataWithJSONObject(const Object& object, Ref<NSError>* error = nullptr);
  static void appendQuoted(std::string_view text, std::string& json);  // adds quotes and escapes
  static std::string quoted(std::string_view text) {
    std::string json;
    appendQuoted(text, json);
    return json;
  }
};
