// The audio settings of the application. The category is only stored and has no effect on the sounds.
#pragma once
#include "platform/Foundation/NSError.h"

inline constexpr char AVAudioSessionCategoryAmbient[] = "AVAudioSessionCategoryAmbient";

class AVAudioSession : public NSObject {
  OBJECT(AVAudioSession, NSObject)
  static Ref<AVAudioSession> sharedInstance();

  PROPERTY(String, category, setCategory)
  // Returns false and an error if there is a sound card that can't be used. Without a sound card, it succeeds and all
  // sounds are silent.
  bool setActive(bool active, Ref<NSError>* error = nullptr);
};
