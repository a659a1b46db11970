#include "content/sounds/Synth.h"
#include "core/TextHash.h"
#include "engine/core/Maths.h"

namespace content::sounds {

namespace {

constexpr int controlStep = 16;  // samples between changes of a filter's frequency

// Returns the correction that rounds off the step of a saw or square wave at phase 0, which would cause aliasing (PolyBLEP). step:
// phase per sample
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

// Returns about e^-x for x >= 0, quickly: (1 - x/64)^64. It falls a little faster towards its end.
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

// Returns the gains of the left and the right channel. A sound in the middle has the full gain on both.
StereoSample PanGains(bool stereo, float gain, float pan) {
  if (!stereo) return {gain, 0};
  return {gain * std::sqrt(1 - pan), gain * std::sqrt(1 + pan)};
}

// A note that is playing. UpdateControls makes its slow changes every few samples.
class PlayedNote {
 public:
  PlayedNote(const Voice& voice, float note, float held, bool stereo)
      : voice(voice),
        held(held),
        isSpread(stereo && voice.width > 0 && voice.unison > 1 && voice.modulatorRatio == 0),
        nextLevel(voice.envelope.At(0, held)) {
    for (int i = 0; i < voice.unison; ++i) {
      const float detunePosition = voice.unison > 1 ? float(i) / (voice.unison - 1) - 0.5f : 0;
      baseHertz[i] = Hertz(note + detunePosition * voice.detune);
      hertz[i] = baseHertz[i];
      // Phases are spread over the wave, like those of several players. With steps of the golden ratio, no two of them are close.
      // Each note begins at other phases, so that successive notes sound less alike.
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
      // A semitone is about 6 % of the frequency. The vibrato has 5.4 Hz, sets in after .12 s, and is full a third of a second
      // later.
      const float vibrato = 0.058f * voice.vibrato * Sine(time * 5.4f) * std::clamp((time - 0.12f) * 3, 0.0f, 1.0f);
      const float pitchFactor = (1 + vibrato) * std::exp2(voice.slide * FastDecay(time / 0.03f) / 12);
      for (int i = 0; i < voice.unison; ++i) hertz[i] = baseHertz[i] * pitchFactor;
    }
    // The modulation is weaker for high notes, whose overtones would sound harsh.
    modulatorDepth = voice.modulationDepth * filterLevel * std::min(1.0f, 650 / hertz[0]);
    level = nextLevel;
    nextLevel = voice.envelope.At(time + float(controlStep) / sampleRate, held);
    slope = (nextLevel - level) / controlStep;
  }

  StereoSample Next() {
    // Only UnisonSample fills the right channel, for a spread sound.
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
  // Uses a single oscillator, so the right channel stays empty.
  StereoSample FmSample() {
    const float phaseShift = modulator.Next(Wave::Sine, hertz[0] * voice.modulatorRatio) * modulatorDepth;
    return {oscillators[0].Next(Wave::Sine, hertz[0], phaseShift), 0};
  }

  StereoSample UnisonSample() {
    float sums[2] = {0, 0};
    for (int i = 0; i < voice.unison; ++i) {
      const int channel = isSpread ? i % 2 : 0;  // oscillators go left and right in turn
      sums[channel] += oscillators[i].Next(voice.wave, hertz[i]);
    }
    if (voice.drive == 0) return {sums[0], sums[1]};
    constexpr float makeUp = 0.8f;  // lowers the distorted sound to about its volume before
    const float gain = 1 + voice.drive;
    return {Saturate(sums[0] * gain) * makeUp, isSpread ? Saturate(sums[1] * gain) * makeUp : 0};
  }

  const Voice& voice;
  const float held;
  const bool isSpread;
  std::array<Oscillator, Voice::maxUnison> oscillators;
  std::array<float, Voice::maxUnison> baseHertz{}, hertz{};
  Oscillator modulator;
  Filter leftFilter, rightFilter;
  float level = 0, nextLevel;  // volume now, and at the next update
  float slope = 0;             // change of the volume for each sample
  float modulatorDepth = 0;
};

// Adds samples to a clip. In a loop, those beyond its end continue at its beginning. nextSample: returns the next sample
template <class Source> void MixInto(Clip& to, double startTime, size_t length, StereoSample gains, Source nextSample) {
  const size_t start = size_t(startTime * sampleRate + 0.5);
  to.ExtendTo(start + length);
  const size_t size = to.left.size();
  const bool stereo = !to.right.empty();
  size_t target = to.loops ? start % size : start;
  for (size_t i = 0; i < length; ++i) {
    const StereoSample sample = nextSample(i);
    to.left[target] += sample.left * gains.left;
    if (stereo) to.right[target] += sample.right * gains.right;
    AdvanceInRing(target, size);
  }
}

}  // namespace

Random::Random(std::string_view name, int take) : state(TextHash(name, uint32_t(take))) {
  if (state == 0) state = 1;
  for (int i = 0; i < 4; ++i) Unit();  // the first numbers are alike for similar seeds
}

// A xorshift generator
float Random::Unit() {
  state ^= state << 13;
  state ^= state >> 17;
  state ^= state << 5;
  return float(state >> 8) * (1.0f / 16777216);
}

// A rational approximation of the hyperbolic tangent
float Saturate(float sample) {
  const float x = std::clamp(sample, -3.0f, 3.0f);
  return x * (27 + x * x) / (27 + 9 * x * x);
}

float Hertz(float note) { return 440 * std::exp2((note - 69) / 12); }

float Oscillator::Next(Wave wave, float hertz, float phaseShift) {
  const float step = hertz * (1.0f / sampleRate);
  phase += step;
  if (phase >= 1) phase -= 1;
  switch (wave) {
    case Wave::Sine: return Sine(phase + phaseShift);
    case Wave::Triangle: return 1 - 4 * std::fabs(phase - 0.5f);  // from -1 to 1 and back
    case Wave::Saw: return 2 * phase - 1 - Blep(phase, step);     // rises from -1 to 1, then falls at once
    case Wave::Square: {                                          // 1 in the first half, -1 in the second
      const float half = phase < 0.5f ? phase + 0.5f : phase - 0.5f;
      return (phase < 0.5f ? 1.0f : -1.0f) + Blep(phase, step) - Blep(half, step);
    }
  }
  return 0;
}

// Calculates the coefficients for trapezoidal integration, which keeps the filter stable while its frequency moves.
void Filter::Set(float hertz, float q) {
  const float g = std::tan(engine::Pi * std::clamp(hertz, 5.0f, 0.45f * sampleRate) / sampleRate);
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
  const float ringing = held + 5.5f * release;  // time until the sound has fallen by 48 dB
  return sustain > 0 ? ringing : std::min(ringing, attack + 6 * decay);
}

void Play(Clip& to, const Voice& voice, double startTime, float held, float note, float gain, float pan) {
  const size_t length = size_t(voice.envelope.Length(held) * sampleRate);
  const bool stereo = !to.right.empty();
  const StereoSample gains = PanGains(stereo, gain / std::sqrt(float(voice.unison)), pan);
  PlayedNote played(voice, note, held, stereo);
  MixInto(to, startTime, length, gains, [&](size_t i) {
    if (i % controlStep == 0) played.UpdateControls(float(i) / sampleRate);
    return played.Next();
  });
}

void Add(Clip& to, const Buffer& samples, double startTime, float gain, float pan) {
  const StereoSample gains = PanGains(!to.right.empty(), gain, pan);
  MixInto(to, startTime, samples.size(), gains, [&](size_t i) { return StereoSample{samples[i], samples[i]}; });
}

}  // namespace content::sounds
