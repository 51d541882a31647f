// Steps through a body of several parts. The caller drives it:
//
//   for (bool more = parser->skipPreamble(); more; more = parser->readBoundary()) {
//     auto headers = parser->readHeaders();
//     auto data = parser->readBodyData();
//   }
//   if (parser->error()) ...  // the body is damaged from there on
#pragma once
#include "platform/Foundation/Files/NSData.h"

inline constexpr char QWMultipartParserErrorDomain[] = "QWMultipartParserErrorDomain";

class QWMultipartParser : public NSObject {
  OBJECT(QWMultipartParser, NSObject)
  void init(const Data& data, const String& boundary);

  bool skipPreamble();       // true when a part follows
  Dictionary readHeaders();  // empty, like all that follows, where the body is damaged
  Data readHeadersData();
  Data readBodyData();
  bool readBoundary();  // true when another part follows
  const Ref<NSError>& error() const { return error_; }

  // Offsets from the beginning; NSNotFound where it doesn't come any more.
  uint64_t findData(const Data& pattern) const;
  uint64_t findBoundarySeparator() const { return findData(boundary_); }
  uint64_t findHeaderSeparator() const;
  Data readShort();  // two bytes

 private:
  Data readUpTo(uint64_t end, const char* missing);
  bool readBoundaryEnding();
  std::nullptr_t setError(const char* what);

  Data buffer_, boundary_;
  uint64_t position_ = 0;
  Ref<NSError> error_;
};
