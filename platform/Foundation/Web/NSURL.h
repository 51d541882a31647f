// The address of a file or of a resource on the network.
#pragma once
#include "platform/Foundation/Archives/NSCoder.h"

class NSURL : public NSObject, public NSCoding {
  OBJECT(NSURL, NSObject)
  // Returns null if the string isn't a valid URL, for example because it contains spaces or an incomplete escape.
  static Ref<NSURL> URLWithString(const String& text);
  static Ref<NSURL> fileURLWithPath(const String& path);

  String absoluteString() const { return text_ ? text_ : ""; }
  bool isFileURL() const;

  // Return null if the URL has no such part. Only `path` is returned without its percent escapes. It is empty if
  // the URL has no path, and null if it isn't valid UTF-8.
  String scheme() const;
  String host() const;
  String path() const;
  String query() const;
  String fragment() const;

  bool isEqual(const Object& other) const override;
  size_t hash() const override { return absoluteString()->hash(); }
  String description() const override { return absoluteString(); }
  Object copy() const override { return self(); }
  void encodeWithCoder(NSCoder& coder) override;
  bool initWithCoder(NSCoder& coder) override;

 private:
  struct Parts;
  String text_;
};

// Escapes all characters that URLs don't allow (RFC 2396), as UTF-8: "é" becomes "%C3%A9". Never escapes the characters
// in `unescaped`, and always those in `alsoEscaped`.
String addPercentEscapes(const String& text, Key unescaped = "", Key alsoEscaped = "");
// Returns null if an escape is incomplete or the result isn't valid UTF-8.
String removePercentEscapes(const String& text);
