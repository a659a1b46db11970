#define AL_ALEXT_PROTOTYPES
#include "engine/sound/AudioVoice.h"
#include <AL/al.h>
#include <AL/alext.h>
#include <AL/efx.h>
#include "engine/sound/AudioOutput.h"

namespace engine {

// ---- clips

static void Upload(ALuint buffer, std::span<const int16_t> samples, int channels) {
  const ALenum format = channels == 2 ? AL_FORMAT_STEREO16 : AL_FORMAT_MONO16;
  alBufferData(buffer, format, samples.data(), ALsizei(samples.size_bytes()), Recording::rate);
}

AudioClip::AudioClip(const Recording& recording) : seconds(recording.Seconds()), loops(recording.loops) {
  alGenBuffers(1, &buffer);
  Upload(buffer, recording.samples, recording.channels);
}
AudioClip::~AudioClip() { alDeleteBuffers(1, &buffer); }

// ---- voices

AudioVoice::AudioVoice(AudioOutput& output) : output(output) {
  alGetError();  // forgets earlier errors
  alGenSources(1, &source);
  if (alGetError() != AL_NO_ERROR) source = 0;
  if (!source) return;
  constexpr float maxDistance = 400;  // m; the volume doesn't fall any further beyond
  alSourcef(source, AL_MAX_DISTANCE, maxDistance);
}

AudioVoice::AudioVoice(AudioOutput& output, const AudioClip& clip, float start) : AudioVoice(output) {
  if (!source) return;
  alSourcei(source, AL_BUFFER, ALint(clip.buffer));
  alSourcei(source, AL_LOOPING, clip.loops);
  if (start > 0) alSourcef(source, AL_SEC_OFFSET, start);
}

AudioVoice::~AudioVoice() {
  if (!source) return;
  alSourceStop(source);
  RecycleBuffers();  // the source has stopped, so this frees all of its buffers
  alSourcei(source, AL_BUFFER, 0);
  alDeleteSources(1, &source);
  if (!freeBuffers.empty()) alDeleteBuffers(ALsizei(freeBuffers.size()), freeBuffers.data());
}

static ALint SourceParameter(ALuint source, ALenum parameter) {
  ALint value = 0;
  alGetSourcei(source, parameter, &value);
  return value;
}

void AudioVoice::Start() {
  if (!source) return;
  // alSourcePlay restarts a clip that is playing or has ended, so it is only called in the other states.
  const ALint state = SourceParameter(source, AL_SOURCE_STATE);
  if (state == AL_INITIAL || state == AL_PAUSED) alSourcePlay(source);
}
void AudioVoice::Pause() {
  if (source) alSourcePause(source);
}
bool AudioVoice::IsDone() const { return !source || SourceParameter(source, AL_SOURCE_STATE) == AL_STOPPED; }

void AudioVoice::Set(const Settings& settings) {
  if (!source) return;
  const Vector3 position = settings.position.value_or(Vector3Zero);  // for a sound without a place: the listener itself
  alSourcei(source, AL_SOURCE_RELATIVE, !settings.position);
  alSource3f(source, AL_POSITION, position.x, position.y, -position.z);  // the engine's z points ahead, that of OpenAL backwards
  alSourcef(source, AL_REFERENCE_DISTANCE, settings.fullVolumeDistance);

  constexpr float minPitch = .05f;  // OpenAL demands more than 0
  alSourcef(source, AL_PITCH, std::max(settings.pitch, minPitch));
  alSourcef(source, AL_GAIN, settings.gain);
  const bool hasEffects = output.LowPassFilter() != 0;
  if (hasEffects) SetEffects(settings);
}

void AudioVoice::SetEffects(const Settings& settings) {
  const ALuint filter = output.LowPassFilter();  // all voices can share the filter, since each source copies its settings
  alFilterf(filter, AL_LOWPASS_GAINHF, settings.brightness);
  alSourcei(source, AL_DIRECT_FILTER, settings.brightness < 1 ? ALint(filter) : AL_FILTER_NULL);
  const ALint effectSlot = settings.hasReverb ? ALint(output.ReverbSlot()) : AL_EFFECTSLOT_NULL;
  alSource3i(source, AL_AUXILIARY_SEND_FILTER, effectSlot, 0, AL_FILTER_NULL);
}

// ---- samples that are fed

void AudioVoice::RecycleBuffers() {
  for (ALint played = SourceParameter(source, AL_BUFFERS_PROCESSED); played > 0; --played) {
    ALuint buffer = 0;
    alSourceUnqueueBuffers(source, 1, &buffer);
    ALint size = 0;  // bytes
    alGetBufferi(buffer, AL_SIZE, &size);
    samplesInQueue -= size / int(sizeof(int16_t));
    freeBuffers.push_back(buffer);
  }
}

int AudioVoice::CountQueuedSamples() {
  if (!source) return 0;
  RecycleBuffers();
  return samplesInQueue - SourceParameter(source, AL_SAMPLE_OFFSET);
}

void AudioVoice::Feed(std::span<const int16_t> samples) {
  if (!source) return;
  if (freeBuffers.empty()) alGenBuffers(1, &freeBuffers.emplace_back());
  const ALuint buffer = freeBuffers.back();
  freeBuffers.pop_back();
  Upload(buffer, samples, /*channels=*/1);

  RecycleBuffers();  // a source that has run out would begin again with samples that were played already
  alSourceQueueBuffers(source, 1, &buffer);
  samplesInQueue += int(samples.size());
  const ALint state = SourceParameter(source, AL_SOURCE_STATE);
  if (state == AL_INITIAL || state == AL_STOPPED) alSourcePlay(source);  // a paused source waits for Start
}

}  // namespace engine
