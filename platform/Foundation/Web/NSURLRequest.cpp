#include "platform/Foundation/Web/NSURLRequest.h"

IMPLEMENT(NSURLRequest)
IMPLEMENT(NSMutableURLRequest)

void NSURLRequest::init(const Ref<NSURL>& url, NSURLRequestCachePolicy cachePolicy, NSTimeInterval timeoutInterval) {
  url_ = url;
  cachePolicy_ = cachePolicy;
  timeoutInterval_ = timeoutInterval;
}
void NSURLRequest::init(const NSURLRequest& other) {
  url_ = other.url_;
  method_ = other.method_;
  body_ = other.body_;
  fields_ = other.fields_;
  cachePolicy_ = other.cachePolicy_;
  timeoutInterval_ = other.timeoutInterval_;
}

String NSURLRequest::description() const { return format("%@ %@", method_, url_); }
Object NSURLRequest::mutableCopy() const { return make<NSMutableURLRequest>(*this); }
Object NSMutableURLRequest::copy() const { return make<NSURLRequest>(*this); }

void NSMutableURLRequest::setValueForHTTPHeaderField(const String& value, Key name) {
  if (value)
    fields_.set(name, value->utf8());
  else
    fields_.remove(name);
}
