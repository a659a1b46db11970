#pragma once
#include <algorithm>
#include <map>
#include <string>
#include "engine/core/Pointers.h"
#include "engine/sound/AudioDesign.h"

namespace engine {

float DecibelsToGain(float decibels);  // linear; 0 at AudioSnapshot::mute

// Computes the volume of each bus from snapshots and the levels that SetFloat changes. Snapshots change gradually, levels at once.
class AudioMixer {
 public:
  explicit AudioMixer(const AudioDesign& design);

  Row<const AudioSnapshot> FindSnapshot(const std::string& name) const;  // null if there is no such snapshot
  void TransitionTo(const AudioSnapshot& snapshot, float seconds);       // changes gradually from the current mix to a snapshot
  void SetFloat(const std::string& name, float decibels) { levels[name] = decibels; }
  void Advance(float seconds);
  void Duck(float decibels) { ducking = std::max(ducking, decibels); }  // makes all except crashes and signals softer for a moment
  float DuckedGain() const { return DecibelsToGain(-ducking); }         // linear volume of these softer sounds

  float Gain(AudioBus bus) const;  // linear
  float Brightness(AudioBus bus) const { return bus == AudioBus::Interface ? 1 : current.brightness; }
  float Reverb() const { return current.reverb; }
  float Pace() const { return pace; }  // speed of car sounds: 1, or less in slow motion

 private:
  struct Mix {
    PerBus<float> gains;
    float brightness;
    float reverb;
  };
  static Mix MixOf(const AudioSnapshot& snapshot);

  const AudioDesign& design;
  std::map<std::string, float> levels;  // dB; set by SetFloat
  float pace = 1;
  float ducking = 0;  // dB

  // ---- the current transition
  Mix from;
  Mix to;
  Mix current;
  float time = 0;                 // s since the transition began
  float duration = 0;             // s
  Row<const AudioSnapshot> next;  // the snapshot that follows it, if any
};

}  // namespace engine
