// Sounds of collisions: of cars with each other, walls, the ground, and objects on the road. The numbers aren't measured from real
// collisions: they were chosen by ear.
#include "content/sounds/Recipes.h"

namespace content::sounds {

using enum Kind;

void CarHit(SoundBuilder& s, const Hit& hit) {
  const float force = s.strength;

  // The first contact
  s.Crack(0, {.hertz = 2600, .decay = 0.006f + 0.008f * force, .gain = 0.25f + 0.55f * force});

  // The weight of the cars
  s.Thump(0.005f, {.from = 95 + 45 * force, .to = 55, .seconds = 0.16f + 0.2f * force, .gain = 0.12f + 0.36f * force});
  s.NoiseSweep(0,
      {.seconds = 0.05f + 0.06f * force,
          .from = 700 + 1900 * force,
          .to = 350,
          .gain = 0.5f + 0.5f * force,
          .attack = 0.02f,
          .q = 0.5f});

  // The sheet metal, which rings and folds
  s.Strike(0.002f,
      {.hertz = hit.hertz, .seconds = 0.10f + 0.16f * force, .gain = 0.22f * hit.sheetMetal, .hardness = 0.45f + 0.35f * force});
  s.Crumple(0.004f,
      {.seconds = 0.05f + 0.30f * force,
          .count = int(2 + 11 * force),
          .hertz = hit.hertz * (0.55f + 0.6f * force),
          .gain = (0.3f + 0.5f * force) * hit.sheetMetal});

  // The cars push each other along.
  s.NoiseSweep(0.02f, {.seconds = 0.2f + 0.3f * force, .from = 620, .to = 180, .gain = 0.5f * force, .attack = 0.05f, .q = 0.7f});

  const bool losesParts = force > 0.4f;
  if (losesParts) {
    s.Debris(0.08f,
        {.seconds = 0.8f * force,
            .count = int(24 * force),
            .low = 1300,
            .high = 3900,
            .gain = 0.05f * force,
            .ringSeconds = 0.05f});
    s.Glass(0.03f, {.seconds = 0.7f * force, .count = int(20 * force), .gain = 0.42f * force});
  }

  s.Saturate(1.5f + 1.3f * force);
}

// Makes the sound of a car that scrapes along a wall.
static void Grind(SoundBuilder& s) {
  // The weight of the car on the wall
  Filter weight(105, 0.9f);
  SlowNoise pressure(4);
  // The sheet metal, which catches on the wall again and again
  SlowNoise chatter(28);
  Filter plate(430, 4);
  Filter edge(1250, 3);
  Filter rub(700, 0.5f);
  Filter lowPass(3400, 0.7f);
  // Metal that is torn off, with sparks
  Filter shriek(3900, 5);
  Filter sparks(5000, 0.8f);
  constexpr float sparkChance = 0.004f, sparkDecay = 0.99f;  // per sample
  float sparkLevel = 0;

  const float speed = s.strength;
  s.NoiseLoop(2.6f, [&](float noise) {
    const float press = 1 + 0.35f * pressure.Next(noise);
    const float scrape = noise * std::max(0.0f, 0.55f + chatter.Next(noise));
    sparkLevel = s.random.Unit() < sparkChance ? s.random.Between(0.2f, 1) : sparkLevel * sparkDecay;
    const float metal = plate.Band(scrape) * 1.3f + edge.Band(scrape) * (0.4f + 0.9f * speed) + rub.Band(noise) * 0.4f;
    const float torn = speed * (shriek.Band(scrape) * 0.6f + sparks.Band(noise) * sparkLevel * 1.2f);
    return (weight.Band(scrape) * (0.8f + 1.2f * speed) + lowPass.Low(metal) + torn) * press;
  });
}

// Makes the sound of a car that lands after a jump.
static void Landing(SoundBuilder& s) {
  const float force = s.strength;
  s.Thump(0, {.from = 95 + 30 * force, .to = 52, .seconds = 0.2f + 0.1f * force, .gain = 0.5f});
  s.NoiseSweep(0, {.seconds = 0.16f, .from = 1100 + 1100 * force, .to = 330, .gain = 1.3f + 0.4f * force});
  // The tyres spin up to the road's speed.
  s.NoiseSweep(0.01f, {.seconds = 0.16f, .from = 3400, .to = 1900, .gain = 0.5f * force, .attack = 0.1f});
  // The springs give way and push back.
  s.Strike(0.01f, {.hertz = 210, .seconds = 0.14f, .gain = 0.25f + 0.15f * force, .hardness = 0.6f});
  s.NoiseSweep(0.04f, {.seconds = 0.25f + 0.2f * force, .from = 850, .to = 600, .gain = 0.4f * force, .attack = 0.1f});
  s.Thump(0.13f, {.from = 70, .to = 45, .seconds = 0.18f, .gain = 0.3f * force});
  s.Saturate(1 + force);
}

// Makes the sound of the hit that wrecks an opponent.
static void FinalTakedown(SoundBuilder& s) {
  CarHit(s, {.hertz = 260, .sheetMetal = 1.4f});
  s.NoiseSweep(0, {.seconds = 0.5f, .from = 2300, .to = 600, .gain = 1.2f, .attack = 0.03f, .q = 0.5f});
  s.Blast(0.06f, {.size = 0.5f, .gain = 0.8f});
  s.Debris(0.2f, {.seconds = 1.2f, .count = 26, .low = 900, .high = 4200, .gain = 0.07f, .ringSeconds = 0.08f});
  s.Saturate(2.2f);
  s.Room({.seconds = 1.5f, .wet = 0.2f});
}

// Makes the sound of the player's own crash, heard from inside the car, which then rolls over.
static void OwnCrash(SoundBuilder& s) {
  CarHit(s, {.hertz = 170, .sheetMetal = 1.6f});
  s.Thump(0.01f, {.from = 95, .to = 38, .seconds = 0.7f, .gain = 0.9f});
  s.NoiseSweep(0.02f, {.seconds = 1.1f, .from = 1100, .to = 200, .gain = 1.1f, .attack = 0.03f, .q = 0.5f});
  // The car rolls over, ever more softly.
  struct Roll {
    float time, force;
  };
  for (auto [time, force] : {Roll{0.42f, 1}, Roll{0.95f, 0.7f}, Roll{1.6f, 0.45f}}) {
    s.Crumple(time, {.seconds = 0.25f, .count = 8, .hertz = 190, .gain = 0.6f * force});
    s.Thump(time, {.from = 100, .to = 45, .seconds = 0.3f, .gain = 0.8f * force});
    s.NoiseSweep(time, {.seconds = 0.4f, .from = 900, .to = 220, .gain = 0.6f * force, .attack = 0.04f, .q = 0.6f});
  }
  s.Debris(0.1f, {.seconds = 2.2f, .count = 44, .low = 1100, .high = 4600, .gain = 0.08f, .ringSeconds = 0.07f});
  s.Saturate(2.6f);
  s.Room({.seconds = 1.2f, .wet = 0.18f});
}

// Makes the sound of a steel barrel that is hit, and bounces twice.
static void BarrelHit(SoundBuilder& s) {
  const float force = s.strength;
  // The barrel rings at several pitches.
  s.Strike(0, {.hertz = 185, .seconds = 0.3f + 0.2f * force, .gain = 0.3f, .hardness = 0.62f + 0.3f * force});
  s.Strike(0.003f, {.hertz = 430, .seconds = 0.2f, .gain = 0.24f, .hardness = 0.6f + 0.3f * force});
  s.Strike(0.006f, {.hertz = 1130, .seconds = 0.16f, .gain = 0.35f * force, .hardness = 0.8f});
  s.Strike(0.009f, {.hertz = 2700, .seconds = 0.1f, .gain = 0.4f * force, .hardness = 0.8f});
  // The blow
  s.Crack(0, {.hertz = 2800, .decay = 0.006f, .gain = 0.15f + 0.3f * force});
  s.Thump(0.005f, {.from = 130, .to = 75, .seconds = 0.16f, .gain = 0.35f});
  s.NoiseSweep(0, {.seconds = 0.05f, .from = 800 + 900 * force, .to = 500, .gain = 0.4f});
  // The bounces
  s.Strike(0.21f, {.hertz = 170, .seconds = 0.25f, .gain = 0.12f * force, .hardness = 0.6f});
  s.Strike(0.37f, {.hertz = 163, .seconds = 0.2f, .gain = 0.07f * force, .hardness = 0.6f});
  s.Saturate(1 + 2 * force);
}

// Makes the sound of a wooden crate that is hit.
static void CrateHit(SoundBuilder& s) {
  const float force = s.strength;
  s.Strike(0, {.hertz = 260, .seconds = 0.05f, .gain = 0.4f, .hardness = 0.6f + 0.2f * force});
  s.Crack(0, {.hertz = 2200, .decay = 0.004f, .gain = 0.1f + 0.2f * force});
  s.Thump(0.005f, {.from = 160, .to = 80, .seconds = 0.1f, .gain = 0.45f});
  s.NoiseSweep(0, {.seconds = 0.07f, .from = 900 + 900 * force, .to = 600, .gain = 0.5f});
  s.Debris(0.02f, {.seconds = 0.35f, .count = int(8 + 22 * force), .low = 420, .high = 4600, .gain = 0.16f, .ringSeconds = 0.018f});
  s.Saturate(1 + 2 * force);
}

// Makes the sound of a wire fence that is hit.
static void FenceHit(SoundBuilder& s) {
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
}

// Makes the sound of a bush that is driven over.
static void BushHit(SoundBuilder& s) {
  s.NoiseSweep(0, {.seconds = 0.3f, .from = 1300, .to = 700, .gain = 0.5f, .attack = 0.08f, .q = 0.5f});
  s.NoiseSweep(0.05f, {.seconds = 0.4f, .from = 700, .to = 1400, .gain = 0.3f, .attack = 0.3f});
  s.Debris(0, {.seconds = 0.3f, .count = 22, .low = 700, .high = 2600, .gain = 0.1f, .ringSeconds = 0.01f});
  s.Thump(0, {.from = 100, .to = 60, .seconds = 0.1f, .gain = 0.3f});
}

// The recipes. Each has an event, a kind, a loudness in dB, and a function that makes the sound; see Recipe.
static const Recipe collisionRecipes[] = {
    {"collision/car", Force, -13, [](SoundBuilder& s) { CarHit(s, {.hertz = 230, .sheetMetal = 1}); }},
    {"collision/AiCollision", Force, -16, [](SoundBuilder& s) { CarHit(s, {.hertz = 310, .sheetMetal = 0.8f}); }},
    {"collision/grind", Speed, -16, Grind},
    {"collision/land", Force, -9.5f, Landing},
    {"collision/finalTakedown", World, -8.5f, FinalTakedown},
    {"collision/terminal", Screen, -9.5f, OwnCrash},
    {"collision/ObjectBarrel", Force, -17, BarrelHit},
    {"collision/ObjectBox", Force, -18, CrateHit},
    {"collision/ObjectWirefence", Force, -18, FenceHit},
    {"collision/ObjectVeg", World, -21, BushHit},
};

std::span<const Recipe> CollisionRecipes() { return collisionRecipes; }

}  // namespace content::sounds
