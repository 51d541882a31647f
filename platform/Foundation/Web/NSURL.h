// The address of a file or of something on the network.
#pragma once
#include "platform/Foundation/Archives/NSCoder.h"

class NSURL : public NSObject, public NSCoding {
  OBJECT(NSURL, NSObject)
  // Empty for a text that is no URL: one with spaces, say, or with an unfinished escape.
  static Ref<NSURL> URLWithString(const String& text);
  static Ref<NSURL> fileURLWithPath(const String& path);

  String absoluteString() const { return text_ ? text_ : ""; }
  bool isFileURL() const;

  // Empty where the URL has no such part. Only the path is given without its escapes.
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

// The text with escapes for all that URLs don't allow (after RFC 2396, as UTF-8) and for what stands in the second set;
// never for what stands in the first.
String addPercentEscapes(const String& text, Key leave = "", Key escape = "");
// Empty where an escape isn't finished, or gives no text.
String removePercentEscapes(const String& text);
