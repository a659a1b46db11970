#pragma once
#include <cmath>
#include <initializer_list>
#include <string_view>
#include "content/sounds/Instruments.h"
#include "content/sounds/Synth.h"

namespace content::sounds {

struct NoteStyle {
  float gain = 0.5f;
  float held = 0.05f;  // s until the note is released
  float pan = 0;       // -1 left, 1 right
};
struct MelodyStyle {
  float interval = 0;  // s between the starts of two notes; 0: a chord
  float gain = 0.5f;
  float held = 0.05f;  // as in NoteStyle
};

// Settings of one recording. A sound event may consist of several, for example for different speeds or road surfaces.
struct LayerSettings {
  bool isStereo;
  float strength = 1;             // value of the event's parameter "force" or "Speed" for this layer, 0 to 1
  std::string_view surface = "";  // value of the event's switch: the road surface, or the area of an ambient sound
};

// Combines the sounds of a recipe. Calls begin with the time at which the sound starts. Times are in seconds, pitches in Hz.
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

  // Adds a band of noise that glides from one pitch to another. Frequencies above the band fade slowly, since the noise would
  // otherwise sound as if heard through a wall.
  struct NoiseBand {
    float seconds;
    float from, to;  // pitches
    float gain;
    float attack = 0.01f;  // fraction of the time in which it grows
    float q = 0.8f;        // narrowness of the band
    float pan = 0;
  };
  void NoiseSweep(float start, const NoiseBand& band);

  // Adds the noise of an object that flies past: its pitch rises, it crosses from one side to the other, and fades away.
  struct Passing {
    float seconds;
    float hertz;  // highest pitch, in the middle
    float gain;
  };
  void Whoosh(float start, const Passing& passing);

  // Adds the beginning of a hit, much shorter and brighter than the rest. It tells listeners how near the hit is.
  struct Snap {
    float hertz;  // lower limit of the noise
    float seconds;
    float gain;
  };
  void Crack(float start, const Snap& snap);
  // Adds the click of two small hard objects that touch, such as a key, a switch or a coin.
  void Click(float start, float gain) { Crack(start, {.hertz = 3200, .seconds = 0.003f, .gain = gain * 2.5f}); }

  // Adds a falling low tone, which gives a hit its weight.
  struct FallingTone {
    float from, to;  // pitches
    float seconds;
    float gain;
  };
  void Thump(float start, const FallingTone& tone);

  // Adds the ringing of a struck object, with inharmonic partials. A short noise stands for the hammer.
  struct Impact {
    float hertz;
    float seconds;  // until the sound has faded by 60 dB
    float gain;
    float hardness = 0.5f;  // 0 to 1; soft hits excite fewer partials
    float spread = 1;       // distance between the partials, relative to the usual
  };
  void Strike(float start, const Impact& impact);

  // Adds the sound of scattered small pieces, dense at first: splinters or gravel, or coins with a longer ring.
  struct Pieces {
    float seconds;
    int count;
    float low, high;  // range of their pitches
    float gain;
    float ringSeconds = 0.02f;
  };
  void Debris(float start, const Pieces& pieces);

  // Adds the sound of bursting windows and lamps, whose splinters ring on the road.
  struct Shards {
    float seconds;
    int count;
    float gain;
  };
  void Glass(float start, const Shards& shards);

  // Adds the sound of folding sheet metal: many short hits of different sizes, dense at first.
  struct Folds {
    float seconds;
    int count;
    float hertz;
    float gain;
  };
  void Crumple(float start, const Folds& folds);

  struct Explosion {
    float size;  // sets both weight and length; 1: large
    float gain;
  };
  void Blast(float start, const Explosion& explosion);

  // Makes continuous noise, shaped by a function of its samples, and closes it into a loop. The function may keep filters between
  // the samples. High frequencies should come in gusts and grains, since a steady hiss is tiring. Filters invert the phase above
  // their frequency: where two of them share a noise, choose the signs so that they don't cancel each other out.
  template <typename Shape> void NoiseLoop(float seconds, Shape process) {
    constexpr float overlap = 0.35f;
    const size_t length = size_t((seconds + overlap) * sampleRate);
    constexpr int warmUp = 4000;  // samples that bring the function's filters into their usual state
    for (int i = 0; i < warmUp; ++i) process(random.Signed());
    for (Buffer* side : {&clip.left, &clip.right}) {
      if (side->empty()) continue;
      side->resize(length);
      for (float& sample : *side) sample = process(random.Signed());
    }
    // Two channels without anything in common would sound hollow in headphones.
    constexpr float ownPart = 0.6f, commonPart = 0.4f;
    for (size_t i = 0; i < clip.right.size(); ++i) {
      const float common = (clip.left[i] + clip.right[i]) * commonPart;
      clip.left[i] = clip.left[i] * ownPart + common;
      clip.right[i] = clip.right[i] * ownPart + common;
    }
    CloseLoop(clip, overlap);
  }

  struct RoomSize {
    float seconds;         // until the echo has faded by 60 dB
    float wet;             // its volume
    float damping = 4500;  // Hz above which it fades faster
  };
  void Room(const RoomSize& room) { Reverb(clip, room.seconds, room.wet, room.damping); }  // adds the echo of a room
  void Saturate(float drive);  // distorts everything so far; 1: hardly, 3: roughly
};

// Slow random variation around 0, for sounds that are never quite constant.
class SlowNoise {
 public:
  explicit SlowNoise(float hertz) : smoothing(6.28f * hertz / sampleRate), gain(0.9f / std::sqrt(smoothing)) {}

  // Two low-pass filters keep only the slow part of the noise. The gain makes up for what they take, up to about -1 to 1.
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
