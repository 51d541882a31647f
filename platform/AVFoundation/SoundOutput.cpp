#include "platform/AVFoundation/SoundOutput.h"

#include <AL/al.h>
#include <AL/alc.h>
#include <sndfile.h>

#include <cmath>
#include <span>

namespace {

constexpr int maxChannels = 2, maxSeconds = 600, maxSampleRate = 192000;  // enough for short sounds

struct SoundFile {
  SoundFile(const std::string& path, std::string& reason) : handle(sf_open(path.c_str(), SFM_READ, &info), sf_close) {
    if (!handle) reason = sf_strerror(nullptr);
    if (handle && (info.channels > maxChannels || info.samplerate <= 0 || info.samplerate > maxSampleRate)) {
      reason = "the file isn't a sound that can be played";
      handle.reset();
    }
  }
  SF_INFO info{};
  std::unique_ptr<SNDFILE, int (*)(SNDFILE*)> handle;
};

}  // namespace

bool SoundSamples::isSound(const std::string& path, std::string& reason) {
  return bool(SoundFile(path, reason).handle);
}

std::shared_ptr<const SoundSamples> SoundSamples::read(const std::string& path, std::string& reason) {
  SoundFile file(path, reason);
  if (!file.handle) return nullptr;
  auto samples = std::make_shared<SoundSamples>();
  samples->channels = file.info.channels;
  samples->rate = file.info.samplerate;
  // The length in the file's header may be wrong, so the file is read in parts until it ends.
  std::vector<float> part(size_t(samples->channels) * 4096);
  while (samples->seconds() < maxSeconds) {
    auto count = sf_read_float(file.handle.get(), part.data(), sf_count_t(part.size()));
    if (count <= 0) break;
    for (auto value : std::span(part.data(), size_t(count)))
      samples->values.push_back(int16_t(std::lround(std::fmax(-1, std::fmin(value, 1)) * 32767)));
  }
  if (!sf_error(file.handle.get())) return samples;
  reason = sf_strerror(file.handle.get());
  return nullptr;
}

namespace {

// The sound card is opened at the first use and stays open until the program ends.
struct SoundCard {
  static const SoundCard& shared() {
    static const SoundCard opened;
    return opened;
  }
  ALCdevice* device = alcOpenDevice(nullptr);
  ALCcontext* context = device ? alcCreateContext(device, nullptr) : nullptr;
  bool isReady = context && alcMakeContextCurrent(context);
};

}  // namespace

bool SoundVoice::hasCard() { return SoundCard::shared().device; }
bool SoundVoice::isCardReady() { return SoundCard::shared().isReady; }

std::unique_ptr<SoundVoice> SoundVoice::play(const SoundSamples& samples, float volume) {
  if (!isCardReady()) return nullptr;
  auto voice = std::make_unique<SoundVoice>();
  alGetError();
  alGenBuffers(1, &voice->buffer_);
  alBufferData(voice->buffer_, samples.channels == 1 ? AL_FORMAT_MONO16 : AL_FORMAT_STEREO16, samples.values.data(),
               ALsizei(samples.values.size() * sizeof samples.values[0]), samples.rate);
  alGenSources(1, &voice->source_);
  alSourcei(voice->source_, AL_BUFFER, ALint(voice->buffer_));
  alSourcef(voice->source_, AL_GAIN, volume);
  alSourcePlay(voice->source_);
  return alGetError() == AL_NO_ERROR ? std::move(voice) : nullptr;
}
SoundVoice::~SoundVoice() {
  if (source_) alDeleteSources(1, &source_);
  if (buffer_) alDeleteBuffers(1, &buffer_);
}
