#include "engine/sound/AudioMixer.h"
#include "engine/core/Frame.h"
#include "engine/core/Maths.h"

namespace engine {

float GainOf(float decibels) { return decibels <= AudioSnapshot::Mute ? 0 : std::pow(10.f, decibels / 20); }

AudioMixer::AudioMixer(const AudioDesign& design) : design(design), from(MixOf(design.snapshots.at(0))), to(from), now(from) {}

AudioMixer::Mix AudioMixer::MixOf(const AudioSnapshot& snapshot) {
  Mix mix{{}, snapshot.brightness, snapshot.reverb};
  std::transform(snapshot.levels.begin(), snapshot.levels.end(), mix.gains.begin(), GainOf);
  return mix;
}

Row<const AudioSnapshot> AudioMixer::FindSnapshot(const std::string& name) const {
  auto found =
      std::find_if(design.snapshots.begin(), design.snapshots.end(), [&](const AudioSnapshot& s) { return s.name == name; });
  return found == design.snapshots.end() ? nullptr : &*found;
}

void AudioMixer::TransitionTo(const AudioSnapshot& snapshot, float seconds) {
  from = now;
  to = MixOf(snapshot);
  time = 0;
  duration = seconds;
  later = FindSnapshot(snapshot.later);
  Advance(0);
}

void AudioMixer::Advance(float seconds) {
  constexpr float minPace = .55f, maxPaceChange = 2.5f;  // pace at time scale 0; change of the pace per second
  pace += Clamp(Lerp(minPace, 1.f, Clock::scale) - pace, -maxPaceChange * seconds, maxPaceChange * seconds);
  constexpr float back = 2.2f;  // per second, as a share of the remaining ducking
  ducking -= ducking * std::min(back * seconds, 1.f);
  constexpr float maxChange = 3.5f;             // per second: abrupt changes of brightness and reverb would click
  constexpr float moment = 1.2f, glide = 1.5f;  // s
  time += seconds;
  if (later && time > duration + moment) TransitionTo(*later, glide);
  const float part = duration > 0 ? Clamp01(time / duration) : 1;
  for (size_t bus = 0; bus < now.gains.size(); ++bus) now.gains[bus] = Lerp(from.gains[bus], to.gains[bus], part);
  const float maxStep = maxChange * seconds;
  now.brightness += Clamp(Lerp(from.brightness, to.brightness, part) - now.brightness, -maxStep, maxStep);
  now.reverb += Clamp(Lerp(from.reverb, to.reverb, part) - now.reverb, -maxStep, maxStep);
}

float AudioMixer::Gain(AudioBus bus) const {
  auto level = exposed.find(design.volumes[size_t(bus)]);
  const float beside = bus == AudioBus::World || bus == AudioBus::Interface ? 1 : DuckedGain();
  return now.gains[size_t(bus)] * beside * (level == exposed.end() ? 1 : GainOf(level->second));
}

}  // namespace engine
