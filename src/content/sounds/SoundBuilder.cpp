#include "content/sounds/SoundBuilder.h"
#include <algorithm>
#include <array>
#include <cmath>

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
  // Chords with a low-pass filter need more gain than bells to stand out beside a thump.
  constexpr float chordGain = 2.8f;
  const float gain = voice.unison > 1 ? style.gain * chordGain : style.gain;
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

void SoundBuilder::NoiseSweep(float start, const NoiseBand& band) {
  const auto& [seconds, from, to, gain, attack, q, pan] = band;
  Buffer buffer(size_t(seconds * sampleRate));
  Filter bandPass(from, q);
  Filter lowPass(std::min(12000.0f, std::max(from, to) * 4), 0.7f);
  for (size_t i = 0; i < buffer.size(); ++i) {
    const float progress = float(i) / buffer.size();
    if (i % 32 == 0) bandPass.Set(from * std::pow(to / from, progress), q);
    const float fall = progress < attack ? 1 : (1 - progress) / (1 - attack);
    const float rise = progress < attack ? progress / attack : 1;
    buffer[i] = lowPass.Low(bandPass.Band(random.Signed())) * rise * rise * fall * fall * 1.6f;
  }
  Add(clip, buffer, start, gain, pan);
}

void SoundBuilder::Whoosh(float start, const Passing& passing) {
  const auto& [seconds, hertz, gain] = passing;
  NoiseSweep(start,
      {.seconds = seconds * 0.62f, .from = hertz * 0.3f, .to = hertz, .gain = gain, .attack = 0.85f, .q = 1.1f, .pan = -0.35f});
  NoiseSweep(start + seconds * 0.45f,
      {.seconds = seconds * 0.55f, .from = hertz, .to = hertz * 0.35f, .gain = gain, .attack = 0.2f, .q = 1.1f, .pan = 0.35f});
}

void SoundBuilder::Crack(float start, const Snap& snap) {
  const auto& [hertz, seconds, gain] = snap;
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

void SoundBuilder::Thump(float start, const FallingTone& tone) {
  const auto& [from, to, seconds, gain] = tone;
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

void SoundBuilder::Strike(float start, const Impact& impact) {
  const auto& [hertz, seconds, gain, hardness, spread] = impact;
  constexpr std::array<float, 7> ratios{1, 1.53f, 2.14f, 2.91f, 3.62f, 4.73f, 6.17f};
  constexpr float highestPartial = 11000;  // Hz
  // The hammer: a click of four samples, and noise that falls to nothing.
  const auto hammer = [&](size_t i) {
    constexpr size_t length = 90;  // samples
    if (i >= length) return 0.f;
    return random.Signed() * (length - i) * 0.004f + (i < 4 ? 0.25f : 0);
  };
  Buffer buffer(size_t(seconds * 1.2f * sampleRate));
  for (size_t r = 0; r < ratios.size(); ++r) {
    const float pitch = hertz * (1 + (ratios[r] - 1) * spread) * random.Between(0.97f, 1.03f);
    if (pitch > highestPartial) break;
    // A two-pole resonator, which fades by 60 dB in `seconds`, and sooner for higher partials.
    const float poleRadius = std::exp(-6.9f / (seconds / (1 + 0.45f * r) * sampleRate));
    const float coefficient = 2 * poleRadius * std::cos(6.2831853f * pitch / sampleRate);
    const float level = std::pow(hardness, 0.8f * r) * Sine(pitch / sampleRate) * random.Between(0.6f, 1.0f);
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
  Add(clip, buffer, start, gain, random.Signed() * 0.2f);
}

void SoundBuilder::Debris(float start, const Pieces& pieces) {
  const auto& [seconds, count, low, high, gain, ringSeconds] = pieces;
  for (int i = 0; i < count; ++i) {
    const float progress = random.Unit();
    const float pitch = low * std::pow(high / low, random.Unit());
    const float size = random.Between(0.3f, 1.0f) * (1 - 0.6f * progress);
    Strike(start + progress * progress * seconds,
        {.hertz = pitch, .seconds = ringSeconds * random.Between(0.6f, 1.6f), .gain = gain * size, .hardness = 0.35f});
  }
}

void SoundBuilder::Glass(float start, const Shards& shards) {
  const auto& [seconds, count, gain] = shards;
  Crack(start, {.hertz = 4200, .seconds = 0.018f, .gain = gain});
  Debris(start, {.seconds = seconds, .count = count, .low = 3100, .high = 8800, .gain = gain * 1.1f, .ringSeconds = 0.035f});
}

void SoundBuilder::Crumple(float start, const Folds& folds) {
  const auto& [seconds, count, hertz, gain] = folds;
  for (int i = 0; i < count; ++i) {
    const float delay = std::pow(float(i) / count, 1.5f) * seconds + random.Between(0, 0.012f);
    const float size = random.Between(0.4f, 1.0f) * (1 - 0.6f * float(i) / count);
    const float pitch = hertz * random.Between(0.8f, 3.4f);
    Strike(start + delay,
        {.hertz = pitch, .seconds = random.Between(0.04f, 0.13f), .gain = gain * size * 0.35f, .hardness = 0.72f, .spread = 0.8f});
    NoiseSweep(start + delay,
        {.seconds = random.Between(0.03f, 0.08f),
            .from = pitch * 2.6f,
            .to = pitch,
            .gain = gain * size * 0.8f,
            .attack = 0.06f,
            .q = 0.8f});
  }
}

void SoundBuilder::Blast(float start, const Explosion& explosion) {
  const auto& [size, gain] = explosion;
  const float length = 0.9f + 1.5f * size;
  // The explosion begins with a sharp crack.
  Crack(start, {.hertz = 1500, .seconds = 0.012f, .gain = gain});
  NoiseSweep(start, {.seconds = 0.06f, .from = 2600, .to = 900, .gain = gain * 0.9f, .attack = 0.01f, .q = 0.5f});
  // Then follow a deep thump, a roar and a rumble.
  Thump(start + 0.012f, {.from = 130 - 40 * size, .to = 36, .seconds = 0.5f + 0.5f * size, .gain = gain * 0.7f});
  NoiseSweep(start + 0.01f, {.seconds = length * 0.6f, .from = 1500, .to = 170, .gain = gain * 1.1f, .attack = 0.03f, .q = 0.5f});
  NoiseSweep(start + 0.05f, {.seconds = length, .from = 240, .to = 70, .gain = gain * 1.4f, .attack = 0.08f, .q = 0.6f});
  for (int i = 0; i < 5; ++i) {  // echoes
    const float hertz = random.Between(300, 900), delay = random.Between(0.1f, 0.6f) * length;
    NoiseSweep(start + delay, {.seconds = 0.35f, .from = hertz, .to = 110, .gain = gain * 0.35f, .attack = 0.1f, .q = 0.7f});
  }
  Debris(start + 0.25f,
      {.seconds = length * 0.8f,
          .count = int(10 + 14 * size),
          .low = 500,
          .high = 2600,
          .gain = gain * 0.12f,
          .ringSeconds = 0.04f});
}

void SoundBuilder::Saturate(float drive) {
  for (Buffer* side : {&clip.left, &clip.right})
    for (float& sample : *side) sample = sounds::Saturate(sample * drive);
}

}  // namespace content::sounds
