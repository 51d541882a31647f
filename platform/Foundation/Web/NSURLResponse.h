// The head of an answer: what is coming, and how much of it.
#pragma once
#include <optional>

#include "platform/Foundation/Web/HeaderFields.h"
#include "platform/Foundation/Web/NSURL.h"

inline constexpr int64_t NSURLResponseUnknownLength = -1;
inline constexpr size_t maxResponseSizeInMemory = 64 << 20;  // there is no end to what a server can send

class NSURLResponse : public NSObject {
  OBJECT(NSURLResponse, NSObject)
  void init(const Ref<NSURL>& url, const String& MIMEType, int64_t expectedContentLength,
            const String& textEncodingName);

  const Ref<NSURL>& URL() const { return url_; }
  const String& MIMEType() const { return type_; }                   // in small letters, without parameters
  const String& textEncodingName() const { return encoding_; }       // a character set's name, where one is told
  int64_t expectedContentLength() const { return expectedLength_; }  // of what will be delivered, unpacked

 private:
  Ref<NSURL> url_;
  String type_, encoding_;
  int64_t expectedLength_ = NSURLResponseUnknownLength;
};

class NSHTTPURLResponse : public NSURLResponse {
  OBJECT(NSHTTPURLResponse, NSURLResponse)
  void init(const Ref<NSURL>& url, int statusCode, const HeaderFields& fields);

  int64_t statusCode() const { return status_; }
  Dictionary allHeaderFields() const { return fields_.dictionary(); }  // names with capitals: "Content-Type"
  const HeaderFields& headerFields() const { return fields_; }
  bool hasNoContent() const { return status_ == 204 || status_ == 205 || status_ == 304; }  // whatever its type is
  static String localizedStringForStatusCode(int64_t status);

  // Which part of the whole this is, where the server says so.
  struct Range {
    int64_t first, last;  // -1 where the server has no such part
    int64_t whole;        // NSURLResponseUnknownLength where it isn't told
  };
  std::optional<Range> contentRange() const;
  String version() const;  // the server's mark for the state of what it sends; empty when it has none

 private:
  int status_ = 0;
  HeaderFields fields_;
};
