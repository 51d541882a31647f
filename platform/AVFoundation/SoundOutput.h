// Sounds in memory, and the card that plays them.
#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

struct SoundSamples {
  std::vector<int16_t> values;  // of all channels in turn
  int channels = 1, rate = 44100;
  double seconds() const { return double(values.size()) / channels / rate; }

  static bool isSound(const std::string& path, std::string& reason);
  // Null when it can't be read to its end; then the reason is told.
  static std::shared_ptr<const SoundSamples> read(const std::string& path, std::string& reason);
};

// One sound on its way through the card. It falls silent with its end.
class SoundVoice {
 public:
  static bool hasCard();
  static bool isCardReady();
  // Null when the card doesn't take it.
  static std::unique_ptr<SoundVoice> play(const SoundSamples& samples, float volume);
  ~SoundVoice();

 private:
  unsigned source_ = 0, buffer_ = 0;
};
