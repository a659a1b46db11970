#include "content/sounds/SoundBuilder.h"
#include <algorithm>
#include <array>
#include <cmath>
#include "engine/core/Maths.h"

namespace content::sounds {

SoundBuilder::SoundBuilder(std::string_view event, int take, const LayerSettings& layer)
    : random(event, take), strength(layer.strength), surface(layer.surface) {
  clip.left.resize(1);
  if (layer.isStereo) clip.right.resize(1);
}

void SoundBuilder::Loop(float seconds) {
  const size_t length = size_t(seconds * sampleRate);
  clip.left.assign(length, 0);
  if (!clip.right.empty()) clip.right.assign(length, 0);
  clip.loops = true;
}

void SoundBuilder::Note(const Voice& voice, float start, float note, const NoteStyle& style) {
  // Voices with several oscillators, such as `glow` and `brass` in Instruments.h, need more gain than bells to stand out beside a
  // thump.
  constexpr float unisonGain = 2.8f;
  const float gain = voice.unison > 1 ? style.gain * unisonGain : style.gain;
  Play(clip, voice, start, style.held, note, gain, style.pan);
}

void SoundBuilder::Notes(const Voice& voice, float start, std::initializer_list<float> notes, const MelodyStyle& style) {
  float pan = -0.25f;
  for (float note : notes) {
    Note(voice, start, note, {.gain = style.gain, .held = style.held, .pan = pan});
    start += style.interval;
    pan = -pan;
  }
}

void SoundBuilder::NoiseSweep(float start, const NoiseSweepSettings& band) {
  constexpr size_t controlStep = 32;  // samples between changes of the filter's frequency
  constexpr float makeUp = 1.6f;      // gain that makes up for the volume lost in the filters
  Buffer buffer(size_t(band.seconds * sampleRate));
  Filter bandPass(band.from, band.q);
  Filter lowPass(std::min(12000.0f, std::max(band.from, band.to) * 4), 0.7f);
  for (size_t i = 0; i < buffer.size(); ++i) {
    const float progress = float(i) / buffer.size();
    if (i % controlStep == 0) bandPass.Set(band.from * std::pow(band.to / band.from, progress), band.q);
    const float fall = progress < band.attack ? 1 : (1 - progress) / (1 - band.attack);
    const float rise = progress < band.attack ? progress / band.attack : 1;
    buffer[i] = lowPass.Low(bandPass.Band(random.Signed())) * rise * rise * fall * fall * makeUp;
  }
  Add(clip, buffer, start, band.gain, band.pan);
}

// The object comes closer in the first part, and leaves in the second one; both overlap.
void SoundBuilder::Whoosh(float start, const WhooshSettings& passing) {
  NoiseSweep(start,
      {.seconds = passing.seconds * 0.62f,
          .from = passing.hertz * 0.3f,
          .to = passing.hertz,
          .gain = passing.gain,
          .attack = 0.85f,
          .q = 1.1f,
          .pan = -0.35f});
  NoiseSweep(start + passing.seconds * 0.45f,
      {.seconds = passing.seconds * 0.55f,
          .from = passing.hertz,
          .to = passing.hertz * 0.35f,
          .gain = passing.gain,
          .attack = 0.2f,
          .q = 1.1f,
          .pan = 0.35f});
}

void SoundBuilder::Crack(float start, const CrackSettings& settings) {
  Buffer buffer(size_t(settings.decay * 4 * sampleRate));
  Filter highPass(settings.hertz, 0.6f), lowPass(13000, 0.6f);
  const float decay = std::exp(-1 / (settings.decay * sampleRate));
  float level = settings.gain;
  for (float& sample : buffer) {
    level *= decay;
    sample = lowPass.Low(highPass.High(random.Signed())) * level;
  }
  Add(clip, buffer, start, 1);
}

void SoundBuilder::Thump(float start, const ThumpSettings& tone) {
  Buffer buffer(size_t(tone.seconds * sampleRate));
  float phase = 0;
  for (size_t i = 0; i < buffer.size(); ++i) {
    const float progress = float(i) / buffer.size();
    const float hertz = tone.to + (tone.from - tone.to) * std::exp(-9 * progress);  // falls most at the beginning
    phase += hertz / sampleRate;
    const float rise = std::min(1.0f, i / 60.0f);  // over 60 samples, so that it doesn't click
    buffer[i] = sounds::Saturate(1.7f * Sine(phase) * (1 - progress) * (1 - progress) * rise);
  }
  Add(clip, buffer, start, tone.gain);
}

void SoundBuilder::Strike(float start, const StrikeSettings& impact) {
  constexpr std::array<float, 7> ratios{1, 1.53f, 2.14f, 2.91f, 3.62f, 4.73f, 6.17f};  // frequencies relative to the lowest partial
  constexpr float highestPartial = 11000;                                              // Hz
  // The hammer: a click of four samples, and noise that falls to nothing.
  const auto hammer = [&](size_t i) {
    constexpr size_t length = 90;  // samples
    if (i >= length) return 0.f;
    const float noise = random.Signed() * (length - i) * 0.004f, click = i < 4 ? 0.25f : 0;
    return noise + click;
  };
  Buffer buffer(size_t(impact.seconds * 1.2f * sampleRate));
  for (size_t r = 0; r < ratios.size(); ++r) {
    const float pitch = impact.hertz * (1 + (ratios[r] - 1) * impact.spread) * random.Between(0.97f, 1.03f);
    if (pitch > highestPartial) break;
    // A two-pole resonator, which fades by 60 dB in `seconds`, and sooner for higher partials.
    const float poleRadius = std::exp(-6.9f / (impact.seconds / (1 + 0.45f * r) * sampleRate));
    const float coefficient = 2 * poleRadius * std::cos(2 * engine::Pi * pitch / sampleRate);
    // The sine makes up for the gain of a resonator, which is higher for low pitches.
    const float level = std::pow(impact.hardness, 0.8f * r) * Sine(pitch / sampleRate) * random.Between(0.6f, 1.0f);
    float previous = 0, beforePrevious = 0;
    for (size_t i = 0; i < buffer.size(); ++i) {
      const float output = coefficient * previous - poleRadius * poleRadius * beforePrevious + hammer(i) * level;
      beforePrevious = previous;
      previous = output;
      buffer[i] += output;
    }
  }
  const size_t tail = buffer.size() / 6;  // faded out, since partials may still ring there
  for (size_t i = 0; i < tail; ++i) buffer[buffer.size() - 1 - i] *= float(i) / tail;
  Add(clip, buffer, start, impact.gain, random.Signed() * 0.2f);
}

void SoundBuilder::Debris(float start, const DebrisSettings& pieces) {
  for (int i = 0; i < pieces.count; ++i) {
    const float progress = random.Unit();
    const float pitch = pieces.low * std::pow(pieces.high / pieces.low, random.Unit());
    const float size = random.Between(0.3f, 1.0f) * (1 - 0.6f * progress);
    Strike(start + progress * progress * pieces.seconds,
        {.hertz = pitch,
            .seconds = pieces.ringSeconds * random.Between(0.6f, 1.6f),
            .gain = pieces.gain * size,
            .hardness = 0.35f});
  }
}

void SoundBuilder::Glass(float start, const GlassSettings& shards) {
  Crack(start, {.hertz = 4200, .decay = 0.018f, .gain = shards.gain});
  Debris(start,
      {.seconds = shards.seconds,
          .count = shards.count,
          .low = 3100,
          .high = 8800,
          .gain = shards.gain * 1.1f,
          .ringSeconds = 0.035f});
}

void SoundBuilder::Crumple(float start, const CrumpleSettings& folds) {
  for (int i = 0; i < folds.count; ++i) {
    const float delay = std::pow(float(i) / folds.count, 1.5f) * folds.seconds + random.Between(0, 0.012f);
    const float size = random.Between(0.4f, 1.0f) * (1 - 0.6f * float(i) / folds.count);
    const float pitch = folds.hertz * random.Between(0.8f, 3.4f);
    Strike(start + delay,
        {.hertz = pitch,
            .seconds = random.Between(0.04f, 0.13f),
            .gain = folds.gain * size * 0.35f,
            .hardness = 0.72f,
            .spread = 0.8f});
    NoiseSweep(start + delay,
        {.seconds = random.Between(0.03f, 0.08f),
            .from = pitch * 2.6f,
            .to = pitch,
            .gain = folds.gain * size * 0.8f,
            .attack = 0.06f,
            .q = 0.8f});
  }
}

void SoundBuilder::Blast(float start, const BlastSettings& explosion) {
  const float length = 0.9f + 1.5f * explosion.size;
  // The explosion begins with a sharp crack.
  Crack(start, {.hertz = 1500, .decay = 0.012f, .gain = explosion.gain});
  NoiseSweep(start, {.seconds = 0.06f, .from = 2600, .to = 900, .gain = explosion.gain * 0.9f, .attack = 0.01f, .q = 0.5f});
  // Then follow a deep thump, a roar and a rumble.
  Thump(start + 0.012f,
      {.from = 130 - 40 * explosion.size, .to = 36, .seconds = 0.5f + 0.5f * explosion.size, .gain = explosion.gain * 0.7f});
  NoiseSweep(start + 0.01f,
      {.seconds = length * 0.6f, .from = 1500, .to = 170, .gain = explosion.gain * 1.1f, .attack = 0.03f, .q = 0.5f});
  NoiseSweep(start + 0.05f, {.seconds = length, .from = 240, .to = 70, .gain = explosion.gain * 1.4f, .attack = 0.08f, .q = 0.6f});
  for (int i = 0; i < 5; ++i) {  // echoes
    const float hertz = random.Between(300, 900), delay = random.Between(0.1f, 0.6f) * length;
    NoiseSweep(
        start + delay, {.seconds = 0.35f, .from = hertz, .to = 110, .gain = explosion.gain * 0.35f, .attack = 0.1f, .q = 0.7f});
  }
  Debris(start + 0.25f,
      {.seconds = length * 0.8f,
          .count = int(10 + 14 * explosion.size),
          .low = 500,
          .high = 2600,
          .gain = explosion.gain * 0.12f,
          .ringSeconds = 0.04f});
}

void SoundBuilder::Saturate(float drive) {
  for (Buffer* side : {&clip.left, &clip.right})
    for (float& sample : *side) sample = sounds::Saturate(sample * drive);
}

}  // namespace content::sounds
