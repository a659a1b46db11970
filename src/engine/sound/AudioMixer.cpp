#include "engine/sound/AudioMixer.h"
#include "engine/core/Frame.h"
#include "engine/core/Maths.h"

namespace engine {

float DecibelsToGain(float decibels) { return decibels <= AudioSnapshot::Mute ? 0 : std::pow(10.f, decibels / 20); }

AudioMixer::AudioMixer(const AudioDesign& design) : design(design), from(MixOf(design.snapshots.at(0))), to(from), current(from) {}

AudioMixer::Mix AudioMixer::MixOf(const AudioSnapshot& snapshot) {
  Mix mix{{}, snapshot.brightness, snapshot.reverb};
  std::transform(snapshot.levels.begin(), snapshot.levels.end(), mix.gains.begin(), DecibelsToGain);
  return mix;
}

Row<const AudioSnapshot> AudioMixer::FindSnapshot(const std::string& name) const {
  auto found =
      std::find_if(design.snapshots.begin(), design.snapshots.end(), [&](const AudioSnapshot& s) { return s.name == name; });
  return found == design.snapshots.end() ? nullptr : &*found;
}

void AudioMixer::TransitionTo(const AudioSnapshot& snapshot, float seconds) {
  from = current;
  to = MixOf(snapshot);
  time = 0;
  duration = seconds;
  next = FindSnapshot(snapshot.next);
  Advance(0);
}

void AudioMixer::Advance(float seconds) {
  constexpr float minPace = .55f, maxPaceChange = 2.5f;  // minPace: at time scale 0; maxPaceChange: per second
  pace += Clamp(Lerp(minPace, 1.f, Clock::scale) - pace, -maxPaceChange * seconds, maxPaceChange * seconds);
  constexpr float recovery = 2.2f;  // per second, as a fraction of the remaining ducking
  ducking -= ducking * std::min(recovery * seconds, 1.f);
  constexpr float maxChange = 3.5f;  // per second: abrupt changes of brightness and reverb would click
  // nextDelay: s until the next snapshot follows; nextDuration: s of the transition to it
  constexpr float nextDelay = 1.2f, nextDuration = 1.5f;
  time += seconds;
  if (next && time > duration + nextDelay) TransitionTo(*next, nextDuration);
  const float progress = duration > 0 ? Clamp01(time / duration) : 1;
  for (size_t bus = 0; bus < current.gains.size(); ++bus) current.gains[bus] = Lerp(from.gains[bus], to.gains[bus], progress);
  const float maxStep = maxChange * seconds;
  current.brightness += Clamp(Lerp(from.brightness, to.brightness, progress) - current.brightness, -maxStep, maxStep);
  current.reverb += Clamp(Lerp(from.reverb, to.reverb, progress) - current.reverb, -maxStep, maxStep);
}

float AudioMixer::Gain(AudioBus bus) const {
  auto level = levels.find(design.levelNames[size_t(bus)]);
  const float duckedGain = bus == AudioBus::World || bus == AudioBus::Interface ? 1 : DuckedGain();
  return current.gains[size_t(bus)] * duckedGain * (level == levels.end() ? 1 : DecibelsToGain(level->second));
}

}  // namespace engine
