// Continues interrupted films. After a failure, it loads the film again, either after growing pauses or when the
// network returns. If the film's URL has expired, it fetches the new one from the catalogue. The film then continues
// where it was.
#pragma once
#include "app/Classes/Films/FilmPlayback.h"
#include "app/Classes/Framework/GrowingPause.h"
#include "app/Classes/Library/QVDWebService.h"

class PlaybackRecoveryDelegate {
 public:
  virtual void filmDidUpdate() = 0;         // see FilmPlaybackDelegate
  virtual void filmWasInterrupted() = 0;    // the recovery waits for the end of a pause, or for the network
  virtual void filmDetailsDidChange() = 0;  // the film's record has received new URLs
  virtual void filmCannotContinue() = 0;

 protected:
  ~PlaybackRecoveryDelegate() = default;
};

class PlaybackRecovery : public NSObject, public FilmPlaybackDelegate {
  OBJECT(PlaybackRecovery, NSObject)
  void init() override {}
  // Becomes the delegate of `playback`. Destroying this object ends the recovery.
  void init(const Ref<FilmPlayback>& playback, const Ref<QVDMovie>& film, bool isTrailer,
            const Ref<PlaybackRecoveryDelegate>& delegate);
  void dealloc() override;

  bool isInterrupted() const { return isWaiting_ || detailsSource_; }

  void filmDidUpdate() override;
  void filmDidFail() override;
  void serverDidRejectFilm() override;
  void networkDidChange();
  OPERATION("networkDidChange", networkDidChange)

 private:
  void waitOrGiveUp(bool isServerBusy);
  void retry();
  void requestNewURL();
  void continueWithNewURL(QVDWebService::Description result, const Ref<NSNumber>& quality);
  void giveUp();

  Ref<FilmPlayback> playback_;
  Ref<QVDMovie> film_;
  bool isTrailer_ = false;
  Weak<PlaybackRecoveryDelegate> delegate_;

  GrowingPause pause_;
  bool isWaiting_ = false;  // for the end of a pause, or for the network
  double failureTime_ = 0;  // the film's position at the last failure
  // `Rejected`: the server has rejected the film's URL, so a new one is needed. `Renewed`: there is a new URL, but it
  // hasn't worked yet. If the server rejects this one, too, the film can't be played.
  enum class Address : uint8_t { Valid, Rejected, Renewed } address_ = Address::Valid;
  Ref<QWFeedSource> detailsSource_;  // fetches the film's new URL; null unless that is being fetched
};
