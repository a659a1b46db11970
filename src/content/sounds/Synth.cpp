#include "content/sounds/Synth.h"
#include "core/TextHash.h"

namespace content::sounds {

namespace {

constexpr float pi = 3.14159265f;
constexpr int controlStep = 16;  // samples between changes of a filter's frequency

// PolyBLEP: rounds off the step of a saw or square wave at phase 0, which would cause aliasing. step: phase per sample.
float Blep(float phase, float step) {
  if (phase < step) {
    const float t = phase / step;
    return t + t - t * t - 1;
  }
  if (phase > 1 - step) {
    const float t = (phase - 1) / step;
    return t * t + t + t + 1;
  }
  return 0;
}

// Cheap e^-x for x >= 0; it falls a little faster towards its end.
float FastDecay(float x) {
  if (x > 12) return 0;
  const float y = 1 - x * (1.0f / 64);
  float power = y * y;
  power *= power;
  power *= power;
  power *= power;
  power *= power;
  return power * power;
}

struct StereoSample {
  float left, right;
};

// Gains of both sides; the middle keeps the full gain.
StereoSample PanGains(bool stereo, float gain, float pan) {
  if (!stereo) return {gain, 0};
  return {gain * std::sqrt(1 - pan), gain * std::sqrt(1 + pan)};
}

// A note that is playing. UpdateControls makes its slow changes every few samples.
class PlayedNote {
 public:
  PlayedNote(const Voice& playedVoice, float note, float heldSeconds, bool stereo)
      : voice(playedVoice),
        held(heldSeconds),
        isSpread(stereo && voice.width > 0 && voice.unison > 1),
        nextLevel(voice.envelope.At(0, held)) {
    for (int i = 0; i < voice.unison; ++i) {
      const float detunePosition = voice.unison > 1 ? float(i) / (voice.unison - 1) - 0.5f : 0;
      baseHertz[i] = Hertz(note + detunePosition * voice.detune);
      hertz[i] = baseHertz[i];
      const float phase = voice.unison > 1 ? i * 0.618f + note * 0.37f : 0;
      oscillators[i] = Oscillator(phase - std::floor(phase));
    }
  }

  void UpdateControls(float time) {
    const float filterLevel = FastDecay(time / voice.filterDecay);
    if (time == 0 || voice.filterSweep > 0) {
      const float cutoff = voice.cutoff * std::exp2(voice.filterSweep * filterLevel);
      leftFilter.Set(cutoff, voice.resonance);
      if (isSpread) rightFilter.Set(cutoff, voice.resonance);
    }
    if (voice.vibrato > 0 || voice.slide != 0) {
      // A semitone is about 6 % of the frequency. The vibrato sets in after .12 s.
      const float vibrato = 0.058f * voice.vibrato * Sine(time * 5.4f) * std::clamp((time - 0.12f) * 3, 0.0f, 1.0f);
      const float pitchFactor = (1 + vibrato) * std::exp2(voice.slide * FastDecay(time / 0.03f) / 12);
      for (int i = 0; i < voice.unison; ++i) hertz[i] = baseHertz[i] * pitchFactor;
    }
    // Weaker for high notes, whose overtones would sound harsh.
    modulatorDepth = voice.modulationDepth * filterLevel * std::min(1.0f, 650 / hertz[0]);
    level = nextLevel;
    nextLevel = voice.envelope.At(time + float(controlStep) / sampleRate, held);
    slope = (nextLevel - level) / controlStep;
  }

  StereoSample Next() {
    StereoSample sound = voice.modulatorRatio > 0 ? FmSample() : UnisonSample();
    sound.left = leftFilter.Low(sound.left) * level;
    if (isSpread) {
      sound.right = rightFilter.Low(sound.right) * level;
      const float middle = (sound.left + sound.right) * 0.5f * (1 - voice.width);
      sound = {sound.left * voice.width + middle, sound.right * voice.width + middle};
    } else sound.right = sound.left;
    level += slope;
    return sound;
  }

