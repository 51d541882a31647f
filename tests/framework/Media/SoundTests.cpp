/*
 * Plays short generated WAV files against a clock that the tests move by hand, so half a second of
 * sound takes no real time. The Sound fixture offers a valid sound and counts completions. The
 * tests follow a sound from playing to its end, to being stopped and to its destruction, and also
 * check how files are read, stored and found by language.
 */
#include <gtest/gtest.h>

#include "framework/Classes/Foundation/Public/Localization/QWLocalizationManager.h"
#include "framework/Classes/Media/QWSound.h"
#include "platform/AVFoundation/SoundOutput.h"
#include "tests/Folder.h"
#include "tests/Log.h"
#include "tests/SteppedClock.h"

namespace {

// Returns a WAV file with half a second of silence. Kind 3 has floating-point samples.
std::string wave(uint32_t announced = 22050, uint32_t kind = 1, std::string samples = std::string(22050, '\0')) {
  // Half a second is 11025 samples at 22050 per second, with 2 bytes each: 22050 bytes. The
  // announced size can differ from the real one, to imitate a wrong header.
  uint32_t size = kind == 3 ? 4 : 2;
  std::string bytes = "RIFF";
  auto number = [&](uint32_t value, int size) { bytes.append(reinterpret_cast<char*>(&value), size_t(size)); };
  // Counts what follows this field: 4 bytes for WAVE, 24 for the format and 8 for the head of the
  // data, then the samples.
  number(36 + announced, 4);
  bytes += "WAVEfmt ";
  for (auto [value, size] :
       {std::pair{16u, 4}, {kind, 2}, {1u, 2}, {22050u, 4}, {22050 * size, 4}, {size, 2}, {8 * size, 2}})
    number(value, size);
  bytes += "data";
  number(announced, 4);
  return bytes + samples;
}

class Sound : public testing::Test {
 protected:
  SteppedClock clock;
  Home folder;
  // Uses folder, which therefore has to be declared above it.
  Ref<QWSound> sound = QWSound::soundWithContentOfFile(folder.write("bell.wav", wave()));
  int completions = 0;
  QWSound::Completion countCompletion = [this](auto&) { ++completions; };
};

TEST_F(Sound, EndsOnTime) {
  EXPECT_TRUE(sound->name()->isEqualToString("bell"));
  EXPECT_TRUE(sound->playWithCompletion(countCompletion));
  // A sound that is already playing refuses a second start and drops the new completion without
  // calling it.
  EXPECT_FALSE(sound->playWithCompletion([](auto&) { FAIL(); }));
  Weak<QWSound> weakSound = sound;
  sound = nullptr;
  clock.step(0.4);
  ASSERT_TRUE(weakSound) << "a sound isn't destroyed while it plays";
  EXPECT_TRUE(weakSound.get()->playing());
  // Now 0.6 seconds have passed, which is more than the 0.5 of the sound.
  clock.step(0.2);
  EXPECT_EQ(completions, 1);
  EXPECT_FALSE(weakSound);
}

// Completions tell of a natural end, so stopping one sound or all of them calls none, even after
// the time at which they would have ended. Instances of a sound play independently.
TEST_F(Sound, StopsWithoutCompletion) {
  auto second = sound->createInstance();
  EXPECT_TRUE(sound->playWithCompletion(countCompletion) && second->playWithCompletion(countCompletion));
  second->stop();
  EXPECT_TRUE(sound->playing() && !second->playing());
  QWSound::stopAllSounds();
  clock.step(1);
  EXPECT_EQ(completions, 0);
  EXPECT_TRUE(sound->play());
  // A playing sound stays alive, so it is stopped before the test ends.
  QWSound::stopAllSounds();
}

TEST_F(Sound, EndsAtOnceIfItIsInvalid) {
  Log log;
  auto invalid = QWSound::soundWithContentOfFile(folder.write("none.wav", "RIFF and nothing else"));
  EXPECT_TRUE(log.has("Could not initialize audio player with path : "));
  // Unlike a second start, a sound that can't play calls its completion at once, so that callers
  // who wait for it go on.
  EXPECT_FALSE(invalid->playWithCompletion(countCompletion));
  EXPECT_EQ(completions, 1);
  EXPECT_TRUE(
      QWSound::soundWithContentOfFile(folder.write("long.wav", wave(2000000000)))->playWithCompletion(countCompletion));
  clock.step(0.6);  // its actual length counts, not the one in its header
  EXPECT_EQ(completions, 2);
}

TEST_F(Sound, CanHaveFloatingPointSamples) {
  float samples[] = {0.5, -1, 2};
  std::string reason, bytes(reinterpret_cast<char*>(samples), sizeof samples);
  auto read = SoundSamples::read(folder.write("loud.wav", wave(sizeof samples, 3, bytes))->utf8(), reason);
  ASSERT_TRUE(read) << reason;
  // Samples are scaled by 32767 and rounded: 0.5 gives 16383.5, hence 16384. The 2 is out of range
  // and is cut to the maximum.
  EXPECT_EQ(read->values, (std::vector<int16_t>{16384, -32767, 32767}));
}

TEST_F(Sound, OwnsTheFileOfItsData) {
  auto soundFromData = make<QWSound>();
  // The name leads out of its folder, but the file must still be stored in the caches.
  soundFromData->initWithDataFilename(make<NSData>(wave()), "../note.wav");
  auto path = soundFromData->filePath();
  EXPECT_TRUE(path->hasPrefix(NSSearchPathForDirectory(NSCachesDirectory)));
  auto exists = [&] { return NSFileManager::defaultManager()->fileExistsAtPath(path); };
  // This instance is dropped at once. It shares the file, so its end must not delete it.
  soundFromData->createInstance();
  EXPECT_TRUE(exists());
  soundFromData = nullptr;
  EXPECT_FALSE(exists());
}

// A file in the folder of the language wins over the general one, which serves if there is no
// translation. The bundle and the language belong to the whole program and are put back at the
// end.
TEST_F(Sound, IsFoundInTheCurrentLanguage) {
  auto previousBundle = NSBundle::mainBundle();
  for (auto file : {"fr.lproj/hello.wav", "hello.wav", "bye.wav"}) folder.write(file, wave());
  NSBundle::setMainBundle(NSBundle::bundleWithPath(folder.path));
  QWLocalizationManager::sharedManager()->setLanguage("fr");
  EXPECT_TRUE(QWSound::localizedFilePathForSoundNamed("hello.wav")->hasSuffix("fr.lproj/hello.wav"));
  EXPECT_TRUE(QWSound::localizedFilePathForSoundNamed("bye.wav")->hasSuffix("bye.wav"));
  EXPECT_FALSE(QWSound::localizedFilePathForSoundNamed("none.wav"));
  NSBundle::setMainBundle(previousBundle);
  QWLocalizationManager::sharedManager()->resetToSystemDefaultLanguage();
}

}  // namespace
