// Writes form fields and files into one body of the kind "multipart/form-data".
#pragma once
#include "platform/Foundation/Files/NSData.h"

class QWMultipartEncoder : public NSObject {
  OBJECT(QWMultipartEncoder, NSObject)
  void addFieldWithValueForNameContentType(const String& value, const String& name,
                                           const String& contentType = nullptr);
  void addFileWithDataForNameFileNameContentType(const Data& data, const String& name, const String& fileName,
                                                 const String& contentType = nullptr);
  void addFileWithDataForNameContentType(const Data& data, const String& name, const String& contentType = nullptr);

  READONLY(String, contentType)  // for the request's header; empty until something was added
  Data finalizedData() const;    // the body so far; empty until something was added

  // Part by part: the beginning of one, then what it holds.
  void appendContentDispositionForNameFileNameContentType(const String& name, const String& fileName,
                                                          const String& contentType);
  void appendString(const String& text);
  void appendData(const Data& data);

 private:
  String boundary_;
  Ref<NSMutableData> body_;
};
