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
#include "engine/core/Program.h"

namespace engine {

static constexpr float Loudness = 1.15f;   // as loud as films and music; the device limits the few peaks beyond full scale
static constexpr float FarDistance = 400;  // m; the volume doesn't fall any further beyond

std::string AudioOutput::wantedFile;
static const Option sound("sound", "FILE.wav", "records the sound, even without a sound device",
    [](const std::string& path) { AudioOutput::wantedFile = path; });

// ---- the card

// Before there are other threads, since these may read the environment.
[[maybe_unused]] static const int isConfigured = setenv("ALSOFT_CONF", AssetPath("sound.conf").c_str(), false);

// Runs work in a thread of its own, since a sound service may take long to answer.
template <class F> static auto RunInBackground(F work) {
  std::packaged_task<std::invoke_result_t<F>()> task(work);
  auto result = task.get_future();
  std::thread(std::move(task)).detach();
  return result;
}
template <class T> static bool IsThere(const std::future<T>& result, std::chrono::seconds timeout) {
  return result.valid() && result.wait_for(timeout) == std::future_status::ready;
}
static constexpr std::chrono::seconds ShutdownTimeout{1};  // maximum delay when the game ends

AudioOutput::Card AudioOutput::OpenCard() {
  ALCdevice* device = alcOpenDevice(nullptr);
  const char* name = device ? alcGetString(device, ALC_ALL_DEVICES_SPECIFIER) : nullptr;
  const bool isMissing = !name || !std::strcmp(name, "No Output");
  ALCcontext* context = isMissing ? nullptr : alcCreateContext(device, nullptr);
  if (!context && device) alcCloseDevice(std::exchange(device, nullptr));
  return {device, context};
}

bool AudioOutput::TakeCard() {
  static bool wasThere = false;  // otherwise the game doesn't look for a device again
  if (Clock::realTime >= nextLook) {
    nextLook = Infinity;
    opening = RunInBackground(&OpenCard);
  }
  if (!IsThere(opening, {})) return false;
  std::tie(device, context) = opening.get();
  if (!context) {
    if (wasThere) nextLook = Clock::realTime + 2;
    else LogInfo("no sound device: the game is silent");
    return false;
  }
  wasThere = true;
  Begin();
  ALCint refresh = 0;  // periods per second; the device may take two at once
  alcGetIntegerv(device, ALC_REFRESH, 1, &refresh);
  if (refresh > 0) burst = 2 / float(refresh);
  return true;
}

// ---- the output

AudioOutput::AudioOutput(const std::string& path) {
  if (!path.empty()) OpenFile(path);
  else if (Clock::isMeasured && !Program::isHeadless) opening = RunInBackground(&OpenCard);
}

void AudioOutput::Begin() {
  alcMakeContextCurrent(context);
  alListenerf(AL_GAIN, Loudness);
  alDistanceModel(AL_INVERSE_DISTANCE_CLAMPED);
  if (!alcIsExtensionPresent(device, ALC_EXT_EFX_NAME)) return;
  alGenFilters(1, &filter);
  alFilteri(filter, AL_FILTER_TYPE, AL_FILTER_LOWPASS);
  alGenEffects(1, &reverb);
  alEffecti(reverb, AL_EFFECT_TYPE, AL_EFFECT_REVERB);
  alEffectf(reverb, AL_REVERB_GAIN, 1);  // otherwise it is inaudible next to other sounds
  alEffectf(reverb, AL_REVERB_DECAY_TIME, 1.9f);
  alEffectf(reverb, AL_REVERB_REFLECTIONS_GAIN, .5f);
  alGenAuxiliaryEffectSlots(1, &room);
  alAuxiliaryEffectSloti(room, AL_EFFECTSLOT_EFFECT, ALint(reverb));
  SetReverb(0);
}

AudioOutput::~AudioOutput() {
  if (IsThere(opening, ShutdownTimeout)) std::tie(device, context) = opening.get();
  if (!context) return;
  if (room) {
    alDeleteAuxiliaryEffectSlots(1, &room);
    alDeleteEffects(1, &reverb);
    alDeleteFilters(1, &filter);
  }
  alcMakeContextCurrent(nullptr);
  const auto closed = RunInBackground([device = device, context = context] {
    alcDestroyContext(context);
    alcCloseDevice(device);
  });
  IsThere(closed, ShutdownTimeout);
  if (file.is_open()) WriteHeader();
}

bool AudioOutput::IsLost() const {
  ALCint isConnected = true;
  if (context) alcGetIntegerv(device, ALC_CONNECTED, 1, &isConnected);
  return !isConnected;
}

void AudioOutput::SetListener(Vector3 position, Vector3 forward, Vector3 up) {
  const float turned[]{forward.x, forward.y, -forward.z, up.x, up.y, -up.z};  // the device is right-handed
  alListener3f(AL_POSITION, position.x, position.y, -position.z);
  alListenerfv(AL_ORIENTATION, turned);
}

void AudioOutput::SetMuted(bool muted) { alListenerf(AL_GAIN, muted ? 0 : Loudness); }

void AudioOutput::SetReverb(float gain) {
  if (room) alAuxiliaryEffectSlotf(room, AL_EFFECTSLOT_GAIN, gain);
}

// ---- recording into a file

void AudioOutput::OpenFile(const std::string& path) {
  file.open(path, std::ios::binary);
  if (!file) return LogError("can't write " + path + ": " + std::strerror(errno));
  device = alcLoopbackOpenDeviceSOFT(nullptr);
  const ALCint form[]{
      ALC_FORMAT_CHANNELS_SOFT, ALC_STEREO_SOFT, ALC_FORMAT_TYPE_SOFT, ALC_SHORT_SOFT, ALC_FREQUENCY, Recording::Rate, 0};
  if (device) context = alcCreateContext(device, form);
  if (!context) LogError("OpenAL can't record into " + path);
  if (context) Begin();
  WriteHeader();
}

void AudioOutput::WriteHeader() {
  auto text = [&](const char* word) { file.write(word, 4); };
  auto number = [&](uint32_t value, int bytes) { file.write(reinterpret_cast<const char*>(&value), bytes); };
  file.seekp(0);
  text("RIFF");
  number(36 + written, 4);
  text("WAVE");
  text("fmt ");
  number(16, 4);
  number(1, 2);
  number(2, 2);
  number(Recording::Rate, 4);
  number(Recording::Rate * 4, 4);
  number(4, 2);
  number(16, 2);
  text("data");
  number(written, 4);
}

void AudioOutput::Advance(double seconds) {
  if (!file.is_open() || !context) return;
  due += seconds * Recording::Rate;
  std::array<int16_t, 2 * 1024> samples;
  while (due >= 1) {
    const int count = std::min(int(due), 1024);
    alcRenderSamplesSOFT(device, samples.data(), count);
    file.write(reinterpret_cast<const char*>(samples.data()), count * 4);
    due -= count;
    written += uint32_t(count) * 4;
  }
}

// ---- clips and voices

static void Upload(ALuint buffer, std::span<const int16_t> samples, int channels) {
  alBufferData(buffer, channels == 2 ? AL_FORMAT_STEREO16 : AL_FORMAT_MONO16, samples.data(), ALsizei(samples.size_bytes()),
      Recording::Rate);
}

AudioClip::AudioClip(const Recording& recording)
    : loops(recording.loops), channels(recording.channels), seconds(recording.Seconds()) {
  alGenBuffers(1, &buffer);
  Upload(buffer, recording.samples, channels);
}
AudioClip::~AudioClip() { alDeleteBuffers(1, &buffer); }

AudioVoice::AudioVoice(AudioOutput& output, const AudioClip* clip, float from) : output(output) {
  alGetError();
  alGenSources(1, &source);
  if (alGetError() != AL_NO_ERROR) source = 0;
  if (!source) return;
  alSourcef(source, AL_MAX_DISTANCE, FarDistance);
  if (clip) {
    alSourcei(source, AL_BUFFER, ALint(clip->buffer));
    alSourcei(source, AL_LOOPING, clip->loops);
    if (from > 0) alSourcef(source, AL_SEC_OFFSET, from);
  }
}

AudioVoice::~AudioVoice() {
  if (!source) return;
  alSourceStop(source);
  SamplesAhead();  // unqueues the buffers
  alSourcei(source, AL_BUFFER, 0);
  alDeleteSources(1, &source);
  if (!spare.empty()) alDeleteBuffers(ALsizei(spare.size()), spare.data());
}

static ALint Ask(ALuint source, ALenum what) {
  ALint answer = 0;
  alGetSourcei(source, what, &answer);
  return answer;
}
void AudioVoice::Start() {  // starting it again would restart a voice that plays or has ended
  if (!source) return;
  const ALint state = Ask(source, AL_SOURCE_STATE);
  if (state == AL_INITIAL || state == AL_PAUSED) alSourcePlay(source);
}
void AudioVoice::Pause() {
  if (source) alSourcePause(source);
}
bool AudioVoice::IsDone() const { return !source || Ask(source, AL_SOURCE_STATE) == AL_STOPPED; }

void AudioVoice::Set(const Hearing& heard) {
  if (!source) return;
  const Vector3 at = heard.isPlaced ? heard.position : Vector3Zero;
  alSourcei(source, AL_SOURCE_RELATIVE, !heard.isPlaced);
  alSource3f(source, AL_POSITION, at.x, at.y, -at.z);
  alSourcef(source, AL_REFERENCE_DISTANCE, heard.near);
  alSourcef(source, AL_GAIN, heard.gain);
  alSourcef(source, AL_PITCH, std::max(heard.pitch, .05f));
  if (!output.filter) return;
  alFilterf(output.filter, AL_LOWPASS_GAINHF, heard.brightness);
  alSourcei(source, AL_DIRECT_FILTER, heard.brightness < 1 ? ALint(output.filter) : AL_FILTER_NULL);
  alSource3i(source, AL_AUXILIARY_SEND_FILTER, heard.hasRoom ? ALint(output.room) : AL_EFFECTSLOT_NULL, 0, AL_FILTER_NULL);
}

int AudioVoice::SamplesAhead() {
  if (!source) return Recording::Rate;  // inaudible, so it needs no samples
  for (ALint done = Ask(source, AL_BUFFERS_PROCESSED); done > 0; --done) {
    ALuint buffer = 0;
    alSourceUnqueueBuffers(source, 1, &buffer);
    ALint size = 0;
    alGetBufferi(buffer, AL_SIZE, &size);
    fed -= size / 2;
    spare.push_back(buffer);
  }
  return fed - Ask(source, AL_SAMPLE_OFFSET);
}

void AudioVoice::Feed(std::span<const int16_t> samples) {
  if (!source) return;
  if (spare.empty()) alGenBuffers(1, &spare.emplace_back());
  const ALuint buffer = spare.back();
  spare.pop_back();
  Upload(buffer, samples, 1);
  alSourceQueueBuffers(source, 1, &buffer);
  fed += int(samples.size());
  const ALint state = Ask(source, AL_SOURCE_STATE);
  if (state == AL_INITIAL || state == AL_STOPPED) alSourcePlay(source);  // these are the first samples, or it had run out of them
}

}  // namespace engine
