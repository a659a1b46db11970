// Wind, tyres, boost, siren and collisions.
#include "content/sounds/SoundBuilder.h"

namespace content::sounds {

using enum Kind;

// Long sounds have their high frequencies in gusts and grains, since a steady hiss would be tiring. Above its frequency, a filter
// inverts the phase. Where two filters share a noise, the signs are chosen so that they don't cancel each other out.

static void Wind(SoundBuilder& s, float lowHertz, float highHertz, float gustStrength) {
  Filter rumble(lowHertz * (0.7f + 0.5f * s.strength), 0.6f), hiss(highHertz * (0.45f + 0.75f * s.strength), 0.9f);
  Filter lowPass(highHertz * (0.8f + 1.4f * s.strength), 0.6f), edgeNoise(highHertz * 7, 0.5f);
  SlowNoise gust(1.3f), flutter(7);
  s.NoiseLoop(8, [&](float noise, float) {
    const float gustLevel = gust.Next(noise);
    const float swell = 1 + gustStrength * gustLevel + 0.12f * flutter.Next(noise);
    const float turbulence = s.strength * s.strength * std::max(0.015f, 0.22f * gustLevel - 0.03f);  // at mirrors and pillars
    return lowPass.Low(rumble.Low(noise) * 0.9f - hiss.Band(noise) * (0.15f + 0.4f * s.strength)) * swell +
        edgeNoise.Low(noise) * turbulence;
  });
}

// Sliding rubber squeals: two tyres, each at its own pitch, which lose and regain grip. The further they slide, the more they
// squeal; before that they only scrub. Rubber that tears off hisses in grains.
static void Squeal(SoundBuilder& s, float seconds) {
  struct Tyre {
    float hertz, pitch = 1, targetPitch = 1, level = 1, grip = 1, secondsToChange = 0;
    Oscillator tone = Oscillator();
  };
  std::array<Tyre, 2> tyres{Tyre{930}, Tyre{1190}};
  SlowNoise wander(6), shake(38), breath(2.5f), tear(24);
  Filter throat(1350, 1.2f), mouth(2900, 1.6f), scrub(1000, 0.5f), lowPass(7500, 0.6f), grit(4300, 0.8f);
  const float slideDepth = std::min(1.0f, s.strength * 1.6f), squealGain = 0.25f + 0.75f * slideDepth;
  s.NoiseLoop(seconds, [&](float noise, float) {
    const float pitchVariation = 1 + 0.025f * wander.Next(noise) + 0.03f * shake.Next(noise);
    float squeal = 0;
    for (Tyre& tyre : tyres) {
      tyre.secondsToChange -= 1.0f / sampleRate;
      if (tyre.secondsToChange <= 0) {
        tyre.secondsToChange = s.random.Between(0.09f, 0.5f);
        tyre.targetPitch = s.random.Between(0.87f, 1.13f) * (0.86f + 0.14f * slideDepth);
        tyre.grip = s.random.Unit() < 0.25f ? 0.15f : s.random.Between(0.6f, 1.1f);
      }
      tyre.pitch += (tyre.targetPitch - tyre.pitch) * 0.0012f;
      tyre.level += (tyre.grip - tyre.level) * 0.0015f;
      squeal += tyre.tone.Next(Wave::Saw, tyre.hertz * tyre.pitch * pitchVariation) * tyre.level;
    }
    squeal *= squealGain * (0.9f + 0.3f * breath.Next(noise));
    const float tearLevel = std::max(0.0f, tear.Next(noise) - 0.1f) * (0.3f + 1.3f * slideDepth);
    return lowPass.Low(throat.Band(squeal) * 0.7f + mouth.Band(squeal) * 1.3f + scrub.Band(noise) * (1.1f - 0.3f * slideDepth)) -
        grit.Band(noise) * tearLevel;
  });
}

namespace {
struct Ground {
  float hertz;
  float graininess;
  float q;     // narrowness of the band
  float dust;  // amount of drops or dust that the grains throw up
};
}  // namespace

// Loose ground below the tyres: a hiss with grains.
static void LooseGround(SoundBuilder& s, const Ground& ground) {
  constexpr float seconds = 5;
  const auto& [hertz, graininess, q, dust] = ground;
  Filter bed(hertz, q), low(180, 0.8f), stones(hertz * 1.9f, 2), lowPass(900 + hertz * 1.5f, 0.6f), drops(5500, 0.5f);
  SlowNoise unevenness(9);
  float grainLevel = 0;
  s.NoiseLoop(seconds, [&](float noise, float) {
    if (s.random.Unit() < graininess * 0.004f) grainLevel = s.random.Between(0.3f, 1.0f);
    grainLevel *= 0.992f;
    const float swell = 1 + 0.3f * unevenness.Next(noise);
    return lowPass.Low((bed.Band(noise) * 0.7f - low.Low(noise) * 0.8f) * swell + stones.Band(noise) * grainLevel * graininess) -
        drops.Low(noise) * dust * (grainLevel + 0.1f * swell);
  });
}

// Packed snow, which gives way in small steps.
static void SnowCrunch(SoundBuilder& s, float hertz) {
  constexpr float seconds = 5;
  Filter grit(hertz, 1.6f), bed(210, 0.7f), lowPass(2300, 0.6f), crystals(6000, 0.6f);
  SlowNoise unevenness(6);
  float stepLevel = 0, samplesToStep = 0;
  s.NoiseLoop(seconds, [&](float noise, float) {
    samplesToStep -= 1;
    if (samplesToStep <= 0) {
      samplesToStep = sampleRate * s.random.Between(0.012f, 0.045f);
      stepLevel = s.random.Between(0.5f, 1.2f);
    }
    stepLevel *= 0.9975f;
    return (lowPass.Low(grit.Band(noise) * (0.25f + stepLevel) - bed.Low(noise) * 0.7f) -
               crystals.Low(noise) * stepLevel * stepLevel * 0.25f) *
        (1 + 0.25f * unevenness.Next(noise));
  });
}

static void Skid(SoundBuilder& s) {
  if (s.surface == "Dirt") LooseGround(s, {.hertz = 520, .graininess = 2.2f, .q = 0.6f, .dust = 0.5f});
  else if (s.surface == "Water") LooseGround(s, {.hertz = 1250, .graininess = 0.3f, .q = 0.5f, .dust = 0.8f});
  else if (s.surface == "Snow") SnowCrunch(s, 760);
  else Squeal(s, 6);
}

static void Roll(SoundBuilder& s) {
  if (s.surface == "Dirt") LooseGround(s, {.hertz = 330, .graininess = 1.4f, .q = 0.5f, .dust = 0.25f});
  else if (s.surface == "Water") LooseGround(s, {.hertz = 1000, .graininess = 0.15f, .q = 0.5f, .dust = 0.4f});
  else if (s.surface == "Snow") SnowCrunch(s, 430);
  else LooseGround(s, {.hertz = 240, .graininess = 0.08f, .q = 0.5f, .dust = 0.2f});
}

static void Brake(SoundBuilder& s) {
  Skid(s);
  s.clip.loops = false;
  const size_t length = size_t(0.9f * sampleRate);
  s.clip.left.resize(length);
  FadeEnds(s.clip, 0.03f, 0.6f);
}

void CarHit(SoundBuilder& s, const Hit& hit) {
  const auto& [hertz, sheetMetal] = hit;
  const float force = s.strength;
  s.Crack(0, {.hertz = 2600, .seconds = 0.006f + 0.008f * force, .gain = 0.25f + 0.55f * force});
  s.Thump(0.005f, {.from = 95 + 45 * force, .to = 55, .seconds = 0.16f + 0.2f * force, .gain = 0.12f + 0.36f * force});
  s.NoiseSweep(0,
      {.seconds = 0.05f + 0.06f * force,
          .from = 700 + 1900 * force,
          .to = 350,
          .gain = 0.5f + 0.5f * force,
          .attack = 0.02f,
          .q = 0.5f});
  s.Strike(
      0.002f, {.hertz = hertz, .seconds = 0.10f + 0.16f * force, .gain = 0.22f * sheetMetal, .hardness = 0.45f + 0.35f * force});
  s.Crumple(0.004f,
      {.seconds = 0.05f + 0.30f * force,
          .count = int(2 + 11 * force),
          .hertz = hertz * (0.55f + 0.6f * force),
          .gain = (0.3f + 0.5f * force) * sheetMetal});
  s.NoiseSweep(0.02f, {.seconds = 0.2f + 0.3f * force, .from = 620, .to = 180, .gain = 0.5f * force, .attack = 0.05f, .q = 0.7f});
  if (force > 0.4f)
    s.Debris(0.08f,
        {.seconds = 0.8f * force,
            .count = int(24 * force),
            .low = 1300,
            .high = 3900,
            .gain = 0.05f * force,
            .ringSeconds = 0.05f});
  if (force > 0.4f) s.Glass(0.03f, {.seconds = 0.7f * force, .count = int(20 * force), .gain = 0.42f * force});
  s.Saturate(1.5f + 1.3f * force);
}

// Each with its event, kind, loudness in dB, and what makes the sound; SoundBuilder.h explains the numbers.
static const Recipe carRecipes[] = {
    // Ignites with a bang, which is the loudest sound that a car makes by itself. Most of it lies within the range of a phone's
    // speaker.
    {"carMisc/Boost", World, -8,
        [](SoundBuilder& s) {
          s.Crack(0, {.hertz = 1700, .seconds = 0.012f, .gain = 0.9f});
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
          s.Notes(brass, 0.4f, {D3 - 12, D3, A3}, {.gain = 0.25f, .held = 0.6f});
          s.Room({.seconds = 1, .wet = 0.15f});
        }},
    {"carMisc/FuryLoop", World, -21,
        [](SoundBuilder& s) {  // a fire over a low fifth, without a beat, which would clash with that of the music
          Filter flame(620, 0.7f), draught(170, 0.8f), lowPass(2600, 0.6f), crackle(4000, 0.6f);
          SlowNoise flicker(9), breath(0.9f);
          s.NoiseLoop(4.8f, [&](float noise, float) {
            const float lick = std::max(0.1f, 0.7f + flicker.Next(noise));
            return 0.4f *
                (lowPass.Low(flame.Band(noise) * lick + draught.Low(noise) * (0.8f + 0.5f * breath.Next(noise))) -
                    crackle.Low(noise) * lick * lick * 0.14f);
          });
          for (float time : {0.f, 2.4f}) s.Notes(glow, time, {D3 - 12, A3 - 12, D3}, {.gain = 0.03f, .held = 2.35f});
        }},
    {"carMisc/FuryEnd", World, -20,
        [](SoundBuilder& s) {
          s.NoiseSweep(0, {.seconds = 0.9f, .from = 1400, .to = 130, .gain = 0.7f, .attack = 0.05f});
          s.Notes(brass, 0, {A3, F3, D3, D3 - 12}, {.interval = 0.09f, .gain = 0.25f, .held = 0.08f});
        }},
    {"carMisc/airtimeWind", Around, -24, [](SoundBuilder& s) { Wind(s, 260, 900, /*gustStrength=*/0.35f); }},
    {"carMisc/travelWind", Around, -27, [](SoundBuilder& s) { Wind(s, 190, 620, /*gustStrength=*/0.22f); }},
    {"carMisc/Siren", World, -13,
        [](SoundBuilder& s) {
          s.Loop(4.4f);
          // Whole waves in each round, so that the horn's phase is continuous in the loop.
          const size_t length = s.clip.left.size();
          Buffer pitch(length);
          double waves = 0;
          for (size_t i = 0; i < length; ++i) {
            pitch[i] = 560 + 640 * std::pow(0.5f - 0.5f * Sine(float(i) / length + 0.25f), 0.7f);
            waves += pitch[i] / sampleRate;
          }
          const float tune = float(std::round(waves) / waves);
          Filter throat(1050, 0.9f), lowPass(3000, 0.7f);
          for (int round = 0; round < 2; ++round) {  // the second round replaces the first
            Oscillator horn;
            for (size_t i = 0; i < length; ++i) s.clip.left[i] = lowPass.Low(throat.Band(horn.Next(Wave::Square, pitch[i] * tune)));
          }
        }},

    {"surfaces/skid", Slide, -18.5f, Skid},
    {"surfaces/roll", Surface, -29, Roll},
    {"surfaces/brake", Surface, -21, Brake},

    {"collision/car", Force, -13, [](SoundBuilder& s) { CarHit(s, {.hertz = 230, .sheetMetal = 1}); }},
    {"collision/AiCollision", Force, -16, [](SoundBuilder& s) { CarHit(s, {.hertz = 310, .sheetMetal = 0.8f}); }},
    // Scraping along a wall: weight below, torn metal above.
    {"collision/grind", Speed, -16,
        [](SoundBuilder& s) {
          Filter weight(105, 0.9f), plate(430, 4), edge(1250, 3), rub(700, 0.5f), lowPass(3400, 0.7f), shriek(3900, 5),
              sparks(5000, 0.8f);
          SlowNoise chatter(28), pressure(4);
          float spark = 0;
          s.NoiseLoop(2.6f, [&](float noise, float) {
            const float press = 1 + 0.35f * pressure.Next(noise);
            const float scrape = noise * std::max(0.0f, 0.55f + chatter.Next(noise));
            spark = s.random.Unit() < 0.004f ? s.random.Between(0.2f, 1) : spark * 0.99f;
            const float metal = plate.Band(scrape) * 1.3f + edge.Band(scrape) * (0.4f + 0.9f * s.strength) + rub.Band(noise) * 0.4f;
            const float torn = s.strength * (shriek.Band(scrape) * 0.6f + sparks.Band(noise) * spark * 1.2f);
            return (weight.Band(scrape) * (0.8f + 1.2f * s.strength) + lowPass.Low(metal) + torn) * press;
          });
        }},
    {"collision/land", Force, -9.5f,
        [](SoundBuilder& s) {
          const float force = s.strength;
          s.Thump(0, {.from = 95 + 30 * force, .to = 52, .seconds = 0.2f + 0.1f * force, .gain = 0.5f});
          s.NoiseSweep(0, {.seconds = 0.16f, .from = 1100 + 1100 * force, .to = 330, .gain = 1.3f + 0.4f * force});
          s.NoiseSweep(0.01f,
              {.seconds = 0.16f,
                  .from = 3400,
                  .to = 1900,
                  .gain = 0.5f * force,
                  .attack = 0.1f});  // the tyres spin up to the road's speed
          s.Strike(0.01f, {.hertz = 210, .seconds = 0.14f, .gain = 0.25f + 0.15f * force, .hardness = 0.6f});  // springs
          s.NoiseSweep(0.04f, {.seconds = 0.25f + 0.2f * force, .from = 850, .to = 600, .gain = 0.4f * force, .attack = 0.1f});
          s.Thump(0.13f, {.from = 70, .to = 45, .seconds = 0.18f, .gain = 0.3f * force});
          s.Saturate(1 + force);
        }},
    {"collision/finalTakedown", World, -8.5f,
        [](SoundBuilder& s) {
          CarHit(s, {.hertz = 260, .sheetMetal = 1.4f});
          s.NoiseSweep(0, {.seconds = 0.5f, .from = 2300, .to = 600, .gain = 1.2f, .attack = 0.03f, .q = 0.5f});
          s.Blast(0.06f, {.size = 0.5f, .gain = 0.8f});
          s.Debris(0.2f, {.seconds = 1.2f, .count = 26, .low = 900, .high = 4200, .gain = 0.07f, .ringSeconds = 0.08f});
          s.Saturate(2.2f);
          s.Room({.seconds = 1.5f, .wet = 0.2f});
        }},
    {"collision/terminal", Screen, -9.5f,
        [](SoundBuilder& s) {  // the player's own crash, heard from inside: the loudest hit of all, after which the car rolls over
          CarHit(s, {.hertz = 170, .sheetMetal = 1.6f});
          s.Thump(0.01f, {.from = 95, .to = 38, .seconds = 0.7f, .gain = 0.9f});
          s.NoiseSweep(0.02f, {.seconds = 1.1f, .from = 1100, .to = 200, .gain = 1.1f, .attack = 0.03f, .q = 0.5f});
          for (auto [time, hard] : {std::pair(0.42f, 1.f), {0.95f, 0.7f}, {1.6f, 0.45f}}) {
            s.Crumple(time, {.seconds = 0.25f, .count = 8, .hertz = 190, .gain = 0.6f * hard});
            s.Thump(time, {.from = 100, .to = 45, .seconds = 0.3f, .gain = 0.8f * hard});
            s.NoiseSweep(time, {.seconds = 0.4f, .from = 900, .to = 220, .gain = 0.6f * hard, .attack = 0.04f, .q = 0.6f});
          }
          s.Debris(0.1f, {.seconds = 2.2f, .count = 44, .low = 1100, .high = 4600, .gain = 0.08f, .ringSeconds = 0.07f});
          s.Saturate(2.6f);
          s.Room({.seconds = 1.2f, .wet = 0.18f});
        }},
    {"collision/ObjectBarrel", Force, -17,
        [](SoundBuilder& s) {
          const float force = s.strength;
          s.Strike(0, {.hertz = 185, .seconds = 0.3f + 0.2f * force, .gain = 0.3f, .hardness = 0.62f + 0.3f * force});
          s.Strike(0.003f, {.hertz = 430, .seconds = 0.2f, .gain = 0.24f, .hardness = 0.6f + 0.3f * force});
          s.Strike(0.006f, {.hertz = 1130, .seconds = 0.16f, .gain = 0.35f * force, .hardness = 0.8f});
          s.Strike(0.009f, {.hertz = 2700, .seconds = 0.1f, .gain = 0.4f * force, .hardness = 0.8f});
          s.Crack(0, {.hertz = 2800, .seconds = 0.006f, .gain = 0.15f + 0.3f * force});
          s.Thump(0.005f, {.from = 130, .to = 75, .seconds = 0.16f, .gain = 0.35f});
          s.NoiseSweep(0, {.seconds = 0.05f, .from = 800 + 900 * force, .to = 500, .gain = 0.4f});
          s.Strike(0.21f, {.hertz = 170, .seconds = 0.25f, .gain = 0.12f * force, .hardness = 0.6f});
          s.Strike(0.37f, {.hertz = 163, .seconds = 0.2f, .gain = 0.07f * force, .hardness = 0.6f});
          s.Saturate(1 + 2 * force);
        }},
    {"collision/ObjectBox", Force, -18,
        [](SoundBuilder& s) {
          const float force = s.strength;
          s.Strike(0, {.hertz = 260, .seconds = 0.05f, .gain = 0.4f, .hardness = 0.6f + 0.2f * force});
          s.Crack(0, {.hertz = 2200, .seconds = 0.004f, .gain = 0.1f + 0.2f * force});
          s.Thump(0.005f, {.from = 160, .to = 80, .seconds = 0.1f, .gain = 0.45f});
          s.NoiseSweep(0, {.seconds = 0.07f, .from = 900 + 900 * force, .to = 600, .gain = 0.5f});
          s.Debris(0.02f,
              {.seconds = 0.35f, .count = int(8 + 22 * force), .low = 420, .high = 4600, .gain = 0.16f, .ringSeconds = 0.018f});
          s.Saturate(1 + 2 * force);
        }},
    {"collision/ObjectWirefence", Force, -18,
        [](SoundBuilder& s) {
          const float force = s.strength;
          s.Thump(0, {.from = 110, .to = 60, .seconds = 0.12f, .gain = 0.3f});
          s.Debris(0,
              {.seconds = 0.4f + 0.3f * force,
                  .count = int(16 + 24 * force),
                  .low = 620,
                  .high = 5200,
                  .gain = 0.12f,
                  .ringSeconds = 0.11f});
          s.NoiseSweep(0, {.seconds = 0.25f, .from = 1500 + 900 * force, .to = 900, .gain = 0.25f, .attack = 0.05f, .q = 1.3f});
        }},
    {"collision/ObjectVeg", World, -21,
        [](SoundBuilder& s) {
          s.NoiseSweep(0, {.seconds = 0.3f, .from = 1300, .to = 700, .gain = 0.5f, .attack = 0.08f, .q = 0.5f});
          s.NoiseSweep(0.05f, {.seconds = 0.4f, .from = 700, .to = 1400, .gain = 0.3f, .attack = 0.3f});
          s.Debris(0, {.seconds = 0.3f, .count = 22, .low = 700, .high = 2600, .gain = 0.1f, .ringSeconds = 0.01f});
          s.Thump(0, {.from = 100, .to = 60, .seconds = 0.1f, .gain = 0.3f});
        }},

};

std::span<const Recipe> CarRecipes() { return carRecipes; }

}  // namespace content::sounds