 private:
  StereoSample FmSample() {
    const float phaseShift = modulator.Next(Wave::Sine, hertz[0] * voice.modulatorRatio) * modulatorDepth;
    return {oscillators[0].Next(Wave::Sine, hertz[0], phaseShift), 0};
  }

  StereoSample UnisonSample() {
    float sums[2] = {0, 0};
    for (int i = 0; i < voice.unison; ++i) sums[isSpread ? i & 1 : 0] += oscillators[i].Next(voice.wave, hertz[i]);
    if (voice.drive == 0) return {sums[0], sums[1]};
    const float gain = 1 + voice.drive;
    return {Saturate(sums[0] * gain) * 0.8f, isSpread ? Saturate(sums[1] * gain) * 0.8f : 0};
  }

  const Voice& voice;
  const float held;
  const bool isSpread;
  std::array<Oscillator, 8> oscillators;
  std::array<float, 8> baseHertz{}, hertz{};
  Oscillator modulator;
  Filter leftFilter, rightFilter;
  float level = 0, nextLevel, slope = 0, modulatorDepth = 0;
};

// Extends a clip for a sound that ends there. Loops keep their length.
void ExtendTo(Clip& clip, size_t end) {
  if (clip.loops || end <= clip.left.size()) return;
  const bool stereo = !clip.right.empty();
  clip.left.resize(end);
  if (stereo) clip.right.resize(end);
}

// Runs a clip through a process that has a state, such as a filter. Of a loop, the end is processed first, to reach the state in
// which the loop starts again.
template <typename Process> void ProcessSamples(Clip& clip, float runIn, Process process) {
  const size_t length = clip.left.size();
  if (length == 0) return;
  if (clip.loops) {
    const size_t runInLength = std::min(length, size_t(runIn * sampleRate));
    for (size_t i = length - runInLength; i < length; ++i) process(i, /*write=*/false);
  }
  for (size_t i = 0; i < length; ++i) process(i, /*write=*/true);
}

}  // namespace

Random::Random(std::string_view name, int take) : state(TextHash(name, uint32_t(take))) {
  if (state == 0) state = 1;
  for (int i = 0; i < 4; ++i) Unit();
}

float Random::Unit() {
  state ^= state << 13;
  state ^= state >> 17;
  state ^= state << 5;
  return float(state >> 8) * (1.0f / 16777216);
}

float Saturate(float sample) {
  const float x = std::clamp(sample, -3.0f, 3.0f);
  return x * (27 + x * x) / (27 + 9 * x * x);
}

float Hertz(float note) { return 440 * std::exp2((note - 69) / 12); }

float Gain(float decibels) { return std::pow(10.0f, decibels / 20); }

float Oscillator::Next(Wave wave, float hertz, float phaseShift) {
  const float step = hertz * (1.0f / sampleRate);
  phase += step;
  if (phase >= 1) phase -= 1;
  switch (wave) {
    case Wave::Sine: return Sine(phase + phaseShift);
    case Wave::Triangle: return 1 - 4 * std::fabs(phase - 0.5f);
    case Wave::Saw: return 2 * phase - 1 - Blep(phase, step);
    case Wave::Square: {
      const float half = phase < 0.5f ? phase + 0.5f : phase - 0.5f;
      return (phase < 0.5f ? 1.0f : -1.0f) + Blep(phase, step) - Blep(half, step);
    }
  }
  return 0;
}

void Filter::Set(float hertz, float q) {
  const float g = std::tan(pi * std::clamp(hertz, 5.0f, 0.45f * sampleRate) / sampleRate);
  damping = 1 / q;
  a = 1 / (1 + g * (g + damping));
  b = g * a;
  c = g * b;
}

float Envelope::At(float time, float held) const {
  const float rise = time < attack ? time / attack : 1;
  const float body = sustain + (1 - sustain) * FastDecay(std::max(0.0f, time - attack) / decay);
  return rise * body * (time > held ? FastDecay((time - held) / release) : 1);
}

float Envelope::Length(float held) const {
  const float ringing = held + 5.5f * release;  // until it has fallen by 48 dB
  return sustain > 0 ? ringing : std::min(ringing, attack + 6 * decay);
}

void Play(Clip& to, const Voice& voice, double startTime, float held, float note, float gain, float pan) {
  const size_t start = size_t(startTime * sampleRate + 0.5);
  const size_t length = size_t(voice.envelope.Length(held) * sampleRate);
  ExtendTo(to, start + length);
  const size_t size = to.left.size();
  const bool stereo = !to.right.empty();
  const StereoSample sides = PanGains(stereo, gain / std::sqrt(float(voice.unison)), pan);
  PlayedNote played(voice, note, held, stereo);
  size_t target = to.loops ? start % size : start;
  for (size_t i = 0; i < length; ++i) {
    if (i % controlStep == 0) played.UpdateControls(float(i) / sampleRate);
    const StereoSample sound = played.Next();
    to.left[target] += sound.left * sides.left;
    if (stereo) to.right[target] += sound.right * sides.right;
    AdvanceInRing(target, size);
  }
}

void Add(Clip& to, const Buffer& samples, double startTime, float gain, float pan) {
  const size_t start = size_t(startTime * sampleRate + 0.5);
  ExtendTo(to, start + samples.size());
  const size_t size = to.left.size();
  const bool stereo = !to.right.empty();
  const StereoSample sides = PanGains(stereo, gain, pan);
  size_t target = to.loops ? start % size : start;
  for (float sample : samples) {
    to.left[target] += sample * sides.left;
    if (stereo) to.right[target] += sample * sides.right;
    AdvanceInRing(target, size);
  }
}

void Reverb(Clip& clip, float seconds, float wet, float damping) {
  constexpr int lines = 8;
  constexpr std::array<int, lines> lengths{1103, 1327, 1559, 1801, 2063, 2371, 2693, 3041};
  if (!clip.loops) ExtendTo(clip, clip.left.size() + size_t(seconds * 0.8f * sampleRate));
  std::array<Buffer, lines> delays;
  std::array<int, lines> positions{};
  std::array<float, lines> feedback{}, damped{};
  for (int i = 0; i < lines; ++i) {
    delays[i].resize(lengths[i]);
    feedback[i] = std::pow(0.001f, lengths[i] / (seconds * sampleRate));
  }
  const float dampingCoefficient = 1 - std::exp(-2 * pi * damping / sampleRate);
  const bool stereo = !clip.right.empty();
  ProcessSamples(clip, seconds, [&](size_t i, bool write) {
    const float left = clip.left[i];
    const float right = stereo ? clip.right[i] : left;
    std::array<float, lines> outputs;
    float sum = 0;
    for (int d = 0; d < lines; ++d) {
      damped[d] += (delays[d][positions[d]] - damped[d]) * dampingCoefficient;
      outputs[d] = damped[d] * feedback[d];
      sum += outputs[d];
    }
    const float reflection = sum * (2.0f / lines);  // passes each line's output on to all of them
    for (int d = 0; d < lines; ++d) {
      delays[d][positions[d]] = outputs[d] - reflection + (d & 1 ? right : left) * 0.5f;
      AdvanceInRing(positions[d], lengths[d]);
    }
    if (!write) return;
    clip.left[i] = left + wet * (outputs[0] - outputs[2] + outputs[4] - outputs[6]);
    if (stereo) clip.right[i] = right + wet * (outputs[1] - outputs[3] + outputs[5] - outputs[7]);
  });
}

void CloseLoop(Clip& clip, float overlap) {
  const size_t fade = std::min(clip.left.size() / 2, size_t(overlap * sampleRate));
  for (Buffer* side : {&clip.left, &clip.right}) {
    if (side->empty()) continue;
    const size_t length = side->size() - fade;
    for (size_t i = 0; i < fade; ++i) {
      const float angle = float(i) / fade * 0.25f;
      (*side)[i] = (*side)[i] * Sine(angle) + (*side)[length + i] * Sine(angle + 0.25f);
    }
    side->resize(length);
  }
  clip.loops = true;
}

void RemoveRumble(Clip& clip, float hertz) {
  for (Buffer* side : {&clip.left, &clip.right}) {
    if (side->empty()) continue;
    Filter filter(hertz, 0.7f);
    ProcessSamples(clip, 0.3f, [&](size_t i, bool write) {
      const float sample = filter.High((*side)[i]);
      if (write) (*side)[i] = sample;
    });
  }
}

float Loudness(const Clip& clip) {
  const size_t window = sampleRate / 5;
  std::vector<double> power(clip.left.size() / (window / 2) + 2);
  for (const Buffer* side : {&clip.left, &clip.right}) {
    Filter bass(60, 0.6f), treble(1500, 0.7f);
    for (size_t i = 0; i < side->size(); ++i) {
      const float sample = bass.High((*side)[i]);
      const float weighted = sample + 0.58f * treble.High(sample);
      power[i / (window / 2)] += double(weighted) * weighted;
    }
  }
  double loudest = 1e-12;
  for (size_t i = 0; i + 1 < power.size(); ++i) loudest = std::max(loudest, (power[i] + power[i + 1]) / window);
  return float(10 * std::log10(loudest));
}

void Level(Clip& clip, float loudness) {
  const float gain = Gain(loudness - Loudness(clip));
  constexpr float ceiling = 0.5f;
  constexpr size_t block = 64;
  const size_t blocks = (clip.left.size() + block - 1) / block;
  if (blocks == 0) return;

  std::vector<float> maxGains(blocks + 1, 1.0f);
  for (const Buffer* side : {&clip.left, &clip.right})
    for (size_t i = 0; i < side->size(); ++i) {
      const float peak = std::fabs((*side)[i]) * gain;
      if (peak > ceiling)
        for (size_t b : {i / block, i / block + 1}) maxGains[b] = std::min(maxGains[b], ceiling / peak);
    }
  const auto joinEnds = [&] {
    if (!clip.loops) return;
    maxGains[0] = std::min(maxGains[0], maxGains[blocks]);
    maxGains[blocks] = maxGains[0];
  };
  joinEnds();

  // Two passes, so that a loop's end already takes the peak at its start into account.
  for (int pass = 0; pass < 2; ++pass) {
    // The gain falls within a few blocks ahead of a peak, and recovers slowly after it.
    for (size_t b = blocks; b-- > 0;) maxGains[b] = std::min(maxGains[b], maxGains[b + 1] * 1.25f);
    for (size_t b = 1; b <= blocks; ++b) maxGains[b] = std::min(maxGains[b], maxGains[b - 1] * 1.012f);
    joinEnds();
  }
  for (Buffer* side : {&clip.left, &clip.right})
    for (size_t i = 0; i < side->size(); ++i) {
      const float progress = float(i % block) / block;
      (*side)[i] *= gain * (maxGains[i / block] * (1 - progress) + maxGains[i / block + 1] * progress);
    }
}

void TrimEnd(Clip& clip) {
  float peak = 0;
  for (const Buffer* side : {&clip.left, &clip.right})
    for (float sample : *side) peak = std::max(peak, std::fabs(sample));
  size_t end = clip.left.size();
  const auto isSilent = [&](size_t i) {
    return std::fabs(clip.left[i]) < peak * 0.0015f && (clip.right.empty() || std::fabs(clip.right[i]) < peak * 0.0015f);
  };
  while (end > 1 && isSilent(end - 1)) --end;
  clip.left.resize(end);
  if (!clip.right.empty()) clip.right.resize(end);
}

void FadeEnds(Clip& clip, float in, float out) {
  for (Buffer* side : {&clip.left, &clip.right}) {
    const size_t length = side->size();
    const size_t first = std::min(length, size_t(in * sampleRate));
    const size_t last = std::min(length, size_t(out * sampleRate));
    for (size_t i = 0; i < first; ++i) (*side)[i] *= float(i) / first;
    for (size_t i = 0; i < last; ++i) {
      const float progress = float(i) / last;
      (*side)[length - 1 - i] *= progress * progress * (3 - 2 * progress);
    }
  }
}

}  // namespace content::sounds
