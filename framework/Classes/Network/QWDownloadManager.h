// Downloads that are known by the names of their files, all in the folder for caches. What arrives is written beside
// its place until it is whole; a download that the network has cut can go on later.
#pragma once
#include "framework/Classes/Network/QWWebRequest.h"

inline constexpr char QWDownloadManagerDownloadDidFinishNotification[] =
    "QWDownloadManagerDownloadDidFinishNotification";  // "name", "url", "file"
inline constexpr char QWDownloadManagerDownloadDidFailNotification[] =
    "QWDownloadManagerDownloadDidFailNotification";  // "error", "name", "url"

class QWDownloadManager : public NSObject {
  OBJECT(QWDownloadManager, NSObject)
  static Ref<QWDownloadManager> sharedManager();
  void init() override { downloaders_ = make<NSMutableDictionary>(); }

  // Empty where nothing has to be started: the file is there, or on its way. A name is one part of a path.
  Ref<QWWebRequest> downloadContentOfURLFileName(const Ref<NSURL>& url, const String& name);
  void resumeAllDownloads();  // those that the network has cut, also before the last start of the program
  void abortDownload(const Ref<QWWebRequest>& request);

  PROPERTY(MutableDictionary, downloaders, setDownloaders)  // requests by name
  Ref<QWWebRequest> downloaderForName(const String& name) const;
  Ref<NSURL> fileURLForName(const String& name) const;  // empty until the file is whole

  String defaultDirectoryPath() const;
  String filePathForName(const String& name) const;
  String temporaryFilePathForName(const String& name) const;
  String metaFilePathForName(const String& name) const;

  bool metadataExistsForName(const String& name) const;
  bool createMetadataForNameContent(const String& name, const Dictionary& content) const;  // unless it exists
  Object readMetadataForName(const String& name) const;

  // The steps of a download's end.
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

String downloadName(const QWWebRequest& request);  // the name that the request's temporary file stands for
