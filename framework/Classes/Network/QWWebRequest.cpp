/*
 * Carries out a request as a chain of attempts, so that a retry or restart gets a new connection
 * while the request stays the same. start() goes through the shared manager to startOnRunLoop().
 * The connection's events then arrive on that loop's thread and fill memory or a file,
 * decodeResponse() converts a complete response on a background queue, and reportResult() ends the
 * request on the main thread. The lock guards attempt_, cancelled_ and paused_. Late events and
 * results are dropped when their attempt is no longer attempt_. cancelled_ is also set when a
 * result is reported, so it marks any end.
 */
#include "framework/Classes/Network/QWWebRequest.h"

#include "framework/Classes/Foundation/Public/Helpers/Text/NSString+QWNSStringURIQueryAdditions.h"
#include "framework/Classes/Network/QWNetworkActivityManager.h"
#include "framework/Classes/Network/QWWebDataConverter.h"
#include "framework/Classes/Network/QWWebRequestManager.h"
#include "platform/Foundation/Files/NSFileManager.h"
#include "platform/Foundation/RunLoops/DispatchQueue.h"
#include "platform/Foundation/RunLoops/NSThread.h"
#include "platform/Foundation/Web/WebAddress.h"
#include "platform/Runtime/KeepAlive.h"

IMPLEMENT(QWWebRequest)

struct QWWebRequest::Attempt {
  Ref<NSRunLoop> loop;
  Ref<NSURLConnection> connection;  // null if the file can't be opened
  Ref<NSHTTPURLResponse> response;
  Ref<NSMutableData> data;  // null while the response is written to a file
  Ref<NSFileHandle> file;
  int64_t initialLength = 0;            // the length of the file when this attempt started
  std::atomic<bool> isComplete{false};  // the complete response has arrived and is being converted

  void close() {
    connection->cancel();
    file = nullptr;
  }
};

// ---- creation

static Ref<NSURL> withParameters(const Ref<NSURL>& url, const Dictionary& parameters) {
  if (!parameters) return url;
  auto text = url ? url->absoluteString() : "";
  return NSURL::URLWithString(
      format("%@%@%@", text, url && url->query() ? "&" : "?", stringWithQueryDictionary(parameters)));
}

void QWWebRequest::init(const Source& source, const Dictionary& parameters, QWWebRequestTransform transform,
                        QWWebRequestCompletion completion) {
  request_ = as<NSMutableURLRequest>(source.request->mutableCopy());
  request_->setCachePolicy(NSURLRequestUseProtocolCachePolicy);
  request_->setURL(withParameters(request_->URL(), parameters));
  transformBlock_ = std::move(transform);
  completionBlock_ = std::move(completion);
}

void QWWebRequest::init(const Source& source, const Dictionary& parameters, QWWebRequestCompletion completion) {
  init(source, parameters, QWWebRequestTransform(), std::move(completion));
}
void QWWebRequest::init(const Source& source, QWWebRequestTransform transform, QWWebRequestCompletion completion) {
  init(source, nullptr, std::move(transform), std::move(completion));
}
void QWWebRequest::init(const Source& source, QWWebRequestCompletion completion) {
  init(source, nullptr, QWWebRequestTransform(), std::move(completion));
}
void QWWebRequest::init(QWWebRequestCompletion completion) {
  request_ = make<NSMutableURLRequest>();
  completionBlock_ = std::move(completion);
}

void QWWebRequest::init(const Source& source, const Dictionary& parameters, const String& downloadPath,
                        QWWebRequestCompletion completion) {
  init(source, parameters, QWWebRequestTransform(), std::move(completion));
  downloadPath_ = as<NSString>(downloadPath->copy());
  auto files = NSFileManager::defaultManager();
  // The file must exist before the transfer, because start() opens it with a handle that doesn't
  // create one. The Range header set here is replaced in createConnection() by one for the file's
  // length when an attempt starts.
  if (!files->fileExistsAtPath(downloadPath)) files->createFileAtPath(downloadPath);
  setValueForHTTPHeaderField(PartialDownload::rangeHeaderAfter(files->fileSizeAtPath(downloadPath)), "Range");
}

