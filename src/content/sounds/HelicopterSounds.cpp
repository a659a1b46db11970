// Sounds of the helicopters that attack players, and of the opening film, in which a helicopter carries the player's car.
#include "content/sounds/Recipes.h"

namespace content::sounds {

using enum Kind;

// ---- flying

// Adds the hum of turbine and tail rotor to the loop of a helicopter. nearness: see Helicopter
static void RotorHum(SoundBuilder& s, float loopSeconds, float nearness) {
  const auto withWholeWaves = [&](float hertz) { return std::round(hertz * loopSeconds) / loopSeconds; };  // avoids a seam
  const float turbineHertz = withWholeWaves(1180), tailRotorHertz = withWholeWaves(61);
  Oscillator turbine;
  Oscillator tailRotor;
  Filter lowPass(420, 0.7f);
  ProcessSamples(s.clip, /*runIn=*/s.clip.left.size(), [&](StereoSample sample) {
    const float tailHum = lowPass.Low(tailRotor.Next(Wave::Saw, tailRotorHertz)) * 0.12f;
    sample.left += tailHum + turbine.Next(Wave::Sine, turbineHertz) * 0.012f * nearness;
    return sample;
  });
}

// Makes the loop of a flying helicopter. nearness: 1 for close by; lower values sound duller, as from further away
static void Helicopter(SoundBuilder& s, float nearness) {
  constexpr int slaps = 22;       // number of times that a rotor blade slaps the air before the sound repeats
  constexpr float beat = 0.092f;  // s between two slaps
  constexpr float loopSeconds = slaps * beat;
  s.Loop(loopSeconds);
  for (int i = 0; i < slaps; ++i) {
    const float time = i * beat;
    const float weight = (i & 1 ? 0.82f : 1.0f) * s.random.Between(0.92f, 1.08f);  // no two slaps sound alike
    s.Thump(time, {.from = 150, .to = 90, .seconds = 0.06f, .gain = 0.2f * weight});
    s.NoiseSweep(time, {.seconds = 0.08f, .from = 900 * nearness, .to = 260, .gain = 1.0f * weight, .attack = 0.12f, .q = 0.6f});
    s.NoiseSweep(time + 0.03f, {.seconds = 0.09f, .from = 300, .to = 420, .gain = 0.5f * weight, .attack = 0.5f, .q = 0.8f});
  }
  RotorHum(s, loopSeconds, nearness);
}

// ---- attacks

static void MissileLaunch(SoundBuilder& s) {
  s.Thump(0, {.from = 150, .to = 60, .seconds = 0.25f, .gain = 0.7f});
  s.NoiseSweep(0, {.seconds = 0.1f, .from = 2500, .to = 1300, .gain = 0.6f});
  s.NoiseSweep(0.01f, {.seconds = 1.5f, .from = 1700, .to = 420, .gain = 0.9f, .attack = 0.02f, .q = 0.7f});
}

static void MissileExplosion(SoundBuilder& s) {
  s.Blast(0, {.size = 0.4f, .gain = 0.9f});
  s.Saturate(1.6f);
  s.Room({.seconds = 1.6f, .wet = 0.2f, .damping = 2800});
}

// Makes the sound of a helicopter that is shot down: its rotor slows down until it hits the ground.
static void HelicopterCrash(SoundBuilder& s) {
  constexpr float impact = 1.5f;  // s
  for (int i = 0; i < 9; ++i) {
    const float time = i * (0.11f + i * 0.008f);
    s.Thump(time, {.from = 105, .to = 55, .seconds = 0.1f, .gain = 0.5f});
    s.NoiseSweep(time, {.seconds = 0.1f, .from = 900, .to = 300, .gain = 0.4f});
  }
  s.NoiseSweep(0, {.seconds = impact, .from = 1400, .to = 380, .gain = 0.25f, .attack = 0.6f, .q = 3});
  s.Blast(impact, {.size = 0.9f, .gain = 1});
  s.Saturate(2.4f);
  s.Room({.seconds = 2, .wet = 0.2f, .damping = 2600});
}

// Makes the beep while a missile aims. It ends before the next beep begins, so that players hear the beeps get faster.
static void AimingBeep(SoundBuilder& s) {
  Voice blip = soft;
  blip.envelope = {.attack = 0.003f, .decay = 0.05f, .sustain = 0, .release = 0.03f};
  s.Note(blip, 0, D5);
}

// Makes the warning while a missile is locked on its target.
static void LockWarning(SoundBuilder& s) {
  s.Loop(0.5f);
  for (int i = 0; i < 4; ++i) s.Note(soft, i * 0.125f, i & 1 ? A4 : D5, {.gain = 0.5f, .held = 0.07f});
}

// ---- the film with which the game opens

// Makes the sound of the helicopter releasing the car that it carries.
static void CableRelease(SoundBuilder& s) {
  s.Strike(0, {.hertz = 420, .seconds = 0.18f, .gain = 0.3f, .hardness = 0.7f});
  s.NoiseSweep(0.03f, {.seconds = 0.5f, .from = 700, .to = 2100, .gain = 0.4f, .attack = 0.2f, .q = 3});
  s.Strike(0.4f, {.hertz = 160, .seconds = 0.3f, .gain = 0.25f, .hardness = 0.6f});
  s.Thump(0.4f, {.from = 110, .to = 60, .seconds = 0.2f, .gain = 0.6f});
}

static void CarLandsOnRoad(SoundBuilder& s) {
  CarHit(s, {.hertz = 120, .sheetMetal = 1.4f});
  s.NoiseSweep(0.05f, {.seconds = 1, .from = 900, .to = 200, .gain = 0.8f, .attack = 0.05f, .q = 0.5f});
  s.Debris(0.05f, {.seconds = 1.2f, .count = 36, .low = 300, .high = 2600, .gain = 0.16f, .ringSeconds = 0.05f});
  s.Room({.seconds = 1.2f, .wet = 0.16f});
}

// Makes the sound of the boost with which the player's car starts.
static void FirstBoost(SoundBuilder& s) {
  constexpr float ignition = 0.28f;  // s
  s.NoiseSweep(0, {.seconds = 0.3f, .from = 250, .to = 1500, .gain = 0.4f, .attack = 0.9f});
  s.Thump(ignition, {.from = 130, .to = 42, .seconds = 0.5f, .gain = 0.9f});
  s.NoiseSweep(ignition, {.seconds = 2, .from = 1300, .to = 330, .gain = 0.9f, .attack = 0.02f, .q = 0.6f});
  s.NoiseSweep(ignition, {.seconds = 2, .from = 150, .to = 95, .gain = 1.3f, .attack = 0.02f});
}

static void CarDrivesPast(SoundBuilder& s) {
  s.NoiseSweep(0, {.seconds = 1.2f, .from = 330, .to = 950, .gain = 0.6f, .attack = 0.9f, .q = 0.8f});
  s.NoiseSweep(1.0f, {.seconds = 1.2f, .from = 800, .to = 190, .gain = 0.7f, .attack = 0.1f, .q = 0.8f});
  s.NoiseSweep(0.3f, {.seconds = 1.6f, .from = 140, .to = 85, .gain = 0.9f, .attack = 0.45f});
}

static void DistantExplosion(SoundBuilder& s) {
  s.Thump(0, {.from = 62, .to = 26, .seconds = 1.6f, .gain = 1});
  s.NoiseSweep(0.02f, {.seconds = 3, .from = 260, .to = 55, .gain = 1.4f, .attack = 0.08f, .q = 0.5f});
  s.NoiseSweep(0.5f, {.seconds = 2, .from = 150, .to = 70, .gain = 1, .attack = 0.2f, .q = 0.6f});
  s.Room({.seconds = 3.5f, .wet = 0.5f, .damping = 900});
}

static void RevvingEngine(SoundBuilder& s) {
  const std::vector<Layer> engine = MakeEngineSound("MuscleNew", "RevHigh");
  s.clip = engine.at(0).clip;
  s.Room({.seconds = 0.8f, .wet = 0.15f, .damping = 3000});
}

// The recipes. Each has an event, a kind, a loudness in dB, and a function that makes the sound; see Recipe.
static const Recipe helicopterRecipes[] = {
    {"chopper/loop", World, -21, [](SoundBuilder& s) { Helicopter(s, /*nearness=*/1); }},
    {"chopper/missileFire", World, -16, MissileLaunch},
    {"chopper/missileExplode", World, -12.5f, MissileExplosion},
    {"chopper/takedown", World, -11, HelicopterCrash},
    {"chopper/missileTracking", Screen, -22.5f, AimingBeep},
    {"chopper/missileLocked", Screen, -20, LockWarning},

    {"tutorial/chopperLoop", World, -19, [](SoundBuilder& s) { Helicopter(s, /*nearness=*/0.8f); }},
    // For players who have skipped the first shot
    {"tutorial/chopperLoopSkip", World, -21, [](SoundBuilder& s) { Helicopter(s, /*nearness=*/0.6f); }},
    {"tutorial/cableRelease", World, -17, CableRelease},
    {"tutorial/truckBurst", World, -13, CarLandsOnRoad},
    {"tutorial/introBoost", World, -15, FirstBoost},
    {"tutorial/drivepastBeforeExplosion", World, -17, CarDrivesPast},
    {"tutorial/distantRefineryExplosion", World, -17, DistantExplosion},
    {"tutorial/challengerEngine", World, -17, RevvingEngine},
};

std::span<const Recipe> HelicopterRecipes() { return helicopterRecipes; }

}  // namespace content::sounds
