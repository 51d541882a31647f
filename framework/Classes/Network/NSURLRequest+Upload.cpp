#include "framework/Classes/Network/NSURLRequest+Upload.h"

Ref<NSMutableURLRequest> requestWithURLBody(const Ref<NSURL>& url, const Data& body) {
  auto request = make<NSMutableURLRequest>(url);
  request->setHTTPMethod("POST");
  request->setHTTPBody(body);
  request->setValueForHTTPHeaderField(format("%lu", body ? body->length() : 0), "Content-Length");
  return request;
}