// The blocks may own objects that must be destroyed on the main thread, but the last reference to this request can be
// released on any thread.
void QWWebRequest::dealloc() {
  if (!NSThread::isMainThread())
    DispatchQueue::mainQueue()->async(
        [a = std::move(completionBlock_), b = std::move(transformBlock_), c = std::move(cancelBlock_)] {});
  super::dealloc();
}

void QWWebRequest::setValueForHTTPHeaderField(const String& value, Key field) {
  request_->setValueForHTTPHeaderField(value, field);
}

// ---- state

QWWebRequest::AttemptRef QWWebRequest::currentAttempt() const {
  std::lock_guard guard(lock_);
  return attempt_;
}
// Filters the connection's events. Returns null if the connection belongs to an attempt that was
// cancelled, paused, replaced or already reported, and the callers then ignore the event.
QWWebRequest::AttemptRef QWWebRequest::activeAttemptOf(const Ref<NSURLConnection>& connection) const {
  std::lock_guard guard(lock_);
  return attempt_ && !cancelled_ && attempt_->connection == connection ? attempt_ : nullptr;
}

Ref<NSURL> QWWebRequest::URL() const { return request_ ? request_->URL() : nullptr; }
Ref<NSURLConnection> QWWebRequest::connection() const {
  auto attempt = currentAttempt();
  return attempt ? attempt->connection : nullptr;
}
Ref<NSHTTPURLResponse> QWWebRequest::response() const {
  std::lock_guard guard(lock_);
  return attempt_ ? attempt_->response : nullptr;
}
double QWWebRequest::progress() const { return progress_; }
uint64_t QWWebRequest::retriesCount() const { return retries_; }
bool QWWebRequest::isCancelled() const {
  std::lock_guard guard(lock_);
  return cancelled_;
}
bool QWWebRequest::isPaused() const {
  std::lock_guard guard(lock_);
  return paused_;
}

// ---- starting and ending

void QWWebRequest::start() {
  if (!NSThread::isMainThread()) assertionFailure("A web request must be started on the main thread");
  NSThread::runOnMainThread(
      [self = Ref<QWWebRequest>(this)] { QWWebRequestManager::sharedManager()->scheduleRequest(self); });
}

// cancel() returns early while cancelled_ is set, and it is still set after an earlier run. The
// old attempt must go too, because startOnRunLoop() takes an attempt that isn't cancelled for a
// running one.
void QWWebRequest::resetBeforeStart() {
  std::lock_guard guard(lock_);
  attempt_ = nullptr;
  cancelled_ = false;
}
void QWWebRequest::startOnRunLoop(const Ref<NSRunLoop>& loop) {
  auto previous = currentAttempt();
  if (previous && !isCancelled()) return assertionFailure("Connection already started");
  hasRestarted_ = false;
  QWNetworkActivityManager::defaultManager()->addNetworkActivityForObject(this);
  start(loop, previous);
}

// Starts a new attempt that replaces `previous`. Does nothing if that was cancelled or paused meanwhile.
void QWWebRequest::start(const Ref<NSRunLoop>& loop, const AttemptRef& previous) {
  // The attempt is prepared without the lock and becomes current only if attempt_ is still
  // `previous`. If a cancel or pause comes in while the connection's thread prepares a retry,
  // attempt_ is null, the comparison fails and the new connection isn't started.
  auto attempt = std::make_shared<Attempt>();
  attempt->loop = loop;
  Ref<NSError> error;
  if (!downloadPath_)
    attempt->data = make<NSMutableData>();
  else if ((attempt->file = NSFileHandle::fileHandleForWritingAtPath(downloadPath_, &error))) {
    if (file_.mustRestart()) attempt->file->truncateFileAtOffset(0);
    // Seeking returns the length and also places new data after the existing part. With 600 bytes
    // present, initialLength is 600 and the first write goes to offset 600.
    attempt->initialLength = int64_t(attempt->file->seekToEndOfFile());
  }
  if (!error) createConnection(*attempt);
  {
    std::lock_guard guard(lock_);
    if (attempt_ != previous) return;
    attempt_ = attempt;
    cancelled_ = paused_ = false;
    progress_ = 0;
  }
  // The failed attempt was made current first, because reportResult() ignores the results of other
  // attempts. There is no connection to start in this case.
  if (error) return reportResult(attempt, nullptr, error);
  attempt->connection->start();
}
void QWWebRequest::createConnection(Attempt& attempt) {
  auto request = as<NSMutableURLRequest>(request_->mutableCopy());
  if (attempt.file) {
    request->setValueForHTTPHeaderField(PartialDownload::rangeHeaderAfter(uint64_t(attempt.initialLength)), "Range");
    // Ranges and lengths count the bytes of the file itself, so they wouldn't fit a compressed
    // transfer.
    request->setValueForHTTPHeaderField("identity", "Accept-Encoding");
  }
  attempt.connection = make<NSURLConnection>(request, this);
  attempt.connection->scheduleInRunLoopForMode(attempt.loop, NSRunLoopCommonModes);
}

