#pragma once
#include <algorithm>
#include <map>
#include <string>
#include "engine/core/Pointers.h"
#include "engine/sound/AudioDesign.h"

namespace engine {

float DecibelsToGain(float decibels);  // linear; 0 at AudioSnapshot::mute

// Computes the volume of each bus from snapshots and the levels that SetLevel changes. Snapshots change gradually, levels at once.
class AudioMixer {
 public:
  explicit AudioMixer(const AudioDesign& design);

  Row<const AudioSnapshot> FindSnapshot(const std::string& name) const;  // null if there is no such snapshot
  void TransitionTo(const AudioSnapshot& snapshot, float seconds);       // changes gradually from the current mix to a snapshot
  void SetLevel(const std::string& name, float decibels) { levels[name] = decibels; }  // name: see AudioDesign::levelNames
  void Advance(float seconds);
  // Lowers the volume for a moment, so that a loud sound stands out. Affects earlier loud sounds (those with an
  // AudioEvent::ducking), and all buses except World and Interface. decibels: above 0; the highest value of several calls applies
  void Duck(float decibels) { ducking = std::max(ducking, decibels); }
  float DuckedGain() const { return DecibelsToGain(-ducking); }  // factor of their volume; 1 when nothing is ducked

  float Gain(AudioBus bus) const;  // linear
  // Share of the high frequencies, and volume of the reverb; both from 0 to 1.
  float Brightness(AudioBus bus) const { return bus == AudioBus::Interface ? 1 : currentMix.brightness; }
  float Reverb() const { return currentMix.reverb; }
  float Pace() const { return pace; }  // speed of car sounds: 1, or less in slow motion

 private:
  void AdvancePace(float seconds);
  void AdvanceTransition(float seconds);
  void UpdateMix(float seconds);  // computes currentMix; seconds: since the last call

  struct Mix {
    PerBus<float> gains;
    float brightness;
    float reverb;
  };
  static Mix MixOf(const AudioSnapshot& snapshot);

  const AudioDesign& design;
  std::map<std::string, float> levels;  // dB; set by SetLevel
  float pace = 1;
  float ducking = 0;  // dB

  // ---- the current transition
  Mix startMix;
  Mix targetMix;
  Mix currentMix;
  float time = 0;                 // s since the transition began
  float duration = 0;             // s
  Row<const AudioSnapshot> next;  // the snapshot that follows this transition, if any
};

}  // namespace engine
