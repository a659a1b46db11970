#pragma once
#include <cmath>
#include <initializer_list>
#include <string_view>
#include "content/sounds/Instruments.h"
#include "content/sounds/Synth.h"

namespace content::sounds {

// Settings of one recording. A sound event may consist of several, for example for different speeds or road surfaces.
struct LayerSettings {
  bool isStereo;
  float strength = 1;             // force of the hit, speed, or depth of the slide for which this layer is made, 0 to 1
  std::string_view surface = "";  // road surface, such as "Dirt"; for ambient sounds the area, such as "LA_River"
};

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

// Builds one recording from simple sounds. start: when a sound begins. Times are in s, gains are factors. Notes are in semitones,
// as for Hertz(); all other pitches are in Hz.
class SoundBuilder {
 public:
  SoundBuilder(std::string_view event, int take, const LayerSettings& layer);

  Clip clip;
  Random random;
  const float strength;  // see LayerSettings
  const std::string_view surface;

  // ---- loops: called first, since they replace the clip

  // Makes a silent loop of this length. Sounds that are added later wrap around at its end.
  void Loop(float seconds);

  // Makes a loop of continuous noise. `process` gets the samples of white noise one after the other, and returns those of the
  // sound; it may keep filters in between. High frequencies should come in gusts and grains, since a steady hiss is tiring.
  // Low-pass filters invert the phase above their frequency: where two of them share a noise, choose the signs so that they don't
  // cancel each other out.
  template <typename Process> void NoiseLoop(float seconds, Process process) {
    constexpr int warmUp = 4000;  // samples that bring the filters of `process` into their usual state
    for (int i = 0; i < warmUp; ++i) process(random.Signed());

    constexpr float overlap = 0.35f;  // s
    for (Buffer* side : {&clip.left, &clip.right}) {
      if (side->empty()) continue;
      side->resize(size_t((seconds + overlap) * sampleRate));
      for (float& sample : *side) sample = process(random.Signed());
    }
    if (clip.IsStereo()) NarrowStereo();
    CloseLoop(clip, overlap);
  }

  // ---- notes

  void Note(const Voice& voice, float start, float note, const NoteStyle& style = {});
  void Notes(const Voice& voice, float start, std::initializer_list<float> notes, const MelodyStyle& style = {});

  // ---- noise

  // Adds a band of noise that glides from one pitch to another. Above the band, the noise becomes weaker gradually. With a sharp
  // limit, it would sound as if heard through a wall.
  struct NoiseSweepSettings {
    float seconds;
    float from, to;  // pitches
    float gain;
    float attack = 0.01f;  // fraction of the time in which it grows
    float q = 0.8f;        // narrowness of the band
    float pan = 0;         // -1 left, 1 right
  };
  void NoiseSweep(float start, const NoiseSweepSettings& settings);

  // Adds the noise of an object that flies past from left to right. Its pitch rises until it is closest, and then falls.
  struct WhooshSettings {
    float seconds;
    float hertz;  // highest pitch
    float gain;
  };
  void Whoosh(float start, const WhooshSettings& settings);

  // ---- hits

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
  void Thump(float start, const ThumpSettings& settings);

  // Adds the ringing of a struck object, with inharmonic partials. A short noise stands for the hammer.
  struct StrikeSettings {
    float hertz;    // pitch of the lowest partial
    float seconds;  // until the sound has faded by 60 dB
    float gain;
    float hardness = 0.5f;  // 0 to 1; soft hits excite fewer partials
    float spread = 1;       // distance between the partials, relative to the usual
  };
  void Strike(float start, const StrikeSettings& settings);

  // ---- many hits at once, dense at first

  // Adds the sound of scattered small pieces: splinters or gravel, or coins with a longer ring.
  struct DebrisSettings {
    float seconds;
    int count;
    float low, high;  // range of their pitches
    float gain;
    float ringSeconds = 0.02f;  // see StrikeSettings::seconds
  };
  void Debris(float start, const DebrisSettings& settings);

  // Adds the sound of bursting windows and lamps, whose splinters ring on the road.
  struct GlassSettings {
    float seconds;
    int count;  // of the splinters
    float gain;
  };
  void Glass(float start, const GlassSettings& settings);

  // Adds the sound of folding sheet metal: hits of different sizes.
  struct CrumpleSettings {
    float seconds;
    int count;
    float hertz;  // the folds have 0.8 to 3.4 times this pitch
    float gain;
  };
  void Crumple(float start, const CrumpleSettings& settings);

  // Adds an explosion, with echoes and falling pieces.
  struct BlastSettings {
    float size;  // sets both weight and length; 1: large
    float gain;
  };
  void Blast(float start, const BlastSettings& settings);

  // ---- effects on everything so far

  void Saturate(float drive);                                     // distorts it; drive: 1 hardly, 3 roughly
  void Room(const RoomSettings& room) { AddReverb(clip, room); }  // adds the echo of a room

 private:
  void NarrowStereo();
};

// Slow random variation around 0, mostly between -1 and 1, for sounds that are never quite constant.
class SlowNoise {
 public:
  // hertz: how fast it varies
  explicit SlowNoise(float hertz) : smoothing(6.28f * hertz / sampleRate), gain(0.9f / std::sqrt(smoothing)) {}

  // Returns the next value. noise: the next sample of white noise, of which two low-pass filters keep only the slow part
  float Next(float noise) {
    first += (noise - first) * smoothing;
    second += (first - second) * smoothing;
    return second * gain * 2.4f;
  }

 private:
  const float smoothing;        // fraction of the difference to its input that each filter adds per sample
  const float gain;             // compensates for the volume that the filters remove; higher for slower noise
  float first = 0, second = 0;  // states of the filters
};

}  // namespace content::sounds
