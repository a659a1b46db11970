#include "content/sounds/Voice.h"
#include <algorithm>
#include <array>
#include <cmath>

namespace content::sounds {

// ---- the volume of a note

// Returns about e^-x for x >= 0, quickly: (1 - x/64)^64. It falls a little faster towards its end.
static float FastDecay(float x) {
  if (x > 12) return 0;  // inaudible
  float power = 1 - x * (1.0f / 64);
  for (int exponent = 1; exponent < 64; exponent *= 2) power *= power;
  return power;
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

// ---- a note

static constexpr int updateInterval = 16;  // samples during which pitch and filter stay the same

namespace {
// A note that is playing. Next returns its samples, and UpdateControls has to be called before every `updateInterval` of them.
class PlayedNote {
 public:
  PlayedNote(const Voice& voice, float note, float held, bool stereo);
  void UpdateControls(float time);
  StereoSample Next();

 private:
  void UpdatePitch(float time);
  StereoSample SpreadSample();
  float CentralSample();
  float BellSample();
  float Distorted(float sample) const;

  const Voice& voice;
  const float held;
  const bool isSpread;  // whether the two sides differ

  std::array<Oscillator, Voice::maxUnison> oscillators;
  std::array<float, Voice::maxUnison> baseHertz{}, hertz{};  // frequencies of the note, and with vibrato and slide
  Oscillator modulator;
  float modulatorDepth = 0;
  Filter leftFilter, rightFilter;

  float level = 0;        // volume now
  float nextLevel;        // volume at the next update
  float levelChange = 0;  // from one sample to the next
};
}  // namespace

PlayedNote::PlayedNote(const Voice& voice, float note, float held, bool stereo)
    : voice(voice), held(held), isSpread(stereo && voice.width > 0 && voice.unison > 1), nextLevel(voice.envelope.At(0, held)) {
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

void PlayedNote::UpdateControls(float time) {
  const float brightness = FastDecay(time / voice.filterDecay);  // 1 at the start of the note, then towards 0
  if (time == 0 || voice.filterSweep > 0) {
    const float cutoff = voice.cutoff * std::exp2(voice.filterSweep * brightness);
    leftFilter.Set(cutoff, voice.resonance);
    if (isSpread) rightFilter.Set(cutoff, voice.resonance);
  }
  if (voice.vibrato > 0 || voice.slide != 0) UpdatePitch(time);

  constexpr float harshHertz = 650;  // the modulation is weaker for higher notes, because their overtones would sound harsh
  modulatorDepth = voice.modulationDepth * brightness * std::min(1.0f, harshHertz / hertz[0]);

  level = nextLevel;
  nextLevel = voice.envelope.At(time + float(updateInterval) / sampleRate, held);
  levelChange = (nextLevel - level) / updateInterval;
}

void PlayedNote::UpdatePitch(float time) {
  constexpr float semitone = 0.058f;  // share of the frequency
  constexpr float vibratoHertz = 5.4f;
  constexpr float vibratoStart = 0.12f, vibratoGrowth = 3;  // s, and increase of vibratoLevel per s
  constexpr float slideDecay = 0.03f;                       // s in which about a third of the slide is left
  const float vibratoLevel = std::clamp((time - vibratoStart) * vibratoGrowth, 0.0f, 1.0f);
  const float vibrato = semitone * voice.vibrato * Sine(time * vibratoHertz) * vibratoLevel;
  const float pitchFactor = (1 + vibrato) * std::exp2(voice.slide * FastDecay(time / slideDecay) / 12);
  for (int i = 0; i < voice.unison; ++i) hertz[i] = baseHertz[i] * pitchFactor;
}

StereoSample PlayedNote::Next() {
  StereoSample sample;
  if (isSpread) sample = SpreadSample();
  else sample.left = sample.right = leftFilter.Low(voice.modulatorRatio > 0 ? BellSample() : CentralSample()) * level;
  level += levelChange;
  return sample;
}

// Plays the oscillators on the left and on the right in turn.
StereoSample PlayedNote::SpreadSample() {
  float left = 0, right = 0;
  for (int i = 0; i < voice.unison; ++i) (i % 2 == 0 ? left : right) += oscillators[i].Next(voice.wave, hertz[i]);
  left = leftFilter.Low(Distorted(left)) * level;
  right = rightFilter.Low(Distorted(right)) * level;
  const float middle = (left + right) * 0.5f * (1 - voice.width);
  return {left * voice.width + middle, right * voice.width + middle};
}

float PlayedNote::CentralSample() {
  float sum = 0;
  for (int i = 0; i < voice.unison; ++i) sum += oscillators[i].Next(voice.wave, hertz[i]);
  return Distorted(sum);
}

float PlayedNote::BellSample() {
  const float phaseShift = modulator.Next(Wave::Sine, hertz[0] * voice.modulatorRatio) * modulatorDepth;
  return oscillators[0].Next(Wave::Sine, hertz[0], phaseShift);
}

float PlayedNote::Distorted(float sample) const {
  if (voice.drive == 0) return sample;
  constexpr float makeUp = 0.8f;  // lowers the distorted sound to about its volume before
  return Saturate(sample * (1 + voice.drive)) * makeUp;
}

// ---- adding sounds to a clip

// Returns the gains of the left and the right channel. A sound in the middle has the full gain on both.
static StereoSample PanGains(const Clip& clip, float gain, float pan) {
  if (!clip.IsStereo()) return {gain, 0};
  return {gain * std::sqrt(1 - pan), gain * std::sqrt(1 + pan)};
}

// Adds samples to a clip. In a loop, those beyond its end continue at its beginning. sampleAt: returns the sample with an index
template <class Source> static void MixInto(Clip& to, double startTime, size_t length, StereoSample gains, Source sampleAt) {
  const size_t start = size_t(startTime * sampleRate + 0.5);
  to.ExtendTo(start + length);
  const size_t size = to.left.size();
  size_t target = to.loops ? start % size : start;
  for (size_t i = 0; i < length; ++i) {
    const StereoSample sample = sampleAt(i);
    to.left[target] += sample.left * gains.left;
    if (to.IsStereo()) to.right[target] += sample.right * gains.right;
    AdvanceInRing(target, size);
  }
}

void Play(Clip& to, const Voice& voice, double startTime, float held, float note, float gain, float pan) {
  const size_t length = size_t(voice.envelope.Length(held) * sampleRate);
  const StereoSample gains = PanGains(to, gain / std::sqrt(float(voice.unison)), pan);
  PlayedNote played(voice, note, held, to.IsStereo());
  MixInto(to, startTime, length, gains, [&](size_t i) {
    if (i % updateInterval == 0) played.UpdateControls(float(i) / sampleRate);
    return played.Next();
  });
}

void Add(Clip& to, const Buffer& samples, double startTime, float gain, float pan) {
  const StereoSample gains = PanGains(to, gain, pan);
  MixInto(to, startTime, samples.size(), gains, [&](size_t i) { return StereoSample{samples[i], samples[i]}; });
}

}  // namespace content::sounds
