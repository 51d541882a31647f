// The audio settings of the application. The last category that was set is used.
#pragma once
#include "platform/Foundation/NSError.h"

inline constexpr char AVAudioSessionCategoryAmbient[] = "AVAudioSessionCategoryAmbient";

class AVAudioSession : public NSObject {
  OBJECT(AVAudioSession, NSObject)
  static Ref<AVAudioSession> sharedInstance();

  PROPERTY(String, category, setCategory)
  // Returns false and an error if there is a sound card that can't be used. Without a sound card, all sounds are
  // silent.
  bool setActive(bool active, Ref<NSError>* error = nullptr);
};
