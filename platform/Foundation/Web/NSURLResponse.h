// The head of a server's response: its type, its length and its header fields.
#pragma once
#include <optional>

#include "platform/Foundation/Web/HeaderFields.h"
#include "platform/Foundation/Web/NSURL.h"

inline constexpr int64_t NSURLResponseUnknownLength = -1;
inline constexpr size_t maxResponseSizeInMemory = 64 << 20;  // in bytes; limits the memory that a server can fill

class NSURLResponse : public NSObject {
  OBJECT(NSURLResponse, NSObject)
  void init(const Ref<NSURL>& url, const String& MIMEType, int64_t expectedContentLength,
            const String& textEncodingName);

  const Ref<NSURL>& URL() const { return url_; }
  const String& MIMEType() const { return type_; }              // in lower case, without parameters: "text/html"
  const String& textEncodingName() const { return encoding_; }  // the character set; null if the server doesn't name it
  // In bytes after decompression, or `NSURLResponseUnknownLength`.
  int64_t expectedContentLength() const { return expectedLength_; }

 private:
  Ref<NSURL> url_;
  String type_, encoding_;
  int64_t expectedLength_ = NSURLResponseUnknownLength;
};

class NSHTTPURLResponse : public NSURLResponse {
  OBJECT(NSHTTPURLResponse, NSURLResponse)
  void init(const Ref<NSURL>& url, int statusCode, const HeaderFields& fields);

  int64_t statusCode() const { return status_; }
  Dictionary allHeaderFields() const { return fields_.dictionary(); }  // with capitalized names: "Content-Type"
  const HeaderFields& headerFields() const { return fields_; }
  bool hasNoContent() const { return status_ == 204 || status_ == 205 || status_ == 304; }  // these never have a body
  static String localizedStringForStatusCode(int64_t status);

  // The part of a resource that the response contains, from the field "Content-Range".
  struct Range {
    int64_t first, last;  // -1 if the server doesn't have the requested part
    int64_t totalLength;  // in bytes; `NSURLResponseUnknownLength` if the server doesn't send it
  };
  std::optional<Range> contentRange() const;
  String version() const;  // the ETag, otherwise the Last-Modified date; null if there is neither

 private:
  int status_ = 0;
  HeaderFields fields_;
};
