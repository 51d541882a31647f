// Decoded sounds, and their output through the sound card.
#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

struct SoundSamples {
  std::vector<int16_t> values;  // the samples of all channels, interleaved
  int channels = 1, rate = 44100;
  double seconds() const { return double(values.size()) / channels / rate; }

  static bool isSound(const std::string& path, std::string& reason);
  // Returns null and sets `reason` if the file can't be read. Of longer sounds, only the first ten minutes are read.
  static std::shared_ptr<const SoundSamples> read(const std::string& path, std::string& reason);
};

// A sound that is being played. Destroying it stops the sound.
class SoundVoice {
 public:
  static bool hasCard();
  static bool isCardReady();
  // Returns null if the sound card can't play the sound.
  static std::unique_ptr<SoundVoice> play(const SoundSamples& samples, float volume);
  ~SoundVoice();

 private:
  unsigned source_ = 0, buffer_ = 0;
};
