#pragma once
#include <algorithm>
#include <array>
#include <map>
#include <string>
#include <vector>
#include "engine/core/Pointers.h"

namespace engine {

float DecibelsToGain(float decibels);  // linear; 0 at AudioSnapshot::Mute

// Groups of sounds in the mix. If there are too many sounds at once, those of the first groups end first.
enum class AudioBus { World, Road, Ambience, Engine, Interface, Music, Count };
template <class T> using PerBus = std::array<T, size_t(AudioBus::Count)>;

// A named state of the mix.
struct AudioSnapshot {
  static constexpr float Mute = -80;  // dB; inaudible
  std::string name;
  PerBus<float> levels;  // dB
  float brightness = 1;  // fraction of high frequencies in the world's sounds and the music
  float reverb = 0;      // volume of the reverb, 0 to 1
  std::string next;      // name of the snapshot that follows after a moment
};

// A sound event, independent of its recordings.
struct AudioEvent {
  struct Control {  // effect of a parameter: gain and pitch at both ends of its range
    std::string parameter;
    std::array<float, 2> gain{1, 1};
    std::array<float, 2> pitch{1, 1};
    std::array<float, 2> range{0, 1};
  };
  std::string name;
  AudioBus bus = AudioBus::World;
  bool loops = false;
  bool fromBank = false;  // its recordings come from the loaded bank
  // A loop whose recording depends on the place, such as a track's ambience. Its switch names the place; changing it crossfades.
  bool isLocal = false;
  float seconds = 1;             // approximate length, if it doesn't loop
  float fade = .07f;             // s of fading out when it is stopped
  float fullVolumeDistance = 9;  // m; more for large objects
  float ducking = 0;             // dB by which other sounds become softer for a moment
  // of an engine: above 1, it revs higher than its speed requires; 0: in neutral, where "Speed" sets its revolutions
  float effort = 1;
  float speed = .6f;       // of an engine, until its "Pace" is set
  int takes = 1;           // number of alternative recordings; those of music are played in turn
  int repeatsPerTake = 0;  // of a loop that plays its takes in turn; 0: it stays with one
  std::string blend;       // parameter that crossfades its layers
  std::vector<Control> controls;
};

// A game's whole sound design. It has to exist until the program ends.
struct AudioDesign {
  std::vector<AudioEvent> events;
  std::vector<AudioSnapshot> snapshots;  // the first one applies at the start
  PerBus<std::string> levelNames;        // for each bus, the name with which SetFloat changes it
};

// Computes the volume of each bus from snapshots and the levels that SetFloat changes. Snapshots change gradually, levels at once.
class AudioMixer {
 public:
  explicit AudioMixer(const AudioDesign& design);

  Row<const AudioSnapshot> FindSnapshot(const std::string& name) const;  // null if there is no such snapshot
  void TransitionTo(const AudioSnapshot& snapshot, float seconds);       // from the current mix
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
  Mix from;
  Mix to;
  Mix current;
  float time = 0;      // s since the transition began
  float duration = 0;  // s
  Row<const AudioSnapshot> next;
  float pace = 1;
  float ducking = 0;  // dB
};

}  // namespace engine
