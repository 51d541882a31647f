// Plays a short sound:
//
//   QWSound::soundNamed("applause.caf")->play();
#pragma once
#include "platform/AVFoundation/AVAudioPlayer.h"
#include "platform/Foundation/Files/NSData.h"

class QWSound : public NSObject, public AVAudioPlayerDelegate {
  OBJECT(QWSound, NSObject)
  using Completion = std::function<void(const Ref<QWSound>&)>;

  static Ref<QWSound> soundNamed(const String& fileName);  // prefers the resources of the current language
  static Ref<QWSound> soundWithContentOfFile(const String& path);
  // Creates another sound from the same file, so that both can play at the same time.
  static Ref<QWSound> instanceOfSound(const Ref<QWSound>& sound);
  Ref<QWSound> createInstance() { return instanceOfSound(this); }
  static String localizedFilePathForSoundNamed(const String& fileName);  // null if there is no such file

  void init() override {}
  void initWithContentOfFile(const String& path) { initWithContentOfFileTemporaryFile(path, false); }
  void initWithContentOfFileTemporaryFile(const String& path, bool isTemporary);
  void initWithDataFilename(const Data& data,
                            const String& fileName);  // writes a temporary file, which is deleted with the sound

  PROPERTY(String, name, setName)
  PROPERTY(String, filePath, setFilePath, Copy)
  PROPERTY(Ref<AVAudioPlayer>, audioPlayer, setAudioPlayer)
  PROPERTY(Completion, block, setBlock)
  PROPERTY(bool, playing, setPlaying)
  PROPERTY(bool, isTemporaryFile, setIsTemporaryFile)

  // Returns false if the sound is already playing or can't be played. `completion` is called when the sound has ended,
  // but not if it was stopped. If the sound can't be played, `completion` is called at once.
  bool playWithCompletion(const Completion& completion);
  bool play() { return playWithCompletion(nullptr); }
  void stop();
  static void stopAllSounds();

  void audioPlayerDidFinishPlayingSuccessfully(const Ref<AVAudioPlayer>& player, bool successfully) override;
  void audioPlayerDecodeErrorDidOccurError(const Ref<AVAudioPlayer>& player, const Ref<NSError>& error) override;
  void dealloc() override;
};
