/*
 * Each request gets an `Exchange`, which is the delegate of its connection, collects the body and
 * finally calls one of the two functions. The client owns its exchanges in a list until they end.
 * Every ending goes through `removeFromClient` before the function is called, so a callback finds
 * the finished request no longer listed.
 */
#include "platform/Foundation/Web/HTTPClient.h"

#include <algorithm>

#include "platform/Foundation/Archives/NSJSONSerialization.h"
#include "platform/Foundation/Web/NSURLConnection.h"

IMPLEMENT(HTTPClient)

class HTTPClient::Exchange : public NSObject, public NSURLConnectionDelegate {
  OBJECT(Exchange, NSObject)
  void init(HTTPClient* client, const Ref<NSURLRequest>& request, Success success, Failure failure) {
    client_ = client;
    success_ = std::move(success);
    failure_ = std::move(failure);
    connection_ = make<NSURLConnection>(request, this);
    // The main run loop delivers the callbacks, so they arrive on the main thread. The common
    // modes keep them coming while the loop runs in another of these modes.
    connection_->scheduleInRunLoopForMode(NSRunLoop::mainRunLoop(), NSRunLoopCommonModes);
  }
  void start() { connection_->start(); }

  void connectionDidReceiveResponse(const Ref<NSURLConnection>&, const Ref<NSURLResponse>& response) override {
    response_ = as<NSHTTPURLResponse>(response);
    // Starts an empty body with each response, so data of an earlier response isn't mixed in.
    body_ = make<NSMutableData>();
  }
  void connectionDidReceiveData(const Ref<NSURLConnection>& connection, const Data& data) override {
    body_->appendData(data);
    if (body_->length() <= maxResponseSizeInMemory) return;
    // Cancels first, so that the connection doesn't go on loading a body that has already been
    // reported as too long.
    connection->cancel();
    fail(urlError(NSURLErrorDataLengthExceedsMaximum));
  }
  void connectionDidFinishLoading(const Ref<NSURLConnection>&) override {
    // A response that isn't HTTP leaves `response_` null. It counts as status 0 and therefore as a
    // failure.
    auto status = response_ ? response_->statusCode() : 0;
    if (status < 200 || status >= 400) return failWithStatus();
    Ref<NSError> error;
    // An empty body, as with status 204, isn't parsed, because it isn't valid JSON. It succeeds
    // with a null object.
    auto content = body_->length() ? NSJSONSerialization::JSONObjectWithData(body_, &error) : Object();
    if (error) return fail(error);
    auto alive = removeFromClient();
    if (success_) success_(content);
  }
  void connectionDidFailWithError(const Ref<NSURLConnection>&, const Ref<NSError>& error) override { fail(error); }

 private:
  void failWithStatus() {
    bool needsLogin = response_ && response_->statusCode() == 401;
    auto error = urlError(needsLogin ? NSURLErrorUserAuthenticationRequired : NSURLErrorBadServerResponse);
    // The user info is copied to add the response, and a new error is made with the same domain
    // and code.
    auto userInfo = as<NSMutableDictionary>(error->userInfo()->mutableCopy());
    userInfo->setValueForKey(response_, HTTPClientResponseKey);
    fail(make<NSError>(error->domain(), error->code(), userInfo));
  }
  void fail(const Ref<NSError>& error) {
    auto alive = removeFromClient();
    if (failure_) failure_(error);
  }
  Object removeFromClient() {
    // The list may hold the last reference to this exchange. Callers keep the returned one in
    // `alive`, so that the object and its function survive until the callback returns.
    auto alive = self();
    if (auto client = client_.get()) std::erase(client->exchanges_, alive);
    return alive;
  }

  // Weak, because the client owns the exchange; a strong reference would form a cycle. It is null
  // once the client is gone.
  Weak<HTTPClient> client_;
  Success success_;
  Failure failure_;
  Ref<NSURLConnection> connection_;
  Ref<NSHTTPURLResponse> response_;
  Ref<NSMutableData> body_;
};
Class& HTTPClient::Exchange::isa() const { return theClass(); }
// At run time, an exchange has the class of `NSObject` and none of its own.
Class& HTTPClient::Exchange::theClass() { return NSObject::theClass(); }

void HTTPClient::get(const Ref<NSURL>& url, Success success, Failure failure, const Headers& headers) {
  sendRequest(make<NSMutableURLRequest>(url), std::move(success), std::move(failure), headers);
}
void HTTPClient::post(const Ref<NSURL>& url, const String& form, Success success, Failure failure,
                      const Headers& headers) {
  auto request = make<NSMutableURLRequest>(url);
  request->setHTTPMethod("POST");
  request->setHTTPBody(make<NSData>(form ? form->utf8() : ""));
  request->setValueForHTTPHeaderField("application/x-www-form-urlencoded", "Content-Type");
  sendRequest(request, std::move(success), std::move(failure), headers);
}
void HTTPClient::sendRequest(const Ref<NSMutableURLRequest>& request, Success success, Failure failure,
                             const Headers& headers) {
  // Set last, so a header given by the caller can replace the content type that `post` sets.
  for (auto& [field, value] : headers) request->setValueForHTTPHeaderField(value, field);
  // Listed before it starts, so that the exchange is already owned, and can be removed, when the
  // first callback arrives.
  exchanges_.push_back(make<Exchange>(this, request, std::move(success), std::move(failure)));
  exchanges_.back()->start();
}
