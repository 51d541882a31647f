#include "framework/Classes/Network/QWDownloadManager.h"

#include <mutex>

#include "framework/Classes/Foundation/Public/Helpers/Objects/NSObject+QWNSObjectJSON.h"
#include "framework/Classes/Foundation/Public/Helpers/Objects/QWDebugLog.h"
#include "platform/Foundation/Files/NSFileManager.h"
#include "platform/Foundation/NSNotificationCenter.h"

IMPLEMENT(QWDownloadManager)

Ref<QWDownloadManager> QWDownloadManager::sharedManager() {
  static auto& manager = *new Ref<QWDownloadManager>(make<QWDownloadManager>());
  return manager;
}

static Ref<NSFileManager> fileManager() { return NSFileManager::defaultManager(); }

// ---- names and files

static constexpr char temporaryExtension[] = "inprogress", metadataExtension[] = "md";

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
  return filePathForName(name)->stringByAppendingPathExtension(temporaryExtension);
}
String QWDownloadManager::metaFilePathForName(const String& name) const {
  return filePathForName(name)->stringByAppendingPathExtension(metadataExtension);
}
Ref<NSURL> QWDownloadManager::fileURLForName(const String& name) const {
  auto path = filePathForName(name);
  return fileManager()->fileExistsAtPath(path) ? NSURL::fileURLWithPath(path) : nullptr;
}
Ref<QWWebRequest> QWDownloadManager::downloaderForName(const String& name) const {
  return as<QWWebRequest>(downloaders_->objectForKey(name));
}

