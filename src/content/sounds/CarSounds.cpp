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

// Loose ground below the tyres: a hiss with grains. dustLevel: amount of drops or dust that the grains throw up
static void LooseGround(SoundBuilder& s, float seconds, float hertz, float graininess, float q, float dustLevel) {
  Filter bed(hertz, q), low(180, 0.8f), stones(hertz * 1.9f, 2), lowPass(900 + hertz * 1.5f, 0.6f), drops(5500, 0.5f);
  SlowNoise unevenness(9);
  float grainLevel = 0;
  s.NoiseLoop(seconds, [&](float noise, float) {
    if (s.random.Unit() < graininess * 0.004f) grainLevel = s.random.Between(0.3f, 1.0f);
    grainLevel *= 0.992f;
    const float swell = 1 + 0.3f * unevenness.Next(noise);
    return lowPass.Low((bed.Band(noise) * 0.7f - low.Low(noise) * 0.8f) * swell + stones.Band(noise) * grainLevel * graininess) -
        drops.Low(noise) * dustLevel * (grainLevel + 0.1f * swell);
  });
}

// Packed snow, which gives way in small steps.
static void SnowCrunch(SoundBuilder& s, float seconds, float hertz) {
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

// The numbers of LooseGround: seconds, Hz, graininess, narrowness of the band, dust.
static void Skid(SoundBuilder& s) {
  if (s.surface == "Dirt") LooseGround(s, 5, 520, 2.2f, 0.6f, 0.5f);
  else if (s.surface == "Water") LooseGround(s, 5, 1250, 0.3f, 0.5f, 0.8f);
  else if (s.surface == "Snow") SnowCrunch(s, 5, 760);
  else Squeal(s, 6);
}

static void Roll(SoundBuilder& s) {
  if (s.surface == "Dirt") LooseGround(s, 5, 330, 1.4f, 0.5f, 0.25f);
  else if (s.surface == "Water") LooseGround(s, 5, 1000, 0.15f, 0.5f, 0.4f);
  else if (s.surface == "Snow") SnowCrunch(s, 5, 430);
  else LooseGround(s, 5, 240, 0.08f, 0.5f, 0.2f);
}

static void Brake(SoundBuilder& s) {
  Skid(s);
  s.clip.loops = false;
  const size_t length = size_t(0.9f * sampleRate);
  s.clip.left.resize(length);
  FadeEnds(s.clip, 0.03f, 0.6f);
}

void CarHit(SoundBuilder& s, float hertz, float sheetMetal) {
  const float force = s.strength;
  s.Crack(0, 2600, 0.006f + 0.008f * force, 0.25f + 0.55f * force);
  s.Thump(0.005f, 95 + 45 * force, 55, 0.16f + 0.2f * force, 0.12f + 0.36f * force);
  s.NoiseSweep(0, 0.05f + 0.06f * force, 700 + 1900 * force, 350, 0.5f + 0.5f * force, 0.02f, 0.5f);
  s.Strike(0.002f, hertz, 0.10f + 0.16f * force, 0.22f * sheetMetal, 0.45f + 0.35f * force);
  s.Crumple(0.004f, 0.05f + 0.30f * force, int(2 + 11 * force), hertz * (0.55f + 0.6f * force), (0.3f + 0.5f * force) * sheetMetal);
  s.NoiseSweep(0.02f, 0.2f + 0.3f * force, 620, 180, 0.5f * force, 0.05f, 0.7f);
  if (force > 0.4f) s.Debris(0.08f, 0.8f * force, int(24 * force), 1300, 3900, 0.05f * force, 0.05f);
  if (force > 0.4f) s.Glass(0.03f, 0.7f * force, int(20 * force), 0.42f * force);
  s.Saturate(1.5f + 1.3f * force);
}

// Each with its event, kind, loudness in dB, and what makes the sound; SoundBuilder.h explains the numbers.
static const Recipe carRecipes[] = {
    // Ignites with a bang, which is the loudest sound that a car makes by itself. Most of it lies within the range of a phone's
    // speaker.
    {"carMisc/Boost", World, -8,
        [](SoundBuilder& s) {
          s.Crack(0, 1700, 0.012f, 0.9f);
          s.Thump(0, 150, 44, 0.45f, 0.8f);
          s.NoiseSweep(0, 0.25f, 2600, 700, 1.3f, 0.04f);
          s.NoiseSweep(0.01f, 1.5f, 1150, 560, 1.1f, 0.035f, 0.6f);
          s.NoiseSweep(0.01f, 1.1f, 5600, 2600, 0.5f, 0.04f, 0.5f);
          s.NoiseSweep(0.01f, 1.4f, 190, 120, 0.7f, 0.03f);
          s.NoiseSweep(0.1f, 2.2f, 520, 1100, 1, 0.4f, 0.6f);  // acceleration
          s.Saturate(1.6f);
        }},
    {"carMisc/FuryStart", World, -16,
        [](SoundBuilder& s) {
          s.NoiseSweep(0, 0.45f, 250, 1900, 0.5f, 0.9f);
          s.Blast(0.4f, 0.1f, 0.5f);
          s.Notes(brass, 0.4f, 0, {D3 - 12, D3, A3}, 0.25f, 0.6f);
          s.Room(1, 0.15f);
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
          for (float time : {0.f, 2.4f}) s.Notes(glow, time, 0, {D3 - 12, A3 - 12, D3}, 0.03f, 2.35f);
        }},
    {"carMisc/FuryEnd", World, -20,
        [](SoundBuilder& s) {
          s.NoiseSweep(0, 0.9f, 1400, 130, 0.7f, 0.05f);
          s.Notes(brass, 0, 0.09f, {A3, F3, D3, D3 - 12}, 0.25f, 0.08f);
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

    {"collision/car", Force, -13, [](SoundBuilder& s) { CarHit(s, 230, /*sheetMetal=*/1); }},
    {"collision/AiCollision", Force, -16, [](SoundBuilder& s) { CarHit(s, 310, /*sheetMetal=*/0.8f); }},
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
          s.Thump(0, 95 + 30 * force, 52, 0.2f + 0.1f * force, 0.5f);
          s.NoiseSweep(0, 0.16f, 1100 + 1100 * force, 330, 1.3f + 0.4f * force);
          s.NoiseSweep(0.01f, 0.16f, 3400, 1900, 0.5f * force, 0.1f);  // the tyres spin up to the road's speed
          s.Strike(0.01f, 210, 0.14f, 0.25f + 0.15f * force, 0.6f);    // springs
          s.NoiseSweep(0.04f, 0.25f + 0.2f * force, 850, 600, 0.4f * force, 0.1f);
          s.Thump(0.13f, 70, 45, 0.18f, 0.3f * force);
          s.Saturate(1 + force);
        }},
    {"collision/finalTakedown", World, -8.5f,
        [](SoundBuilder& s) {
          CarHit(s, 260, /*sheetMetal=*/1.4f);
          s.NoiseSweep(0, 0.5f, 2300, 600, 1.2f, 0.03f, 0.5f);
          s.Blast(0.06f, 0.5f, 0.8f);
          s.Debris(0.2f, 1.2f, 26, 900, 4200, 0.07f, 0.08f);
          s.Saturate(2.2f);
          s.Room(1.5f, 0.2f);
        }},
    {"collision/terminal", Screen, -9.5f,
        [](SoundBuilder& s) {  // the player's own crash, heard from inside: the loudest hit of all, after which the car rolls over
          CarHit(s, 170, /*sheetMetal=*/1.6f);
          s.Thump(0.01f, 95, 38, 0.7f, 0.9f);
          s.NoiseSweep(0.02f, 1.1f, 1100, 200, 1.1f, 0.03f, 0.5f);
          for (auto [time, hard] : {std::pair(0.42f, 1.f), {0.95f, 0.7f}, {1.6f, 0.45f}}) {
            s.Crumple(time, 0.25f, 8, 190, 0.6f * hard);
            s.Thump(time, 100, 45, 0.3f, 0.8f * hard);
            s.NoiseSweep(time, 0.4f, 900, 220, 0.6f * hard, 0.04f, 0.6f);
          }
          s.Debris(0.1f, 2.2f, 44, 1100, 4600, 0.08f, 0.07f);
          s.Saturate(2.6f);
          s.Room(1.2f, 0.18f);
        }},
    {"collision/ObjectBarrel", Force, -17,
        [](SoundBuilder& s) {
          const float force = s.strength;
          s.Strike(0, 185, 0.3f + 0.2f * force, 0.3f, 0.62f + 0.3f * force);
          s.Strike(0.003f, 430, 0.2f, 0.24f, 0.6f + 0.3f * force);
          s.Strike(0.006f, 1130, 0.16f, 0.35f * force, 0.8f);
          s.Strike(0.009f, 2700, 0.1f, 0.4f * force, 0.8f);
          s.Crack(0, 2800, 0.006f, 0.15f + 0.3f * force);
          s.Thump(0.005f, 130, 75, 0.16f, 0.35f);
          s.NoiseSweep(0, 0.05f, 800 + 900 * force, 500, 0.4f);
          s.Strike(0.21f, 170, 0.25f, 0.12f * force, 0.6f);
          s.Strike(0.37f, 163, 0.2f, 0.07f * force, 0.6f);
          s.Saturate(1 + 2 * force);
        }},
    {"collision/ObjectBox", Force, -18,
        [](SoundBuilder& s) {
          const float force = s.strength;
          s.Strike(0, 260, 0.05f, 0.4f, 0.6f + 0.2f * force);
          s.Crack(0, 2200, 0.004f, 0.1f + 0.2f * force);
          s.Thump(0.005f, 160, 80, 0.1f, 0.45f);
          s.NoiseSweep(0, 0.07f, 900 + 900 * force, 600, 0.5f);
          s.Debris(0.02f, 0.35f, int(8 + 22 * force), 420, 4600, 0.16f, 0.018f);
          s.Saturate(1 + 2 * force);
        }},
    {"collision/ObjectWirefence", Force, -18,
        [](SoundBuilder& s) {
          const float force = s.strength;
          s.Thump(0, 110, 60, 0.12f, 0.3f);
          s.Debris(0, 0.4f + 0.3f * force, int(16 + 24 * force), 620, 5200, 0.12f, 0.11f);
          s.NoiseSweep(0, 0.25f, 1500 + 900 * force, 900, 0.25f, 0.05f, 1.3f);
        }},
    {"collision/ObjectVeg", World, -21,
        [](SoundBuilder& s) {
          s.NoiseSweep(0, 0.3f, 1300, 700, 0.5f, 0.08f, 0.5f);
          s.NoiseSweep(0.05f, 0.4f, 700, 1400, 0.3f, 0.3f);
          s.Debris(0, 0.3f, 22, 700, 2600, 0.1f, 0.01f);
          s.Thump(0, 100, 60, 0.1f, 0.3f);
        }},

};

std::span<const Recipe> CarRecipes() { return carRecipes; }

}  // namespace content::sounds
