// The part of PlayedSound that plays recordings. There are three kinds of sounds: most mix or select their layers, music can have
// an introduction, and an EngineVoice computes the sound of engines.
#include "engine/core/Frame.h"
#include "engine/sound/PlayedSound.h"

namespace engine {

// ---- layers

// Loops follow their controls; the layers of other sounds are selected when they begin.
void PlayedSound::UpdateLayers(const Context& context) {
  AudioVoice::Settings settings = ComputeSettings(context);
  const float gain = settings.gain;
  const bool begins = std::ranges::none_of(voices, [](auto& voice) { return bool(voice); });
  for (size_t i = 0; i < voices.size(); ++i) {
    if (begins || event.loops) layerGains[i] = LayerGain(sound->layers[i]);
    const bool isNew = !voices[i] && layerGains[i] > 0;
    if (isNew) voices[i] = std::make_unique<AudioVoice>(context.output, *sound->clips[i]);
    if (!voices[i]) continue;
    settings.gain = gain * layerGains[i];
    voices[i]->Set(settings);
    if (isNew) voices[i]->Start();
  }
}

// Returns the volume of a layer for the event's switch, such as the road surface, and for the parameter that blends the layers.
float PlayedSound::LayerGain(const Recording& layer) const {
  const std::string& defaultSwitch = sound->layers[0].switchValue;
  const std::string& currentSwitch = controls.switchValue.empty() ? defaultSwitch : controls.switchValue;
  if (!layer.switchValue.empty() && layer.switchValue != currentSwitch) return 0;
  if (event.blendParameter.empty()) return 1;

  const auto [low, high, fraction] = FindLayers(LayersOfSwitch(layer.switchValue), Strength());
  if (&layer == low) return std::sqrt(1 - fraction);  // the power of both layers together stays the same
  return &layer == high ? std::sqrt(fraction) : 0;
}

// Returns the layers for one value of the event's switch, which are adjacent.
std::span<const Recording> PlayedSound::LayersOfSwitch(const std::string& switchValue) const {
  const std::vector<Recording>& layers = sound->layers;
  const auto first = std::ranges::find(layers, switchValue, &Recording::switchValue);
  const auto count = std::ranges::count(layers, switchValue, &Recording::switchValue);
  return {first, size_t(count)};
}

// ---- music with an introduction

// The game sets the control "cue" to 0, which repeats the introduction, and later to 1, which continues after it. The music begins
// there on a beat, which hides the change. If the cue was never set, the whole piece plays from the start.
void PlayedSound::UpdateMusic(const Context& context, float seconds) {
  AudioVoice::Settings settings = ComputeSettings(context);
  const bool isWaitingForCue = controls.Value("cue") == 0;
  const bool hasCue = controls.Value("cue") == 1;
  const AudioClip& part = isWaitingForCue ? *sound->introduction : *sound->clips[0];
  const bool begins = &part != musicPart;
  if (begins) {
    const float start = hasCue ? sound->layers[0].introductionSeconds : 0;
    previousVoice = std::exchange(voices[0], std::make_unique<AudioVoice>(context.output, part, start));
    musicPart = &part;
    timeSinceCue = 0;
  }
  voices[0]->Set(settings);
  if (begins) voices[0]->Start();

  if (!previousVoice) return;
  timeSinceCue += seconds;
  settings.gain *= Clamp01(1 - timeSinceCue / shortFadeTime);
  previousVoice->Set(settings);
  if (settings.gain <= 0) previousVoice = nullptr;
}

// ---- engines

void PlayedSound::UpdateEngine(const Context& context, float seconds) {
  if (!isDrownedOut) UpdateGearbox(seconds);  // only the audible sound of an engine updates the shared gearbox
  const auto [revolutions, load, startsShiftSound] = gearbox->Current();
  if (startsShiftSound && !isDrownedOut) engineVoice->PlayShift();
  AudioVoice& voice = *voices[0];
  voice.Set(ComputeSettings(context));
  if (!voice.IsAudible()) return;

  // Computes the sound slightly ahead of playback: enough for a frame as long as recent frames, and for the amount that the device
  // takes at once. Computing more would make the engine's sound react late.
  constexpr float maxFrameTime = .16f;  // s; longest frame to compute ahead for
  constexpr float decay = .1f;          // s by which `longestFrame` shrinks per second
  constexpr float minAhead = .05f;      // s
  constexpr float frameMargin = 1.5f;   // frames to compute ahead, since the next one may be longer
  longestFrame = std::min(std::max(seconds, longestFrame - seconds * decay), maxFrameTime);
  const float secondsAhead = std::max(minAhead, longestFrame * frameMargin + context.output.BurstSeconds());

  const int queued = voice.CountQueuedSamples();
  const int missing = int(secondsAhead * Recording::rate) - queued;
  if (missing <= 0) return;
  if (queued <= 0) engineVoice->FadeIn();
  std::vector<int16_t> samples(size_t(missing), 0);
  engineVoice->Fill(samples, revolutions, load);
  voice.Feed(samples);
}

void PlayedSound::UpdateGearbox(float seconds) {
  constexpr float minTimeScale = .2f;
  const float engineSeconds = seconds * std::max(Clock::scale, minTimeScale);  // a driving engine revs up slowly in slow motion
  if (state == State::Ending) gearbox->Coast(engineSeconds);
  else if (event.isInNeutral) gearbox->Rev(controls.Value("Speed", event.speed), seconds);
  else gearbox->Drive(controls.Value("Pace", event.speed), controls.Value("SlipAngle", 0), engineSeconds, event.effort);
}

}  // namespace engine
