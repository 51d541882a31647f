#include "framework/Classes/Network/QWMultipartEncoder.h"

#include "framework/Classes/Foundation/Public/Helpers/Text/NSString+QWNSStringAdditions.h"

IMPLEMENT(QWMultipartEncoder)

// Escapes quotation marks and line breaks in the same way as browsers, because they would end the name or the header
// line.
static String escaped(const String& text) {
  if (!text) return text;
  return text->stringByReplacingOccurrencesOfStringWithString("\"", "%22")
      ->stringByReplacingOccurrencesOfStringWithString("\r", "%0D")
      ->stringByReplacingOccurrencesOfStringWithString("\n", "%0A");
}

void QWMultipartEncoder::addFieldWithValueForNameContentType(const String& value, const String& name,
                                                             const String& contentType) {
  appendContentDispositionForNameFileNameContentType(name, nullptr, contentType);
  appendString(value);
}
void QWMultipartEncoder::addFileWithDataForNameFileNameContentType(const Data& data, const String& name,
                                                                   const String& fileName, const String& contentType) {
  appendContentDispositionForNameFileNameContentType(name, fileName, contentType);
  appendData(data);
}
void QWMultipartEncoder::addFileWithDataForNameContentType(const Data& data, const String& name,
                                                           const String& contentType) {
  addFileWithDataForNameFileNameContentType(data, name, stringWithNewUUID(), contentType);
}

void QWMultipartEncoder::appendContentDispositionForNameFileNameContentType(const String& name, const String& fileName,
                                                                            const String& contentType) {
  if (!body_) {
    boundary_ = stringWithNewUUID();
    body_ = make<NSMutableData>();
  }
  appendString(format("\r\n--%@\r\n", boundary_));
  appendString(format("Content-Disposition: form-data; name=\"%@\"", escaped(name)));
  if (fileName) appendString(format("; filename=\"%@\"", escaped(fileName)));
  appendString(format("\r\nContent-Type: %@\r\n\r\n", contentType ? escaped(contentType) : "text/plain"));
}
void QWMultipartEncoder::appendString(const String& text) {
  if (text) appendData(make<NSData>(text->utf8()));
}
void QWMultipartEncoder::appendData(const Data& data) {
  if (body_ && data) body_->appendData(data);
}

String QWMultipartEncoder::contentType() const {
  return body_ ? format("multipart/form-data; charset=utf-8; boundary=%@", boundary_) : nullptr;
}
Data QWMultipartEncoder::finalizedData() const {
  return body_ ? make<NSData>(body_->string() + format("\r\n--%@--\r\n", boundary_)->utf8()) : nullptr;
}
