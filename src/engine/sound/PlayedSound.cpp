#include "engine/sound/PlayedSound.h"
#include "engine/core/Frame.h"
#include "engine/core/Transform.h"

namespace engine {

static constexpr float maxDelay = .4f;     // s; a short sound that isn't ready by then is skipped
static constexpr float duckedAfter = .6f;  // age in s at which a crash becomes softer, so that the next one is heard

float AudioControls::Value(std::string_view parameter) const {
  auto found = parameters.find(parameter);
  return found == parameters.end() ? .5f : Clamp01(found->second);
}

void PlayedSound::Resume() {
  state = State::Playing;
  isReplaced = false;
  for (auto& voice : voices)
    if (voice) voice->Start();
}

void PlayedSound::OnDeviceLost() {
  const bool hasBegun = sound != nullptr;
  if (hasBegun && !event.loops) state = State::Over;
  sound = nullptr;
  voices.clear();
  layerGains.clear();
  previousVoice = nullptr;
  engineVoice = nullptr;
  fade = event.loops ? 0 : 1;
}

void PlayedSound::Advance(const Context& context, float seconds) {
  if (state == State::Over) return;
  if (IsSourceDestroyed()) End();

  const bool hasFadedOut = !sound || fade == 0;
  if (state != State::Playing && hasFadedOut) {  // ends, or waits for Resume
    if (state == State::Ending) state = State::Over;
    PauseVoices();
    return;
  }
  age += seconds;
  if (context.output.IsSilent()) {  // there are no recordings: it ends after its usual length
    if (!event.loops && age > event.seconds) state = State::Over;
    return;
  }
  presence = Clamp01(presence + (isDrownedOut ? -seconds : seconds) / crossfadeTime);
  if (sound) UpdateFade(seconds);
  else Begin(context);
  if (sound && state != State::Over) UpdateVoices(context, seconds);
}

void PlayedSound::PauseVoices() {
  for (auto& voice : voices)
    if (voice) voice->Pause();
}

void PlayedSound::UpdateVoices(const Context& context, float seconds) {
  if (engineVoice) UpdateEngine(context, seconds);
  else {
    const AudioVoice::Settings settings = ComputeSettings(context);
    UpdateCue(context, settings, seconds);
    UpdateLayers(context, settings);
  }
  // Some sounds of an engine are plain recordings, such as that of a landing, and don't use the gearbox. It is reset after them, so
  // that the next sound selects a gear that fits the speed.
  const bool replacesEngine = gearbox && !engineVoice && !isDrownedOut && age > crossfadeTime;
  if (replacesEngine) *gearbox = {};
  const bool areVoicesDone = std::ranges::all_of(voices, [](auto& voice) { return !voice || voice->IsDone(); });
  if (!event.loops && areVoicesDone) state = State::Over;
}

void PlayedSound::Begin(const Context& context) {
  sound = context.sounds.Request(path);
  const bool isMissing = sound && sound->layers.empty();
  const bool isTooLate = !sound && !event.loops && age > maxDelay;
  if (isMissing || isTooLate) state = State::Over;
  if (!sound || isMissing) return;

  if (event.IsPlaylist()) age = 0;                              // its repetitions count from here
  voices.resize(sound->IsEngine() ? 1 : sound->layers.size());  // an EngineVoice mixes its layers into one voice
  if (!sound->IsEngine()) return;
  engineVoice = std::make_unique<EngineVoice>(sound->layers);
  voices[0] = std::make_unique<AudioVoice>(context.output, /*clip=*/nullptr);
}

// Fades the sound in and out over some frames, since an abrupt start or end would click.
//
// Of the sounds of a car's engine, only one is heard; AudioHost::SelectEngineSounds chooses it, and `presence` silences the others.
// An engine sound that was stopped
//   fades out slowly if it is heard,
//   waits while another sound drowns it out, and fades out slowly then,
//   ends at once if a newer sound of the engine has begun since (isReplaced), or if it doesn't loop.
void PlayedSound::UpdateFade(float seconds) {
  if (state == State::Playing) {
    fade = Clamp01(fade + seconds / fadeInTime);
    return;
  }
  const bool isSilencedEngine = state == State::Ending && presence == 0;
  if (isSilencedEngine) {
    if (!MustRunDown()) fade = 0;
    return;
  }
  float fadeOutTime = event.fade;  // s
  if (IsSourceDestroyed()) fadeOutTime = fadeInTime;
  else if (engineVoice && state == State::Ending) fadeOutTime = runDownTime;
  fade = Clamp01(fade - seconds / fadeOutTime);
}

float PlayedSound::RemainingTime() const {
  if (!event.IsPlaylist() || !sound) return Infinity;
  return float(event.repeatsPerTake) * sound->clips[0]->seconds - age;
}

static float ValueOf(const AudioEvent::Control& control, const AudioControls& controls) {  // 0 to 1, within the control's range
  return InverseLerp(control.range[0], control.range[1], controls.Value(control.parameter));
}

float PlayedSound::ComputeGain(const Context& context) const {
  const AudioMixer& mixer = context.mixer;
  float gain = mixer.Gain(event.bus) * controls.volume * overlapGain * fade;
  gain *= presence * Clamp01(RemainingTime() / takeFadeTime);
  for (const AudioEvent::Control& control : event.controls)
    gain *= Lerp(control.gain[0], control.gain[1], ValueOf(control, controls));
  // The device doesn't make stereo sounds, such as wind, softer with distance.
  if (event.bus == AudioBus::Road && sound->layers[0].channels == 2) gain *= DistanceGain(context.listener);
  if (event.ducking > 0 && age > duckedAfter) gain *= mixer.DuckedGain();
  return Clamp01(gain);
}

float PlayedSound::ComputePitch(const AudioMixer& mixer) const {
  float result = pitch;
  for (const AudioEvent::Control& control : event.controls)
    result *= Lerp(control.pitch[0], control.pitch[1], ValueOf(control, controls));
  // Two slow waves with different periods vary the pitch slightly, which hides the repetition.
  constexpr float maxVariation = .03f;
  constexpr float fastWave = .9f, slowWave = .37f;  // radians per second
  if (event.bus == AudioBus::Road && event.loops) result *= 1 + maxVariation * std::sin(age * fastWave) * std::sin(age * slowWave);
  if (event.bus == AudioBus::Road || event.bus == AudioBus::Engine) result *= mixer.Pace();
  return result;
}

AudioVoice::Settings PlayedSound::ComputeSettings(const Context& context) {
  if (source) lastPosition = source->Transform()->Position();
  return {.gain = ComputeGain(context),
      .pitch = ComputePitch(context.mixer),
      .brightness = context.mixer.Brightness(event.bus),
      .isPositional = isPositional,
      .hasReverb = IsInWorld(event.bus),
      .position = lastPosition,
      .fullVolumeDistance = event.fullVolumeDistance};
}

// Returns the layers for one value of the event's switch, which are adjacent.
std::span<const Recording> PlayedSound::LayersOfSwitch(const std::string& switchValue) const {
  const std::vector<Recording>& layers = sound->layers;
  const auto first = std::ranges::find(layers, switchValue, &Recording::switchValue);
  const auto count = std::ranges::count(layers, switchValue, &Recording::switchValue);
  return {first, size_t(count)};
}

// Volume of a layer for the current road surface, or for the parameter that blends the layers.
float PlayedSound::LayerGain(size_t layer) const {
  const std::vector<Recording>& layers = sound->layers;
  const Recording& recording = layers[layer];
  const std::string& switchValue = controls.switchValue.empty() ? layers[0].switchValue : controls.switchValue;
  if (!recording.switchValue.empty() && recording.switchValue != switchValue) return 0;
  if (event.blendParameter.empty()) return 1;
  const auto [low, high, fraction] = FindLayers(LayersOfSwitch(recording.switchValue), controls.Value(event.blendParameter));
  if (&recording == low) return std::sqrt(1 - fraction);  // the power of both layers together stays the same
  return &recording == high ? std::sqrt(fraction) : 0;
}

float PlayedSound::DistanceGain(Vector3 listener) const {
  if (!isPositional) return 1;
  const Vector3 position = source ? source->Transform()->Position() : lastPosition;
  const float distance = Magnitude(position - listener);
  return event.fullVolumeDistance / std::max(distance, event.fullVolumeDistance);
}
float PlayedSound::Loudness(Vector3 listener) const {
  constexpr float minLoudness = .01f;  // others are divided by it
  return std::max(Strength() * controls.volume, minLoudness) * DistanceGain(listener);
}

// Loops follow their controls; the layers of other sounds are selected when they begin.
void PlayedSound::UpdateLayers(const Context& context, AudioVoice::Settings settings) {
  const bool begins = layerGains.empty() || std::ranges::none_of(voices, [](auto& voice) { return bool(voice); });
  const float gain = settings.gain;
  layerGains.resize(voices.size());
  for (size_t i = 0; i < voices.size(); ++i) {
    if (begins || event.loops) layerGains[i] = LayerGain(i);
    const bool isNew = !voices[i] && layerGains[i] > 0;
    if (isNew) voices[i] = std::make_unique<AudioVoice>(context.output, sound->clips[i].get());
    if (!voices[i]) continue;
    settings.gain = gain * layerGains[i];
    voices[i]->Set(settings);
    if (isNew) voices[i]->Start();
  }
}

// What music with an introduction does; set by the control "cue".
enum class Cue {
  NotSet,   // any other value, such as the default: plays once from the start
  Repeat,   // the control is 0: repeats the introduction
  Continue  // the control is 1: continues after the introduction
};
static Cue CueIn(const AudioControls& controls) {
  const float value = controls.Value("cue");
  if (value == 0) return Cue::Repeat;
  return value == 1 ? Cue::Continue : Cue::NotSet;
}

// Music can repeat its introduction until the game gives the cue. The next part begins on a beat, which hides the change.
void PlayedSound::UpdateCue(const Context& context, AudioVoice::Settings settings, float seconds) {
  if (!sound->introduction) return;
  const Cue cue = CueIn(controls);
  const bool repeatsIntroduction = cue == Cue::Repeat;
  if (!voices[0] || isInIntroduction != repeatsIntroduction) {
    isInIntroduction = repeatsIntroduction;
    timeSinceCue = 0;
    const AudioClip* clip = isInIntroduction ? sound->introduction.get() : sound->clips[0].get();
    const float start = cue == Cue::Continue ? sound->layers[0].cue : 0;
    previousVoice = std::move(voices[0]);
    voices[0] = std::make_unique<AudioVoice>(context.output, clip, start);
    voices[0]->Set(settings);
    voices[0]->Start();
  }
  if (!previousVoice) return;
  timeSinceCue += seconds;
  settings.gain *= Clamp01(1 - timeSinceCue / fadeInTime);
  previousVoice->Set(settings);
  if (settings.gain <= 0) previousVoice = nullptr;
}

// Computes the engine's sound in each frame, slightly ahead of playback: enough for a frame as long as recent frames, and for the
// amount that the device takes at once. Computing more would make the engine's sound react late.
void PlayedSound::UpdateEngine(const Context& context, float seconds) {
  UpdateGearbox(seconds);
  const auto [revolutions, load, hasShiftedUp] = gearbox->Current();
  if (hasShiftedUp && !isDrownedOut) engineVoice->PlayShift();
  voices[0]->Set(ComputeSettings(context));

  constexpr float maxFrameTime = .16f;  // s; longest frame to compute ahead for
  constexpr float decay = .1f;          // s by which `longestFrame` shrinks per second
  constexpr float minAhead = .05f;      // s
  constexpr float frameMargin = 1.5f;   // frames to compute ahead, since the next one may be longer
  longestFrame = std::min(std::max(seconds, longestFrame - seconds * decay), maxFrameTime);
  const float secondsAhead = std::max(minAhead, longestFrame * frameMargin + context.output.BurstSeconds());
  const int queued = voices[0]->QueuedSamples();
  const int missing = int(secondsAhead * Recording::rate) - queued;
  if (missing <= 0) return;
  if (queued <= 0) engineVoice->FadeIn();
  std::vector<int16_t> samples(size_t(missing), 0);
  engineVoice->Fill(samples, revolutions, load);
  voices[0]->Feed(samples);
}

void PlayedSound::UpdateGearbox(float seconds) {
  if (isDrownedOut) return;  // the audible sound of this engine updates the shared gearbox
  const auto parameterOr = [&](const char* name, float fallback) {
    return controls.parameters.contains(name) ? controls.Value(name) : fallback;
  };
  constexpr float minTimeScale = .2f;
  const float engineSeconds = seconds * std::max(Clock::scale, minTimeScale);  // a driving engine revs up slowly in slow motion
  if (state == State::Ending) gearbox->Coast(engineSeconds);
  else if (event.isInNeutral) gearbox->Rev(parameterOr("Speed", event.speed), seconds);
  else gearbox->Drive(parameterOr("Pace", event.speed), parameterOr("SlipAngle", 0), engineSeconds, event.effort);
}

}  // namespace engine
