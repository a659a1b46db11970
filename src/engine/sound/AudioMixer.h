#pragma once
#include <algorithm>
#include <map>
#include <string>
#include "engine/core/Pointers.h"
#include "engine/sound/AudioDesign.h"

namespace engine {

float DecibelsToGain(float decibels);  // linear; 0 at AudioSnapshot::mute

// Computes how loud and how muffled the sounds of each bus are. This depends on the current snapshot, on the player's volume
// settings, and on loud sounds, which make others softer for a moment.
class AudioMixer {
 public:
  explicit AudioMixer(const AudioDesign& design);
  void Advance(float seconds);  // called in each frame, with the real time

  // ---- causes
  Row<const AudioSnapshot> FindSnapshot(const std::string& name) const;  // null if there is no such snapshot
  void TransitionTo(const AudioSnapshot& snapshot, float seconds);       // changes gradually from the current mix to a snapshot
  void SetLevel(const std::string& name, float decibels) { levels[name] = decibels; }  // at once; name: see AudioDesign::levelNames
  // Makes other sounds softer for a moment, so that a loud one stands out. decibels: above 0; if several loud sounds begin shortly
  // after each other, the highest value applies
  void Duck(float decibels) { ducking = std::max(ducking, decibels); }

  // ---- results
  float Gain(AudioBus bus) const;  // linear; includes the ducking of all buses but World and Interface
  // Volume factor of the ducking alone, for earlier loud sounds, so that later loud sounds stand out. 1: nothing is ducked.
  float DuckedGain() const { return DecibelsToGain(-ducking); }
  // Share of the high frequencies, and volume of the reverb; both from 0 to 1.
  float Brightness(AudioBus bus) const { return bus == AudioBus::Interface ? 1 : currentMix.brightness; }
  float Reverb() const { return currentMix.reverb; }
  float Pace() const { return pace; }  // speed of car sounds: 1, or less in slow motion

 private:
  struct Mix {
    PerBus<float> gains;
    float brightness;
    float reverb;
  };
  static Mix MixOf(const AudioSnapshot& snapshot);
  void AdvancePace(float seconds);
  void AdvanceTransition(float seconds);
  void UpdateMix(float seconds);  // computes currentMix; seconds: since the last call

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
