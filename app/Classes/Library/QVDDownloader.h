// Downloads a file. At most four downloads run at the same time. A partial file is continued, also after a timeout.
#pragma once
#include "app/Classes/Framework/QVDWebRequest.h"

class QVDDownloader;

class QVDDownloaderDelegate {
 public:
  using Downloader = const Ref<QVDDownloader>&;
  virtual void downloaderDidReceivedLength(Downloader, uint64_t) {}  // of the complete file
  virtual void downloaderProgress(Downloader, float) {}
  virtual void downloaderDidDownloadContent(Downloader, const Object&) {}  // the file is complete; the object is null
  virtual void downloaderDidFailWithError(Downloader, const Ref<NSError>&) {}

 protected:
  ~QVDDownloaderDelegate() = default;
};

class QVDDownloader : public NSObject, public QVDWebRequestDelegate {
  OBJECT(QVDDownloader, NSObject)
  void init(const Ref<QVDDownloaderDelegate>& delegate);
  void dealloc() override;

  void downloadContentOfURLToLocalURL(const Ref<NSURL>& remoteURL, const Ref<NSURL>& localURL);
  // Set these before continuing a partial file: the length of the complete file, and the ETag or date that identifies
  // its version.
  void setExpectedLength(uint64_t length) { file_.length = int64_t(length); }
  void setVersion(const String& version) { file_.version = version; }
  const PartialDownload& file() const { return file_; }
  void retry();
  void cancel();

  PROPERTY(Ref<QVDWebRequest>, request, setRequest)
  PROPERTY(Weak<QVDDownloaderDelegate>, delegate, setDelegate)
  PROPERTY(Ref<NSURL>, remoteURL, setRemoteURL)
  PROPERTY(Ref<NSURL>, localURL, setLocalURL)
  PROPERTY(Ref<NSNumber>, progress, setProgress)  // from 0 to 1

  Object copy() const override { return self(); }  // allows use as a key

  void requestDidReceivePartialDataProgress(const Ref<QVDWebRequest>& request, const Data& data,
                                            float progress) override;
  void requestDidFinishLoading(const Ref<QVDWebRequest>& request) override;
  void requestDidFailWithError(const Ref<QVDWebRequest>& request, const Ref<NSError>& error) override;

 private:
  void updateProgress();
  void updateFileInfoFrom(const Ref<NSHTTPURLResponse>& answer);

  uint64_t receivedLength_ = 0;  // including the part that the file already had
  PartialDownload file_;
  Ref<NSHTTPURLResponse> response_;  // the last response whose data was written to the file
};
