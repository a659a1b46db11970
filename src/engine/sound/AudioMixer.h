#pragma once
#include <array>
#include <map>
#include <string>
#include <vector>
#include "engine/core/Pointers.h"

namespace engine {

float GainOf(float decibels);  // linear; 0 at AudioSnapshot::Mute

// What sounds are mixed as. When there are too many at once, the first named give way first.
enum class AudioBus { World, Road, Ambience, Engine, Interface, Music, Count };
template <class T> using PerBus = std::array<T, size_t(AudioBus::Count)>;

// A state of the mix, known by its name.
struct AudioSnapshot {
  static constexpr float Mute = -80;  // dB; what is as low as this isn't heard
  std::string name;
  PerBus<float> levels;  // dB
  float brightness = 1;  // share of the high tones that the world and the music keep
  float reverb = 0;      // how loud the room answers, 0 to 1
  std::string later;     // the state that it glides into where it lasts for more than a moment
};

// An event that can be played, as it is known before its recordings are made.
struct AudioEvent {
  struct Control {  // what a parameter does, from one value to another
    std::string parameter;
    std::array<float, 2> gain{1, 1}, pitch{1, 1}, over{0, 1};
  };
  std::string name;
  AudioBus bus = AudioBus::World;
  bool loops = false;
  bool fromBank = false;  // its recordings come with the bank that is loaded
  bool isLocal = false;   // of a loop: its switch is the place that is to be heard; one leads over into the next
  float seconds = 1;      // about how long one that doesn't loop is
  float fade = .07f;      // s that it takes to go when it is stopped
  float near = 9;         // m within which it is as loud as it gets; what is large is heard from farther away
  float weight = 0;       // dB by which all that goes on gives way to it for a moment
  float effort = 1;  // of an engine: above 1 it turns higher than its speed asks; 0: in neutral, "Speed" is that of its revolutions
  float speed = .6f;  // of an engine, as long as nobody tells its "Pace"
  int takes = 1;      // recordings to choose from each time; those of music come in turn
  int rounds = 0;     // of a loop whose takes follow in turn: how often each is heard; 0: it stays with one
  std::string blend;  // the parameter that chooses among its layers
  std::vector<Control> controls;
};

// All that a game says of its sound. Lives for the whole run.
struct AudioDesign {
  std::vector<AudioEvent> events;
  std::vector<AudioSnapshot> snapshots;  // the first is heard at the start
  PerBus<std::string> volumes;           // the exposed level that each bus hangs on
};

// Turns snapshots and exposed levels into what each bus is heard at. Snapshots change over time, levels at once.
class AudioMixer {
 public:
  explicit AudioMixer(const AudioDesign& design);

  Row<const AudioSnapshot> FindSnapshot(const std::string& name) const;  // none: there is no such one
  void TransitionTo(const AudioSnapshot& snapshot, float seconds);       // from the mix that is heard now
  void SetFloat(const std::string& name, float decibels) { exposed[name] = decibels; }
  void Advance(float seconds);
  void GiveWay(float decibels) { away = std::max(away, decibels); }  // what is no blow and no signal
  float Beside() const { return GainOf(-away); }                     // how much of the rest is heard then, linear

  float Gain(AudioBus bus) const;  // linear
  float Brightness(AudioBus bus) const { return bus == AudioBus::Interface ? 1 : now.brightness; }
  float Reverb() const { return now.reverb; }
  float Pace() const { return pace; }  // of what cars say: 1, and less while game time runs slow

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
  Row<const AudioSnapshot> later;  // what follows it
  float pace = 1;
  float away = 0;  // dB
};

}  // namespace engine
