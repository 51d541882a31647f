// A short sound:
//
//   QWSound::soundNamed("applause.caf")->play();
#pragma once
#include "platform/AVFoundation/AVAudioPlayer.h"
#include "platform/Foundation/Files/NSData.h"

class QWSound : public NSObject, public AVAudioPlayerDelegate {
  OBJECT(QWSound, NSObject)
  using Completion = std::function<void(const Ref<QWSound>&)>;

  static Ref<QWSound> soundNamed(const String& fileName);  // from the current language's resources
  static Ref<QWSound> soundWithContentOfFile(const String& path);
  // Another one over the same file, to be heard at the same time.
  static Ref<QWSound> instanceOfSound(const Ref<QWSound>& sound);
  Ref<QWSound> createInstance() { return instanceOfSound(this); }
  static String localizedFilePathForSoundNamed(const String& fileName);  // empty when there is none

  void init() override {}
  void initWithContentOfFile(const String& path) { initWithContentOfFileTemporaryFile(path, false); }
  void initWithContentOfFileTemporaryFile(const String& path, bool isTemporary);
  void initWithDataFilename(const Data& data, const String& fileName);  // the file goes with the sound

  PROPERTY(String, name, setName)
  PROPERTY(String, filePath, setFilePath, Copy)
  PROPERTY(Ref<AVAudioPlayer>, audioPlayer, setAudioPlayer)
  PROPERTY(Completion, block, setBlock)
  PROPERTY(bool, playing, setPlaying)
  PROPERTY(bool, isTemporaryFile, setIsTemporaryFile)

  // False while it plays already. The completion runs when the sound has ended, not when it was stopped; at once when
  // it can't be played.
  bool playWithCompletion(const Completion& completion);
  bool play() { return playWithCompletion(nullptr); }
  void stop();
  static void stopAllSounds();

  void audioPlayerDidFinishPlayingSuccessfully(const Ref<AVAudioPlayer>& player, bool successfully) override;
  void audioPlayerDecodeErrorDidOccurError(const Ref<AVAudioPlayer>& player, const Ref<NSError>& error) override;
  void dealloc() override;
};
