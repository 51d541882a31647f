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

struct QWWebRequest::Run {
  Ref<NSRunLoop> loop;
  Ref<NSURLConnection> connection;  // null if the file can't be opened
  Ref<NSHTTPURLResponse> response;
  Ref<NSMutableData> data;  // null while the response is written to a file
  Ref<NSFileHandle> file;
  int64_t initialLength = 0;            // the length of the file when this run started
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
  if (!files->fileExistsAtPath(downloadPath)) files->createFileAtPath(downloadPath);
  setValueForHTTPHeaderField(ContinuedFile::rangeHeaderAfter(files->fileSizeAtPath(downloadPath)), "Range");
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

QWWebRequest::RunRef QWWebRequest::currentRun() const {
  std::lock_guard guard(lock_);
  return run_;
}
QWWebRequest::RunRef QWWebRequest::activeRunOf(const Ref<NSURLConnection>& connection) const {
  std::lock_guard guard(lock_);
  return run_ && !cancelled_ && run_->connection == connection ? run_ : nullptr;
}

Ref<NSURL> QWWebRequest::URL() const { return request_ ? request_->URL() : nullptr; }
Ref<NSURLConnection> QWWebRequest::connection() const {
  auto run = currentRun();
  return run ? run->connection : nullptr;
}
Ref<NSHTTPURLResponse> QWWebRequest::response() const {
  std::lock_guard guard(lock_);
  return run_ ? run_->response : nullptr;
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
  if (!NSThread::isMainThread()) assertionFailure("A web request is started off the main thread");
  NSThread::runOnMainThread(
      [self = Ref<QWWebRequest>(this)] { QWWebRequestManager::sharedManager()->scheduleRequest(self); });
}

void QWWebRequest::resetBeforeStart() {
  std::lock_guard guard(lock_);
  run_ = nullptr;
  cancelled_ = false;
}
void QWWebRequest::startOnRunLoop(const Ref<NSRunLoop>& loop) {
  auto previous = currentRun();
  if (previous && !isCancelled()) return assertionFailure("Connection already started");
  hasRestarted_ = false;
  QWNetworkActivityManager::defaultManager()->addNetworkActivityForObject(this);
  start(loop, previous);
}

// Starts a new run that replaces `previous`. Does nothing if that was cancelled or paused meanwhile.
void QWWebRequest::start(const Ref<NSRunLoop>& loop, const RunRef& previous) {
  auto run = std::make_shared<Run>();
  run->loop = loop;
  Ref<NSError> error;
  if (!downloadPath_)
    run->data = make<NSMutableData>();
  else if ((run->file = NSFileHandle::fileHandleForWritingAtPath(downloadPath_, &error))) {
    if (file_.mustRestart()) run->file->truncateFileAtOffset(0);
    run->initialLength = int64_t(run->file->seekToEndOfFile());
  }
  if (!error) createConnection(*run);
  {
    std::lock_guard guard(lock_);
    if (run_ != previous) return;
    run_ = run;
    cancelled_ = paused_ = false;
    progress_ = 0;
  }
  if (error) return reportResult(run, nullptr, error);
  run->connection->start();
}
void QWWebRequest::createConnection(Run& run) {
  auto request = as<NSMutableURLRequest>(request_->mutableCopy());
  if (run.file) {
    request->setValueForHTTPHeaderField(ContinuedFile::rangeHeaderAfter(uint64_t(run.initialLength)), "Range");
    request->setValueForHTTPHeaderField("identity", "Accept-Encoding");
  }
  run.connection = make<NSURLConnection>(request, this);
  run.connection->scheduleInRunLoopForMode(run.loop, NSRunLoopCommonModes);
}

// Marks the run as ended. Returns false if it has already ended, or was cancelled or replaced by another run.
bool QWWebRequest::markEnded(const RunRef& run) {
  std::lock_guard guard(lock_);
  return run_ == run && !std::exchange(cancelled_, true);
}

void QWWebRequest::cancel() {
  if (!NSThread::isMainThread())  // owners may cancel it in their destructor, on any thread
    return NSThread::runOnMainThread([self = Ref<QWWebRequest>(this)] { self->cancel(); });
  RunRef cancelledRun;
  {
    std::lock_guard guard(lock_);
    if (std::exchange(cancelled_, true)) return;
    cancelledRun.swap(run_);
    paused_ = false;
  }
  if (cancelledRun && cancelledRun->connection) cancelledRun->connection->cancel();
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
  RunRef cancelledRun;
  {
    std::lock_guard guard(lock_);
    if (cancelled_ || !run_ || run_->isComplete) return;
    cancelledRun.swap(run_);
    paused_ = true;
  }
  if (cancelledRun->connection) cancelledRun->connection->cancel();
  QWNetworkActivityManager::defaultManager()->removeNetworkActivityForObject(this);
}

// ---- events of the connection

void QWWebRequest::connectionDidReceiveAuthenticationChallenge(const Ref<NSURLConnection>&,
                                                               const Ref<NSURLAuthenticationChallenge>& challenge) {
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
  auto run = activeRunOf(connection);
  if (!run) return;
  {
    std::lock_guard guard(lock_);
    run->response = as<NSHTTPURLResponse>(response);
  }
  if (run->file) applyFileResponse(run);
  if (!activeRunOf(connection)) return;  // the file is being downloaded again from the start
  if (auto delegate = delegate_.get()) delegate->connectionDidReceiveResponse(connection, response);
}

void QWWebRequest::applyFileResponse(const RunRef& run) {
  auto& response = *run->response;
  auto status = response.statusCode();
  bool isAlreadyComplete = status == 416 && run->initialLength;
  bool bringsFile = status >= 200 && status < 300 && !response.hasNoContent();
  if (!bringsFile && !isAlreadyComplete) return receiveErrorInMemory(*run);
  switch (file_.meaningOf(response, run->initialLength)) {
    case ContinuedFile::IsComplete: run->file = nullptr; return;
    case ContinuedFile::IsMismatch: return restartDownload(run);
    case ContinuedFile::Restarts:
      run->file->truncateFileAtOffset(0);
      run->initialLength = 0;
      break;
    case ContinuedFile::Continues: break;
  }
  file_.update(response);
  if (fileBlock_) fileBlock_(file_);
}

// The response is an error description instead of the file, so it is kept in memory and passed to the completion.
void QWWebRequest::receiveErrorInMemory(Run& run) {
  run.file = nullptr;
  NSFileManager::defaultManager()->removeItemAtPath(downloadPath_);
  std::lock_guard guard(lock_);
  run.data = make<NSMutableData>();
}

// Downloads the file again from the start, because the response doesn't match the existing part. This is only tried
// once, because some servers would never send a matching response.
void QWWebRequest::restartDownload(const RunRef& run) {
  bool isFinalFailure = run->initialLength == 0 || std::exchange(hasRestarted_, true);
  run->file->truncateFileAtOffset(0);
  run->close();
  file_ = {};
  if (isFinalFailure) return reportResult(run, nullptr, urlError(NSURLErrorBadServerResponse));
  start(run->loop, run);
}

static double quotient(int64_t received, int64_t total) { return total > 0 ? double(received) / double(total) : 0; }

void QWWebRequest::connectionDidReceiveData(const Ref<NSURLConnection>& connection, const Data& data) {
  auto run = activeRunOf(connection);
  if (!run) return;
  if (run->file) {
    progress_ = quotient(int64_t(run->file->offsetInFile()), file_.length);
    Ref<NSError> error;
    if (!run->file->writeData(data, &error)) {
      run->close();
      return reportResult(run, nullptr, error);
    }
  } else if (run->data) {
    progress_ = quotient(int64_t(run->data->length()), run->response->expectedContentLength());
    run->data->appendData(data);
    if (run->data->length() > maxResponseSizeInMemory) {
      run->close();
      return reportResult(run, nullptr, urlError(NSURLErrorDataLengthExceedsMaximum));
    }
  }
  if (auto delegate = delegate_.get()) delegate->connectionDidReceiveData(connection, data);
}

void QWWebRequest::connectionDidFinishLoading(const Ref<NSURLConnection>& connection) {
  auto run = activeRunOf(connection);
  if (!run) return;
  auto length = run->file ? int64_t(run->file->offsetInFile()) : file_.length;
  if (file_.length >= 0 && length > file_.length) return restartDownload(run);
  run->file = nullptr;
  if (length < file_.length) {  // a server may send less than the requested range
    bool hasGrown = run->response->statusCode() == 206 && length > run->initialLength;
    if (!hasGrown) return reportResult(run, nullptr, urlError(NSURLErrorNetworkConnectionLost));
    return start(run->loop, run);
  }
  progress_ = 1;
  run->isComplete = true;
  DispatchQueue::globalQueue(DispatchQueuePriorityBackground)->async([self = Ref<QWWebRequest>(this), run] {
    self->convertResponse(run);
  });
}

void QWWebRequest::connectionDidFailWithError(const Ref<NSURLConnection>& connection, const Ref<NSError>& error) {
  auto run = activeRunOf(connection);
  if (!run || (error->code() == NSURLErrorTimedOut && retryAfterTimeout(run))) return;
  run->file = nullptr;
  reportResult(run, nullptr, error);
}
// Repeats only downloads and GET requests, because other requests could change something on the server twice.
bool QWWebRequest::retryAfterTimeout(const RunRef& run) {
  constexpr uint64_t maximumRetries = 3;
  if (!downloadPath_ && !equal(request_->HTTPMethod(), "GET")) return false;
  if (retries_++ >= maximumRetries) return false;
  run->file = nullptr;
  start(run->loop, run);
  return true;
}

// ---- the result

void QWWebRequest::convertResponse(const RunRef& run) {
  Ref<NSError> error;
  Object value, transformed;
  try {
    if (currentRun() == run) value = QWWebDataConverter::convertDataFromResponseError(run->data, run->response, &error);
    if (auto transform = transformBlock(); transform && !error && currentRun() == run) transformed = transform(value);
  } catch (const std::exception& e) {  // the transform may not expect such a response
    NSError::report(&error, NSURLErrorDomain, NSURLErrorCannotDecodeContentData, e.what());
  }
  // The original value is destroyed on this thread, so the main thread needn't wait for that.
  reportResult(run, transformed ? transformed : value, error);
}

void QWWebRequest::reportResult(const RunRef& run, const Object& value, const Ref<NSError>& error) {
  DispatchQueue::mainQueue()->async([self = Ref<QWWebRequest>(this), run, value, error] {
    if (!self->markEnded(run)) return;
    QWNetworkActivityManager::defaultManager()->removeNetworkActivityForObject(self);
    if (auto manager = self->manager_.get()) manager->requestDidFinish(self);
    if (auto completion = self->completionBlock()) completion(value, run->response, error);
    auto delegate = self->delegate();
    if (!delegate) return;
    if (error)
      delegate->connectionDidFailWithError(run->connection, error);
    else
      delegate->connectionDidFinishLoading(run->connection);
  });
}
