// Sounds along the track: explosions, fires, a race day, an avalanche, and a wall that breaks.
#include "content/sounds/Recipes.h"

namespace content::sounds {

using enum Kind;

// ---- explosions

static void Explosion(SoundBuilder& s) {
  s.Blast(0, {.size = 0.7f, .gain = 0.9f});
  s.Saturate(2.6f);
  s.Room({.seconds = 2, .wet = 0.22f, .damping = 2500});
}

// Makes the sound of an explosion after which steel containers fall onto each other.
static void ContainerExplosion(SoundBuilder& s) {
  s.Blast(0, {.size = 0.7f, .gain = 0.8f});
  for (float time : {0.25f, 0.62f, 0.95f, 1.4f}) {
    s.Strike(time, {.hertz = s.random.Between(90, 140), .seconds = 0.9f, .gain = 0.2f, .hardness = 0.65f});
    s.Thump(time, {.from = 90, .to = 45, .seconds = 0.25f, .gain = 0.4f});
  }
  s.Saturate(2.4f);
  s.Room({.seconds = 2.2f, .wet = 0.25f, .damping = 2500});
}

static void ExplosionInSlowMotion(SoundBuilder& s) {
  constexpr float bang = 0.65f;  // s; before it, the noise only grows
  s.NoiseSweep(0, {.seconds = 0.7f, .from = 90, .to = 500, .gain = 0.5f, .attack = 0.95f});
  s.Thump(bang, {.from = 75, .to = 34, .seconds = 2.4f, .gain = 1});
  s.NoiseSweep(bang, {.seconds = 3, .from = 520, .to = 55, .gain = 1.6f, .attack = 0.05f, .q = 0.6f});
  s.NoiseSweep(0.9f, {.seconds = 2.4f, .from = 200, .to = 700, .gain = 0.2f, .attack = 0.5f});
  s.Saturate(2.2f);
  s.Room({.seconds = 3, .wet = 0.3f, .damping = 1500});
}

// Makes the sound of a small explosion, and a large one half a second later, in which the tank rings.
static void TankerExplosion(SoundBuilder& s) {
  constexpr float tankBursts = 0.5f;  // s
  s.NoiseSweep(0, {.seconds = 0.25f, .from = 300, .to = 1800, .gain = 0.4f, .attack = 0.9f});
  s.Blast(0.22f, {.size = 0.6f, .gain = 0.7f});
  s.Blast(tankBursts, {.size = 1.0f, .gain = 1});
  s.Strike(tankBursts, {.hertz = 75, .seconds = 1.4f, .gain = 0.2f, .hardness = 0.6f});
  s.Saturate(2.6f);
  s.Room({.seconds = 2.6f, .wet = 0.25f, .damping = 2200});
}

// ---- fires

// Adds the sound of a flame that shoots up, and burns for a moment.
static void Flare(SoundBuilder& s, float time, float seconds) {
  s.Thump(time, {.from = 120, .to = 50, .seconds = 0.25f, .gain = 0.5f});
  s.NoiseSweep(time, {.seconds = 0.25f, .from = 1400, .to = 500, .gain = 0.7f, .attack = 0.1f, .q = 0.5f});
  s.NoiseSweep(time + 0.02f, {.seconds = seconds, .from = 420, .to = 200, .gain = 1.1f, .attack = 0.12f, .q = 0.5f});
}

// Makes the sound of bowls of fire that are lit in pairs, timed as in content/tracks/RoadsideFires.cpp.
static void FireBowls(SoundBuilder& s) {
  for (int pair = 0; pair < 5; ++pair) Flare(s, 0.28f * float(pair), 1.4f);
}

// ---- a race day

// Makes the sound of four shells, timed as in content/tracks/Salutes.cpp. Each ends in a rain of sparks.
static void FireworkShells(SoundBuilder& s) {
  for (int shell = 0; shell < 4; ++shell) {
    const float time = 0.05f + 0.35f * float(shell), size = s.random.Between(0.75f, 1.1f);
    s.Thump(time, {.from = 130 / size, .to = 46, .seconds = 0.45f * size, .gain = 0.9f});
    s.NoiseSweep(time, {.seconds = 0.7f, .from = 900 * size, .to = 180, .gain = 0.8f, .attack = 0.01f, .q = 0.5f});
    s.Crack(time, {.hertz = 1800, .decay = 0.01f, .gain = 0.4f});
    s.Debris(time + 0.15f, {.seconds = 1.5f, .count = 45, .low = 2600, .high = 8200, .gain = 0.2f, .ringSeconds = 0.01f});
  }
  s.Saturate(2);
  s.Room({.seconds = 2.4f, .wet = 0.3f, .damping = 2600});
}

// Adds one voice of a crowd. Its pitch, length and place are random.
static void Shout(SoundBuilder& s) {
  const float hertz = s.random.Between(330, 980);
  const float pan = s.random.Between(-0.6f, 0.6f);
  const float lastHertz = hertz * s.random.Between(0.9f, 1.35f);
  const float seconds = s.random.Between(0.35f, 1.1f);
  const float start = s.random.Between(0, 4.2f);
  s.NoiseSweep(start, {.seconds = seconds, .from = hertz, .to = lastHertz, .gain = 0.55f, .attack = 0.3f, .q = 12, .pan = pan});
}

static void Whistle(SoundBuilder& s, float time) {
  s.NoiseSweep(time, {.seconds = 0.3f, .from = 1900, .to = 2900, .gain = 0.8f, .attack = 0.5f, .q = 40});
  s.NoiseSweep(time + 0.26f, {.seconds = 0.4f, .from = 3000, .to = 2200, .gain = 0.8f, .attack = 0.2f, .q = 40});
}

// Makes the sound of the spectators at a finish: a roar, with single voices and whistles in it.
static void Cheers(SoundBuilder& s) {
  s.NoiseSweep(0, {.seconds = 6.4f, .from = 560, .to = 700, .gain = 0.9f, .attack = 0.12f, .q = 1.2f});
  s.NoiseSweep(0.05f, {.seconds = 6.2f, .from = 1050, .to = 1250, .gain = 0.6f, .attack = 0.1f, .q = 1.4f});
  s.NoiseSweep(0.1f, {.seconds = 5.6f, .from = 2300, .to = 2000, .gain = 0.25f, .attack = 0.15f, .q = 1});
  for (int voice = 0; voice < 70; ++voice) Shout(s);
  for (float time : {0.35f, 1.15f, 2.1f, 3.4f}) Whistle(s, time);
  s.Room({.seconds = 1.6f, .wet = 0.2f, .damping = 4500});
}

// ---- stones

// Makes the sound of an avalanche, which gets louder as it comes down.
static void Avalanche(SoundBuilder& s) {
  s.NoiseSweep(0, {.seconds = 5, .from = 70, .to = 160, .gain = 1.6f, .attack = 0.45f, .q = 0.6f});
  s.NoiseSweep(0.3f, {.seconds = 4.6f, .from = 260, .to = 420, .gain = 0.9f, .attack = 0.5f, .q = 0.5f});
  s.NoiseSweep(0.8f, {.seconds = 4, .from = 1500, .to = 900, .gain = 0.25f, .attack = 0.5f, .q = 0.5f});
  for (float time : {1.1f, 1.9f, 2.6f, 3.2f}) s.Thump(time, {.from = 90, .to = 38, .seconds = 0.5f, .gain = 0.5f});
  s.Debris(0.6f, {.seconds = 3.5f, .count = 60, .low = 200, .high = 1400, .gain = 0.12f, .ringSeconds = 0.03f});
  s.Saturate(1.8f);
  s.Room({.seconds = 2, .wet = 0.25f, .damping = 1800});
}

// Makes the sound of a car that bursts through a wall of stones.
static void BreakingWall(SoundBuilder& s) {
  s.Crack(0, {.hertz = 1700, .decay = 0.01f, .gain = 0.4f});
  s.Thump(0.01f, {.from = 110, .to = 42, .seconds = 0.4f, .gain = 0.7f});
  s.NoiseSweep(0, {.seconds = 0.5f, .from = 1300, .to = 240, .gain = 0.9f, .attack = 0.02f, .q = 0.5f});
  s.Debris(0, {.seconds = 1.5f, .count = 60, .low = 260, .high = 3200, .gain = 0.25f, .ringSeconds = 0.02f});
  for (float time : {0.2f, 0.33f, 0.5f, 0.78f}) s.Thump(time, {.from = 140, .to = 70, .seconds = 0.12f, .gain = 0.4f});
  s.Saturate(2);
  s.Room({.seconds = 0.9f, .wet = 0.14f, .damping = 3000});
}

// The recipes. Each has an event, a kind, a loudness in dB, and a function that makes the sound; see Recipe.
static const Recipe trackRecipes[] = {
    {"trackEvent/Explosion", World, -11, Explosion},
    {"trackEvent/ExplosionContainers", World, -11, ContainerExplosion},
    {"trackEvent/ExplosionSlowmotion", World, -12, ExplosionInSlowMotion},
    {"trackEvent/TankerExplodes", World, -10, TankerExplosion},
    {"trackEvent/Flames", World, -11, [](SoundBuilder& s) { Flare(s, /*time=*/0, /*seconds=*/2); }},
    {"trackEvent/FireBowls", World, -12, FireBowls},
    {"trackEvent/Fireworks", World, -12, FireworkShells},
    {"trackEvent/Cheers", World, -8, Cheers},
    {"trackEvent/Avalanche", World, -12, Avalanche},
    {"trackEvent/TruckBricks", World, -13, BreakingWall},
    {"trackAmb/default", Place, -24, MakeAmbience},
};

std::span<const Recipe> TrackRecipes() { return trackRecipes; }

}  // namespace content::sounds
