#include "app/Classes/Framework/QVDWebRequest.h"

#include "framework/Classes/Foundation/Public/Helpers/Objects/NSObject+QWNSObjectJSON.h"
#include "framework/Classes/Foundation/Public/Helpers/Text/NSString+QWNSStringURIQueryAdditions.h"
#include "framework/Classes/Network/QWNetworkActivityManager.h"
#include "platform/Foundation/Files/NSBundle.h"
#include "platform/Foundation/Files/NSFileManager.h"
#include "platform/Foundation/RunLoops/DispatchQueue.h"
#include "platform/Foundation/RunLoops/NSOperationQueue.h"
#include "platform/Foundation/RunLoops/NSThread.h"
#include "platform/Foundation/Text/NSStringEncoding.h"
#include "platform/Foundation/Web/WebAddress.h"
#include "platform/Graphics/UIImage.h"
#include "platform/UIKit/Device/UIDevice.h"

IMPLEMENT(QVDWebRequest)

// ---- creating requests

void QVDWebRequest::init(const Ref<NSURL>& url) {
  super::init();
  request_ = defaultURLRequestForURL(url);
}
Ref<QVDWebRequest> QVDWebRequest::requestWithURL(const Ref<NSURL>& url) {
  auto scheme = url ? url->scheme() : nullptr;
  if (equal(scheme, "http") || equal(scheme, "https")) return make<QVDWebRequest>(url);
  NSLog("QVDWebRequest supports only http and https requests. Provided URL was %@", url);
  return {};
}
Ref<QVDWebRequest> QVDWebRequest::requestWithURLStringParams(const String& address, const Dictionary& params) {
  auto url = NSURL::URLWithString(params ? format("%@?%@", address, stringWithQueryDictionary(params)) : address);
  return url ? make<QVDWebRequest>(url) : nullptr;
}
Ref<QVDWebRequest> QVDWebRequest::requestWithURLStringParamsDelegate(const String& address, const Dictionary& params,
                                                                     const Ref<QVDWebRequestDelegate>& delegate) {
  return requestWithMethodURLStringParamsDelegate("GET", address, params, delegate);
}
Ref<QVDWebRequest> QVDWebRequest::requestWithMethodURLStringParamsDelegate(const String& method, const String& address,
                                                                           const Dictionary& params,
                                                                           const Ref<QVDWebRequestDelegate>& delegate) {
  auto request = requestWithURLStringParams(address, params);
  if (!request) return {};
  request->setDelegate(delegate);
  request->setMethod(method);
  return request;
}

Ref<NSMutableURLRequest> QVDWebRequest::defaultURLRequestForURL(const Ref<NSURL>& url) {
  auto request = make<NSMutableURLRequest>(url);
  request->setValueForHTTPHeaderField(defaultUserAgentString(), "User-Agent");
  return request;
}
String QVDWebRequest::defaultUserAgentString() {
  static auto& text = *new String([] {
    auto info = [](const char* key) { return NSBundle::mainBundle()->objectForInfoDictionaryKey(key); };
    auto device = UIDevice::currentDevice();
    auto version = format("%@-%@", info("CFBundleShortVersionString"), info("CFBundleVersion"));
    return format("%@/%@ (%@; %@; %@)", info("CFBundleName"), version, device->model(), device->systemName(),
                  device->systemVersion());
  }());
  return text;
}
Ref<NSCachedURLResponse> QVDWebRequest::cachedResponseForURL(const Ref<NSURL>& url) {
  return NSURLCache::sharedURLCache()->cachedResponseForRequest(defaultURLRequestForURL(url));
}

// ---- properties of the request

