// Downloads files into the caches folder and identifies them by their file names. Data is written to a temporary file
// until the download is complete. If the network connection is lost, the download can continue later.
#pragma once
#include "framework/Classes/Network/QWWebRequest.h"

inline constexpr char QWDownloadManagerDownloadDidFinishNotification[] =
    "QWDownloadManagerDownloadDidFinishNotification";  // user info: "name", "url", "file"
inline constexpr char QWDownloadManagerDownloadDidFailNotification[] =
    "QWDownloadManagerDownloadDidFailNotification";  // user info: "error", "name", "url"

class QWDownloadManager : public NSObject {
  OBJECT(QWDownloadManager, NSObject)
  static Ref<QWDownloadManager> sharedManager();
  void init() override { downloaders_ = make<NSMutableDictionary>(); }

  // Starts a download. Returns null if the file already exists, if its download is running, or if the name isn't a
  // valid file name.
  Ref<QWWebRequest> downloadContentOfURLFileName(const Ref<NSURL>& url, const String& name);
  void resumeAllDownloads();  // continues interrupted downloads, also those from earlier runs of the program
  void abortDownload(const Ref<QWWebRequest>& request);

  PROPERTY(MutableDictionary, downloaders, setDownloaders)  // running requests by file name
  Ref<QWWebRequest> downloaderForName(const String& name) const;
  Ref<NSURL> fileURLForName(const String& name) const;  // null until the download is complete

  String defaultDirectoryPath() const;
  String filePathForName(const String& name) const;
  String temporaryFilePathForName(const String& name) const;
  String metaFilePathForName(const String& name) const;

  bool metadataExistsForName(const String& name) const;
  bool createMetadataForNameContent(const String& name, const Dictionary& content) const;  // false if it exists already
  Object readMetadataForName(const String& name) const;

  // These functions are called at the end of a download.
  void downloaderDidReceiveResponse(const Ref<QWWebRequest>& request, const Ref<NSHTTPURLResponse>& response);
  void downloaderDidFinish(const Ref<QWWebRequest>& request);
  void downloaderDidFailWithError(const Ref<QWWebRequest>& request, const Ref<NSError>& error);

 private:
  void prepareTemporaryFile(const Ref<NSURL>& url, const String& name) const;
  void deleteTemporaryFiles(const String& name) const;
  void finishDownload(const Ref<QWWebRequest>& request, const Ref<NSHTTPURLResponse>& response, Ref<NSError> error);
  bool moveToFinalPath(const String& name, Ref<NSError>* error) const;
  void postNotification(const char* notification, const Ref<QWWebRequest>& request, const char* key,
                        const Object& value);
};

// Returns the file name of a download, without the extension of its temporary file.
String downloadName(const QWWebRequest& request);
