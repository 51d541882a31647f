// Strings, as sequences of UTF-16 units. A subclass only has to override `length` and `characterAtIndex`; everything
// else works with these.
#pragma once
#include "platform/Runtime/Runtime.h"
#include "platform/Runtime/Values/NSRange.h"

class NSCharacterSet;

enum NSStringCompareOptions : uint64_t {
  NSCaseInsensitiveSearch = 1,
  NSLiteralSearch = 2,
  NSBackwardsSearch = 4,
  NSAnchoredSearch = 8
};

// Returns the number at the start of the text, after white space, or 0 if there is none. Integers that are too large
// are clamped.
int64_t leadingInteger(std::string_view text);
double leadingDecimal(std::string_view text);

// Returns the hash of a string or of data. Long ones are hashed only by their beginning and their end, to save time.
size_t hashOf(std::string_view bytes);

class NSString : public NSObject {
  OBJECT(NSString, NSObject)
  void init() override {}
  void init(std::string_view utf8);
  void init(std::u16string_view units);

  virtual size_t length() const;
  virtual char16_t characterAtIndex(size_t index) const;

  // The returned reference is valid as long as the string exists. If a subclass computes its characters and they
  // change, the reference keeps the old ones.
  const std::string& utf8() const { return storesItsCharacters() ? utf8_ : utf8FromCharacters(); }
  std::u16string utf16() const;

  bool isEqualToString(Key other) const { return utf8() == other; }
  int compare(const String& other, uint64_t options = 0) const;  // returns -1, 0 or 1
  bool hasPrefix(Key prefix) const { return utf8().starts_with(prefix); }
  bool hasSuffix(Key suffix) const { return utf8().ends_with(suffix); }
  bool containsString(Key part) const { return utf8().find(part) != std::string::npos; }
  NSRange rangeOfString(const String& part, uint64_t options = 0) const;
  NSRange rangeOfString(const String& part, uint64_t options, NSRange within) const;

  String substringFromIndex(size_t from) const;
  String substringToIndex(size_t to) const;
  String substringWithRange(NSRange range) const;
  Array componentsSeparatedByString(Key separator) const;  // includes empty parts
  Array componentsSeparatedByCharactersInSet(const Ref<NSCharacterSet>& set) const;
  String stringByTrimmingCharactersInSet(const Ref<NSCharacterSet>& set) const;

  String stringByAppendingString(const String& other) const;
  String stringByReplacingOccurrencesOfStringWithString(Key part, Key replacement) const;
  String stringByReplacingCharactersInRangeWithString(NSRange range, const String& replacement) const;
  String lowercaseString() const;
  String uppercaseString() const;
  OPERATION("uppercaseString", uppercaseString)

  // The following functions read numbers like leadingInteger and leadingDecimal.
  int intValue() const;
  int64_t integerValue() const;
  int64_t longLongValue() const { return integerValue(); }
  float floatValue() const { return float(doubleValue()); }
  double doubleValue() const;
  bool boolValue() const;  // true for "yes", "True" and "-01", for example

  String lastPathComponent() const;
  String pathExtension() const;
  String stringByAppendingPathComponent(const String& component) const;
  String stringByAppendingPathExtension(const String& extension) const;
  String stringByDeletingLastPathComponent() const;
  String stringByDeletingPathExtension() const;

  bool isEqual(const Object& other) const override;
  size_t hash() const override { return hashOf(utf8()); }
  String description() const override;
  Object copy() const override;
  Object mutableCopy() const override;

 protected:
  ~NSString() override;
  void setUtf8(std::string utf8);

 private:
  struct Wide;                       // UTF-16 units and other data that a plain ASCII string doesn't need
  bool storesItsCharacters() const;  // false for other subclasses, which may compute their characters
  const std::string& utf8FromCharacters() const;

  std::string utf8_;
  mutable std::atomic<Wide*> wide_{nullptr};
};

class NSMutableString : public NSString {
  OBJECT(NSMutableString, NSString)
  void setString(const String& text) { setUtf8(text->utf8()); }
  void appendString(const String& text) { setUtf8(utf8() + text->utf8()); }
  Object copy() const override;
};

inline bool NSString::storesItsCharacters() const {
  auto type = &typeid(*this);
  return type == &typeid(NSString) || type == &typeid(NSMutableString);
}
inline Key::Key(const String& name) : std::string_view(name ? std::string_view(name->utf8()) : std::string_view()) {}
