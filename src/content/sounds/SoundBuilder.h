#pragma once
#include <array>
#include <cmath>
#include <initializer_list>
#include <span>
#include <string_view>
#include <vector>
#include "content/sounds/Synth.h"

// What the recipes of single sounds are written with: instruments, and a builder that combines notes, noises and hits.
namespace content::sounds {

// The interface uses five notes, F G A C D, which fit all music of the game.
constexpr float F2 = 41, C3 = 48, D3 = 50, F3 = 53, G3 = 55, A3 = 57, C4 = 60, D4 = 62, F4 = 65, G4 = 67, A4 = 69, C5 = 72, D5 = 74,
                F5 = 77, G5 = 79, A5 = 81, C6 = 84, D6 = 86, F6 = 89;

inline const Voice mallet{
    .modulatorRatio = 4, .modulationDepth = 0.14f, .filterDecay = 0.03f, .envelope = {0.002f, 0.16f, 0, 0.3f}};
inline const Voice bell{.modulatorRatio = 3, .modulationDepth = 0.16f, .filterDecay = 0.22f, .envelope = {0.002f, 0.45f, 0, 0.8f}};
inline const Voice soft{.wave = Wave::Triangle, .cutoff = 2400, .envelope = {0.006f, 0.14f, 0, 0.2f}};
inline const Voice glow{.wave = Wave::Saw,
    .unison = 4,
    .detune = 0.16f,
    .cutoff = 1100,
    .filterSweep = 1.2f,
    .filterDecay = 0.3f,
    .width = 0.8f,
    .envelope = {0.03f, 0.5f, 0.5f, 0.16f}};
inline const Voice brass{.wave = Wave::Saw,
    .unison = 4,
    .detune = 0.14f,
    .cutoff = 700,
    .filterSweep = 2.2f,
    .filterDecay = 0.25f,
    .width = 0.7f,
    .envelope = {0.012f, 0.6f, 0.45f, 0.12f}};

// Arguments of SoundBuilder's functions. Times in seconds, pitches in Hz.
struct NoteStyle {
  float gain = 0.5f;
  float held = 0.05f;
  float pan = 0;  // -1 left, 1 right
};
struct MelodyStyle {
  float interval = 0;  // between the starts of two notes; 0: a chord
  float gain = 0.5f;
  float held = 0.05f;
};
struct NoiseBand {  // a band of noise that glides from one pitch to another
  float seconds;
  float from;
  float to;
  float gain;
  float attack = 0.01f;  // fraction of the time in which it grows
  float q = 0.8f;        // narrowness of the band
  float pan = 0;
};
struct Passing {
  float seconds;
  float hertz;  // highest pitch, in the middle
  float gain;
};
struct Snap {
  float hertz;  // lower limit of the noise
  float seconds;
  float gain;
};
struct FallingTone {
  float from;
  float to;
  float seconds;
  float gain;
};
struct Impact {
  float hertz;
  float seconds;  // until it has faded by 60 dB
  float gain;
  float hardness = 0.5f;  // 0 to 1; soft hits excite fewer partials
  float spread = 1;       // distance between the partials, relative to the usual
};
struct Pieces {
  float seconds;
  int count;
  float low, high;  // range of their pitches
  float gain;
  float ringSeconds = 0.02f;
};
struct Shards {
  float seconds;
  int count;
  float gain;
};
struct Folds {
  float seconds;
  int count;
  float hertz;
  float gain;
};
struct Explosion {
  float size;  // sets both weight and length; 1: large
  float gain;
};
struct RoomSize {
  float seconds;         // until the echo has faded by 60 dB
  float wet;             // its volume
  float damping = 4500;  // Hz above which it fades faster
};

// One recording of an event, which may consist of several.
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

