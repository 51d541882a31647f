#include "platform/AVFoundation/AVAudioPlayer.h"

#include "platform/AVFoundation/SoundOutput.h"
#include "platform/Foundation/RunLoops/NSObject+Performing.h"
#include "platform/Foundation/RunLoops/NSRunLoop.h"

IMPLEMENT(AVAudioPlayer)

static constexpr char AVFoundationErrorDomain[] = "AVFoundationErrorDomain";

AVAudioPlayer::~AVAudioPlayer() = default;

Ref<AVAudioPlayer> AVAudioPlayer::playerWithContentsOfURLError(const Ref<NSURL>& url, Ref<NSError>* error) {
  auto player = make<AVAudioPlayer>();
  player->path_ = url->path()->utf8();
  std::string reason;
  if (SoundSamples::isSound(player->path_, reason)) return player;
  return NSError::report(error, AVFoundationErrorDomain, 0, reason);
}
bool AVAudioPlayer::isPlaying() const { return isPlaying_; }

bool AVAudioPlayer::prepareToPlay() {
  std::string reason;
  if (!samples_) samples_ = SoundSamples::read(path_, reason);
  if (samples_) return true;
  Ref<NSError> error;
  NSError::report(&error, AVFoundationErrorDomain, 0, reason);
  if (auto listener = delegate()) listener->audioPlayerDecodeErrorDidOccurError(this, error);
  return false;
}

bool AVAudioPlayer::play() {
  if (isPlaying_) return true;
  if (!prepareToPlay()) return false;
  if (SoundVoice::hasCard() && !(voice_ = SoundVoice::play(*samples_, volume()))) return false;
  isPlaying_ = true;
  performSelectorWithObjectAfterDelayInModes(this, "finishPlaying", nullptr, samples_->seconds(),
                                             arrayOf(NSRunLoopCommonModes));
  return true;
}
void AVAudioPlayer::stop() {
  cancelPreviousPerformRequestsWithTarget(this);
  isPlaying_ = false;
  voice_.reset();
}
void AVAudioPlayer::finishPlaying() {
  stop();
  if (auto listener = delegate()) listener->audioPlayerDidFinishPlayingSuccessfully(this, true);
}