Ref<NSURL> QVDWebRequest::URL() const { return request_->URL(); }
Dictionary QVDWebRequest::headers() const { return request_->allHTTPHeaderFields(); }
void QVDWebRequest::setHeaders(Dictionary headers) {
  for (auto& [name, value, hash] : headers)
    request_->setValueForHTTPHeaderField(as<NSString>(value), as<NSString>(name));
}
void QVDWebRequest::setBodyData(const Data& data) {
  request_->setHTTPBody(data);
  request_->setValueForHTTPHeaderField(format("%lu", data->length()), "Content-Length");
}
void QVDWebRequest::setBodyParams(const Dictionary& params) {
  setBodyData(make<NSData>(stringWithQueryDictionary(params)->utf8()));
  setMethod("POST");
  request_->setValueForHTTPHeaderField("application/x-www-form-urlencoded", "Content-Type");
}
void QVDWebRequest::setBasicAuthWithUsernamePassword(const String& username, const String& password) {
  setUsername(username);
  setPassword(password);
}
void QVDWebRequest::setDestinationAllowOverwrite(const String& path, bool allowOverwrite) {
  setDestinationPath(path);
  setAllowDestinationOverwrite(allowOverwrite);
}
String QVDWebRequest::description() const {
  return format("QVDWebRequest <%p> Url='%@' destinationPath='%@' allowOverwrite='%@'", this, URL(), destinationPath(),
                allowDestinationOverwrite() ? "YES" : "NO");
}

// ---- running

void QVDWebRequest::startAsynchronous() {
  static auto& queue = *new Ref<NSOperationQueue>(make<NSOperationQueue>());
  queue->addOperation(this);
}

// Operation queues call this on a background thread. Everything else happens on the main thread.
void QVDWebRequest::start() {
  wasStarted_ = true;
  if (isCancelled()) return markAsFinished();
  if (NSThread::isMainThread()) return beginRequest();
  DispatchQueue::mainQueue()->async([self = Ref<QVDWebRequest>(this)] { self->beginRequest(); });
}
void QVDWebRequest::beginRequest() {
  if (isExecuting() || isFinished()) return;
  markAsExecuting();
  QWNetworkActivityManager::defaultManager()->addNetworkActivityForObject(this);
  if (destinationPath() && !openDestination()) return fail(destinationStream()->streamError());
  connect();
}
bool QVDWebRequest::openDestination() {
  setDestinationStream(NSOutputStream::outputStreamToFileAtPathAppend(destinationPath(), !allowDestinationOverwrite()));
  return destinationStream()->open();
}
void QVDWebRequest::connect() {
  setReceivedData(make<NSMutableData>());
  request_->setValueForHTTPHeaderField(destinationPath() ? "identity" : "gzip", "Accept-Encoding");
  setConnection(make<NSURLConnection>(request_, this));
  connection()->scheduleInRunLoopForMode(NSRunLoop::mainRunLoop(), NSDefaultRunLoopMode);
  connection()->start();
}

void QVDWebRequest::endRequest() {
  if (destinationStream()) destinationStream()->close();
  if (connection()) connection()->cancel();
  QWNetworkActivityManager::defaultManager()->removeNetworkActivityForObject(this);
  markAsFinished();
}
void QVDWebRequest::cancel() {
  super::cancel();
  if (isExecuting())
    endRequest();
  else if (wasStarted_)
    markAsFinished();
}
void QVDWebRequest::fail(const Ref<NSError>& error) {
  notifyDelegate([error](auto& delegate, auto& self) { delegate.requestDidFailWithError(self, error); });
  endRequest();
}

// Calls the current delegate in a later pass of the main thread, unless the request has been cancelled by then. Several
// calls keep their order.
void QVDWebRequest::notifyDelegate(
    std::function<void(QVDWebRequestDelegate&, const Ref<QVDWebRequest>&)> notification) {
  auto currentDelegate = delegate();
  if (!currentDelegate) return;
  DispatchQueue::mainQueue()->async([self = Ref<QVDWebRequest>(this),
                                     currentDelegate = Weak<QVDWebRequestDelegate>(currentDelegate),
                                     notification = std::move(notification)] {
    if (auto delegate = currentDelegate.get(); delegate && !self->isCancelled()) notification(*delegate, self);
  });
}

// ---- connection delegate

