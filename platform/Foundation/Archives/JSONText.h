// Parses JSON into a single vector of parts: a list is followed by its elements, a dictionary by its keys and values in
// turn. Objects are only created on request:
//
//   for (auto part = list.firstChild(); part != list.next(); part = part->next()) add(text.scalarObject(*part));
#pragma once
#include "platform/Foundation/Files/NSData.h"

struct JSONPart {
  enum Kind : uint8_t { Null, False, True, Number, Text, List, Dictionary };

  const JSONPart* firstChild() const { return this + 1; }  // of a list or a dictionary
  const JSONPart* next() const { return this + length; }
  std::string_view text() const { return {bytes, size}; }  // of a string or a number

  Kind kind : 3;
  uint32_t length : 29;  // the number of parts in it, including itself
  uint32_t size;         // the number of bytes, elements or entries
  const char* bytes;
};

class JSONText {
 public:
  // The deepest nesting that is read or written. It keeps damaged JSON, or a list that contains itself, from
  // overflowing the stack.
  static constexpr size_t maxDepth = 500;

  // Accepts comments, the line breaks U+0085, U+2028 and U+2029, damaged UTF-8 and text after the value.
  bool read(const Data& data, Ref<NSError>* error);
  const JSONPart& root() const { return parts_.front(); }

  // Keys and short strings often occur many times, so equal ones usually share one object.
  struct CachedString {
    Object text;
    size_t hash = 0;  // only set for keys
    size_t size = 0;
    uint64_t start = 0, end = 0;  // the first and the last eight bytes, for a fast comparison
  };
  const CachedString& cachedKey(const JSONPart& part);
  Object scalarObject(const JSONPart& part);  // for all parts except lists and dictionaries

 private:
  CachedString& cachedString(std::string_view bytes);
  const Object& numberForDigit(char letter);

  std::string text_;  // a copy of the JSON, which the parser changes; the parts point into it
  std::vector<JSONPart> parts_;
  std::vector<CachedString> cachedStrings_;
  CachedString longString_;
  Object true_ = box(true), false_ = box(false);
  Object digits_[10];
};
