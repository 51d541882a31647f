#include "app/Classes/Library/QVDDownloader.h"

#include <algorithm>

#include "app/Classes/Framework/ZUVOdeearance.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindingContext.h"
#include "platform/Foundation/Files/NSFileManager.h"
#include "platform/Foundation/RunLoops/NSOperationQueue.h"

IMPLEMENT(QVDDownloader)

void QVDDownloader::init(const Ref<QVDDownloaderDelegate>& delegate) {
  setDelegate(delegate);
  setProgress(as<NSNumber>(box(0.0f)));
}
void QVDDownloader::dealloc() {
  clearBindingsContext(this);
  cancel();
}

static Ref<NSOperationQueue> downloads() {
  static auto& queue = *new Ref<NSOperationQueue>([] {
    auto queue = make<NSOperationQueue>();
    queue->setMaxConcurrentOperationCount(size_t(ZUVOdeearance::maximumConcurrentDownloads()));
    return queue;
  }());
  return queue;
}

void QVDDownloader::downloadContentOfURLToLocalURL(const Ref<NSURL>& remoteURL, const Ref<NSURL>& localURL) {
  cancel();
  if (!localURL || !localURL->isFileURL())
    return assertionFailure(format("%@ : Try to download %@ to %@ which is not a file URL.", "QVDDownloaderErrorDomain",
                                   remoteURL, localURL)
                                ->utf8());
  setRemoteURL(remoteURL);
  setLocalURL(localURL);
  auto request = QVDWebRequest::requestWithURL(remoteURL);
  if (!request) return;
  request->setDelegate(this);
  receivedLength_ = NSFileManager::defaultManager()->fileSizeAtPath(localURL->path());
  if (receivedLength_)
    request->setHeaders(dictionaryOf({{"Range", PartialDownload::rangeHeaderAfter(receivedLength_)}}));
  request->setDestinationAllowOverwrite(localURL->path(), !receivedLength_);
  request->setDestinationFile(file_);
  request->setRefusesPages(true);
  updateProgress();
  setRequest(request);
  downloads()->addOperation(request);
}
void QVDDownloader::retry() {
  if (file_.mustRestart()) NSFileManager::defaultManager()->removeItemAtPath(localURL()->path());
  downloadContentOfURLToLocalURL(remoteURL(), localURL());
}
void QVDDownloader::cancel() {
  auto previous = request();
  if (!previous) return;
  setRequest(nullptr);
  previous->setDelegate(nullptr);
  previous->cancel();
}

void QVDDownloader::updateProgress() {
  auto whole = double(file_.length);
  auto part = whole > 0 ? std::min(double(receivedLength_) / whole, 1.0) : 0;
  setProgress(as<NSNumber>(box(float(part))));
}

// ---- request delegate. Calls of previous requests are ignored.

// Called with the first data of a response. Only then does the file get the length and the version that the response
// names.
void QVDDownloader::updateFileInfoFrom(const Ref<NSHTTPURLResponse>& answer) {
  response_ = answer;
  auto range = answer->contentRange();
  receivedLength_ = range ? uint64_t(range->first) : 0;
  file_.update(*answer);
  if (auto delegate = this->delegate())
    delegate->downloaderDidReceivedLength(this, uint64_t(std::max<int64_t>(file_.length, 0)));
}
void QVDDownloader::requestDidReceivePartialDataProgress(const Ref<QVDWebRequest>& from, const Data& data,
                                                         float progress) {
  if (from != request() || !QVDWebRequest::isFileStatus(from->response()->statusCode())) return;
  if (response_ != from->response()) updateFileInfoFrom(from->response());
  receivedLength_ += data->length();
  updateProgress();
  if (auto delegate = this->delegate()) delegate->downloaderProgress(this, progress);
}
void QVDDownloader::requestDidFinishLoading(const Ref<QVDWebRequest>& from) {
  if (from != request()) return;
  if (!from->isDestinationComplete())
    return requestDidFailWithError(from, QVDWebRequest::errorForStatusCode(from->response()->statusCode()));
  setProgress(as<NSNumber>(box(1.0f)));
  if (auto delegate = this->delegate()) delegate->downloaderDidDownloadContent(this, nullptr);
}
void QVDDownloader::requestDidFailWithError(const Ref<QVDWebRequest>& from, const Ref<NSError>& error) {
  if (from != request()) return;
  NSLog("QVDDownloader didFailWithError %@", error);
  if (error->code() == NSURLErrorTimedOut && equal(error->domain(), NSURLErrorDomain)) return retry();
  if (auto delegate = this->delegate()) delegate->downloaderDidFailWithError(this, error);
}
