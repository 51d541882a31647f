// Downloads a film and its captions, so that it can be watched without a network. It is its own delegate: when the
// download is complete, it sets the film's date and saves the document. After a failure it tries again with growing
// delays, unless that can't help. If the server refuses the film, a new URL is requested from the catalogue.
#pragma once
#include "app/Classes/Framework/GrowingPause.h"
#include "app/Classes/Library/QVDDownloader.h"
#include "app/Classes/Records/QVDMovie.h"

class QWFeedSource;

class QVDMovieDownloader : public QVDDownloader, public QVDDownloaderDelegate {
  OBJECT(QVDMovieDownloader, QVDDownloader)
  // Creates a downloader and starts it. A partial download is continued.
  static Ref<QVDMovieDownloader> downloaderWithMovie(const Ref<QVDMovie>& movie);
  static Ref<NSURL> localURLForMovie(const Ref<QVDMovie>& movie);
  // Makes a rented film expire together with the member's rental. If that isn't listed, the last known date stays. It
  // also stays if it is later, since another member may have logged in, whose own rental of the film ends earlier.
  static void updateRentalDate(const Ref<QVDMovie>& movie);
  // Stores the captions in the viewer's language, unless the film has them already.
  static void fetchCaptions(const Ref<QVDMovie>& movie);
  void init() override;
  void dealloc() override;

  PROPERTY(Weak<QVDMovie>, movie, setMovie)  // retained by the list of downloaded films
  PROPERTY(uint64_t, backgroundTaskID, setBackgroundTaskID)
  PROPERTY(String, obstacle, setObstacle)  // key of the text that tells the viewer why the download has stopped

  void resumeDownload();                                    // if it has stopped and there is a network
  void onNotification(const Object&) { resumeDownload(); }  // the network or the viewer is back
  OPERATION("onNotification:", onNotification)

  bool isEqual(const Object& other) const override;  // a downloader also equals its film

  void downloaderDidReceivedLength(const Ref<QVDDownloader>& downloader, uint64_t length) override;
  void downloaderProgress(const Ref<QVDDownloader>&, float) override;
  void downloaderDidDownloadContent(const Ref<QVDDownloader>& downloader, const Object& content) override;
  void downloaderDidFailWithError(const Ref<QVDDownloader>& downloader, const Ref<NSError>& error) override;

 private:
  void fetchStream();
  bool canContinuePartialFile() const;
  bool canResume() const;
  void stopOrRetryLater(const char* obstacle);
  void requestNewURL(const NSError& refusal);
  void downloadFromNewURL(const Ref<NSNumber>& quality);
  void beginBackgroundTask();
  void endBackgroundTask();

  GrowingPause retryDelay_;
  Ref<QWFeedSource> detailsSource_;  // fetches the film's new URL
  bool hasRequestedURL_ = false;     // since data last arrived or the download was resumed
  bool isNewFile_ = false;           // not in the archive yet
};
