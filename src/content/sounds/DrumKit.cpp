#include "content/sounds/DrumKit.h"

namespace content::sounds {

DrumKit::DrumKit(std::string_view song, Band::Drums drums) : random(song) {
  const bool isLive = drums == Band::Live;
  float hatDecay = 0;
  switch (drums) {
    case Band::Live:
      kick = MakeDrum({.seconds = 0.24f,
          .from = 150,
          .to = 58,
          .pitchDecay = 0.018f,
          .toneGain = 1,
          .noiseGain = 0.3f,
          .noiseHertz = 2800,
          .noiseDecay = 0.006f});
      snare = MakeDrum({.seconds = 0.3f,
          .from = 290,
          .to = 185,
          .pitchDecay = 0.03f,
          .toneGain = 0.4f,
          .noiseGain = 0.85f,
          .noiseHertz = 1500,
          .noiseDecay = 0.1f});
      hatDecay = 0.026f;
      break;
    case Band::Machine:
      kick = MakeDrum({.seconds = 0.44f,
          .from = 170,
          .to = 50,
          .pitchDecay = 0.032f,
          .toneGain = 0.9f,
          .noiseGain = 0.12f,
          .noiseHertz = 2400,
          .noiseDecay = 0.003f});
      snare = MakeClap();
      hatDecay = 0.015f;
      break;
    case Band::Club:
      kick = MakeDrum({.seconds = 0.32f,
          .from = 165,
          .to = 47,
          .pitchDecay = 0.03f,
          .toneGain = 1,
          .noiseGain = 0.10f,
          .noiseHertz = 2400,
          .noiseDecay = 0.004f});
      snare = MakeDrum({.seconds = 0.24f,
          .from = 260,
          .to = 178,
          .pitchDecay = 0.02f,
          .toneGain = 0.45f,
          .noiseGain = 0.75f,
          .noiseHertz = 2100,
          .noiseDecay = 0.075f});
      hatDecay = 0.018f;
      break;
  }
  // Adds the echo of a room to the snare, in one channel.
  Clip clip{snare, {}};
  Reverb(clip, /*seconds=*/isLive ? 0.9f : 0.5f, /*wet=*/isLive ? 0.3f : 0.2f, /*damping=*/4000);
  FadeEnds(clip, 0, 0.1f);
  snare = clip.left;
  tom = MakeDrum({.seconds = 0.35f,
      .from = 170,
      .to = 88,
      .pitchDecay = 0.06f,
      .toneGain = 0.8f,
      .noiseGain = 0.10f,
      .noiseHertz = 900,
      .noiseDecay = 0.03f});
  hat = MakeCymbal(0.07f, hatDecay);
  openHat = MakeCymbal(0.3f, isLive ? 0.11f : 0.075f);
  crash = MakeCymbal(1.8f, 0.42f);
  swell = Buffer(crash.rbegin(), crash.rend());
}

Buffer DrumKit::MakeDrum(const Drum& drum) {
  const auto& [seconds, from, to, pitchDecay, toneGain, noiseGain, noiseHertz, noiseDecay] = drum;
  Buffer buffer(size_t(seconds * sampleRate));
  Filter highPass(noiseHertz, 0.5f), lowPass(8000, 0.7f);
  float phase = 0;
  for (size_t i = 0; i < buffer.size(); ++i) {
    const float time = float(i) / sampleRate;
    const float remaining = 1 - time / seconds;
    phase += (to + (from - to) * std::exp(-time / pitchDecay)) / sampleRate;
    const float rattle = lowPass.Low(highPass.High(random.Signed())) * std::exp(-time / noiseDecay);
    buffer[i] =
        Saturate(1.5f * Sine(phase) * remaining * remaining) * toneGain + rattle * noiseGain * std::min(1.0f, remaining * 8);
  }
  return buffer;
}

// Returns the sound of several hands that clap, not quite together: three short claps, and a last one that fades slowly.
Buffer DrumKit::MakeClap() {
  constexpr float seconds = 0.3f, clapSpacing = 0.0097f, lastClapStart = 0.029f;
  Buffer buffer(size_t(seconds * sampleRate));
  Filter bandPass(1250, 1.1f), lowPass(11000, 0.7f);
  for (size_t i = 0; i < buffer.size(); ++i) {
    const float time = float(i) / sampleRate;
    const float level =
        time < lastClapStart ? std::exp(-std::fmod(time, clapSpacing) / 0.004f) : std::exp(-(time - lastClapStart) / 0.055f);
    buffer[i] = lowPass.Low(bandPass.Band(random.Signed())) * level * 1.9f * std::min(1.0f, (seconds - time) * 20);
  }
  return buffer;
}

// Returns the sound of a cymbal: several square waves that clash, through a high-pass filter, as in the old drum machines, with a
// little noise.
Buffer DrumKit::MakeCymbal(float seconds, float decay) {
  constexpr std::array<float, 6> pitches{317, 465, 563, 793, 1170, 1487};
  Buffer buffer(size_t(seconds * sampleRate));
  std::array<Oscillator, 6> oscillators;
  Filter highPass(4400, 0.7f), lowPass(12500, 0.6f);
  for (size_t i = 0; i < buffer.size(); ++i) {
    float metal = 0;
    for (size_t p = 0; p < pitches.size(); ++p) metal += oscillators[p].Next(Wave::Square, pitches[p] * 1.31f);
    const float time = float(i) / sampleRate;
    const float fadeOut = std::min(1.0f, (seconds - time) * 20);
    buffer[i] = lowPass.Low(highPass.High(metal * 0.16f + random.Signed() * 0.6f)) * std::exp(-time / decay) * fadeOut;
  }
  return buffer;
}

}  // namespace content::sounds
