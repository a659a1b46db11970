// Wind, tyres, boost, siren and collisions.
#include "content/sounds/Sketch.h"

namespace content::sounds {

using enum Kind;

// Long sounds have their high frequencies in gusts and grains, since a steady hiss would be tiring. Above its frequency, a filter
// inverts the phase. Where two filters share a noise, the signs are chosen so that they don't cancel each other out.

static void Wind(Sketch& s, float dark, float bright, float gusts) {
  Filter low(dark * (0.7f + 0.5f * s.strength), 0.6f), middle(bright * (0.45f + 0.75f * s.strength), 0.9f);
  Filter roof(bright * (0.8f + 1.4f * s.strength), 0.6f), edges(bright * 7, 0.5f);
  Drift gust(1.3f), flutter(7);
  s.Stream(8, [&](float noise, float) {
    const float blow = gust.Next(noise);
    const float swell = 1 + gusts * blow + 0.12f * flutter.Next(noise);
    const float torn = s.strength * s.strength * std::max(0.015f, 0.22f * blow - 0.03f);  // at mirrors and pillars
    return roof.Low(low.Low(noise) * 0.9f - middle.Band(noise) * (0.15f + 0.4f * s.strength)) * swell + edges.Low(noise) * torn;
  });
}

// Sliding rubber squeals: two tyres, each at its own pitch, which lose and regain grip. The further they slide, the more they
// squeal; before that they only scrub. Rubber that tears off hisses in grains.
static void Squeal(Sketch& s, float seconds) {
  struct Tyre {
    float hertz, place = 1, target = 1, level = 1, grip = 1, until = 0;
    Oscillator tone = Oscillator();
  };
  std::array<Tyre, 2> tyres{Tyre{930}, Tyre{1190}};
  Drift wander(6), shake(38), breath(2.5f), tear(24);
  Filter throat(1350, 1.2f), mouth(2900, 1.6f), scrub(1000, 0.5f), roof(7500, 0.6f), grit(4300, 0.8f);
  const float deep = std::min(1.0f, s.strength * 1.6f), sings = 0.25f + 0.75f * deep;
  s.Stream(seconds, [&](float noise, float) {
    const float unrest = 1 + 0.025f * wander.Next(noise) + 0.03f * shake.Next(noise);
    float song = 0;
    for (Tyre& tyre : tyres) {
      tyre.until -= 1.0f / sampleRate;
      if (tyre.until <= 0) {
        tyre.until = s.random.Between(0.09f, 0.5f);
        tyre.target = s.random.Between(0.87f, 1.13f) * (0.86f + 0.14f * deep);
        tyre.grip = s.random.Unit() < 0.25f ? 0.15f : s.random.Between(0.6f, 1.1f);
      }
      tyre.place += (tyre.target - tyre.place) * 0.0012f;
      tyre.level += (tyre.grip - tyre.level) * 0.0015f;
      song += tyre.tone.Next(Wave::Saw, tyre.hertz * tyre.place * unrest) * tyre.level;
    }
    song *= sings * (0.9f + 0.3f * breath.Next(noise));
    const float torn = std::max(0.0f, tear.Next(noise) - 0.1f) * (0.3f + 1.3f * deep);
    return roof.Low(throat.Band(song) * 0.7f + mouth.Band(song) * 1.3f + scrub.Band(noise) * (1.1f - 0.3f * deep)) -
        grit.Band(noise) * torn;
  });
}

// Loose ground below the tyres: a hiss with grains. fine: share of the drops or dust that the grains throw up
static void Loose(Sketch& s, float seconds, float hertz, float grain, float q, float fine) {
  Filter bed(hertz, q), low(180, 0.8f), stones(hertz * 1.9f, 2), roof(900 + hertz * 1.5f, 0.6f), drops(5500, 0.5f);
  Drift unrest(9);
  float kick = 0;
  s.Stream(seconds, [&](float noise, float) {
    if (s.random.Unit() < grain * 0.004f) kick = s.random.Between(0.3f, 1.0f);
    kick *= 0.992f;
    const float swell = 1 + 0.3f * unrest.Next(noise);
    return roof.Low((bed.Band(noise) * 0.7f - low.Low(noise) * 0.8f) * swell + stones.Band(noise) * kick * grain) -
        drops.Low(noise) * fine * (kick + 0.1f * swell);
  });
}

// Packed snow, which gives way in small steps.
static void Crunch(Sketch& s, float seconds, float hertz) {
  Filter grit(hertz, 1.6f), bed(210, 0.7f), roof(2300, 0.6f), crystals(6000, 0.6f);
  Drift tread(6);
  float give = 0, until = 0;
  s.Stream(seconds, [&](float noise, float) {
    until -= 1;
    if (until <= 0) {
      until = sampleRate * s.random.Between(0.012f, 0.045f);
      give = s.random.Between(0.5f, 1.2f);
    }
    give *= 0.9975f;
    return (roof.Low(grit.Band(noise) * (0.25f + give) - bed.Low(noise) * 0.7f) - crystals.Low(noise) * give * give * 0.25f) *
        (1 + 0.25f * tread.Next(noise));
  });
}

static void Skid(Sketch& s) {
  if (s.surface == "Dirt") Loose(s, 5, 520, 2.2f, 0.6f, 0.5f);
  else if (s.surface == "Water") Loose(s, 5, 1250, 0.3f, 0.5f, 0.8f);
  else if (s.surface == "Snow") Crunch(s, 5, 760);
  else Squeal(s, 6);
}

static void Roll(Sketch& s) {
  if (s.surface == "Dirt") Loose(s, 5, 330, 1.4f, 0.5f, 0.25f);
  else if (s.surface == "Water") Loose(s, 5, 1000, 0.15f, 0.5f, 0.4f);
  else if (s.surface == "Snow") Crunch(s, 5, 430);
  else Loose(s, 5, 240, 0.08f, 0.5f, 0.2f);
}

static void Brake(Sketch& s) {
  Skid(s);
  s.clip.loops = false;
  const size_t length = size_t(0.9f * sampleRate);
  s.clip.left.resize(length);
  FadeEnds(s.clip, 0.03f, 0.6f);
}

void CarHit(Sketch& s, float hertz, float sheet) {
  const float f = s.strength;
  s.Crack(0, 2600, 0.006f + 0.008f * f, 0.25f + 0.55f * f);
  s.Thump(0.005f, 95 + 45 * f, 55, 0.16f + 0.2f * f, 0.12f + 0.36f * f);
  s.Air(0, 0.05f + 0.06f * f, 700 + 1900 * f, 350, 0.5f + 0.5f * f, 0.02f, 0.5f);
  s.Struck(0.002f, hertz, 0.10f + 0.16f * f, 0.22f * sheet, 0.45f + 0.35f * f);
  s.Crumple(0.004f, 0.05f + 0.30f * f, int(2 + 11 * f), hertz * (0.55f + 0.6f * f), (0.3f + 0.5f * f) * sheet);
  s.Air(0.02f, 0.2f + 0.3f * f, 620, 180, 0.5f * f, 0.05f, 0.7f);
  if (f > 0.4f) s.Pieces(0.08f, 0.8f * f, int(24 * f), 1300, 3900, 0.05f * f, 0.05f);
  if (f > 0.4f) s.Glass(0.03f, 0.7f * f, int(20 * f), 0.42f * f);
  s.Saturate(1.5f + 1.3f * f);
}

static const Recipe carRecipes[] = {
    // Ignites with a bang, which is the loudest sound that a car makes by itself. Most of it lies within the range of a phone's
    // speaker.
    {"carMisc/Boost", World, -8,
        [](Sketch& s) {
          s.Crack(0, 1700, 0.012f, 0.9f);
          s.Thump(0, 150, 44, 0.45f, 0.8f);
          s.Air(0, 0.25f, 2600, 700, 1.3f, 0.04f);
          s.Air(0.01f, 1.5f, 1150, 560, 1.1f, 0.035f, 0.6f);
          s.Air(0.01f, 1.1f, 5600, 2600, 0.5f, 0.04f, 0.5f);
          s.Air(0.01f, 1.4f, 190, 120, 0.7f, 0.03f);
          s.Air(0.1f, 2.2f, 520, 1100, 1, 0.4f, 0.6f);  // acceleration
          s.Saturate(1.6f);
        }},
    {"carMisc/FuryStart", World, -16,
        [](Sketch& s) {
          s.Air(0, 0.45f, 250, 1900, 0.5f, 0.9f);
          s.Blast(0.4f, 0.1f, 0.5f);
          s.Notes(brass, 0.4f, 0, {D3 - 12, D3, A3}, 0.25f, 0.6f);
          s.Room(1, 0.15f);
        }},
    {"carMisc/FuryLoop", World, -21,
        [](Sketch& s) {  // a fire over a low fifth, without a beat, which would clash with that of the music
          Filter flame(620, 0.7f), draught(170, 0.8f), roof(2600, 0.6f), crackle(4000, 0.6f);
          Drift flicker(9), breath(0.9f);
          s.Stream(4.8f, [&](float noise, float) {
            const float lick = std::max(0.1f, 0.7f + flicker.Next(noise));
            return 0.4f *
                (roof.Low(flame.Band(noise) * lick + draught.Low(noise) * (0.8f + 0.5f * breath.Next(noise))) -
                    crackle.Low(noise) * lick * lick * 0.14f);
          });
          for (float at : {0.f, 2.4f}) s.Notes(glow, at, 0, {D3 - 12, A3 - 12, D3}, 0.03f, 2.35f);
        }},
    {"carMisc/FuryEnd", World, -20,
        [](Sketch& s) {
          s.Air(0, 0.9f, 1400, 130, 0.7f, 0.05f);
          s.Notes(brass, 0, 0.09f, {A3, F3, D3, D3 - 12}, 0.25f, 0.08f);
        }},
    {"carMisc/airtimeWind", Around, -24, [](Sketch& s) { Wind(s, 260, 900, 0.35f); }},
    {"carMisc/travelWind", Around, -27, [](Sketch& s) { Wind(s, 190, 620, 0.22f); }},
    {"carMisc/Siren", World, -13,
        [](Sketch& s) {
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
          Filter throat(1050, 0.9f), roof(3000, 0.7f);
          for (int round = 0; round < 2; ++round) {
            Oscillator horn;
            for (size_t i = 0; i < length; ++i) s.clip.left[i] = roof.Low(throat.Band(horn.Next(Wave::Square, pitch[i] * tune)));
          }
        }},

    {"surfaces/skid", Slide, -18.5f, Skid},
    {"surfaces/roll", Surface, -29, Roll},
    {"surfaces/brake", Surface, -21, Brake},

    {"collision/car", Force, -13, [](Sketch& s) { CarHit(s, 230, 1); }},
    {"collision/AiCollision", Force, -16, [](Sketch& s) { CarHit(s, 310, 0.8f); }},
    // Scraping along a wall: weight below, torn metal above.
    {"collision/grind", Speed, -16,
        [](Sketch& s) {
          Filter weight(105, 0.9f), plate(430, 4), edge(1250, 3), rub(700, 0.5f), roof(3400, 0.7f), shriek(3900, 5),
              sparks(5000, 0.8f);
          Drift chatter(28), pressure(4);
          float spark = 0;
          s.Stream(2.6f, [&](float noise, float) {
            const float press = 1 + 0.35f * pressure.Next(noise);
            const float scrape = noise * std::max(0.0f, 0.55f + chatter.Next(noise));
            spark = s.random.Unit() < 0.004f ? s.random.Between(0.2f, 1) : spark * 0.99f;
            const float metal = plate.Band(scrape) * 1.3f + edge.Band(scrape) * (0.4f + 0.9f * s.strength) + rub.Band(noise) * 0.4f;
            const float torn = s.strength * (shriek.Band(scrape) * 0.6f + sparks.Band(noise) * spark * 1.2f);
            return (weight.Band(scrape) * (0.8f + 1.2f * s.strength) + roof.Low(metal) + torn) * press;
          });
        }},
    {"collision/land", Force, -9.5f,
        [](Sketch& s) {
          const float f = s.strength;
          s.Thump(0, 95 + 30 * f, 52, 0.2f + 0.1f * f, 0.5f);
          s.Air(0, 0.16f, 1100 + 1100 * f, 330, 1.3f + 0.4f * f);
          s.Air(0.01f, 0.16f, 3400, 1900, 0.5f * f, 0.1f);       // the tyres spin up to the road's speed
          s.Struck(0.01f, 210, 0.14f, 0.25f + 0.15f * f, 0.6f);  // springs
          s.Air(0.04f, 0.25f + 0.2f * f, 850, 600, 0.4f * f, 0.1f);
          s.Thump(0.13f, 70, 45, 0.18f, 0.3f * f);
          s.Saturate(1 + f);
        }},
    {"collision/finalTakedown", World, -8.5f,
        [](Sketch& s) {
          CarHit(s, 260, 1.4f);
          s.Air(0, 0.5f, 2300, 600, 1.2f, 0.03f, 0.5f);
          s.Blast(0.06f, 0.5f, 0.8f);
          s.Pieces(0.2f, 1.2f, 26, 900, 4200, 0.07f, 0.08f);
          s.Saturate(2.2f);
          s.Room(1.5f, 0.2f);
        }},
    {"collision/terminal", Screen, -9.5f,
        [](Sketch& s) {  // the player's own crash, heard from inside: the loudest hit of all, after which the car rolls over
          CarHit(s, 170, 1.6f);
          s.Thump(0.01f, 95, 38, 0.7f, 0.9f);
          s.Air(0.02f, 1.1f, 1100, 200, 1.1f, 0.03f, 0.5f);
          for (auto [at, hard] : {std::pair(0.42f, 1.f), {0.95f, 0.7f}, {1.6f, 0.45f}}) {
            s.Crumple(at, 0.25f, 8, 190, 0.6f * hard);
            s.Thump(at, 100, 45, 0.3f, 0.8f * hard);
            s.Air(at, 0.4f, 900, 220, 0.6f * hard, 0.04f, 0.6f);
          }
          s.Pieces(0.1f, 2.2f, 44, 1100, 4600, 0.08f, 0.07f);
          s.Saturate(2.6f);
          s.Room(1.2f, 0.18f);
        }},
    {"collision/ObjectBarrel", Force, -17,
        [](Sketch& s) {
          const float f = s.strength;
          s.Struck(0, 185, 0.3f + 0.2f * f, 0.3f, 0.62f + 0.3f * f);
          s.Struck(0.003f, 430, 0.2f, 0.24f, 0.6f + 0.3f * f);
          s.Struck(0.006f, 1130, 0.16f, 0.35f * f, 0.8f);
          s.Struck(0.009f, 2700, 0.1f, 0.4f * f, 0.8f);
          s.Crack(0, 2800, 0.006f, 0.15f + 0.3f * f);
          s.Thump(0.005f, 130, 75, 0.16f, 0.35f);
          s.Air(0, 0.05f, 800 + 900 * f, 500, 0.4f);
          s.Struck(0.21f, 170, 0.25f, 0.12f * f, 0.6f);
          s.Struck(0.37f, 163, 0.2f, 0.07f * f, 0.6f);
          s.Saturate(1 + 2 * f);
        }},
    {"collision/ObjectBox", Force, -18,
        [](Sketch& s) {
          const float f = s.strength;
          s.Struck(0, 260, 0.05f, 0.4f, 0.6f + 0.2f * f);
          s.Crack(0, 2200, 0.004f, 0.1f + 0.2f * f);
          s.Thump(0.005f, 160, 80, 0.1f, 0.45f);
          s.Air(0, 0.07f, 900 + 900 * f, 600, 0.5f);
          s.Pieces(0.02f, 0.35f, int(8 + 22 * f), 420, 4600, 0.16f, 0.018f);
          s.Saturate(1 + 2 * f);
        }},
    {"collision/ObjectWirefence", Force, -18,
        [](Sketch& s) {
          const float f = s.strength;
          s.Thump(0, 110, 60, 0.12f, 0.3f);
          s.Pieces(0, 0.4f + 0.3f * f, int(16 + 24 * f), 620, 5200, 0.12f, 0.11f);
          s.Air(0, 0.25f, 1500 + 900 * f, 900, 0.25f, 0.05f, 1.3f);
        }},
    {"collision/ObjectVeg", World, -21,
        [](Sketch& s) {
          s.Air(0, 0.3f, 1300, 700, 0.5f, 0.08f, 0.5f);
          s.Air(0.05f, 0.4f, 700, 1400, 0.3f, 0.3f);
          s.Pieces(0, 0.3f, 22, 700, 2600, 0.1f, 0.01f);
          s.Thump(0, 100, 60, 0.1f, 0.3f);
        }},

};

std::span<const Recipe> CarRecipes() { return carRecipes; }

}  // namespace content::sounds
