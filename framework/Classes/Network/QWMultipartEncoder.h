// Encodes form fields and files as a request body of the type "multipart/form-data".
#pragma once
#include "platform/Foundation/Files/NSData.h"

class QWMultipartEncoder : public NSObject {
  OBJECT(QWMultipartEncoder, NSObject)
  void addFieldWithValueForNameContentType(const String& value, const String& name,
                                           const String& contentType = nullptr);
  void addFileWithDataForNameFileNameContentType(const Data& data, const String& name, const String& fileName,
                                                 const String& contentType = nullptr);
  void addFileWithDataForNameContentType(const Data& data, const String& name, const String& contentType = nullptr);

  READONLY(String, contentType)  // for the request's header; null before anything was added
  Data finalizedData() const;    // the complete body; null before anything was added

  // Adds a part in steps: first its headers, then its content.
  void appendContentDispositionForNameFileNameContentType(const String& name, const String& fileName,
                                                          const String& contentType);
  void appendString(const String& text);
  void appendData(const Data& data);

 private:
  String boundary_;
  Ref<NSMutableData> body_;
};
