#include "content/sounds/SoundBuilder.h"
#include <algorithm>
#include <array>
#include <cmath>
#include "engine/core/Maths.h"

namespace content::sounds {

SoundBuilder::SoundBuilder(std::string_view event, int take, const LayerSettings& layer)
    : random(event, take), strength(layer.strength), surface(layer.surface) {
  clip.left.resize(1);
  if (layer.isStereo) clip.right.resize(1);  // an empty channel would mean that the clip isn't in stereo
}

// ---- loops

void SoundBuilder::Loop(float seconds) {
  const size_t length = size_t(seconds * sampleRate);
  clip.left.assign(length, 0);
  if (clip.IsStereo()) clip.right.assign(length, 0);
  clip.loops = true;
}

// Mixes the two channels a little. Without anything in common, they would sound hollow in headphones.
void SoundBuilder::NarrowStereo() {
  constexpr float ownPart = 0.6f, commonPart = 0.4f;
  for (size_t i = 0; i < clip.left.size(); ++i) {
    const float common = (clip.left[i] + clip.right[i]) * commonPart;
    clip.left[i] = clip.left[i] * ownPart + common;
    clip.right[i] = clip.right[i] * ownPart + common;
  }
}

// ---- notes

void SoundBuilder::Note(const Voice& voice, float start, float note, const NoteStyle& style) {
  // Voices with several oscillators, such as `glow` and `brass` in Instruments.h, need more gain than bells to stand out beside a
  // thump.
  constexpr float unisonGain = 2.8f;
  const float gain = voice.unison > 1 ? style.gain * unisonGain : style.gain;
  Play(clip, voice, start, style.held, note, gain, style.pan);
}

void SoundBuilder::Notes(const Voice& voice, float start, std::initializer_list<float> notes, const MelodyStyle& style) {
  float pan = -0.25f;  // notes come from the left and from the right in turn
  for (float note : notes) {
    Note(voice, start, note, {.gain = style.gain, .held = style.held, .pan = pan});
    start += style.interval;
    pan = -pan;
  }
}

// ---- noise

void SoundBuilder::NoiseSweep(float start, const NoiseSweepSettings& settings) {
  constexpr size_t controlStep = 32;  // samples between changes of the filter's frequency
  constexpr float makeUp = 1.6f;      // gain that makes up for the volume lost in the filters
  const float from = settings.from, to = settings.to;
  Buffer buffer(size_t(settings.seconds * sampleRate));
  Filter bandPass(from, settings.q);
  Filter lowPass(std::min(12000.0f, std::max(from, to) * 4), 0.7f);
  for (size_t i = 0; i < buffer.size(); ++i) {
    const float progress = float(i) / buffer.size();
    if (i % controlStep == 0) bandPass.Set(from * std::pow(to / from, progress), settings.q);
    const bool grows = progress < settings.attack;
    const float level = grows ? progress / settings.attack : (1 - progress) / (1 - settings.attack);
    buffer[i] = lowPass.Low(bandPass.Band(random.Signed())) * level * level * makeUp;
  }
  Add(clip, buffer, start, settings.gain, settings.pan);
}

void SoundBuilder::Whoosh(float start, const WhooshSettings& settings) {
  const auto [seconds, hertz, gain] = settings;
  // The object approaches on the left, and leaves on the right. Both sounds overlap.
  NoiseSweep(start,
      {.seconds = seconds * 0.62f, .from = hertz * 0.3f, .to = hertz, .gain = gain, .attack = 0.85f, .q = 1.1f, .pan = -0.35f});
  NoiseSweep(start + seconds * 0.45f,
      {.seconds = seconds * 0.55f, .from = hertz, .to = hertz * 0.35f, .gain = gain, .attack = 0.2f, .q = 1.1f, .pan = 0.35f});
}

// ---- hits

void SoundBuilder::Crack(float start, const CrackSettings& settings) {
  Buffer buffer(size_t(settings.decay * 4 * sampleRate));
  Filter highPass(settings.hertz, 0.6f);
  Filter lowPass(13000, 0.6f);
  const float decayPerSample = std::exp(-1 / (settings.decay * sampleRate));
  float level = settings.gain;
  for (float& sample : buffer) {
    level *= decayPerSample;
    sample = lowPass.Low(highPass.High(random.Signed())) * level;
  }
  Add(clip, buffer, start, /*gain=*/1);
}

void SoundBuilder::Thump(float start, const ThumpSettings& settings) {
  constexpr float riseSamples = 60;  // so that the thump doesn't click
  Buffer buffer(size_t(settings.seconds * sampleRate));
  float phase = 0;
  for (size_t i = 0; i < buffer.size(); ++i) {
    const float progress = float(i) / buffer.size();
    const float hertz = settings.to + (settings.from - settings.to) * std::exp(-9 * progress);  // falls most at the beginning
    phase += hertz / sampleRate;
    const float rise = std::min(1.0f, i / riseSamples);
    buffer[i] = sounds::Saturate(1.7f * Sine(phase) * (1 - progress) * (1 - progress) * rise);
  }
  Add(clip, buffer, start, settings.gain);
}

// Returns a sample of the hammer's sound: a click of four samples, and noise that falls to nothing.
static float HammerSample(size_t index, Random& random) {
  constexpr size_t clickLength = 4, noiseLength = 90;
  if (index >= noiseLength) return 0;
  const float noise = random.Signed() * (noiseLength - index) * 0.004f;
  const float click = index < clickLength ? 0.25f : 0;
  return noise + click;
}

namespace {
struct Partial {
  float hertz;
  float seconds;  // until it has faded by 60 dB
  float gain;
};
}  // namespace

// Adds a partial of a struck object: a resonator with two poles, which the hammer excites.
static void AddPartial(Buffer& buffer, const Partial& partial, Random& random) {
  const float poleRadius = std::exp(-6.9f / (partial.seconds * sampleRate));  // e^-6.9 is -60 dB
  const float coefficient = 2 * poleRadius * std::cos(2 * engine::Pi * partial.hertz / sampleRate);
  float previous = 0, beforePrevious = 0;
  for (size_t i = 0; i < buffer.size(); ++i) {
    const float hammer = HammerSample(i, random) * partial.gain;
    const float output = coefficient * previous - poleRadius * poleRadius * beforePrevious + hammer;
    beforePrevious = previous;
    previous = output;
    buffer[i] += output;
  }
}

void SoundBuilder::Strike(float start, const StrikeSettings& settings) {
  constexpr std::array<float, 7> ratios{1, 1.53f, 2.14f, 2.91f, 3.62f, 4.73f, 6.17f};  // frequencies relative to the lowest partial
  constexpr float highestPartial = 11000;                                              // Hz
  Buffer buffer(size_t(settings.seconds * 1.2f * sampleRate));
  for (size_t i = 0; i < ratios.size(); ++i) {
    const float hertz = settings.hertz * (1 + (ratios[i] - 1) * settings.spread) * random.Between(0.97f, 1.03f);
    if (hertz > highestPartial) break;
    const float seconds = settings.seconds / (1 + 0.45f * i);  // higher partials fade sooner
    // The sine makes up for the gain of a resonator, which is higher for low pitches.
    const float gain = std::pow(settings.hardness, 0.8f * i) * Sine(hertz / sampleRate) * random.Between(0.6f, 1.0f);
    AddPartial(buffer, {.hertz = hertz, .seconds = seconds, .gain = gain}, random);
  }

  const size_t tail = buffer.size() / 6;  // faded out, since partials may still ring there
  for (size_t i = 0; i < tail; ++i) buffer[buffer.size() - 1 - i] *= float(i) / tail;
  Add(clip, buffer, start, settings.gain, /*pan=*/random.Signed() * 0.2f);
}

// ---- many hits at once

void SoundBuilder::Debris(float start, const DebrisSettings& settings) {
  for (int i = 0; i < settings.count; ++i) {
    const float progress = random.Unit();
    const float hertz = settings.low * std::pow(settings.high / settings.low, random.Unit());
    const float size = random.Between(0.3f, 1.0f) * (1 - 0.6f * progress);  // late pieces are smaller
    Strike(start + progress * progress * settings.seconds,
        {.hertz = hertz,
            .seconds = settings.ringSeconds * random.Between(0.6f, 1.6f),
            .gain = settings.gain * size,
            .hardness = 0.35f});
  }
}

void SoundBuilder::Glass(float start, const GlassSettings& settings) {
  Crack(start, {.hertz = 4200, .decay = 0.018f, .gain = settings.gain});
  Debris(start,
      {.seconds = settings.seconds,
          .count = settings.count,
          .low = 3100,
          .high = 8800,
          .gain = settings.gain * 1.1f,
          .ringSeconds = 0.035f});
}

void SoundBuilder::Crumple(float start, const CrumpleSettings& settings) {
  for (int i = 0; i < settings.count; ++i) {
    const float progress = float(i) / settings.count;
    const float delay = std::pow(progress, 1.5f) * settings.seconds + random.Between(0, 0.012f);
    const float size = random.Between(0.4f, 1.0f) * (1 - 0.6f * i / settings.count);  // late folds are smaller
    const float gain = settings.gain * size;
    const float hertz = settings.hertz * random.Between(0.8f, 3.4f);
    Strike(start + delay,
        {.hertz = hertz, .seconds = random.Between(0.04f, 0.13f), .gain = gain * 0.35f, .hardness = 0.72f, .spread = 0.8f});
    NoiseSweep(start + delay,
        {.seconds = random.Between(0.03f, 0.08f),
            .from = hertz * 2.6f,
            .to = hertz,
            .gain = gain * 0.8f,
            .attack = 0.06f,
            .q = 0.8f});
  }
}

void SoundBuilder::Blast(float start, const BlastSettings& settings) {
  const auto [size, gain] = settings;
  const float seconds = 0.9f + 1.5f * size;

  // The explosion begins with a sharp crack.
  Crack(start, {.hertz = 1500, .decay = 0.012f, .gain = gain});
  NoiseSweep(start, {.seconds = 0.06f, .from = 2600, .to = 900, .gain = gain * 0.9f, .attack = 0.01f, .q = 0.5f});

  // Then follow a deep thump, a roar and a rumble.
  Thump(start + 0.012f, {.from = 130 - 40 * size, .to = 36, .seconds = 0.5f + 0.5f * size, .gain = gain * 0.7f});
  NoiseSweep(start + 0.01f, {.seconds = seconds * 0.6f, .from = 1500, .to = 170, .gain = gain * 1.1f, .attack = 0.03f, .q = 0.5f});
  NoiseSweep(start + 0.05f, {.seconds = seconds, .from = 240, .to = 70, .gain = gain * 1.4f, .attack = 0.08f, .q = 0.6f});

  constexpr int echoes = 5;
  for (int i = 0; i < echoes; ++i) {
    const float hertz = random.Between(300, 900);
    const float delay = random.Between(0.1f, 0.6f) * seconds;
    NoiseSweep(start + delay, {.seconds = 0.35f, .from = hertz, .to = 110, .gain = gain * 0.35f, .attack = 0.1f, .q = 0.7f});
  }

  Debris(start + 0.25f,
      {.seconds = seconds * 0.8f,
          .count = int(10 + 14 * size),
          .low = 500,
          .high = 2600,
          .gain = gain * 0.12f,
          .ringSeconds = 0.04f});
}

// ---- effects

void SoundBuilder::Saturate(float drive) {
  for (Buffer* side : {&clip.left, &clip.right})
    for (float& sample : *side) sample = sounds::Saturate(sample * drive);
}

}  // namespace content::sounds