  // Frequencies above the band fade slowly, since the noise would otherwise sound as if heard through a wall.
  void NoiseSweep(float start, const NoiseBand& band);
  // Something passes: the noise rises to a pitch, crosses the middle and falls away.
  void Whoosh(float start, const Passing& passing);
  // The beginning of a hit, which tells how near it is: much shorter and brighter than the rest.
  void Crack(float start, const Snap& snap);
  // Two small hard things touch: a key, a switch, a coin.
  void Click(float start, float gain) { Crack(start, {.hertz = 3200, .seconds = 0.003f, .gain = gain * 2.5f}); }
  // A falling low tone, which gives a hit its weight.
  void Thump(float start, const FallingTone& tone);
  // A struck body with inharmonic partials; a short noise is the hammer.
  void Strike(float start, const Impact& impact);
  // Scattered small pieces, dense at first: splinters or gravel, or coins with a longer ring.
  void Debris(float start, const Pieces& pieces);
  // Bursting windows and lamps, whose splinters ring on the road.
  void Glass(float start, const Shards& shards);
  // Folding sheet metal: many short hits of different sizes, dense at first.
  void Crumple(float start, const Folds& folds);
  void Blast(float start, const Explosion& explosion);

  // Continuous noise, shaped by a function of noise and time, and closed into a loop. High frequencies should come in gusts and
  // grains, since a steady hiss is tiring. Filters invert the phase above their frequency: where two of them share a noise, choose the
  // signs so that they don't cancel each other out.
  template <typename Shape> void NoiseLoop(float seconds, Shape process) {
    constexpr float overlap = 0.35f;
    const size_t length = size_t((seconds + overlap) * sampleRate);
    for (int warmUp = 0; warmUp < 4000; ++warmUp) process(random.Signed(), 0.0f);
    for (Buffer* side : {&clip.left, &clip.right}) {
      if (side->empty()) continue;
      side->resize(length);
      for (size_t i = 0; i < length; ++i) (*side)[i] = process(random.Signed(), float(i) / sampleRate);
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

// Slow random variation around 0, for things that never stay quite the same.
class SlowNoise {
 public:
  explicit SlowNoise(float hertz) : smoothing(6.28f * hertz / sampleRate), gain(0.9f / std::sqrt(smoothing)) {}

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

enum class Kind {
  World,    // one channel, placed in the scene
  Force,    // like World, in three strengths
  Speed,    // a loop in two strengths
  Surface,  // one recording for each road surface
  Slide,    // like Surface, in two strengths
  Screen,   // in stereo, independent of the scene
  Place,    // like Screen, with one recording for each area
  Around,   // a stereo loop in two strengths, for sounds all around the listener
};

// How an event sounds. Its recordings are made when it is first heard.
struct Recipe {
  std::string_view event;
  Kind kind;
  float loudness;  // dB, see Loudness()
  void (*make)(SoundBuilder& s);
};

inline constexpr std::array<std::string_view, 4> surfaces{"Tarmac", "Dirt", "Water", "Snow"};

// Each list is in a source file of its name, such as CarSounds.cpp.
std::span<const Recipe> CarRecipes();
std::span<const Recipe> TyreRecipes();
std::span<const Recipe> CollisionRecipes();
std::span<const Recipe> TrackRecipes();
std::span<const Recipe> ScreenRecipes();
std::span<const Recipe> RewardRecipes();
std::span<const Recipe> SignalRecipes();

inline std::array<std::span<const Recipe>, 7> AllRecipes() {
  return {CarRecipes(), TyreRecipes(), CollisionRecipes(), TrackRecipes(), ScreenRecipes(), RewardRecipes(), SignalRecipes()};
}

// Returns the recordings for one event of a bank: "Idle", "Accel" …; empty for an unknown bank.
std::vector<Layer> MakeEngineSound(std::string_view bank, std::string_view event);
// Returns a piece of music; the menu and the race have several takes. Empty: no such piece.
std::vector<Layer> MakeMusic(std::string_view event, int take);

// The ambient sound of the area that the builder has as its surface: "LA_River".
void MakeAmbience(SoundBuilder& s);

struct Hit {
  float hertz;
  float sheetMetal;  // how much sheet metal gives way; 1: usual
};
void CarHit(SoundBuilder& s, const Hit& hit);  // metal on metal, from a tap to a wreck

}  // namespace content::sounds