bool QWDownloadManager::metadataExistsForName(const String& name) const {
  return fileManager()->fileExistsAtPath(metaFilePathForName(name));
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

// ---- metadata of incomplete files

static constexpr char isMovedKey[] = "inplace";  // marks a file that was moved to its final path, or is about to be

static bool isMetadataOf(const String& name, const Object& metadata) {
  return equal(entry(metadata, "filename"), name);
}
static Dictionary metadata(const String& name, const Ref<NSURL>& url, const PartialDownload& file) {
  auto entries = make<NSMutableDictionary>();
  entries->addEntriesFromDictionary(
      dictionaryOf({{"url", url->absoluteString()}, {"length", format("%lld", file.length)}, {"filename", name}}));
  if (file.version) entries->setObjectForKey(file.version, "version");
  return entries;
}
static PartialDownload partialDownloadFrom(const Object& metadata) {
  auto length = entry(metadata, "length");
  return {length ? length->integerValue() : 0, entry(metadata, "version")};
}

// Connections write metadata on their own thread. They do so before new data is written, because the program may end at
// any time. The lock ensures that no metadata is written after the download has ended.
static std::mutex& metadataLock() {
  static auto& lock = *new std::mutex;
  return lock;
}
static void saveMetadataOnProgress(const Ref<QWWebRequest>& request, const String& name, const String& path) {
  request->setFileBlock([weak = Weak<QWWebRequest>(request), name, path](const PartialDownload& file) {
    std::lock_guard guard(metadataLock());
    if (auto running = weak.get(); running && !running->isCancelled())
      writeMetadata(metadata(name, running->URL(), file), path);
  });
}
void QWDownloadManager::deleteTemporaryFiles(const String& name) const {
  std::lock_guard guard(metadataLock());
  for (auto& path : {temporaryFilePathForName(name), metaFilePathForName(name)})
    if (fileManager()->fileExistsAtPath(path) && !fileManager()->removeItemAtPath(path))
      assertionFailure("Could not delete file");
}

// ---- starting

Ref<QWWebRequest> QWDownloadManager::downloadContentOfURLFileName(const Ref<NSURL>& url, const String& name) {
  if (!url || !isFileName(name)) return QWDebugLog(this, "%@ can't be downloaded as %@", url, name), nullptr;
  if (auto file = fileURLForName(name)) {
    if (!downloaderForName(name) && isMetadataOf(name, readMetadataForName(name)))
      deleteTemporaryFiles(name);  // the program ended before it could delete the metadata
    NSNotificationCenter::defaultCenter()->postNotificationNameObjectUserInfo(
        QWDownloadManagerDownloadDidFinishNotification, this,
        dictionaryOf({{"name", name}, {"url", url}, {"file", file}}));
    return {};
  }
  if (downloaderForName(name)) return {};
  prepareTemporaryFile(url, name);
  auto request = make<QWWebRequest>(url, nullptr, temporaryFilePathForName(name), QWWebRequestCompletion());
  request->expectFile(partialDownloadFrom(readMetadataForName(name)));
  saveMetadataOnProgress(request, name, metaFilePathForName(name));
  auto manager = Weak<QWDownloadManager>(this);
  request->setCompletionBlock([manager, weak = Weak<QWWebRequest>(request)](auto&, auto& response, auto& error) {
    auto self = manager.get();
    auto ended = weak.get();
    if (self && ended) self->finishDownload(ended, response, error);
  });
  request->setAbandonedBlock([manager, name] {  // so that the download can be started again
    if (auto self = manager.get()) self->downloaders()->removeObjectForKey(name);
  });
  downloaders_->setObjectForKey(request, name);
  request->start();
  return request;
}

// Deletes the temporary file if it can't be continued, because it comes from another address, or because neither its
// length nor its version is known. The old metadata is overwritten, not deleted first, so it always exists, even if the
// program ends here.
void QWDownloadManager::prepareTemporaryFile(const Ref<NSURL>& url, const String& name) const {
  auto saved = readMetadataForName(name);
  if (equal(entry(saved, "url"), url->absoluteString()) && partialDownloadFrom(saved).canBeContinued()) return;
  fileManager()->removeItemAtPath(temporaryFilePathForName(name));
  writeMetadata(metadata(name, url, {}), metaFilePathForName(name));
}

void QWDownloadManager::resumeAllDownloads() {
  auto folder = defaultDirectoryPath();
  auto names = fileManager()->contentsOfDirectoryAtPath(folder);
  if (!names) return;
  for (auto& file : names) {
    if (!as<NSString>(file)->hasSuffix(std::string(".") + metadataExtension)) continue;
    auto name = as<NSString>(file)->stringByDeletingPathExtension();
    auto metadata = readMetadataForName(name);
    auto url = NSURL::URLWithString(entry(metadata, "url"));
    if (!url || !isMetadataOf(name, metadata)) continue;
    bool wasDeleted = entry(metadata, isMovedKey) && !fileURLForName(name) &&
                      !fileManager()->fileExistsAtPath(temporaryFilePathForName(name));
    wasDeleted ? deleteTemporaryFiles(name) : void(downloadContentOfURLFileName(url, name));
  }
}

void QWDownloadManager::abortDownload(const Ref<QWWebRequest>& request) {
  auto name = downloadName(*request);
  request->cancel();
  deleteTemporaryFiles(name);
  downloaders_->removeObjectForKey(name);
}

// ---- the end of a download

void QWDownloadManager::finishDownload(const Ref<QWWebRequest>& request, const Ref<NSHTTPURLResponse>& response,
                                       Ref<NSError> error) {
  downloaderDidReceiveResponse(request, response);
  auto name = downloadName(*request);
  auto status = response ? response->statusCode() : 0;
  // After an error status, the request has deleted the temporary file. The status itself isn't checked, because 416 can
  // mean that the file was already complete.
  if (!error && !fileManager()->fileExistsAtPath(request->downloadPath()))
    NSError::report(&error, NSURLErrorDomain, NSURLErrorBadServerResponse,
                    NSHTTPURLResponse::localizedStringForStatusCode(status));
  if (error || !moveToFinalPath(name, &error)) return downloaderDidFailWithError(request, error);
  downloaderDidFinish(request);
}
// The metadata is marked first, because the program may end after each step. The mark prevents a file that the user
// deletes later from being downloaded again.
bool QWDownloadManager::moveToFinalPath(const String& name, Ref<NSError>* error) const {
  if (auto metadata = as<NSDictionary>(readMetadataForName(name))) {
    auto marked = as<NSMutableDictionary>(metadata->mutableCopy());
    marked->setObjectForKey("1", isMovedKey);
    writeMetadata(marked, metaFilePathForName(name));
  }
  return fileManager()->moveItemAtPathToPath(temporaryFilePathForName(name), filePathForName(name), error) &&
         (!metadataExistsForName(name) || fileManager()->removeItemAtPath(metaFilePathForName(name), error));
}

void QWDownloadManager::downloaderDidReceiveResponse(const Ref<QWWebRequest>& request,
                                                     const Ref<NSHTTPURLResponse>& response) {
  auto length = response ? response->expectedContentLength() : 0;
  QWDebugLog(this, "didReceiveResponse %ld <%lld bytes>", response ? response->statusCode() : 0, length);
  PartialDownload file;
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
  if (!downloaderForName(name))
    deleteTemporaryFiles(name);  // an observer of the notification may have started the download again
}
