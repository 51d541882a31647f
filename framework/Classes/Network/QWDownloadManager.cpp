#include "framework/Classes/Network/QWDownloadManager.h"

#include "framework/Classes/Foundation/Public/Helpers/Objects/NSObject+QWNSObjectJSON.h"
#include "framework/Classes/Foundation/Public/Helpers/Objects/QWDebugLog.h"
#include "platform/Foundation/Files/NSFileManager.h"
#include "platform/Foundation/NSNotificationCenter.h"
#include "platform/Foundation/RunLoops/DispatchQueue.h"

IMPLEMENT(QWDownloadManager)

Ref<QWDownloadManager> QWDownloadManager::sharedManager() {
  static auto& one = *new Ref<QWDownloadManager>(make<QWDownloadManager>());
  return one;
}

static Ref<NSFileManager> files() { return NSFileManager::defaultManager(); }

// ---- names and files

static constexpr char temporary[] = "inprogress", meta[] = "md";

static bool isFileName(const String& name) {
  return name && name->length() && !name->containsString("/") && !name->containsString(std::string_view("\0", 1)) &&
         !name->isEqualToString(".") && !name->isEqualToString("..");
}
String downloadName(const QWWebRequest& request) {
  auto path = request.downloadPath();
  return path ? path->lastPathComponent()->stringByDeletingPathExtension() : nullptr;
}

String QWDownloadManager::defaultDirectoryPath() const { return NSSearchPathForDirectory(NSCachesDirectory); }
String QWDownloadManager::filePathForName(const String& name) const {
  return defaultDirectoryPath()->stringByAppendingPathComponent(name);
}
String QWDownloadManager::temporaryFilePathForName(const String& name) const {
  return filePathForName(name)->stringByAppendingPathExtension(temporary);
}
String QWDownloadManager::metaFilePathForName(const String& name) const {
  return filePathForName(name)->stringByAppendingPathExtension(meta);
}
Ref<NSURL> QWDownloadManager::fileURLForName(const String& name) const {
  auto path = filePathForName(name);
  return files()->fileExistsAtPath(path) ? NSURL::fileURLWithPath(path) : nullptr;
}
Ref<QWWebRequest> QWDownloadManager::downloaderForName(const String& name) const {
  return as<QWWebRequest>(downloaders_->objectForKey(name));
}

bool QWDownloadManager::metadataExistsForName(const String& name) const {
  return files()->fileExistsAtPath(metaFilePathForName(name));
}
bool QWDownloadManager::createMetadataForNameContent(const String& name, const Dictionary& content) const {
  if (metadataExistsForName(name)) return false;
  return make<NSData>(JSONRepresentation(*content)->utf8())->writeToFileAtomically(metaFilePathForName(name));
}
Object QWDownloadManager::readMetadataForName(const String& name) const {
  auto data = NSData::dataWithContentsOfFile(metaFilePathForName(name));
  return data ? objectFromJSONData(data) : nullptr;
}
static String entry(const Object& metadata, const char* key) {
  auto dictionary = as<NSDictionary>(metadata);
  return dictionary ? as<NSString>(dictionary[key]) : nullptr;
}

// ---- starting

Ref<QWWebRequest> QWDownloadManager::downloadContentOfURLFileName(const Ref<NSURL>& url, const String& name) {
  if (!url || !isFileName(name)) return QWDebugLog(this, "%@ can't be downloaded as %@", url, name), nullptr;
  if (auto file = fileURLForName(name)) {
    NSNotificationCenter::defaultCenter()->postNotificationNameObjectUserInfo(
        QWDownloadManagerDownloadDidFinishNotification, this,
        dictionaryOf({{"name", name}, {"url", url}, {"file", file}}));
    return {};
  }
  if (downloaderForName(name)) return {};
  forgetAnotherAddress(url, name);
  auto request = make<QWWebRequest>(url, nullptr, temporaryFilePathForName(name), QWWebRequestCompletion());
  if (auto length = entry(readMetadataForName(name), "length")) request->expectWholeLength(length->integerValue());
  auto manager = Weak<QWDownloadManager>(this);
  request->setCompletionBlock([manager, weak = Weak<QWWebRequest>(request)](auto&, auto& response, auto& error) {
    auto self = manager.get();
    auto ended = weak.get();
    if (self && ended) self->end(ended, response, error);
  });
  request->setGiveUpBlock([manager, name] {  // it can be started again
    if (auto self = manager.get()) self->downloaders()->removeObjectForKey(name);
  });
  request->setDelegate(this);
  downloaders_->setObjectForKey(request, name);
  keepMetadata(request, nullptr);  // the program may end before the download does
  request->start();
  return request;
}

// What another address has begun can't be continued, nor what came from nobody knows where.
void QWDownloadManager::forgetAnotherAddress(const Ref<NSURL>& url, const String& name) const {
  if (equal(entry(readMetadataForName(name), "url"), url->absoluteString())) return;
  files()->removeItemAtPath(temporaryFilePathForName(name));
  files()->removeItemAtPath(metaFilePathForName(name));
}

