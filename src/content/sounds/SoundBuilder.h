#pragma once
#include <cmath>
#include <initializer_list>
#include <string_view>
#include "content/sounds/Instruments.h"
#include "content/sounds/Synth.h"

namespace content::sounds {

// Arguments of SoundBuilder's functions, which describe them. Times in seconds, pitches in Hz.
struct NoteStyle {  // argument of SoundBuilder::Note
  float gain = 0.5f;
  float held = 0.05f;
  float pan = 0;  // -1 left, 1 right
};
struct MelodyStyle {   // argument of SoundBuilder::Notes
  float interval = 0;  // time between the starts of two notes; 0: a chord
  float gain = 0.5f;
  float held = 0.05f;
};
struct NoiseBand {  // argument of SoundBuilder::NoiseSweep
  float seconds;
  float from;
  float to;
  float gain;
  float attack = 0.01f;  // fraction of the time in which it grows
  float q = 0.8f;        // narrowness of the band
  float pan = 0;
};
struct Passing {  // argument of SoundBuilder::Whoosh
  float seconds;
  float hertz;  // highest pitch, in the middle
  float gain;
};
struct Snap {   // argument of SoundBuilder::Crack
  float hertz;  // lower limit of the noise
  float seconds;
  float gain;
};
struct FallingTone {  // argument of SoundBuilder::Thump
  float from;
  float to;
  float seconds;
  float gain;
};
struct Impact {  // argument of SoundBuilder::Strike
  float hertz;
  float seconds;  // time until the sound has faded by 60 dB
  float gain;
  float hardness = 0.5f;  // 0 to 1; soft hits excite fewer partials
  float spread = 1;       // distance between the partials, relative to the usual
};
struct Pieces {  // argument of SoundBuilder::Debris
  float seconds;
  int count;
  float low, high;  // range of their pitches
  float gain;
  float ringSeconds = 0.02f;
};
struct Shards {  // argument of SoundBuilder::Glass
  float seconds;
  int count;
  float gain;
};
struct Folds {  // argument of SoundBuilder::Crumple
  float seconds;
  int count;
  float hertz;
  float gain;
};
struct Explosion {  // argument of SoundBuilder::Blast
  float size;       // sets both weight and length; 1: large
  float gain;
};
struct RoomSize {        // argument of SoundBuilder::Room
  float seconds;         // time until the echo has faded by 60 dB
  float wet;             // its volume
  float damping = 4500;  // Hz above which it fades faster
};

// Settings of one recording. A sound event may consist of several, for example for different speeds or road surfaces.
struct LayerSettings {
  bool isStereo;
  float strength = 1;             // "force" or "Speed" of this layer, 0..1
  std::string_view surface = "";  // value of the event's switch: the road surface, or the area of an ambient sound
};

// Combines the sounds of a recipe. Calls begin with the time at which the sound starts, in seconds.
class SoundBuilder {
 public:
  SoundBuilder(std::string_view event, int take, const LayerSettings& layer);

  Clip clip;
  Random random;
  const float strength;  // see LayerSettings
  const std::string_view surface;

  // Makes a loop of this length; everything that follows wraps around at its end.
  void Loop(float seconds);

  void Note(const Voice& voice, float start, float note, const NoteStyle& style = {});
  void Notes(const Voice& voice, float start, std::initializer_list<float> notes, const MelodyStyle& style = {});

  // A band of noise that glides from one pitch to another. Frequencies above the band fade slowly, since the noise would otherwise
  // sound as if heard through a wall.
  void NoiseSweep(float start, const NoiseBand& band);
  // Adds the noise of an object that flies past: its pitch rises, it crosses from one side to the other, and fades away.
  void Whoosh(float start, const Passing& passing);
  // Adds the beginning of a hit, much shorter and brighter than the rest. It tells listeners how near the hit is.
  void Crack(float start, const Snap& snap);
  // Adds the click of two small hard objects that touch, such as a key, a switch or a coin.
  void Click(float start, float gain) { Crack(start, {.hertz = 3200, .seconds = 0.003f, .gain = gain * 2.5f}); }
  // Adds a falling low tone, which gives a hit its weight.
  void Thump(float start, const FallingTone& tone);
  // Adds the ringing of a struck object, with inharmonic partials. A short noise stands for the hammer.
  void Strike(float start, const Impact& impact);
  // Adds the sound of scattered small pieces, dense at first: splinters or gravel, or coins with a longer ring.
  void Debris(float start, const Pieces& pieces);
  // Adds the sound of bursting windows and lamps, whose splinters ring on the road.
  void Glass(float start, const Shards& shards);
  // Adds the sound of folding sheet metal: many short hits of different sizes, dense at first.
  void Crumple(float start, const Folds& folds);
  void Blast(float start, const Explosion& explosion);

  // Continuous noise, shaped by a function of its samples, and closed into a loop. High frequencies should come in gusts and
  // grains, since a steady hiss is tiring. Filters invert the phase above their frequency: where two of them share a noise, choose
  // the signs so that they don't cancel each other out.
  template <typename Shape> void NoiseLoop(float seconds, Shape process) {
    constexpr float overlap = 0.35f;
    const size_t length = size_t((seconds + overlap) * sampleRate);
    constexpr int warmUp = 4000;  // samples, for filters in the function
    for (int i = 0; i < warmUp; ++i) process(random.Signed());
    for (Buffer* side : {&clip.left, &clip.right}) {
      if (side->empty()) continue;
      side->resize(length);
      for (float& sample : *side) sample = process(random.Signed());
    }
    // Two channels without anything in common would sound hollow in headphones.
    for (size_t i = 0; i < clip.right.size(); ++i) {
      const float middle = (clip.left[i] + clip.right[i]) * 0.4f;
      clip.left[i] = clip.left[i] * 0.6f + middle;
      clip.right[i] = clip.right[i] * 0.6f + middle;
    }
    CloseLoop(clip, overlap);
  }

  void Room(const RoomSize& room) { Reverb(clip, room.seconds, room.wet, room.damping); }
  void Saturate(float drive);
};

// Slow random variation around 0, for sounds that are never quite constant.
class SlowNoise {
 public:
  explicit SlowNoise(float hertz) : smoothing(6.28f * hertz / sampleRate), gain(0.9f / std::sqrt(smoothing)) {}

  // Two low-pass filters keep only the slow part of the noise; the gain brings it back to about -1..1.
  float Next(float noise) {
    first += (noise - first) * smoothing;
    second += (first - second) * smoothing;
    return second * gain * 2.4f;
  }

 private:
  float smoothing;
  float gain;
  float first = 0;
  float second = 0;
};

}  // namespace content::sounds