// Marks the attempt as ended. Returns false if it has already ended, or was cancelled or replaced by another attempt.
bool QWWebRequest::endAttemptIfCurrent(const AttemptRef& attempt) {
  // Checking and setting happen under one lock, so an attempt is reported only once: the first
  // call finds cancelled_ false and sets it, a second call finds it true.
  std::lock_guard guard(lock_);
  return attempt_ == attempt && !std::exchange(cancelled_, true);
}

void QWWebRequest::cancel() {
  if (!NSThread::isMainThread())  // owners may cancel it in their destructor, on any thread
    return NSThread::runOnMainThread([self = Ref<QWWebRequest>(this)] { self->cancel(); });
  AttemptRef cancelledAttempt;
  {
    std::lock_guard guard(lock_);
    // A request that was cancelled before or has reported its result ends here, so the cancel
    // block is called neither twice nor after a result.
    if (std::exchange(cancelled_, true)) return;
    cancelledAttempt.swap(attempt_);
    paused_ = false;
  }
  if (cancelledAttempt && cancelledAttempt->connection) cancelledAttempt->connection->cancel();
  QWNetworkActivityManager::defaultManager()->removeNetworkActivityForObject(this);
  KeepAlive alive(this);  // the manager's list may hold the last reference
  if (auto manager = manager_.get()) manager->requestDidFinish(this);
  notifyAbandoned();
  if (auto block = cancelBlock()) block();
}
void QWWebRequest::notifyAbandoned() {
  if (auto block = abandonedBlock_) block();
}

void QWWebRequest::pause() {
  AttemptRef cancelledAttempt;
  {
    std::lock_guard guard(lock_);
    if (cancelled_ || !attempt_ || attempt_->isComplete) return;
    // Unlike cancel(), this leaves cancelled_ false and doesn't tell the manager, so the request
    // keeps its place in the running list. After the next start, a download can continue behind
    // the bytes in its file, while other requests begin again.
    cancelledAttempt.swap(attempt_);
    paused_ = true;
  }
  if (cancelledAttempt->connection) cancelledAttempt->connection->cancel();
  QWNetworkActivityManager::defaultManager()->removeNetworkActivityForObject(this);
}

// ---- events of the connection

void QWWebRequest::connectionDidReceiveAuthenticationChallenge(const Ref<NSURLConnection>&,
                                                               const Ref<NSURLAuthenticationChallenge>& challenge) {
  // Stays null after a failed try, so a rejected credential isn't offered again and the request
  // goes on without one.
  Ref<NSURLCredential> credential;
  if (challenge->previousFailureCount() == 0) {
    auto space = challenge->protectionSpace();
    auto storage = NSURLCredentialStorage::sharedCredentialStorage();
    bool isOurs = credential_ && maySendCredential(URL(), space);
    credential = isOurs ? credential_ : storage->defaultCredentialForProtectionSpace(space);
  }
  if (credential)
    challenge->sender()->useCredentialForAuthenticationChallenge(credential, challenge);
  else
    challenge->sender()->continueWithoutCredentialForAuthenticationChallenge(challenge);
}

