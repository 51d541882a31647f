// Plays a short sound from a file. Without a sound card it plays in silence, and ends in time all the same.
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
  // Empty and an error for a file that is no sound.
  static Ref<AVAudioPlayer> playerWithContentsOfURLError(const Ref<NSURL>& url, Ref<NSError>* error = nullptr);

  PROPERTY(Weak<AVAudioPlayerDelegate>, delegate, setDelegate)
  float volume() const { return volume_; }  // from 0 to 1
  void setVolume(float volume) { volume_ = volume; }
  READONLY(bool, isPlaying)

  bool prepareToPlay();  // reads the whole file, as play does otherwise
  bool play();           // false when the sound can't be read, or not be heard though there is a card
  void stop();           // the delegate hears nothing of it

  void finish();
  OPERATION("finish", finish)

 protected:
  ~AVAudioPlayer() override;

 private:
  std::string path_;
  std::shared_ptr<const struct SoundSamples> samples_;
  std::unique_ptr<class SoundVoice> voice_;
  float volume_ = 1;
  bool isPlaying_ = false;
};
