// A JSON text, read into one row of parts: a list is followed by its elements, a dictionary by its keys and values in
// turn. It makes no objects but those that are asked for.
//
//   for (auto part = list.first(); part != list.after(); part = part->after()) all.push_back(text.object(*part));
#pragma once
#include "platform/Foundation/Files/NSData.h"

struct JSONPart {
  enum Kind : uint8_t { Null, False, True, Number, Text, List, Dictionary };

  const JSONPart* firstChild() const { return this + 1; }  // of what it holds
  const JSONPart* next() const { return this + length; }
  std::string_view text() const { return {bytes, size}; }  // of a text or a number

  Kind kind : 3;
  uint32_t length : 29;  // in parts, with all that it holds
  uint32_t size;         // bytes, elements or entries
  const char* bytes;
};

class JSONText {
 public:
  // Levels: neither brackets without end nor a list in itself may end the program.
  static constexpr size_t maxDepth = 500;

  // Reads leniently: comments, any Unicode line break, damaged UTF-8 and text after the value are no errors.
  bool read(const Data& data, Ref<NSError>* error);
  const JSONPart& root() const { return parts_.front(); }

  // The same keys and short values come again and again: one object serves them all.
  struct SharedString {
    Object text;
    size_t hash = 0;  // of a key
    size_t size = 0;
    uint64_t start = 0, end = 0;  // the first and the last eight bytes
  };
  const SharedString& sharedKey(const JSONPart& part);
  Object scalarObject(const JSONPart& part);  // of one that holds no others

 private:
  SharedString& sharedString(std::string_view bytes);
  const Object& numberForDigit(char letter);

  std::string text_;  // used up: the parts stand in it
  std::vector<JSONPart> parts_;
  std::vector<SharedString> sharedStrings_;
  SharedString longString_;
  Object true_ = box(true), false_ = box(false);
  Object digits_[10];
};
