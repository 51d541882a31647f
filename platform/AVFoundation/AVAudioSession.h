// How the application's sounds behave among those of others. The last category that was set holds.
#pragma once
#include "platform/Foundation/NSError.h"

inline constexpr char AVAudioSessionCategoryAmbient[] = "AVAudioSessionCategoryAmbient";

class AVAudioSession : public NSObject {
  OBJECT(AVAudioSession, NSObject)
  static Ref<AVAudioSession> sharedInstance();

  PROPERTY(String, category, setCategory)
  // False and an error where there is a sound card that doesn't answer. Without one all sounds are silent.
  bool setActive(bool active, Ref<NSError>* error = nullptr);
};
