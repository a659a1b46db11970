#include "engine/sound/AudioMixer.h"
#include "engine/core/Frame.h"
#include "engine/core/Maths.h"

namespace engine {

float DecibelsToGain(float decibels) { return decibels <= AudioSnapshot::mute ? 0 : std::pow(10.f, decibels / 20); }

AudioMixer::AudioMixer(const AudioDesign& design)
    : design(design), startMix(MixOf(design.snapshots.at(0))), targetMix(startMix), currentMix(startMix) {}

AudioMixer::Mix AudioMixer::MixOf(const AudioSnapshot& snapshot) {
  Mix mix{.gains = {}, .brightness = snapshot.brightness, .reverb = snapshot.reverb};
  std::transform(snapshot.levels.begin(), snapshot.levels.end(), mix.gains.begin(), DecibelsToGain);
  return mix;
}

Row<const AudioSnapshot> AudioMixer::FindSnapshot(const std::string& name) const {
  const auto found = std::ranges::find(design.snapshots, name, &AudioSnapshot::name);
  return found == design.snapshots.end() ? nullptr : &*found;
}

void AudioMixer::TransitionTo(const AudioSnapshot& snapshot, float seconds) {
  startMix = currentMix;
  targetMix = MixOf(snapshot);
  time = 0;
  duration = seconds;
  next = FindSnapshot(snapshot.next);
  UpdateMix(0);  // without a duration, the volumes change at once
}

void AudioMixer::Advance(float seconds) {
  constexpr float duckingRecovery = 2.2f;  // per second; after half a second, a third of the ducking is left
  ducking -= ducking * std::min(duckingRecovery * seconds, 1.f);
  AdvancePace(seconds);
  AdvanceTransition(seconds);
}

// Moves a value towards its target, by at most `maxStep`.
static void Approach(float& value, float target, float maxStep) { value += Clamp(target - value, -maxStep, maxStep); }

void AudioMixer::AdvancePace(float seconds) {
  constexpr float minPace = .55f;        // pace of car sounds while the game time stands still
  constexpr float maxPaceChange = 2.5f;  // per second
  Approach(pace, Lerp(minPace, 1.f, Clock::scale), maxPaceChange * seconds);
}

void AudioMixer::AdvanceTransition(float seconds) {
  constexpr float nextDelay = 1.2f;     // s between the end of a transition and the start of the one to `next`
  constexpr float nextDuration = 1.5f;  // s that the transition to `next` takes
  time += seconds;
  if (next && time > duration + nextDelay) TransitionTo(*next, nextDuration);
  UpdateMix(seconds);
}

void AudioMixer::UpdateMix(float seconds) {
  const float progress = duration > 0 ? Clamp01(time / duration) : 1;
  for (size_t bus = 0; bus < currentMix.gains.size(); ++bus)
    currentMix.gains[bus] = Lerp(startMix.gains[bus], targetMix.gains[bus], progress);
  // Brightness and reverb change gradually, since abrupt changes would click. Changes of the gains are smoothed by the sound
  // device.
  constexpr float maxChange = 3.5f;  // per second
  Approach(currentMix.brightness, Lerp(startMix.brightness, targetMix.brightness, progress), maxChange * seconds);
  Approach(currentMix.reverb, Lerp(startMix.reverb, targetMix.reverb, progress), maxChange * seconds);
}

float AudioMixer::Gain(AudioBus bus) const {
  float gain = currentMix.gains[size_t(bus)];
  // The loud sounds that duck others belong to these two buses, and must not duck themselves.
  const bool isDucked = bus != AudioBus::World && bus != AudioBus::Interface;
  if (isDucked) gain *= DuckedGain();
  const auto level = levels.find(design.levelNames[size_t(bus)]);
  if (level != levels.end()) gain *= DecibelsToGain(level->second);
  return gain;
}

}  // namespace engine
