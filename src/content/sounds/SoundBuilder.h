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
  float strength = 1;             // force of the hit, speed, or depth of the slide for which this layer is made, 0 to 1
  std::string_view surface = "";  // value of the event's switch: the road surface, or the area of an ambient sound
};

// Builds one recording from simple sounds. start: when a sound begins. Times are in s. Notes are in semitones, as for Hertz(); all
// other pitches are in Hz. Gains are factors.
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

  // Adds a band of noise that glides from one pitch to another. Above the band, the noise becomes weaker gradually. With a sharp
  // limit, it would sound as if heard through a wall.
  struct NoiseSweepSettings {
    float seconds;
    float from, to;  // pitches
    float gain;
    float attack = 0.01f;  // fraction of the time in which it grows
    float q = 0.8f;        // narrowness of the band
    float pan = 0;
  };
  void NoiseSweep(float start, const NoiseSweepSettings& band);

  // Adds the noise of an object that flies past: its pitch rises, it crosses from one side to the other, and fades away.
  struct WhooshSettings {
    float seconds;
    float hertz;  // highest pitch, in the middle
    float gain;
  };
  void Whoosh(float start, const WhooshSettings& passing);

  // Adds the beginning of a hit, much shorter and brighter than the rest. It tells listeners how near the hit is.
  struct CrackSettings {
    float hertz;  // lower limit of the noise
    float decay;  // s in which it falls to about a third
    float gain;
  };
  void Crack(float start, const CrackSettings& settings);
  // Adds the click of two small hard objects that touch, such as a key, a switch or a coin.
  void Click(float start, float gain) { Crack(start, {.hertz = 3200, .decay = 0.003f, .gain = gain * 2.5f}); }

  // Adds a falling low tone, which gives a hit its weight.
  struct ThumpSettings {
    float from, to;  // pitches
    float seconds;
    float gain;
  };
  void Thump(float start, const ThumpSettings& tone);

  // Adds the ringing of a struck object, with inharmonic partials. A short noise stands for the hammer.
  struct StrikeSettings {
    float hertz;
    float seconds;  // until the sound has faded by 60 dB
    float gain;
    float hardness = 0.5f;  // 0 to 1; soft hits excite fewer partials
    float spread = 1;       // distance between the partials, relative to the usual
  };
  void Strike(float start, const StrikeSettings& impact);

  // Adds the sound of scattered small pieces, dense at first: splinters or gravel, or coins with a longer ring.
  struct DebrisSettings {
    float seconds;
    int count;
    float low, high;  // range of their pitches
    float gain;
    float ringSeconds = 0.02f;
  };
  void Debris(float start, const DebrisSettings& pieces);

  // Adds the sound of bursting windows and lamps, whose splinters ring on the road.
  struct GlassSettings {
    float seconds;
    int count;
    float gain;
  };
  void Glass(float start, const GlassSettings& shards);

  // Adds the sound of folding sheet metal: many short hits of different sizes, dense at first.
  struct CrumpleSettings {
    float seconds;
    int count;
    float hertz;  // the folds have 0.8 to 3.4 times this pitch
    float gain;
  };
  void Crumple(float start, const CrumpleSettings& folds);

  struct BlastSettings {
    float size;  // sets both weight and length; 1: large
    float gain;
  };
  void Blast(float start, const BlastSettings& explosion);

  // Makes a loop of continuous noise. `process` gets the samples of white noise one after the other, and returns those of the
  // sound; it may keep filters in between. High frequencies should come in gusts and grains, since a steady hiss is tiring.
  // Low-pass filters invert the phase above their frequency: where two of them share a noise, choose the signs so that they don't
  // cancel each other out.
  template <typename Process> void NoiseLoop(float seconds, Process process) {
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

  struct RoomSettings {
    float seconds;         // until the echo has faded by 60 dB
    float wet;             // volume of the echo
    float damping = 4500;  // Hz above which it fades faster
  };
  void Room(const RoomSettings& room) { Reverb(clip, room.seconds, room.wet, room.damping); }  // adds the echo of a room
  void Saturate(float drive);  // distorts everything so far; 1: hardly, 3: roughly
};

// Slow random variation around 0, for sounds that are never quite constant.
class SlowNoise {
 public:
  explicit SlowNoise(float hertz) : smoothing(6.28f * hertz / sampleRate), gain(0.9f / std::sqrt(smoothing)) {}

  // Two low-pass filters keep only the slow part of the noise. The gain brings the result back to about -1 to 1.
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