void QVDWebRequest::connectionDidReceiveAuthenticationChallenge(const Ref<NSURLConnection>&,
                                                                const Ref<NSURLAuthenticationChallenge>& challenge) {
  bool hasCredential = username() && password() && maySendCredential(URL(), challenge->protectionSpace());
  if (!hasCredential || challenge->previousFailureCount() > 0)
    return challenge->sender()->cancelAuthenticationChallenge(challenge);
  auto credential = make<NSURLCredential>(username(), password());
  challenge->sender()->useCredentialForAuthenticationChallenge(credential, challenge);
}

bool QVDWebRequest::isFileStatus(int64_t status) { return status == 200 || status == 206; }

void QVDWebRequest::connectionDidReceiveResponse(const Ref<NSURLConnection>&, const Ref<NSURLResponse>& answer) {
  auto response = as<NSHTTPURLResponse>(answer);
  bool appends = destinationPath() && !overwritesDestination_;
  auto existingBytes = appends ? int64_t(NSFileManager::defaultManager()->fileSizeAtPath(destinationPath())) : 0;
  auto status = response->statusCode();
  bool wantsRest = existingBytes && request_->valueForHTTPHeaderField("Range");
  if (destinationPath() && (status == 206 || (wantsRest && (status == 200 || status == 416)))) {
    auto meaning = destinationFile_.classifyResponse(*response, existingBytes);
    if (meaning == PartialDownload::IsMismatch) return requestWholeFileOrFail();
    if (meaning == PartialDownload::Restarts) overwriteDestinationLater();
  }
  if (isFileStatus(status) || status == 416) destinationFile_.update(*response);
  existingBytes_ = status == 206 ? existingBytes : 0;
  receivedBytes_ = 0;
  setReceivedData(make<NSMutableData>());
  setResponse(response);
  notifyDelegate([response](auto& delegate, auto& self) { delegate.requestDidReceiveResponse(self, response); });
}
void QVDWebRequest::overwriteDestinationLater() {
  overwritesDestination_ = true;
  destinationFile_ = {};
}
// The response doesn't belong to the file on the disk. If only the rest of the file was requested, the whole file is
// requested instead. Otherwise the request fails.
void QVDWebRequest::requestWholeFileOrFail() {
  if (request_->valueForHTTPHeaderField("Range")) return requestWholeFile();
  fail(urlError(NSURLErrorBadServerResponse));
}
void QVDWebRequest::requestWholeFile() {
  connection()->cancel();
  request_->setValueForHTTPHeaderField(nullptr, "Range");
  overwriteDestinationLater();
  connect();
}

bool QVDWebRequest::exceedsContentRange() const {
  auto range = response()->statusCode() == 206 ? response()->contentRange() : std::nullopt;
  return range && receivedBytes_ > range->last - range->first + 1;
}

void QVDWebRequest::connectionDidReceiveData(const Ref<NSURLConnection>&, const Data& data) {
  if (response()->expectedContentLength() == 0) assertionFailure("Expected length for request is 0.");
  bool isFirst = receivedBytes_ == 0, isForFile = destinationStream() && isFileStatus(response()->statusCode());
  receivedBytes_ += int64_t(data->length());
  if (destinationStream() && exceedsContentRange()) return requestWholeFileOrFail();
  if (isForFile && isFirst && refusesPages()) {
    auto& beginning = data->string();
    if (beginning.starts_with("#EXTM3U")) return fail(urlError(NSURLErrorCannotDecodeContentData));  // a playlist
    if (isWebPage(beginning)) return fail(urlError(NSURLErrorBadServerResponse));
  }
  auto whole = destinationStream() ? destinationFile_.length : response()->expectedContentLength();
  auto progress = whole > 0 ? float(double(existingBytes_ + receivedBytes_) / double(whole)) : 0;
  notifyDelegate(
      [=](auto& delegate, auto& self) { delegate.requestDidReceivePartialDataProgress(self, data, progress); });
  if (isForFile) return writeToDestination(data) ? void() : fail(destinationStream()->streamError());
  receivedData()->appendData(data);
  if (receivedData()->length() > maxResponseSizeInMemory) fail(urlError(NSURLErrorDataLengthExceedsMaximum));
}

