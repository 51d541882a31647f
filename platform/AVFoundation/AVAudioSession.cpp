#include "platform/AVFoundation/AVAudioSession.h"

#include "platform/AVFoundation/SoundOutput.h"

IMPLEMENT(AVAudioSession)

Ref<AVAudioSession> AVAudioSession::sharedInstance() {
  static auto& one = *new Ref<AVAudioSession>(make<AVAudioSession>());
  return one;
}
bool AVAudioSession::setActive(bool active, Ref<NSError>* error) {
  if (!active || !SoundVoice::hasCard() || SoundVoice::isCardReady()) return true;
  NSError::report(error, "AVFoundationErrorDomain", 0, "the sound card can't be used");
  return false;
}