void QWDownloadManager::resumeAllDownloads() {
  auto folder = defaultDirectoryPath();
  auto names = files()->contentsOfDirectoryAtPath(folder);
  if (!names) return;
  for (auto& file : names) {
    if (!as<NSString>(file)->hasSuffix(std::string(".") + meta)) continue;
    auto name = as<NSString>(file)->stringByDeletingPathExtension();
    auto metadata = readMetadataForName(name);
    auto url = NSURL::URLWithString(entry(metadata, "url"));
    if (url && equal(entry(metadata, "filename"), name)) downloadContentOfURLFileName(url, name);  // others aren't ours
  }
}

void QWDownloadManager::abortDownload(const Ref<QWWebRequest>& request) {
  auto name = downloadName(*request);
  request->cancel();
  for (auto& path : {temporaryFilePathForName(name), metaFilePathForName(name)})
    if (files()->fileExistsAtPath(path) && !files()->removeItemAtPath(path)) assertionFailure("Could not delete file");
  downloaders_->removeObjectForKey(name);
}

// ---- what is known of a file that isn't whole

void QWDownloadManager::keepMetadata(const Ref<QWWebRequest>& request, const Ref<NSHTTPURLResponse>& response) const {
  auto name = downloadName(*request);
  auto range = response ? response->contentRange() : std::nullopt;
  auto whole = format("%lld", range ? range->whole : response ? response->expectedContentLength() : 0);
  // The rest of this file must not be taken for the rest of the one that the server had before.
  if (response && !equal(entry(readMetadataForName(name), "length"), whole))
    files()->removeItemAtPath(metaFilePathForName(name));
  createMetadataForNameContent(
      name, dictionaryOf({{"url", request->URL()->absoluteString()}, {"length", whole}, {"filename", name}}));
}

void QWDownloadManager::connectionDidReceiveResponse(const Ref<NSURLConnection>& connection,
                                                     const Ref<NSURLResponse>& response) {
  auto head = as<NSHTTPURLResponse>(response);
  if (head->statusCode() >= 400) return;
  DispatchQueue::mainQueue()->async([self = Ref<QWDownloadManager>(this), connection, head] {
    for (auto& [name, value, hash] : self->downloaders())
      if (auto request = as<QWWebRequest>(value); request->connection() == connection)
        self->keepMetadata(request, head);
  });
}

// ---- the end

void QWDownloadManager::end(const Ref<QWWebRequest>& request, const Ref<NSHTTPURLResponse>& response,
                            Ref<NSError> error) {
  downloaderDidReceiveResponse(request, response);
  auto name = downloadName(*request);
  auto status = response ? response->statusCode() : 0;
  // A file that was whole already is still there, whatever the status.
  if (!error && !files()->fileExistsAtPath(request->downloadPath()))
    NSError::report(&error, NSURLErrorDomain, NSURLErrorBadServerResponse,
                    NSHTTPURLResponse::localizedStringForStatusCode(status));
  if (error || !moveIntoPlace(name, &error)) return downloaderDidFailWithError(request, error);
  downloaderDidFinish(request);
}
bool QWDownloadManager::moveIntoPlace(const String& name, Ref<NSError>* error) const {
  return files()->moveItemAtPathToPath(temporaryFilePathForName(name), filePathForName(name), error) &&
         (!metadataExistsForName(name) || files()->removeItemAtPath(metaFilePathForName(name), error));
}

void QWDownloadManager::downloaderDidReceiveResponse(const Ref<QWWebRequest>& request,
                                                     const Ref<NSHTTPURLResponse>& response) {
  auto length = response ? response->expectedContentLength() : 0;
  QWDebugLog(this, "didReceiveResponse %ld <%lld bytes>", response ? response->statusCode() : 0, length);
  keepMetadata(request, response);
}

void QWDownloadManager::tell(const char* notification, const Ref<QWWebRequest>& request, const char* key,
                             const Object& value) {
  auto name = downloadName(*request);
  NSNotificationCenter::defaultCenter()->postNotificationNameObjectUserInfo(
      notification, this, dictionaryOf({{"name", name}, {"url", request->URL()}, {key, value}}));
  if (downloaderForName(name) == request) downloaders_->removeObjectForKey(name);
}
void QWDownloadManager::downloaderDidFinish(const Ref<QWWebRequest>& request) {
  tell(QWDownloadManagerDownloadDidFinishNotification, request, "file", fileURLForName(downloadName(*request)));
}
void QWDownloadManager::downloaderDidFailWithError(const Ref<QWWebRequest>& request, const Ref<NSError>& error) {
  QWDebugLog(this, "didFailWithError %@", error);
  tell(QWDownloadManagerDownloadDidFailNotification, request, "error", error);
  if (error->code() == NSURLErrorNotConnectedToInternet || error->code() == NSURLErrorNetworkConnectionLost) return;
  auto name = downloadName(*request);
  files()->removeItemAtPath(temporaryFilePathForName(name));
  files()->removeItemAtPath(metaFilePathForName(name));
}