bool QVDWebRequest::writeToDestination(const Data& data) {
  if (std::exchange(overwritesDestination_, false)) {
    setAllowDestinationOverwrite(true);
    if (!openDestination()) return false;
  }
  return destinationStream()->writeData(data);
}
// Returns whether the response looks like a web page, JSON or XML instead of a film. Sites under maintenance and login
// pages of public networks send these with any content type, so the start of the data is checked, too. It can't be
// checked if the response continues a file. Some servers use "text/plain" for all unknown types, so that alone isn't
// enough.
bool QVDWebRequest::isWebPage(std::string_view beginning) const {
  auto type = response()->MIMEType();
  bool isPlain = type->isEqualToString("text/plain");
  if (!isPlain && (type->hasPrefix("text/") || type->hasSuffix("json") || type->hasSuffix("xml"))) return true;
  if (existingBytes_) return false;
  auto first = beginning.find_first_not_of("\xEF\xBB\xBF \t\r\n");
  bool hasMarks = first != beginning.npos && (beginning[first] == '<' || beginning[first] == '{');
  return hasMarks || (isPlain && beginning.find('\0') == beginning.npos);
}

bool QVDWebRequest::isDestinationComplete() const {
  if (!response() || !destinationPath() || overwritesDestination_) return false;
  auto size = int64_t(NSFileManager::defaultManager()->fileSizeAtPath(destinationPath()));
  auto status = response()->statusCode();
  if (status == 416) return size > 0 && size == destinationFile_.length;  // the file was already complete
  return isFileStatus(status) && size > 0 && size >= destinationFile_.length;
}
Ref<NSError> QVDWebRequest::errorForStatusCode(int64_t status) {
  Ref<NSError> error;
  NSError::report(&error, QVDWebRequestHTTPErrorDomain, status,
                  NSHTTPURLResponse::localizedStringForStatusCode(status));
  return error;
}
bool QVDWebRequest::isPermanentFailure(int64_t status) {
  bool mayPass = status == 408 || status == 416 || status == 429;
  return status >= 400 && status < 500 && !mayPass;
}

void QVDWebRequest::connectionDidFinishLoading(const Ref<NSURLConnection>&) {
  auto status = response()->statusCode();
  if (status > 400 && !isDestinationComplete()) return fail(errorForStatusCode(status));
  if (destinationStream() && isFileStatus(status) && !isDestinationComplete())  // the server sent too little
    return fail(urlError(NSURLErrorNetworkConnectionLost));
  notifyDelegate([](auto& delegate, auto& self) { delegate.requestDidFinishLoading(self); });
  if (!destinationStream()) decodeResponse();
  endRequest();
}
void QVDWebRequest::connectionDidFailWithError(const Ref<NSURLConnection>&, const Ref<NSError>& error) { fail(error); }

void QVDWebRequest::decodeResponse() {
  auto data = receivedData();
  auto fields = response()->allHeaderFields();
  notifyDelegate(
      [=](auto& delegate, auto& self) { delegate.requestDidReceiveDataWithResponseHeaders(self, data, fields); });
  auto type = response()->hasNoContent() ? nullptr : as<NSString>(fields["Content-Type"]);
  Object value;
  Ref<NSError> error;
  if (type && type->containsString("application/json"))
    value = objectFromJSONDataError(data, &error);
  else if (type && type->containsString("image/"))
    value = UIImage::imageForScreenWithData(data);
  else if (type && type->containsString("text/"))
    value = textInCharacterSet(data, response()->textEncodingName() ? response()->textEncodingName() : "utf-8");
  else
    value = data->copy();
  notifyDelegate([=](auto& delegate, auto& self) {
    if (error)
      delegate.requestDidFailWithError(self, error);
    else
      delegate.requestDidReceiveValue(self, value);
  });
}
