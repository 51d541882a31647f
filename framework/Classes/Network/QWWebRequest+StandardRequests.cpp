#include <algorithm>

#include "framework/Classes/Foundation/Public/Helpers/Objects/QWAggregateError.h"
#include "framework/Classes/Foundation/Public/Helpers/Objects/QWDebugLog.h"
#include "framework/Classes/Mappings/QWMappingContext.h"
#include "framework/Classes/Network/NSURLRequest+Upload.h"
#include "framework/Classes/Network/QWWebRequest+StandardRequests.h"
#include "platform/Runtime/Values/NSNull.h"

static Ref<QWWebRequest> requestWith(const Ref<NSURL>& url, const Dictionary& params, const Data& body) {
  return body ? make<QWWebRequest>(requestWithURLBody(url, body), params) : make<QWWebRequest>(url, params);
}

// Removes the query for the log, because it contains the API key of the service.
static String withoutQuery(const Ref<NSURL>& url) {
  auto text = url ? url->absoluteString()->utf8() : "";
  return text.substr(0, text.find('?'));
}

static Object transformed(const Object& value, const QWRawDataTransform& transform) {
  auto answer = as<NSDictionary>(value);
  if (!answer || !transform) return value;
  auto result = transform(answer);
  return result ? result : NSNull::null();  // null would mean that the response is used unchanged
}
static bool isSuccess(const Ref<NSHTTPURLResponse>& response, const Ref<NSError>& error) {
  return !error && response && response->statusCode() < 400;
}
static void callFailure(const QWMappedFailure& failure, const Object& value, const Ref<NSHTTPURLResponse>& response,
                        const Ref<NSError>& error) {
  if (failure) failure(value, response, error);
}
// Logs the number of errors and the start of the first one, because an error can contain the complete response.
static void logMappingError(const Object& from, const Ref<NSError>& error) {
  if (!error) return;
  auto failures = as<NSArray>(error->userInfo()[QWErrorsKey]);
  auto first = as<NSDictionary>(failures->firstObject())[QWErrorDetailsKey]->description();
  auto shortened = first->substringToIndex(std::min(first->length(), size_t(300)));
  QWDebugLog(from, "request mappings error : %@ %lu times, first: %@", error, failures->count(), shortened);
}

Ref<QWWebRequest> requestForObjectsWithUrlParamsBodyMappingContextIdentifierTransformRawDataCompletionError(
    const Ref<NSURL>& url, const Dictionary& params, const Data& body, const String& mappingIdentifier,
    const QWRawDataTransform& transform, const QWMappedCompletion& completion, const QWMappedFailure& failure) {
  auto request = requestWith(url, params, body);
  request->setTransformBlock([=](const Object& value) -> Object {
    auto list = transformed(value, transform);
    if (!is<NSArray>(list)) return list;
    Ref<NSError> error;
    auto objects = QWMappingContext::contextWithIdentifier(mappingIdentifier)->objectsFromValueError(list, &error);
    logMappingError(list, error);
    return objects;
  });
  request->setCompletionBlock([=, address = withoutQuery(url)](const Object& value,
                                                               const Ref<NSHTTPURLResponse>& response,
                                                               const Ref<NSError>& error) {
    QWDebugLog(value, "%@", address);
    auto objects = as<NSArray>(value);
    if (!isSuccess(response, error) || !objects) return callFailure(failure, value, response, error);
    if (!objects->count()) QWDebugLog(value, "No results for Request : %@", withoutQuery(response->URL()));
    if (completion) completion(objects);
  });
  return request;
}

Ref<QWWebRequest> requestForObjectUrlParamsBodyMappingContextIdentifierTransformRawDataCompletionError(
    const Object& object, const Ref<NSURL>& url, const Dictionary& params, const Data& body,
    const String& mappingIdentifier, const QWRawDataTransform& transform, const QWMappedCompletion& completion,
    const QWMappedFailure& failure) {
  auto request = requestWith(url, params, body);
  request->setTransformBlock([=](const Object& value) { return transformed(value, transform); });
  request->setCompletionBlock(
      [=](const Object& value, const Ref<NSHTTPURLResponse>& response, const Ref<NSError>& error) {
        bool isObject = is<NSDictionary>(value);
        if (!isObject) QWDebugLog(object, "standardGetRequestForObject error (Invalid result type): %@", value);
        if (!isObject || !isSuccess(response, error)) return callFailure(failure, value, response, error);
        Ref<NSError> mappingError;
        QWMappingContext::contextWithIdentifier(mappingIdentifier)->mapValueToObjectError(value, object, &mappingError);
        logMappingError(object, mappingError);
        if (completion) completion(object);
      });
  return request;
}