void QWWebRequest::connectionDidReceiveResponse(const Ref<NSURLConnection>& connection,
                                                const Ref<NSURLResponse>& response) {
  auto attempt = activeAttemptOf(connection);
  if (!attempt) return;
  {
    std::lock_guard guard(lock_);
    attempt->response = as<NSHTTPURLResponse>(response);
  }
  if (attempt->file) prepareFileForResponse(attempt);
  if (!activeAttemptOf(connection)) return;  // the file is being downloaded again from the start
  if (auto delegate = delegate_.get()) delegate->connectionDidReceiveResponse(connection, response);
}

void QWWebRequest::prepareFileForResponse(const AttemptRef& attempt) {
  auto& response = *attempt->response;
  auto status = response.statusCode();
  // A file that is already complete leads to a range beyond its end: with 600 of 600 bytes
  // present, the server is asked for bytes from 600 on and answers 416. Whether the file really is
  // complete is decided by classifyResponse().
  bool isAlreadyComplete = status == 416 && attempt->initialLength;
  bool bringsFile = status >= 200 && status < 300 && !response.hasNoContent();
  if (!bringsFile && !isAlreadyComplete) return receiveBodyInMemory(*attempt);
  switch (file_.classifyResponse(response, attempt->initialLength)) {
    // Now neither file nor data is set, so a body is ignored. connectionDidFinishLoading() then
    // takes file_.length as the length, which passes both of its checks.
    case PartialDownload::IsComplete: attempt->file = nullptr; return;
    case PartialDownload::IsMismatch: return restartDownload(attempt);
    case PartialDownload::Restarts:
      attempt->file->truncateFileAtOffset(0);
      attempt->initialLength = 0;
      break;
    case PartialDownload::Continues: break;
  }
  file_.update(response);
  if (fileBlock_) fileBlock_(file_);
}

// The response is an error description instead of the file, so it is kept in memory and passed to the completion.
void QWWebRequest::receiveBodyInMemory(Attempt& attempt) {
  attempt.file = nullptr;
  NSFileManager::defaultManager()->removeItemAtPath(downloadPath_);
  std::lock_guard guard(lock_);
  attempt.data = make<NSMutableData>();
}

// Downloads the file again from the start, because the response doesn't match the existing part. This is only tried
// once, because some servers would never send a matching response.
void QWWebRequest::restartDownload(const AttemptRef& attempt) {
  // An attempt that began with an empty file has already asked for the whole, so asking again
  // wouldn't help. Otherwise hasRestarted_ lets the first mismatch restart the download and turns
  // a second one into an error.
  bool isFinalFailure = attempt->initialLength == 0 || std::exchange(hasRestarted_, true);
  // The file is emptied while it is still open, so the next attempt measures length 0. file_ is
  // cleared as well, because it describes the discarded part.
  attempt->file->truncateFileAtOffset(0);
  attempt->close();
  file_ = {};
  if (isFinalFailure) return reportResult(attempt, nullptr, urlError(NSURLErrorBadServerResponse));
  start(attempt->loop, attempt);
}

static double quotient(int64_t received, int64_t total) { return total > 0 ? double(received) / double(total) : 0; }

void QWWebRequest::connectionDidReceiveData(const Ref<NSURLConnection>& connection, const Data& data) {
  auto attempt = activeAttemptOf(connection);
  if (!attempt) return;
  if (attempt->file) {
    // Counts the bytes before this piece. The offset includes an earlier part, so with 600 of 1000
    // bytes present the first piece sets 0.6.
    progress_ = quotient(int64_t(attempt->file->offsetInFile()), file_.length);
    Ref<NSError> error;
    if (!attempt->file->writeData(data, &error)) {
      attempt->close();
      return reportResult(attempt, nullptr, error);
    }
  } else if (attempt->data) {
    progress_ = quotient(int64_t(attempt->data->length()), attempt->response->expectedContentLength());
    attempt->data->appendData(data);
    // Checked after appending, so the buffer exceeds the limit by at most one piece before the
    // transfer is stopped. A response of exactly the limit is accepted. Data written to a file
    // isn't limited here.
    if (attempt->data->length() > maxResponseSizeInMemory) {
      attempt->close();
      return reportResult(attempt, nullptr, urlError(NSURLErrorDataLengthExceedsMaximum));
    }
  }
  if (auto delegate = delegate_.get()) delegate->connectionDidReceiveData(connection, data);
}

