#pragma once
#include <initializer_list>
#include <span>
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

// Combines the sounds of a recipe. Calls begin with the time at which the sound starts. Times in seconds, pitches in Hz or as
// notes.
class SoundBuilder {
 public:
  SoundBuilder(std::string_view event, int take, bool stereo, float layerStrength, std::string_view layerSurface)
      : random(event, take), strength(layerStrength), surface(layerSurface) {
    clip.left.resize(1);
    if (stereo) clip.right.resize(1);
  }

  Clip clip;
  Random random;
  const float strength;            // "force" or "Speed" of this layer, 0..1
  const std::string_view surface;  // value of the event's switch: the road surface, or the area of an ambient sound

  // Makes a loop of this length; everything that follows wraps around at its end.
  void Loop(float seconds) {
    const size_t length = size_t(seconds * sampleRate);
    clip.left.assign(length, 0);
    if (!clip.right.empty()) clip.right.assign(length, 0);
    clip.loops = true;
  }

  void Note(const Voice& voice, float start, float note, float gain = 0.5f, float held = 0.05f, float pan = 0) {
    // Chords with a low-pass filter need more gain than bells to stand out beside a thump.
    Play(clip, voice, start, held, note, voice.unison > 1 ? gain * 2.8f : gain, pan);
  }

  void Notes(
      const Voice& voice, float start, float interval, std::initializer_list<float> notes, float gain = 0.5f, float held = 0.05f) {
    float pan = -0.25f;
    for (float note : notes) {
      Note(voice, start, note, gain, held, pan);
      start += interval;
      pan = -pan;
    }
  }

  // Adds a band of noise that glides from one pitch to another. attackFraction: the part of the time in which it grows. Frequencies
  // above the band fade slowly, since the noise would otherwise sound as if heard through a wall.
  void NoiseSweep(
      float start, float seconds, float from, float to, float gain, float attackFraction = 0.01f, float q = 0.8f, float pan = 0) {
    Buffer buffer(size_t(seconds * sampleRate));
    Filter bandPass(from, q);
    Filter lowPass(std::min(12000.0f, std::max(from, to) * 4), 0.7f);
    for (size_t i = 0; i < buffer.size(); ++i) {
      const float progress = float(i) / buffer.size();
      if (i % 32 == 0) bandPass.Set(from * std::pow(to / from, progress), q);
      const float fall = progress < attackFraction ? 1 : (1 - progress) / (1 - attackFraction);
      const float rise = progress < attackFraction ? progress / attackFraction : 1;
      buffer[i] = lowPass.Low(bandPass.Band(random.Signed())) * rise * rise * fall * fall * 1.6f;
    }
    Add(clip, buffer, start, gain, pan);
  }

  // Something passes: the noise rises to a pitch, crosses the middle and falls away.
  void Whoosh(float start, float seconds, float hertz, float gain) {
    NoiseSweep(start, seconds * 0.62f, hertz * 0.3f, hertz, gain, 0.85f, 1.1f, -0.35f);
    NoiseSweep(start + seconds * 0.45f, seconds * 0.55f, hertz, hertz * 0.35f, gain, 0.2f, 1.1f, 0.35f);
  }

  // The beginning of a hit, which tells how near it is: much shorter and brighter than the rest.
  void Crack(float start, float hertz, float seconds, float gain) {
    Buffer buffer(size_t(seconds * 4 * sampleRate));
    Filter highPass(hertz, 0.6f), lowPass(13000, 0.6f);
    const float decay = std::exp(-1 / (seconds * sampleRate));
    float level = gain;
    for (float& sample : buffer) {
      level *= decay;
      sample = lowPass.Low(highPass.High(random.Signed())) * level;
    }
    Add(clip, buffer, start, 1);
  }

  // Two small hard things touch: a key, a switch, a coin.
  void Click(float start, float gain) { Crack(start, 3200, 0.003f, gain * 2.5f); }

  // A falling low tone, which gives a hit its weight.
  void Thump(float start, float from, float to, float seconds, float gain) {
    Buffer buffer(size_t(seconds * sampleRate));
    float phase = 0;
    for (size_t i = 0; i < buffer.size(); ++i) {
      const float progress = float(i) / buffer.size();
      phase += (to + (from - to) * std::exp(-9 * progress)) / sampleRate;
      const float rise = std::min(1.0f, i / 60.0f);
      buffer[i] = sounds::Saturate(1.7f * Sine(phase) * (1 - progress) * (1 - progress) * rise);
    }
    Add(clip, buffer, start, gain);
  }

