#pragma once
#include <array>
#include <map>
#include <string>
#include <vector>
#include "engine/core/Pointers.h"

namespace engine {

float GainOf(float decibels);  // linear; 0 at AudioSnapshot::Mute

// Groups of sounds in the mix. If there are too many sounds at once, those of the first groups end first.
enum class AudioBus { World, Road, Ambience, Engine, Interface, Music, Count };
template <class T> using PerBus = std::array<T, size_t(AudioBus::Count)>;

// A named state of the mix.
struct AudioSnapshot {
  static constexpr float Mute = -80;  // dB; inaudible
  std::string name;
  PerBus<float> levels;  // dB
  float brightness = 1;  // share of high frequencies in the world's sounds and the music
  float reverb = 0;      // volume of the reverb, 0 to 1
  std::string later;     // name of the snapshot that follows after a moment
};

// A sound event, independent of its recordings.
struct AudioEvent {
  struct Control {  // effect of a parameter: gain and pitch at both ends of its range `over`
    std::string parameter;
    std::array<float, 2> gain{1, 1}, pitch{1, 1}, over{0, 1};
  };
  std::string name;
  AudioBus bus = AudioBus::World;
  bool loops = false;
  bool fromBank = false;  // its recordings come from the loaded bank
  bool isLocal = false;   // of a loop: its switch is the place whose recording is heard; a change of the place blends them
  float seconds = 1;      // approximate length, if it doesn't loop
  float fade = .07f;      // s of fading out when it is stopped
  float near = 9;         // m within which it has its full volume; more for large objects
  float weight = 0;       // dB by which other sounds become softer for a moment
  // of an engine: above 1, it revs higher than its speed requires; 0: in neutral, where "Speed" sets its revolutions
  float effort = 1;
  float speed = .6f;  // of an engine, until its "Pace" is set
  int takes = 1;      // number of alternative recordings; those of music are played in turn
  int rounds = 0;     // of a loop that plays its takes in turn: how often it repeats each; 0: it stays with one
  std::string blend;  // the parameter that chooses among its layers
  std::vector<Control> controls;
};

// A game's whole sound design. It has to exist until the program ends.
struct AudioDesign {
  std::vector<AudioEvent> events;
  std::vector<AudioSnapshot> snapshots;  // the first one applies at the start
  PerBus<std::string> volumes;           // name of the exposed level that controls each bus
};

// Computes the volume of each bus from snapshots and exposed levels. Snapshots change gradually, levels at once.
class AudioMixer {
 public:
  explicit AudioMixer(const AudioDesign& design);

  Row<const AudioSnapshot> FindSnapshot(const std::string& name) const;  // null if there is no such snapshot
  void TransitionTo(const AudioSnapshot& snapshot, float seconds);       // from the current mix
  void SetFloat(const std::string& name, float decibels) { exposed[name] = decibels; }
  void Advance(float seconds);
  void Duck(float decibels) { ducking = std::max(ducking, decibels); }  // makes all except crashes and signals softer for a moment
  float DuckedGain() const { return GainOf(-ducking); }                 // linear volume of these softer sounds

  float Gain(AudioBus bus) const;  // linear
  float Brightness(AudioBus bus) const { return bus == AudioBus::Interface ? 1 : now.brightness; }
  float Reverb() const { return now.reverb; }
  float Pace() const { return pace; }  // speed of car sounds: 1, or less in slow motion

 private:
  struct Mix {
    PerBus<float> gains;
    float brightness, reverb;
  };
  static Mix MixOf(const AudioSnapshot& snapshot);
  const AudioDesign& design;
  std::map<std::string, float> exposed;  // dB
  Mix from, to, now;
  float time = 0, duration = 0;    // s of the transition
  Row<const AudioSnapshot> later;  // snapshot that follows
  float pace = 1;
  float ducking = 0;  // dB
};

}  // namespace engine
