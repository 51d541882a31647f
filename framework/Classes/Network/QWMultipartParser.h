// Reads a multipart body one part after the other:
//
//   for (bool more = parser->skipPreamble(); more; more = parser->readBoundary()) {
//     auto headers = parser->readHeaders();
//     auto data = parser->readBodyData();
//   }
//   if (parser->error()) ...  // the rest of the body is damaged
#pragma once
#include "platform/Foundation/Files/NSData.h"

inline constexpr char QWMultipartParserErrorDomain[] = "QWMultipartParserErrorDomain";

class QWMultipartParser : public NSObject {
  OBJECT(QWMultipartParser, NSObject)
  void init(const Data& data, const String& boundary);

  bool skipPreamble();       // returns whether there is a part
  Dictionary readHeaders();  // this and the next two functions return null if the body is damaged
  Data readHeadersData();
  Data readBodyData();
  bool readBoundary();  // returns whether there is another part
  const Ref<NSError>& error() const { return error_; }

  // The next three functions return offsets from the start of the body, or NSNotFound if the rest of the body doesn't
  // contain the pattern.
  uint64_t findData(const Data& pattern) const;
  uint64_t findBoundarySeparator() const { return findData(boundary_); }
  uint64_t findHeaderSeparator() const;
  Data readShort();  // reads two bytes

 private:
  Data readUpTo(uint64_t end, const char* missing);
  bool readBoundaryEnding();
  std::nullptr_t setError(const char* what);

  Data buffer_, boundary_;
  uint64_t position_ = 0;
  Ref<NSError> error_;
};
