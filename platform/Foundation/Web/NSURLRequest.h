// A request to a server: an address, a method, header fields and a body.
#pragma once
#include "platform/Foundation/Files/NSData.h"
#include "platform/Foundation/Time/NSDate.h"
#include "platform/Foundation/Web/HeaderFields.h"
#include "platform/Foundation/Web/NSURL.h"

enum NSURLRequestCachePolicy {
  NSURLRequestUseProtocolCachePolicy,
  NSURLRequestReloadIgnoringLocalCacheData,
  NSURLRequestReturnCacheDataElseLoad
};

class NSURLRequest : public NSObject {
  OBJECT(NSURLRequest, NSObject)
  void init(const Ref<NSURL>& url, NSURLRequestCachePolicy cachePolicy = NSURLRequestUseProtocolCachePolicy,
            NSTimeInterval timeoutInterval = 60);
  void init(const NSURLRequest& other);  // copies the other request

  const Ref<NSURL>& URL() const { return url_; }
  const String& HTTPMethod() const { return method_; }
  const Data& HTTPBody() const { return body_; }
  Dictionary allHTTPHeaderFields() const { return fields_.dictionary(); }
  String valueForHTTPHeaderField(Key name) const { return fields_.value(name); }
  const HeaderFields& headerFields() const { return fields_; }

  NSURLRequestCachePolicy cachePolicy() const { return cachePolicy_; }
  NSTimeInterval timeoutInterval() const { return timeoutInterval_; }  // how long the server may be silent, in seconds

  String description() const override;
  Object copy() const override { return self(); }
  Object mutableCopy() const override;

 protected:
  Ref<NSURL> url_;
  String method_ = "GET";
  Data body_;
  HeaderFields fields_;
  NSURLRequestCachePolicy cachePolicy_ = NSURLRequestUseProtocolCachePolicy;
  NSTimeInterval timeoutInterval_ = 60;
};

class NSMutableURLRequest : public NSURLRequest {
  OBJECT(NSMutableURLRequest, NSURLRequest)
  void setURL(const Ref<NSURL>& url) { url_ = url; }
  void setHTTPMethod(const String& method) { method_ = method; }
  void setHTTPBody(const Data& body) { body_ = body; }
  void setValueForHTTPHeaderField(const String& value, Key name);  // a null value removes the field
  void addValueForHTTPHeaderField(const String& value, Key name) { fields_.add(name, value->utf8()); }
  void setCachePolicy(NSURLRequestCachePolicy policy) { cachePolicy_ = policy; }
  void setTimeoutInterval(NSTimeInterval seconds) { timeoutInterval_ = seconds; }
  Object copy() const override;
};
