/*
 * Turns a path and parameters into a request that carries the shared base URL, parameters and
 * headers, and starts it in a separate step.
 */
#include "framework/Classes/Network/QWWebService.h"

IMPLEMENT(QWWebService)

void QWWebService::init() {
  defaultParams_ = make<NSMutableDictionary>();
  defaultHeaders_ = make<NSMutableDictionary>();
}

Ref<QWWebRequest> QWWebService::requestForPathParams(const String& path, const Dictionary& params) const {
  auto allParams = params;
  if (defaultParams_ && defaultParams_->count()) {
    // Merging into a new dictionary keeps the defaults unchanged.
    auto merged = make<NSMutableDictionary>(defaultParams_);
    if (params) merged->addEntriesFromDictionary(params);
    allParams = merged;
  }
  // The path is appended without adding a slash: "api/" and "users" give "api/users".
  auto address = baseURL_ ? baseURL_->absoluteString()->stringByAppendingString(path) : path;
  auto request = make<NSMutableURLRequest>(NSURL::URLWithString(address));
  if (defaultHeaders_)
    for (auto& [name, value, hash] : *defaultHeaders_)
      request->addValueForHTTPHeaderField(value->description(), as<NSString>(name));
  return make<QWWebRequest>(request, allParams);
}
Ref<QWWebRequest> QWWebService::performRequest(const Ref<QWWebRequest>& request) const {
  request->start();
  return request;
}
