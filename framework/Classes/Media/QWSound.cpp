#include "framework/Classes/Media/QWSound.h"

#include "framework/Classes/Foundation/Public/Helpers/Objects/QWDebugLog.h"
#include "framework/Classes/Foundation/Public/Localization/QWLocalizationManager.h"
#include "platform/AVFoundation/AVAudioSession.h"
#include "platform/Foundation/Files/NSBundle.h"
#include "platform/Foundation/Files/NSFileManager.h"
#include "platform/Runtime/KeepAlive.h"

IMPLEMENT(QWSound)

// Retains the sounds that are playing.
static std::vector<Ref<QWSound>>& playingSounds() {
  static auto& all = *new std::vector<Ref<QWSound>>;
  return all;
}

// ---- creating sounds

Ref<QWSound> QWSound::soundNamed(const String& fileName) {
  return soundWithContentOfFile(localizedFilePathForSoundNamed(fileName));
}
Ref<QWSound> QWSound::soundWithContentOfFile(const String& path) {
  auto sound = make<QWSound>();
  sound->initWithContentOfFile(path);
  return sound;
}
Ref<QWSound> QWSound::instanceOfSound(const Ref<QWSound>& sound) {
  auto newSound = sound->filePath() ? soundWithContentOfFile(sound->filePath()) : make<QWSound>();
  newSound->setName(sound->name());
  return newSound;
}

String QWSound::localizedFilePathForSoundNamed(const String& fileName) {
  auto bundle = NSBundle::mainBundle();
  auto language = QWLocalizationManager::sharedManager()->language();
  auto folder = language ? bundle->pathForResourceOfType(language, "lproj") : nullptr;
  auto inLanguage = folder ? NSBundle::bundleWithPath(folder)->pathForResourceOfType(fileName, nullptr) : nullptr;
  return inLanguage ? inLanguage : bundle->pathForResourceOfType(fileName, nullptr);
}

void QWSound::initWithContentOfFileTemporaryFile(const String& path, bool isTemporary) {
  if (!path) return assertionFailure("invalid file path");
  setName(path->lastPathComponent()->stringByDeletingPathExtension());
  setFilePath(path);
  AVAudioSession::sharedInstance()->setCategory(AVAudioSessionCategoryAmbient);
  if (!AVAudioSession::sharedInstance()->setActive(true)) QWDebugLog(self(), "Could not activate sound session");
  setIsTemporaryFile(isTemporary);
  setAudioPlayer(AVAudioPlayer::playerWithContentsOfURLError(NSURL::fileURLWithPath(path)));
  if (!audioPlayer()) return QWDebugLog(self(), "Could not initialize audio player with path : %@", path);
  audioPlayer()->setVolume(1);
  audioPlayer()->prepareToPlay();
  audioPlayer()->setDelegate(this);
}

static void removeFile(const Object& sound, const String& path) {
  auto files = NSFileManager::defaultManager();
  Ref<NSError> error;
  if (files->fileExistsAtPath(path) && !files->removeItemAtPath(path, &error))
    QWDebugLog(sound, "Could not remove sound file error : %@", error);
}
void QWSound::initWithDataFilename(const Data& data, const String& fileName) {
  auto path =
      NSSearchPathForDirectory(NSCachesDirectory)->stringByAppendingPathComponent(fileName->lastPathComponent());
  removeFile(self(), path);
  Ref<NSError> error;
  if (!data->writeToFileAtomically(path, &error)) QWDebugLog(self(), "Could not write sound file error : %@", error);
  initWithContentOfFileTemporaryFile(path, true);
}
void QWSound::dealloc() {
  if (isTemporaryFile()) removeFile(self(), filePath());
}

// ---- playing

static void releasePlayingSound(const QWSound& sound) {
  std::erase_if(playingSounds(), [&](auto& s) { return s.get() == &sound; });
}

bool QWSound::playWithCompletion(const Completion& completion) {
  auto player = audioPlayer();
  if (player && player->isPlaying()) return false;
  if (!player || !player->play()) {
    if (completion) completion(this);
    return false;
  }
  playingSounds().push_back(this);
  setBlock(completion);
  setPlaying(true);
  return true;
}
void QWSound::stop() {
  if (!audioPlayer() || !audioPlayer()->isPlaying()) return;
  KeepAlive alive(this);
  releasePlayingSound(*this);
  audioPlayer()->stop();
  setPlaying(false);
  setBlock(nullptr);
}
void QWSound::stopAllSounds() {
  for (auto all = playingSounds(); auto& sound : all) sound->stop();
}

void QWSound::audioPlayerDidFinishPlayingSuccessfully(const Ref<AVAudioPlayer>&, bool successfully) {
  KeepAlive alive(this);
  auto completion = block();
  setBlock(nullptr);
  releasePlayingSound(*this);
  setPlaying(false);
  if (successfully && completion) completion(this);
}
void QWSound::audioPlayerDecodeErrorDidOccurError(const Ref<AVAudioPlayer>&, const Ref<NSError>& error) {
  assertionFailure(error->localizedDescription()->utf8());
}