  // A struck body with inharmonic partials; a short noise is the hammer. hardness: 0 to 1; soft hits excite fewer partials. spread:
  // how far the partials lie apart, relative to the usual.
  void Strike(float start, float hertz, float seconds, float gain, float hardness = 0.5f, float spread = 1) {
    constexpr std::array<float, 7> ratios{1, 1.53f, 2.14f, 2.91f, 3.62f, 4.73f, 6.17f};
    Buffer buffer(size_t(seconds * 1.2f * sampleRate));
    for (size_t r = 0; r < ratios.size(); ++r) {
      const float pitch = hertz * (1 + (ratios[r] - 1) * spread) * random.Between(0.97f, 1.03f);
      if (pitch > 11000) break;
      // A two-pole resonator, which fades by 60 dB in `seconds`, and sooner for higher partials.
      const float poleRadius = std::exp(-6.9f / (seconds / (1 + 0.45f * r) * sampleRate));
      const float coefficient = 2 * poleRadius * std::cos(6.2831853f * pitch / sampleRate);
      const float level = std::pow(hardness, 0.8f * r) * Sine(pitch / sampleRate) * random.Between(0.6f, 1.0f);
      float previous = 0, beforePrevious = 0;
      for (size_t i = 0; i < buffer.size(); ++i) {
        const float excitation = i < 90 ? random.Signed() * (90 - i) * 0.004f + (i < 4) * 0.25f : 0;
        const float output = coefficient * previous - poleRadius * poleRadius * beforePrevious + excitation * level;
        beforePrevious = previous;
        previous = output;
        buffer[i] += output;
      }
    }
    const size_t tail = buffer.size() / 6;
    for (size_t i = 0; i < tail; ++i) buffer[buffer.size() - 1 - i] *= float(i) / tail;
    Add(clip, buffer, start, gain, random.Signed() * 0.2f);
  }

  // Scattered small pieces, dense at first: splinters or gravel, or coins with a longer ring.
  void Debris(float start, float seconds, int count, float low, float high, float gain, float ringSeconds = 0.02f) {
    for (int i = 0; i < count; ++i) {
      const float progress = random.Unit();
      const float pitch = low * std::pow(high / low, random.Unit());
      const float size = random.Between(0.3f, 1.0f) * (1 - 0.6f * progress);
      Strike(start + progress * progress * seconds, pitch, ringSeconds * random.Between(0.6f, 1.6f), gain * size, 0.35f);
    }
  }

  // Bursting windows and lamps, whose splinters ring on the road.
  void Glass(float start, float seconds, int count, float gain) {
    Crack(start, 4200, 0.018f, gain);
    Debris(start, seconds, count, 3100, 8800, gain * 1.1f, 0.035f);
  }

  // Folding sheet metal: many short hits of different sizes, dense at first.
  void Crumple(float start, float seconds, int count, float hertz, float gain) {
    for (int i = 0; i < count; ++i) {
      const float delay = std::pow(float(i) / count, 1.5f) * seconds + random.Between(0, 0.012f);
      const float size = random.Between(0.4f, 1.0f) * (1 - 0.6f * float(i) / count);
      const float pitch = hertz * random.Between(0.8f, 3.4f);
      Strike(start + delay, pitch, random.Between(0.04f, 0.13f), gain * size * 0.35f, 0.72f, 0.8f);
      NoiseSweep(start + delay, random.Between(0.03f, 0.08f), pitch * 2.6f, pitch, gain * size * 0.8f, 0.06f, 0.8f);
    }
  }

  // An explosion; size sets both weight and length.
  void Blast(float start, float size, float gain) {
    const float length = 0.9f + 1.5f * size;
    Crack(start, 1500, 0.012f, gain);
    NoiseSweep(start, 0.06f, 2600, 900, gain * 0.9f, 0.01f, 0.5f);
    Thump(start + 0.012f, 130 - 40 * size, 36, 0.5f + 0.5f * size, gain * 0.7f);
    NoiseSweep(start + 0.01f, length * 0.6f, 1500, 170, gain * 1.1f, 0.03f, 0.5f);
    NoiseSweep(start + 0.05f, length, 240, 70, gain * 1.4f, 0.08f, 0.6f);
    for (int i = 0; i < 5; ++i) {
      const float hertz = random.Between(300, 900), delay = random.Between(0.1f, 0.6f) * length;
      NoiseSweep(start + delay, 0.35f, hertz, 110, gain * 0.35f, 0.1f, 0.7f);
    }
    Debris(start + 0.25f, length * 0.8f, int(10 + 14 * size), 500, 2600, gain * 0.12f, 0.04f);
  }

  // Continuous noise, shaped by a function of noise and time, and closed into a loop.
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

  void Room(float seconds, float wet, float damping = 4500) { Reverb(clip, seconds, wet, damping); }

  void Saturate(float drive) {
    for (Buffer* side : {&clip.left, &clip.right})
      for (float& sample : *side) sample = sounds::Saturate(sample * drive);
  }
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
  float smoothing, gain;
  float first = 0, second = 0;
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

std::span<const Recipe> CarRecipes();
std::span<const Recipe> TrackRecipes();
std::span<const Recipe> ScreenRecipes();
std::span<const Recipe> RewardRecipes();
std::span<const Recipe> SignalRecipes();

// Returns the recordings for one event of a bank: "Idle", "Accel" …; empty for an unknown bank.
std::vector<Layer> MakeEngineSound(std::string_view bank, std::string_view event);
// Returns a piece of music; the menu and the race have several takes. Empty: no such piece.
std::vector<Layer> MakeMusic(std::string_view event, int take);

// The ambient sound of the area that the builder has as its surface: "LA_River".
void MakeAmbience(SoundBuilder& s);

// Metal on metal, from a tap to a wreck. sheet: how much sheet metal gives way
void CarHit(SoundBuilder& s, float hertz, float sheetMetal);

}  // namespace content::sounds
