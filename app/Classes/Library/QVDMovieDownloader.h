// Downloads a film, with its captions, to be watched without a network. It is its own delegate: when the film is there,
// it gets its date, and the document is saved. After a failure it goes on by itself, first soon, then less often,
// unless that can't help. Where the film is refused, the catalogue may know another address for it.
#pragma once
#include "app/Classes/Framework/GrowingPause.h"
#include "app/Classes/Library/QVDDownloader.h"
#include "app/Classes/Records/QVDMovie.h"

class QWFeedSource;

class QVDMovieDownloader : public QVDDownloader, public QVDDownloaderDelegate {
  OBJECT(QVDMovieDownloader, QVDDownloader)
  // Started already. A film that was interrupted goes on where its file ends.
  static Ref<QVDMovieDownloader> downloaderWithMovie(const Ref<QVDMovie>& movie);
  static Ref<NSURL> localURLForMovie(const Ref<QVDMovie>& movie);
  // A rented film goes with its rental, whenever that becomes known and whatever becomes of it afterwards.
  static void updateRentalDate(const Ref<QVDMovie>& movie);
  void init() override;
  void dealloc() override;

  PROPERTY(Weak<QVDMovie>, movie, setMovie)  // the list of downloaded films holds it
  PROPERTY(uint64_t, backgroundTaskID, setBackgroundTaskID)
  PROPERTY(String, obstacle, setObstacle)  // what the viewer has to know before it can go on: the key of a text

  void resumeDownload();                                    // now, if it doesn't run
  void onNotification(const Object&) { resumeDownload(); }  // the network or the viewer is back
  OPERATION("onNotification:", onNotification)

  bool isEqual(const Object& other) const override;  // also to its film

  void downloaderDidReceivedLength(const Ref<QVDDownloader>& downloader, uint64_t length) override;
  void downloaderProgress(const Ref<QVDDownloader>&, float) override;
  void downloaderDidDownloadContent(const Ref<QVDDownloader>& downloader, const Object& content) override;
  void downloaderDidFailWithError(const Ref<QVDDownloader>& downloader, const Ref<NSError>& error) override;

 private:
  void fetchCaptions();
  void fetchStream();
  bool canContinueFile() const;
  bool canResume() const;
  void stopOrRetryLater(const char* obstacle);
  void requestNewURL(const NSError& refusal);
  void downloadFromNewURL(const Ref<NSNumber>& quality);
  void beginBackgroundTask();
  void endBackgroundTask();

  GrowingPause retryDelay_;
  Ref<QWFeedSource> detailsSource_;  // of the film, with its next address
  bool hasRequestedURL_ = false;     // for it, since something has come
  bool isNewFile_ = false;           // of which the archive knows nothing yet
};
