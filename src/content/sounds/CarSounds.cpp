// Sounds of a moving car: boost, fury mode and wind. Also the siren of police cars.
#include "content/sounds/Recipes.h"

namespace content::sounds {

using enum Kind;

// Makes the bang with which a boost ignites, and the roar that follows. It is the loudest sound that a car makes by itself. Most of
// it lies within the range of a phone's speaker.
static void BoostRoar(SoundBuilder& s) {
  s.Crack(0, {.hertz = 1700, .decay = 0.012f, .gain = 0.9f});
  s.Thump(0, {.from = 150, .to = 44, .seconds = 0.45f, .gain = 0.8f});
  s.NoiseSweep(0, {.seconds = 0.25f, .from = 2600, .to = 700, .gain = 1.3f, .attack = 0.04f});

  // The roar, in three ranges of pitch
  s.NoiseSweep(0.01f, {.seconds = 1.5f, .from = 1150, .to = 560, .gain = 1.1f, .attack = 0.035f, .q = 0.6f});
  s.NoiseSweep(0.01f, {.seconds = 1.1f, .from = 5600, .to = 2600, .gain = 0.5f, .attack = 0.04f, .q = 0.5f});
  s.NoiseSweep(0.01f, {.seconds = 1.4f, .from = 190, .to = 120, .gain = 0.7f, .attack = 0.03f});

  // The pitch rises as the car accelerates.
  s.NoiseSweep(0.1f, {.seconds = 2.2f, .from = 520, .to = 1100, .gain = 1, .attack = 0.4f, .q = 0.6f});
  s.Saturate(1.6f);
}

// Makes the sound with which fury mode begins, in which the car boosts all the time.
static void FuryStart(SoundBuilder& s) {
  s.NoiseSweep(0, {.seconds = 0.45f, .from = 250, .to = 1900, .gain = 0.5f, .attack = 0.9f});
  s.Blast(0.4f, {.size = 0.1f, .gain = 0.5f});
  s.Notes(brass, 0.4f, {D2, D3, A3}, {.gain = 0.25f, .held = 0.6f});
  s.Room({.seconds = 1, .wet = 0.15f});
}

// Makes the loop for fury mode: a fire over a low fifth. It has no beat, since that would clash with the beat of the music.
static void FuryFire(SoundBuilder& s) {
  Filter flame(620, 0.7f);
  Filter draught(170, 0.8f);
  Filter lowPass(2600, 0.6f);
  Filter crackle(4000, 0.6f);
  SlowNoise flicker(9);
  SlowNoise breath(0.9f);
  s.NoiseLoop(4.8f, [&](float noise) {
    const float lick = std::max(0.1f, 0.7f + flicker.Next(noise));
    const float fire = lowPass.Low(flame.Band(noise) * lick + draught.Low(noise) * (0.8f + 0.5f * breath.Next(noise)));
    return 0.4f * (fire - crackle.Low(noise) * lick * lick * 0.14f);
  });
  for (float time : {0.f, 2.4f}) s.Notes(glow, time, {D2, A2, D3}, {.gain = 0.03f, .held = 2.35f});
}

static void FuryEnd(SoundBuilder& s) {
  s.NoiseSweep(0, {.seconds = 0.9f, .from = 1400, .to = 130, .gain = 0.7f, .attack = 0.05f});
  s.Notes(brass, 0, {A3, F3, D3, D2}, {.interval = 0.09f, .gain = 0.25f, .held = 0.08f});
}

namespace {
struct WindSettings {
  float lowHertz;   // pitch of the air that pushes against the body
  float highHertz;  // pitch of the air that streams past the windows
  float gustStrength;
};
}  // namespace

// Makes the sound of air that streams around the car, in gusts.
static void Wind(SoundBuilder& s, const WindSettings& wind) {
  Filter rumble(wind.lowHertz * (0.7f + 0.5f * s.strength), 0.6f);
  Filter hiss(wind.highHertz * (0.45f + 0.75f * s.strength), 0.9f);
  Filter lowPass(wind.highHertz * (0.8f + 1.4f * s.strength), 0.6f);
  Filter edgeNoise(wind.highHertz * 7, 0.5f);  // the air that breaks at mirrors and pillars
  SlowNoise gust(1.3f);
  SlowNoise flutter(7);
  s.NoiseLoop(8, [&](float noise) {
    const float gustLevel = gust.Next(noise);
    const float swell = 1 + wind.gustStrength * gustLevel + 0.12f * flutter.Next(noise);
    const float turbulence = s.strength * s.strength * std::max(0.015f, 0.22f * gustLevel - 0.03f);
    // The hiss is subtracted so that the filters don't cancel each other out, see SoundBuilder::NoiseLoop.
    const float stream = lowPass.Low(rumble.Low(noise) * 0.9f - hiss.Band(noise) * (0.15f + 0.4f * s.strength));
    return stream * swell + edgeNoise.Low(noise) * turbulence;
  });
}

// Makes a loop of a siren that rises from 560 to 1200 Hz and falls again.
static void Siren(SoundBuilder& s) {
  s.Loop(4.4f);
  const size_t length = s.clip.left.size();
  Buffer pitches(length);  // Hz
  double waves = 0;        // number of waves in the loop
  for (size_t i = 0; i < length; ++i) {
    const float rise = 0.5f - 0.5f * Sine(float(i) / length + 0.25f);  // from 0 to 1 and back
    pitches[i] = 560 + 640 * std::pow(rise, 0.7f);
    waves += pitches[i] / sampleRate;
  }

  // Tunes the siren so that the loop contains whole waves. Otherwise, it would click at its seam.
  const float tuning = float(std::round(waves) / waves);
  Oscillator oscillator;
  for (size_t i = 0; i < length; ++i) s.clip.left[i] = oscillator.Next(Wave::Square, pitches[i] * tuning);

  // The horn makes some frequencies louder, and damps high ones.
  Filter horn(1050, 0.9f);
  Filter lowPass(3000, 0.7f);
  ProcessSamples(s.clip, /*runIn=*/length, [&](StereoSample sample) {
    const float filtered = lowPass.Low(horn.Band(sample.left));
    return StereoSample{filtered, filtered};
  });
}

// The recipes. Each has an event, a kind, a loudness in dB, and a function that makes the sound; see Recipe.
static const Recipe carRecipes[] = {
    {"carMisc/Boost", World, -8, BoostRoar},
    {"carMisc/FuryStart", World, -16, FuryStart},
    {"carMisc/FuryLoop", World, -21, FuryFire},
    {"carMisc/FuryEnd", World, -20, FuryEnd},
    {"carMisc/airtimeWind", Around, -24,
        [](SoundBuilder& s) { Wind(s, {.lowHertz = 260, .highHertz = 900, .gustStrength = 0.35f}); }},
    {"carMisc/travelWind", Around, -27,
        [](SoundBuilder& s) { Wind(s, {.lowHertz = 190, .highHertz = 620, .gustStrength = 0.22f}); }},
    {"carMisc/Siren", World, -13, Siren},
};

std::span<const Recipe> CarRecipes() { return carRecipes; }

}  // namespace content::sounds
