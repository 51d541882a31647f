#include "framework/Classes/Network/QWDownloadManager.h"

#include <mutex>

#include "framework/Classes/Foundation/Public/Helpers/Objects/NSObject+QWNSObjectJSON.h"
#include "framework/Classes/Foundation/Public/Helpers/Objects/QWDebugLog.h"
#include "platform/Foundation/Files/NSFileManager.h"
#include "platform/Foundation/NSNotificationCenter.h"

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
static bool writeMetadata(const Dictionary& metadata, const String& path) {
  return make<NSData>(JSONRepresentation(*metadata)->utf8())->writeToFileAtomically(path);
}
bool QWDownloadManager::createMetadataForNameContent(const String& name, const Dictionary& content) const {
  return !metadataExistsForName(name) && writeMetadata(content, metaFilePathForName(name));
}
Object QWDownloadManager::readMetadataForName(const String& name) const {
  auto data = NSData::dataWithContentsOfFile(metaFilePathForName(name));
  return data ? objectFromJSONData(data) : nullptr;
}
static String entry(const Object& metadata, const char* key) {
  auto dictionary = as<NSDictionary>(metadata);
  return dictionary ? as<NSString>(dictionary[key]) : nullptr;
}

// ---- what is known of a file that isn't whole

static constexpr char isInPlace[] = "inplace";  // or about to be moved there

static bool isOurs(const String& name, const Object& metadata) { return equal(entry(metadata, "filename"), name); }
static Dictionary metadata(const String& name, const Ref<NSURL>& url, const ContinuedFile& file) {
  auto all = make<NSMutableDictionary>();
  all->addEntriesFromDictionary(
      dictionaryOf({{"url", url->absoluteString()}, {"length", format("%lld", file.length)}, {"filename", name}}));
  if (file.version) all->setObjectForKey(file.version, "version");
  return all;
}
static ContinuedFile knownFile(const Object& metadata) {
  auto length = entry(metadata, "length");
  return {length ? length->integerValue() : 0, entry(metadata, "version")};
}

// Connections write metadata from their thread: before a file gets anything, since the program may end at any time, but
// never after the download has ended.
static std::mutex& metadataLock() {
  static auto& lock = *new std::mutex;
  return lock;
}
static void keepMetadata(const Ref<QWWebRequest>& request, const String& name, const String& path) {
  request->setFileBlock([weak = Weak<QWWebRequest>(request), name, path](const ContinuedFile& file) {
    std::lock_guard guard(metadataLock());
    if (auto running = weak.get(); running && !running->isCancelled())
      writeMetadata(metadata(name, running->URL(), file), path);
  });
}
void QWDownloadManager::deleteTemporaryFiles(const String& name) const {
  std::lock_guard guard(metadataLock());
  for (auto& path : {temporaryFilePathForName(name), metaFilePathForName(name)})
    if (files()->fileExistsAtPath(path) && !files()->removeItemAtPath(path)) assertionFailure("Could not delete file");
}

// ---- starting

Ref<QWWebRequest> QWDownloadManager::downloadContentOfURLFileName(const Ref<NSURL>& url, const String& name) {
  if (!url || !isFileName(name)) return QWDebugLog(this, "%@ can't be downloaded as %@", url, name), nullptr;
  if (auto file = fileURLForName(name)) {
    if (!downloaderForName(name) && isOurs(name, readMetadataForName(name)))
      deleteTemporaryFiles(name);  // the program ended before
    NSNotificationCenter::defaultCenter()->postNotificationNameObjectUserInfo(
        QWDownloadManagerDownloadDidFinishNotification, this,
        dictionaryOf({{"name", name}, {"url", url}, {"file", file}}));
    return {};
  }
  if (downloaderForName(name)) return {};
  prepareTemporaryFile(url, name);
  auto request = make<QWWebRequest>(url, nullptr, temporaryFilePathForName(name), QWWebRequestCompletion());
  request->expectFile(knownFile(readMetadataForName(name)));
  keepMetadata(request, name, metaFilePathForName(name));
  auto manager = Weak<QWDownloadManager>(this);
  request->setCompletionBlock([manager, weak = Weak<QWWebRequest>(request)](auto&, auto& response, auto& error) {
    auto self = manager.get();
    auto ended = weak.get();
    if (self && ended) self->finishDownload(ended, response, error);
  });
  request->setAbandonedBlock([manager, name] {  // it can be started again
    if (auto self = manager.get()) self->downloaders()->removeObjectForKey(name);
  });
  downloaders_->setObjectForKey(request, name);
  request->start();
  return request;
}

