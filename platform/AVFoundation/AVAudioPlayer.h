// Plays a short sound from a file. Without a sound card, the player stays silent and finishes after the sound's usual
// time.
#pragma once
#include "platform/Foundation/NSError.h"
#include "platform/Foundation/Web/NSURL.h"

class AVAudioPlayer;

class AVAudioPlayerDelegate {
 public:
  virtual void audioPlayerDidFinishPlayingSuccessfully(const Ref<AVAudioPlayer>&, bool) {}
  virtual void audioPlayerDecodeErrorDidOccurError(const Ref<AVAudioPlayer>&, const Ref<NSError>&) {}

 protected:
  ~AVAudioPlayerDelegate() = default;
};

class AVAudioPlayer : public NSObject {
  OBJECT(AVAudioPlayer, NSObject)
  // Returns null and an error if the file doesn't contain a sound.
  static Ref<AVAudioPlayer> playerWithContentsOfURLError(const Ref<NSURL>& url, Ref<NSError>* error = nullptr);

  PROPERTY(Weak<AVAudioPlayerDelegate>, delegate, setDelegate)
  float volume() const { return volume_; }  // from 0 to 1
  void setVolume(float volume) { volume_ = volume; }
  READONLY(bool, isPlaying)

  bool prepareToPlay();  // reads the file in advance, so that `play` can start at once
  bool play();           // returns false if the file can't be read, or if there is a sound card that can't play it
  void stop();           // the delegate isn't notified

  void finishPlaying();
  OPERATION("finishPlaying", finishPlaying)

 protected:
  ~AVAudioPlayer() override;

 private:
  std::string path_;
  std::shared_ptr<const struct SoundSamples> samples_;
  std::unique_ptr<class SoundVoice> voice_;
  float volume_ = 1;
  bool isPlaying_ = false;
};
