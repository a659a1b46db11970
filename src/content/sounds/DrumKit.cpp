// The values are chosen by ear.
#include "content/sounds/DrumKit.h"
#include <array>
#include <cmath>
#include <optional>

namespace content::sounds {

namespace {

// A drum is a falling tone with a noise.
struct Drum {
  float seconds;
  float from, to;    // Hz; the pitch falls from the first to the second
  float pitchDecay;  // s in which the pitch has fallen by about two thirds
  float toneGain;
  float noiseGain;
  float noiseHertz;  // lower limit of the noise
  float noiseDecay;  // s in which the noise falls to about a third
};

// What distinguishes the kinds of drums.
struct KitSettings {
  Drum kick;
  std::optional<Drum> snare;  // if empty, claps replace the snare
  RoomSettings snareRoom;
  float hatDecay, openHatDecay;  // s in which the sound falls to about a third
};

// clang-format off
const KitSettings clubKit{
    .kick = {.seconds = 0.32f, .from = 165, .to = 47, .pitchDecay = 0.03f, .toneGain = 1,
             .noiseGain = 0.1f, .noiseHertz = 2400, .noiseDecay = 0.004f},
    .snare = Drum{.seconds = 0.24f, .from = 260, .to = 178, .pitchDecay = 0.02f, .toneGain = 0.45f,
                  .noiseGain = 0.75f, .noiseHertz = 2100, .noiseDecay = 0.075f},
    .snareRoom = {.seconds = 0.5f, .wet = 0.2f, .damping = 4000},
    .hatDecay = 0.018f, .openHatDecay = 0.075f,
};
const KitSettings liveKit{
    .kick = {.seconds = 0.24f, .from = 150, .to = 58, .pitchDecay = 0.018f, .toneGain = 1,
             .noiseGain = 0.3f, .noiseHertz = 2800, .noiseDecay = 0.006f},
    .snare = Drum{.seconds = 0.3f, .from = 290, .to = 185, .pitchDecay = 0.03f, .toneGain = 0.4f,
                  .noiseGain = 0.85f, .noiseHertz = 1500, .noiseDecay = 0.1f},
    .snareRoom = {.seconds = 0.9f, .wet = 0.3f, .damping = 4000},
    .hatDecay = 0.026f, .openHatDecay = 0.11f,
};
const KitSettings machineKit{
    .kick = {.seconds = 0.44f, .from = 170, .to = 50, .pitchDecay = 0.032f, .toneGain = 0.9f,
             .noiseGain = 0.12f, .noiseHertz = 2400, .noiseDecay = 0.003f},
    .snareRoom = {.seconds = 0.5f, .wet = 0.2f, .damping = 4000},
    .hatDecay = 0.015f, .openHatDecay = 0.075f,
};
constexpr Drum tomDrum{.seconds = 0.35f, .from = 170, .to = 88, .pitchDecay = 0.06f, .toneGain = 0.8f,
                       .noiseGain = 0.1f, .noiseHertz = 900, .noiseDecay = 0.03f};
// clang-format on

const KitSettings& SettingsOf(Drums drums) {
  switch (drums) {
    case Drums::Live: return liveKit;
    case Drums::Machine: return machineKit;
    default: return clubKit;
  }
}

Buffer MakeDrum(const Drum& drum, Random& random) {
  Buffer buffer(size_t(drum.seconds * sampleRate));
  Filter highPass(drum.noiseHertz, 0.5f);
  Filter lowPass(8000, 0.7f);
  float phase = 0;
  for (size_t i = 0; i < buffer.size(); ++i) {
    const float time = float(i) / sampleRate;
    const float remaining = 1 - time / drum.seconds;  // falls from 1 to 0
    const float hertz = drum.to + (drum.from - drum.to) * std::exp(-time / drum.pitchDecay);
    phase += hertz / sampleRate;
    const float tone = Saturate(1.5f * Sine(phase) * remaining * remaining);
    const float noise = lowPass.Low(highPass.High(random.Signed())) * std::exp(-time / drum.noiseDecay);
    buffer[i] = tone * drum.toneGain + noise * drum.noiseGain * std::min(1.0f, remaining * 8);
  }
  return buffer;
}

// Returns the sound of several hands that clap, not quite together: three short claps, and a last one that fades slowly.
Buffer MakeClaps(Random& random) {
  constexpr float seconds = 0.3f, clapSpacing = 0.0097f, lastClapStart = 0.029f;
  constexpr float shortDecay = 0.004f, lastDecay = 0.055f;  // s
  Buffer buffer(size_t(seconds * sampleRate));
  Filter bandPass(1250, 1.1f);
  Filter lowPass(11000, 0.7f);
  for (size_t i = 0; i < buffer.size(); ++i) {
    const float time = float(i) / sampleRate;
    const bool isLastClap = time >= lastClapStart;
    const float level =
        isLastClap ? std::exp(-(time - lastClapStart) / lastDecay) : std::exp(-std::fmod(time, clapSpacing) / shortDecay);
    const float fadeOut = std::min(1.0f, (seconds - time) * 20);
    buffer[i] = lowPass.Low(bandPass.Band(random.Signed())) * level * 1.9f * fadeOut;
  }
  return buffer;
}

// Returns the sound of a cymbal: several square waves that clash, through a high-pass filter, as in the old drum machines, with a
// little noise. decay: s in which it falls to about a third
Buffer MakeCymbal(float seconds, float decay, Random& random) {
  constexpr std::array<float, 6> pitches{317, 465, 563, 793, 1170, 1487};  // Hz
  constexpr float tuning = 1.31f;                                          // raises all pitches
  std::array<Oscillator, pitches.size()> oscillators;
  Filter highPass(4400, 0.7f);
  Filter lowPass(12500, 0.6f);
  Buffer buffer(size_t(seconds * sampleRate));
  for (size_t i = 0; i < buffer.size(); ++i) {
    float metal = 0;
    for (size_t p = 0; p < pitches.size(); ++p) metal += oscillators[p].Next(Wave::Square, pitches[p] * tuning);
    const float time = float(i) / sampleRate;
    const float fadeOut = std::min(1.0f, (seconds - time) * 20);
    buffer[i] = lowPass.Low(highPass.High(metal * 0.16f + random.Signed() * 0.6f)) * std::exp(-time / decay) * fadeOut;
  }
  return buffer;
}

Buffer WithRoom(const Buffer& sound, const RoomSettings& room) {
  Clip clip{.left = sound};
  AddReverb(clip, room);
  FadeEnds(clip, {.in = 0, .out = 0.1f});
  return clip.left;
}

}  // namespace

DrumKit::DrumKit(std::string_view song, Drums drums) {
  const KitSettings& settings = SettingsOf(drums);
  Random random(song);
  kick = MakeDrum(settings.kick, random);
  snare = WithRoom(settings.snare ? MakeDrum(*settings.snare, random) : MakeClaps(random), settings.snareRoom);
  tom = MakeDrum(tomDrum, random);
  hat = MakeCymbal(/*seconds=*/0.07f, settings.hatDecay, random);
  openHat = MakeCymbal(/*seconds=*/0.3f, settings.openHatDecay, random);
  crash = MakeCymbal(/*seconds=*/1.8f, /*decay=*/0.42f, random);
  swell = Buffer(crash.rbegin(), crash.rend());
}

}  // namespace content::sounds
