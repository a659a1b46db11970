#pragma once
#include <array>
#include <string>
#include <vector>

namespace engine {

// Groups of sounds in the mix, by increasing importance. If too many sounds play at once, the least important short sounds end.
enum class AudioBus { World, Road, Ambience, Engine, Interface, Music, Count };
inline bool IsInWorld(AudioBus bus) { return bus != AudioBus::Interface && bus != AudioBus::Music; }
template <class T> using PerBus = std::array<T, size_t(AudioBus::Count)>;

// Named settings of the mixer: the volume of each bus, and effects.
struct AudioSnapshot {
  static constexpr float mute = -80;  // dB; inaudible
  std::string name;
  PerBus<float> levels;  // dB
  float brightness = 1;  // fraction of high frequencies in the world's sounds and the music
  float reverb = 0;      // volume of the reverb, 0 to 1
  std::string next;      // name of the snapshot to which the mixer changes by itself afterwards; "": none
};

// Something that can be heard, such as a horn or the menu's music, and how it is played.
struct AudioEvent {
  // The effect of a parameter, which goes from 0 to 1. In each pair, the first number belongs to the lower end of the range, the
  // second one to its upper end.
  struct Control {
    std::string parameter;
    std::array<float, 2> gain{1, 1};
    std::array<float, 2> pitch{1, 1};
    std::array<float, 2> range{0, 1};  // the part of the parameter's values in which it has an effect
  };

  std::string name;
  AudioBus bus = AudioBus::World;
  bool loops = false;

  // ---- choice of the recording. Usually, an event has recordings of its own: see `takes`.
  bool fromBank = false;  // the recording differs between cars, and comes from the bank that AudioHost::LoadBank has loaded
  // The recording differs between places, such as a track's ambience. The event's switch names the place; changing it crossfades.
  bool dependsOnPlace = false;

  // ---- duration and volume
  float seconds = 1;             // approximate length, if it doesn't loop
  float fade = .07f;             // s of fading out when it is stopped
  float fullVolumeDistance = 9;  // m; more for large objects
  float ducking = 0;             // dB by which other sounds become softer for a moment

  // ---- engines
  // true: the parameter "Speed" sets the revolutions; false: they follow from the parameter "Pace", the car's speed
  bool isInNeutral = false;
  float speed = .6f;  // 0 to 1; applies until "Speed" or "Pace" is set
  float effort = 1;   // above 1, the engine revs higher than the car's speed requires

  // ---- takes: several recordings of the same event. Example: the menu's music has three, and plays each twice before the next.
  int takes = 1;           // number of recordings; music plays them in turn, other events at random
  int repeatsPerTake = 0;  // how often a loop plays one take before it changes to the next; 0: it stays with one
  bool IsPlaylist() const { return repeatsPerTake > 0; }

  // ---- parameters
  std::string blendParameter;  // crossfades the layers of a recording, such as a light and a hard hit
  std::vector<Control> controls;
};

// A game's whole sound design. It has to exist until the program ends.
struct AudioDesign {
  std::vector<AudioEvent> events;
  std::vector<AudioSnapshot> snapshots;  // the first one applies at the start
  PerBus<std::string> levelNames;        // for each bus, the name by which AudioMixer::SetLevel changes its volume
};

}  // namespace engine
