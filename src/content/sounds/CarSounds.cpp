// Boost, fury mode, wind and siren.
#include "content/sounds/Recipes.h"

namespace content::sounds {

using enum Kind;

struct WindSettings {
  float lowHertz, highHertz;  // pitches of the two layers of noise
  float gustStrength;
};

// Makes the sound of air that streams around the car, in gusts.
static void Wind(SoundBuilder& s, const WindSettings& wind) {
  const float lowHertz = wind.lowHertz, highHertz = wind.highHertz;
  Filter rumble(lowHertz * (0.7f + 0.5f * s.strength), 0.6f);   // the air that pushes against the body
  Filter hiss(highHertz * (0.45f + 0.75f * s.strength), 0.9f);  // the air that streams past the windows
  Filter lowPass(highHertz * (0.8f + 1.4f * s.strength), 0.6f);
  Filter edgeNoise(highHertz * 7, 0.5f);  // the air that breaks at mirrors and pillars
  SlowNoise gust(1.3f), flutter(7);
  s.NoiseLoop(8, [&](float noise) {
    const float gustLevel = gust.Next(noise);
    const float swell = 1 + wind.gustStrength * gustLevel + 0.12f * flutter.Next(noise);
    const float turbulence = s.strength * s.strength * std::max(0.015f, 0.22f * gustLevel - 0.03f);
    // The hiss is subtracted so that the filters don't cancel each other out, see SoundBuilder::NoiseLoop.
    const float stream = lowPass.Low(rumble.Low(noise) * 0.9f - hiss.Band(noise) * (0.15f + 0.4f * s.strength));
    return stream * swell + edgeNoise.Low(noise) * turbulence;
  });
}

// The recipes. Each has an event, a kind, a loudness in dB, and a function that makes the sound; see Recipe.
static const Recipe carRecipes[] = {
    // The boost ignites with a bang, the loudest sound that a car makes by itself. Most of it lies within the range of a phone's
    // speaker.
    {"carMisc/Boost", World, -8,
        [](SoundBuilder& s) {
          s.Crack(0, {.hertz = 1700, .decay = 0.012f, .gain = 0.9f});
          s.Thump(0, {.from = 150, .to = 44, .seconds = 0.45f, .gain = 0.8f});
          s.NoiseSweep(0, {.seconds = 0.25f, .from = 2600, .to = 700, .gain = 1.3f, .attack = 0.04f});
          s.NoiseSweep(0.01f, {.seconds = 1.5f, .from = 1150, .to = 560, .gain = 1.1f, .attack = 0.035f, .q = 0.6f});
          s.NoiseSweep(0.01f, {.seconds = 1.1f, .from = 5600, .to = 2600, .gain = 0.5f, .attack = 0.04f, .q = 0.5f});
          s.NoiseSweep(0.01f, {.seconds = 1.4f, .from = 190, .to = 120, .gain = 0.7f, .attack = 0.03f});
          s.NoiseSweep(0.1f, {.seconds = 2.2f, .from = 520, .to = 1100, .gain = 1, .attack = 0.4f, .q = 0.6f});  // acceleration
          s.Saturate(1.6f);
        }},
    {"carMisc/FuryStart", World, -16,
        [](SoundBuilder& s) {
          s.NoiseSweep(0, {.seconds = 0.45f, .from = 250, .to = 1900, .gain = 0.5f, .attack = 0.9f});
          s.Blast(0.4f, {.size = 0.1f, .gain = 0.5f});
          s.Notes(brass, 0.4f, {D2, D3, A3}, {.gain = 0.25f, .held = 0.6f});
          s.Room({.seconds = 1, .wet = 0.15f});
        }},
    {"carMisc/FuryLoop", World, -21,
        [](SoundBuilder& s) {  // a fire over a low fifth, without a beat, which would clash with that of the music
          Filter flame(620, 0.7f), draught(170, 0.8f), lowPass(2600, 0.6f), crackle(4000, 0.6f);
          SlowNoise flicker(9), breath(0.9f);
          s.NoiseLoop(4.8f, [&](float noise) {
            const float lick = std::max(0.1f, 0.7f + flicker.Next(noise));
            const float fire = lowPass.Low(flame.Band(noise) * lick + draught.Low(noise) * (0.8f + 0.5f * breath.Next(noise)));
            return 0.4f * (fire - crackle.Low(noise) * lick * lick * 0.14f);
          });
          for (float time : {0.f, 2.4f}) s.Notes(glow, time, {D2, A2, D3}, {.gain = 0.03f, .held = 2.35f});
        }},
    {"carMisc/FuryEnd", World, -20,
        [](SoundBuilder& s) {
          s.NoiseSweep(0, {.seconds = 0.9f, .from = 1400, .to = 130, .gain = 0.7f, .attack = 0.05f});
          s.Notes(brass, 0, {A3, F3, D3, D2}, {.interval = 0.09f, .gain = 0.25f, .held = 0.08f});
        }},
    {"carMisc/airtimeWind", Around, -24,
        [](SoundBuilder& s) { Wind(s, {.lowHertz = 260, .highHertz = 900, .gustStrength = 0.35f}); }},
    {"carMisc/travelWind", Around, -27,
        [](SoundBuilder& s) { Wind(s, {.lowHertz = 190, .highHertz = 620, .gustStrength = 0.22f}); }},
    {"carMisc/Siren", World, -13,
        [](SoundBuilder& s) {
          s.Loop(4.4f);
          const size_t length = s.clip.left.size();
          Buffer pitch(length);  // Hz, swings once from 560 to 1200 and back
          double waves = 0;
          for (size_t i = 0; i < length; ++i) {
            const float rise = 0.5f - 0.5f * Sine(float(i) / length + 0.25f);  // 0 to 1
            pitch[i] = 560 + 640 * std::pow(rise, 0.7f);
            waves += pitch[i] / sampleRate;
          }
          // Whole waves in each round, so that the horn's phase is continuous in the loop.
          const float tune = float(std::round(waves) / waves);
          Filter throat(1050, 0.9f), lowPass(3000, 0.7f);
          // Calculates the loop twice and keeps the second result. The first round brings the filters into their state at the end
          // of the loop, so that the end and the beginning fit together.
          for (int round = 0; round < 2; ++round) {
            Oscillator horn;
            for (size_t i = 0; i < length; ++i) s.clip.left[i] = lowPass.Low(throat.Band(horn.Next(Wave::Square, pitch[i] * tune)));
          }
        }},
};

std::span<const Recipe> CarRecipes() { return carRecipes; }

}  // namespace content::sounds
