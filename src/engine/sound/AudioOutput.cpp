#define AL_ALEXT_PROTOTYPES
#include "engine/sound/AudioOutput.h"
#include <AL/al.h>
#include <AL/alext.h>
#include <AL/efx.h>
#include <cstring>
#include <thread>
#include "engine/core/Assets.h"
#include "engine/core/Frame.h"
#include "engine/core/Log.h"
#include "engine/core/Option.h"
#include "engine/core/Program.h"
#include "engine/sound/Sound.h"

namespace engine {

// Makes the game as loud as other programs that play films or music. The device limits the few peaks beyond full scale.
static constexpr float loudness = 1.15f;

std::string AudioOutput::outputFile;
static const Option sound("sound", "FILE.wav", "records the sound, even without a sound device",
    [](const std::string& path) { AudioOutput::outputFile = path; });

// ---- the device

// ALSOFT_CONF names the file with OpenAL's settings. It is set before main() starts, since the environment mustn't be changed once
// other threads may read it.
[[maybe_unused]] static const int isConfigured = setenv("ALSOFT_CONF", AssetPath("sound.conf").c_str(), /*overwrite=*/false);

// Runs work in a thread of its own, since a sound service may take long to answer.
template <class F> static auto RunInBackground(F work) {
  std::packaged_task<std::invoke_result_t<F>()> task(work);
  auto result = task.get_future();
  std::thread(std::move(task)).detach();
  return result;
}

// Waits for up to this time, and returns true if the result is there.
template <class T> static bool WaitFor(const std::future<T>& result, std::chrono::seconds timeout) {
  return result.valid() && result.wait_for(timeout) == std::future_status::ready;
}

// Maximum time that closing waits for the device: once until it is open, and once until it is closed.
static constexpr std::chrono::seconds shutdownTimeout{1};

AudioOutput::Device AudioOutput::OpenDevice() {
  ALCdevice* device = alcOpenDevice(nullptr);
  const char* name = device ? alcGetString(device, ALC_ALL_DEVICES_SPECIFIER) : nullptr;
  const bool isMissing = !name || !std::strcmp(name, "No Output");  // OpenAL's own stand-in for a missing device
  ALCcontext* context = isMissing ? nullptr : alcCreateContext(device, nullptr);
  if (context) return {device, context};
  if (device) alcCloseDevice(device);
  return {nullptr, nullptr};
}

// The device takes sound in portions, sometimes two at once. Returns their length in s; 0 if it is unknown.
static float BurstSecondsOf(ALCdevice* device) {
  constexpr float maxPortionsAtOnce = 2;
  ALCint portionsPerSecond = 0;
  alcGetIntegerv(device, ALC_REFRESH, 1, &portionsPerSecond);
  return portionsPerSecond > 0 ? maxPortionsAtOnce / float(portionsPerSecond) : 0;
}

bool AudioOutput::PollDevice() {
  if (nextSearch && Clock::realTime >= *nextSearch) {
    nextSearch.reset();
    opening = RunInBackground(&OpenDevice);
  }
  if (!WaitFor(opening, std::chrono::seconds(0))) return false;

  // If this program has had a device before, it was lost, and the game keeps looking for one. Static, since AudioHost makes a new
  // AudioOutput after each loss.
  static bool hadDevice = false;
  std::tie(device, context) = opening.get();
  if (!context) {
    constexpr double searchInterval = 2;  // s
    if (hadDevice) nextSearch = Clock::realTime + searchInterval;
    else LogInfo("no sound device: the game is silent");
    return false;
  }
  hadDevice = true;
  SetUpContext();
  burstSeconds = BurstSecondsOf(device);
  return true;
}

// ---- start and end

AudioOutput::AudioOutput() {
  if (!outputFile.empty()) StartRecording();
  else if (Clock::isRealTime && !Program::isHeadless) opening = RunInBackground(&OpenDevice);
}

void AudioOutput::SetUpContext() {
  alcMakeContextCurrent(context);
  alListenerf(AL_GAIN, loudness);
  alDistanceModel(AL_INVERSE_DISTANCE_CLAMPED);
  const bool hasEffects = alcIsExtensionPresent(device, ALC_EXT_EFX_NAME);
  if (!hasEffects) return;

  alGenFilters(1, &lowPassFilter);
  alFilteri(lowPassFilter, AL_FILTER_TYPE, AL_FILTER_LOWPASS);

  alGenEffects(1, &reverb);
  alEffecti(reverb, AL_EFFECT_TYPE, AL_EFFECT_REVERB);
  alEffectf(reverb, AL_REVERB_GAIN, 1);           // the default is inaudible next to other sounds
  alEffectf(reverb, AL_REVERB_DECAY_TIME, 1.9f);  // s, as in a tunnel
  alEffectf(reverb, AL_REVERB_REFLECTIONS_GAIN, .5f);
  alGenAuxiliaryEffectSlots(1, &reverbSlot);
  alAuxiliaryEffectSloti(reverbSlot, AL_EFFECTSLOT_EFFECT, ALint(reverb));
  SetReverb(0);
}

AudioOutput::~AudioOutput() {
  if (WaitFor(opening, shutdownTimeout)) std::tie(device, context) = opening.get();
  if (!context) return;
  if (reverbSlot) {
    alDeleteAuxiliaryEffectSlots(1, &reverbSlot);
    alDeleteEffects(1, &reverb);
    alDeleteFilters(1, &lowPassFilter);
  }
  alcMakeContextCurrent(nullptr);
  const auto closed = RunInBackground([device = device, context = context] {
    alcDestroyContext(context);
    alcCloseDevice(device);
  });
  WaitFor(closed, shutdownTimeout);
}

// ---- each frame

bool AudioOutput::IsLost() const {
  ALCint isConnected = true;
  if (context) alcGetIntegerv(device, ALC_CONNECTED, 1, &isConnected);
  return !isConnected;
}

void AudioOutput::SetListener(Vector3 position, Vector3 forward, Vector3 up) {
  const float orientation[]{forward.x, forward.y, -forward.z, up.x, up.y, -up.z};  // the device is right-handed
  alListener3f(AL_POSITION, position.x, position.y, -position.z);
  alListenerfv(AL_ORIENTATION, orientation);
}

void AudioOutput::SetMuted(bool muted) { alListenerf(AL_GAIN, muted ? 0 : loudness); }

void AudioOutput::SetReverb(float gain) {
  if (reverbSlot) alAuxiliaryEffectSlotf(reverbSlot, AL_EFFECTSLOT_GAIN, gain);
}

// ---- recording into a file

void AudioOutput::StartRecording() {
  try {
    file = std::make_unique<WavFile>(outputFile);
  } catch (const std::runtime_error& error) {
    LogError(error.what());
    return;
  }
  device = alcLoopbackOpenDeviceSOFT(nullptr);
  const ALCint attributes[]{
      ALC_FORMAT_CHANNELS_SOFT, ALC_STEREO_SOFT, ALC_FORMAT_TYPE_SOFT, ALC_SHORT_SOFT, ALC_FREQUENCY, Recording::rate, 0};
  if (device) context = alcCreateContext(device, attributes);
  if (context) return SetUpContext();

  LogError("OpenAL can't record into " + outputFile);
  if (device) alcCloseDevice(std::exchange(device, nullptr));
}

void AudioOutput::Record(double seconds) {
  if (!file || !context) return;
  pendingSamples += seconds * Recording::rate;
  constexpr int maxCount = 1024;              // samples that are written at once
  std::array<int16_t, 2 * maxCount> samples;  // for two channels
  while (pendingSamples >= 1) {
    const int count = std::min(int(pendingSamples), maxCount);
    alcRenderSamplesSOFT(device, samples.data(), count);
    file->Append(std::span(samples).first(size_t(2 * count)));
    pendingSamples -= count;
  }
}

}  // namespace engine