// What another address has begun can't go on, nor can what nobody knows the version of. The metadata is replaced, never
// missing: the program may end at any time.
void QWDownloadManager::prepareTemporaryFile(const Ref<NSURL>& url, const String& name) const {
  auto known = readMetadataForName(name);
  if (equal(entry(known, "url"), url->absoluteString()) && knownFile(known).canBeContinued()) return;
  files()->removeItemAtPath(temporaryFilePathForName(name));
  writeMetadata(metadata(name, url, {}), metaFilePathForName(name));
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
    if (!url || !isOurs(name, metadata)) continue;
    bool wasDeleted = entry(metadata, isInPlace) && !fileURLForName(name) &&
                      !files()->fileExistsAtPath(temporaryFilePathForName(name));
    wasDeleted ? deleteTemporaryFiles(name) : void(downloadContentOfURLFileName(url, name));
  }
}

void QWDownloadManager::abortDownload(const Ref<QWWebRequest>& request) {
  auto name = downloadName(*request);
  request->cancel();
  deleteTemporaryFiles(name);
  downloaders_->removeObjectForKey(name);
}

// ---- the end

void QWDownloadManager::finishDownload(const Ref<QWWebRequest>& request, const Ref<NSHTTPURLResponse>& response,
                                       Ref<NSError> error) {
  downloaderDidReceiveResponse(request, response);
  auto name = downloadName(*request);
  auto status = response ? response->statusCode() : 0;
  // A file that was whole already is still there, whatever the status.
  if (!error && !files()->fileExistsAtPath(request->downloadPath()))
    NSError::report(&error, NSURLErrorDomain, NSURLErrorBadServerResponse,
                    NSHTTPURLResponse::localizedStringForStatusCode(status));
  if (error || !moveToFinalPath(name, &error)) return downloaderDidFailWithError(request, error);
  downloaderDidFinish(request);
}
// The program may end after each step: a file that is deleted later must not come back then.
bool QWDownloadManager::moveToFinalPath(const String& name, Ref<NSError>* error) const {
  if (auto known = as<NSDictionary>(readMetadataForName(name))) {
    auto marked = as<NSMutableDictionary>(known->mutableCopy());
    marked->setObjectForKey("1", isInPlace);
    writeMetadata(marked, metaFilePathForName(name));
  }
  return files()->moveItemAtPathToPath(temporaryFilePathForName(name), filePathForName(name), error) &&
         (!metadataExistsForName(name) || files()->removeItemAtPath(metaFilePathForName(name), error));
}

void QWDownloadManager::downloaderDidReceiveResponse(const Ref<QWWebRequest>& request,
                                                     const Ref<NSHTTPURLResponse>& response) {
  auto length = response ? response->expectedContentLength() : 0;
  QWDebugLog(this, "didReceiveResponse %ld <%lld bytes>", response ? response->statusCode() : 0, length);
  ContinuedFile file;
  if (response) file.update(*response);
  auto name = downloadName(*request);
  createMetadataForNameContent(name, metadata(name, request->URL(), file));
}

void QWDownloadManager::postNotification(const char* notification, const Ref<QWWebRequest>& request, const char* key,
                                         const Object& value) {
  auto name = downloadName(*request);
  NSNotificationCenter::defaultCenter()->postNotificationNameObjectUserInfo(
      notification, this, dictionaryOf({{"name", name}, {"url", request->URL()}, {key, value}}));
  if (downloaderForName(name) == request) downloaders_->removeObjectForKey(name);
}
void QWDownloadManager::downloaderDidFinish(const Ref<QWWebRequest>& request) {
  postNotification(QWDownloadManagerDownloadDidFinishNotification, request, "file",
                   fileURLForName(downloadName(*request)));
}
void QWDownloadManager::downloaderDidFailWithError(const Ref<QWWebRequest>& request, const Ref<NSError>& error) {
  QWDebugLog(this, "didFailWithError %@", error);
  postNotification(QWDownloadManagerDownloadDidFailNotification, request, "error", error);
  if (error->code() == NSURLErrorNotConnectedToInternet || error->code() == NSURLErrorNetworkConnectionLost) return;
  auto name = downloadName(*request);
  if (!downloaderForName(name)) deleteTemporaryFiles(name);  // whoever was told may have begun it anew
}