void QWWebRequest::connectionDidFinishLoading(const Ref<NSURLConnection>& connection) {
  auto attempt = activeAttemptOf(connection);
  if (!attempt) return;
  auto length = attempt->file ? int64_t(attempt->file->offsetInFile()) : file_.length;
  if (file_.length >= 0 && length > file_.length) return restartDownload(attempt);
  attempt->file = nullptr;
  if (length < file_.length) {  // a server may send less than the requested range
    // If 1000 bytes are expected and a 206 response has extended the file from 600 to 800, a new
    // attempt asks for the rest from 800. Growth is required, because otherwise a server that
    // sends nothing new would be asked again and again.
    bool hasGrown = attempt->response->statusCode() == 206 && length > attempt->initialLength;
    if (!hasGrown) return reportResult(attempt, nullptr, urlError(NSURLErrorNetworkConnectionLost));
    return start(attempt->loop, attempt);
  }
  progress_ = 1;
  // Set before the conversion is queued, because pause() leaves a complete response alone. The
  // conversion runs on another queue so that it doesn't hold up the other connections, which share
  // this thread.
  attempt->isComplete = true;
  DispatchQueue::globalQueue(DispatchQueuePriorityBackground)->async([self = Ref<QWWebRequest>(this), attempt] {
    self->decodeResponse(attempt);
  });
}

void QWWebRequest::connectionDidFailWithError(const Ref<NSURLConnection>& connection, const Ref<NSError>& error) {
  auto attempt = activeAttemptOf(connection);
  if (!attempt || (error->code() == NSURLErrorTimedOut && retryAfterTimeout(attempt))) return;
  attempt->file = nullptr;
  reportResult(attempt, nullptr, error);
}
// Repeats only downloads and GET requests, because other requests could change something on the server twice.
bool QWWebRequest::retryAfterTimeout(const AttemptRef& attempt) {
  constexpr uint64_t maximumRetries = 3;
  if (!downloadPath_ && !equal(request_->HTTPMethod(), "GET")) return false;
  // Compares the count before the increase: the first three timeouts give 0, 1 and 2 and start
  // again, the fourth gives 3 and is reported. A new start doesn't reset the count.
  if (retries_++ >= maximumRetries) return false;
  attempt->file = nullptr;
  start(attempt->loop, attempt);
  return true;
}

// ---- the result

void QWWebRequest::decodeResponse(const AttemptRef& attempt) {
  Ref<NSError> error;
  Object value, transformed;
  try {
    // Conversion and transform can take long, so each is skipped if the request was cancelled or
    // started again meanwhile.
    if (currentAttempt() == attempt)
      value = QWWebDataConverter::convertDataFromResponseError(attempt->data, attempt->response, &error);
    if (auto transform = transformBlock(); transform && !error && currentAttempt() == attempt)
      transformed = transform(value);
  } catch (const std::exception& e) {  // the transform may not expect such a response
    NSError::report(&error, NSURLErrorDomain, NSURLErrorCannotDecodeContentData, e.what());
  }
  // The original value is destroyed on this thread, so the main thread needn't wait for that.
  reportResult(attempt, transformed ? transformed : value, error);
}

void QWWebRequest::reportResult(const AttemptRef& attempt, const Object& value, const Ref<NSError>& error) {
  // cancel() does its work on the main thread too, so once it has run, this task finds that its
  // attempt is no longer current and reports nothing.
  DispatchQueue::mainQueue()->async([self = Ref<QWWebRequest>(this), attempt, value, error] {
    if (!self->endAttemptIfCurrent(attempt)) return;
    QWNetworkActivityManager::defaultManager()->removeNetworkActivityForObject(self);
    // The request leaves the running list before the completion is called, so the completion may
    // start it again at once.
    if (auto manager = self->manager_.get()) manager->requestDidFinish(self);
    if (auto completion = self->completionBlock()) completion(value, attempt->response, error);
    auto delegate = self->delegate();
    if (!delegate) return;
    if (error)
      delegate->connectionDidFailWithError(attempt->connection, error);
    else
      delegate->connectionDidFinishLoading(attempt->connection);
  });
}
