/*
 * Loads a feed one page at a time through a web request and reports each outcome to the delegate
 * or, without one, to the completion block. fetchRange stores the range and the request, and the
 * request's callbacks compare their own address with the stored request, so a result that arrives
 * after cancelFetch changes nothing here. Both outcomes call endFetch before anybody is told,
 * which lets a delegate or block start the next fetch from inside its callback.
 */
#include "framework/Classes/Network/QWWebSource.h"

#include "framework/Classes/Foundation/Public/Helpers/Objects/QWDebugLog.h"
#include "platform/Foundation/NSNotificationCenter.h"
#include "platform/Runtime/KeepAlive.h"

IMPLEMENT(QWWebSource)

void QWWebSourceDelegate::webSourceDidFailWithError(const Ref<QWWebSource>& source, const Ref<NSError>& error) {
  if (auto completion = source->completionBlock()) completion(nullptr, error);
}

void QWWebSource::dealloc() {
  cancelFetch();
  super::dealloc();
}

// ---- requests

Ref<QWWebRequest> QWWebSource::requestForRange(NSRange range) {
  if (auto delegate = webSourceDelegate()) return delegate->webSourceRequestForRange(this, range);
  if (auto make = requestBlock()) return make(range);
  QWDebugLog(self(),
             "Invalid WebSource Definition : Needs to define _requestBlock (OS4) or set a delegate with protocol "
             "QWWebSourceDelegate (OS3)");
  return {};
}

// Returns an error if the request failed, the response has an error status, or its value isn't a list. Otherwise
// returns null.
static Ref<NSError> failureOf(const Object& value, const Ref<NSHTTPURLResponse>& response, const Ref<NSError>& error) {
  // Without a response the status counts as 0, so only the value and the error decide.
  auto status = response ? response->statusCode() : 0;
  // On success the error returned here is null. Status 200 with a dictionary goes on to build an
  // error, and so does status 404 even if its body is a list.
  if (status < 400 && is<NSArray>(value)) return error;
  auto cause =
      status < 400 ? String("Result value isn't an array") : NSHTTPURLResponse::localizedStringForStatusCode(status);
  auto userInfo = make<NSMutableDictionary>();
  userInfo->setObjectForKey(cause, QWWebSourceErrorCauseKey);
  userInfo->setObjectForKey(error ? error->localizedDescription() : cause, NSLocalizedDescriptionKey);
  if (value) userInfo->setObjectForKey(value, QWWebSourceErrorResultKey);
  if (error) userInfo->setObjectForKey(error, QWWebSourceErrorReasonKey);
  return make<NSError>(QWWebSourceErrorDomain, -1, userInfo);
}

bool QWWebSource::fetchRange(NSRange range) {
  if (isFetching() || !hasMore()) return false;
  auto request = requestForRange(range);
  if (!request) return false;
  setRange(range);
  // The request must be stored before it starts, because its callbacks act only while it is the
  // stored one.
  setRequest(request);
  // The source is held weakly and the request only by address, so the block keeps neither of them
  // alive. The request's original block runs first, even after a cancelled fetch.
  request->setCompletionBlock([originalCompletion = request->completionBlock(), source = Weak<QWWebSource>(this),
                               requestAddress = request.root()](const Object& value,
                                                                const Ref<NSHTTPURLResponse>& response,
                                                                const Ref<NSError>& error) {
    if (originalCompletion) originalCompletion(value, response, error);
    auto self = source.get();
    if (!self || self->request().root() != requestAddress) return;  // the fetch was cancelled meanwhile
    auto failure = failureOf(value, response, error);
    failure ? self->didFailWithError(failure) : self->didReceiveValue(value);
  });
  // An abandoned request only ends the fetch. Neither the delegate nor the completion block hears
  // of it.
  request->setAbandonedBlock([source = Weak<QWWebSource>(this), requestAddress = request.root()] {
    if (auto self = source.get(); self && self->request().root() == requestAddress) self->endFetch();
  });
  request->start();
  setIsFetching(true);
  return true;
}

void QWWebSource::cancelFetch() {
  auto request = this->request();
  // Cleared before cancelling, so a callback that runs during cancel() no longer finds its request
  // and does nothing.
  setRequest(nullptr);
  if (request) request->cancel();
  super::cancelFetch();
}
void QWWebSource::reset() {
  cancelFetch();
  super::reset();
}

// ---- responses

void QWWebSource::endFetch() {
  setRequest(nullptr);
  setIsFetching(false);
}

void QWWebSource::didReceiveValue(const Object& value) {
  // The callbacks below may drop the last reference to this source.
  KeepAlive alive(this);
  auto delegate = webSourceDelegate();
  auto items = delegate ? Object(delegate->webSourceTransform(this, value)) : value;
  auto page = as<NSArray>(items);
  // A page shorter than the range is the last one. For a length of 20, 20 items leave hasMore as
  // it was and 19 clear it.
  setHasMore(hasMore() && page && page->count() >= range().length);
  setHasFailed(false);
  endFetch();
  if (page)
    addItems(page);
  else if (items)
    assertionFailure("Transformed value should be an array of items");
  if (delegate)
    delegate->webSourceDidSuccess(this);
  else if (auto completion = completionBlock())
    completion(value, nullptr);
}

void QWWebSource::didFailWithError(const Ref<NSError>& error) {
  KeepAlive alive(this);
  QWDebugLog(self(), "%@", error);
  // hasMore stays unchanged, so fetchRange accepts the same range again.
  setHasFailed(true);
  endFetch();
  if (auto delegate = webSourceDelegate())
    delegate->webSourceDidFailWithError(this, error);
  else if (auto completion = completionBlock())
    completion(nullptr, error);
  NSNotificationCenter::defaultCenter()->postNotificationNameObject(QWWebSourceErrorNotification, this);
}
