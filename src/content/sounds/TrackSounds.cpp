// Sounds along the track: explosions, fires, spectators, an avalanche, the helicopter, and the first race's scenes.
#include "content/sounds/Recipes.h"

namespace content::sounds {

using enum Kind;

// Adds the sound of a helicopter's rotor and turbine. nearness: 1 for close by; lower values sound duller, as from further away
static void Helicopter(SoundBuilder& s, float nearness) {
  constexpr int slaps = 22;       // number of times that a rotor blade slaps the air before the sound repeats
  constexpr float beat = 0.092f;  // s between two slaps
  constexpr float length = slaps * beat;
  s.Loop(length);
  for (int i = 0; i < slaps; ++i) {
    const float weight = (i & 1 ? 0.82f : 1.0f) * s.random.Between(0.92f, 1.08f);  // no two slaps sound alike
    s.Thump(i * beat, {.from = 150, .to = 90, .seconds = 0.06f, .gain = 0.2f * weight});
    s.NoiseSweep(
        i * beat, {.seconds = 0.08f, .from = 900 * nearness, .to = 260, .gain = 1.0f * weight, .attack = 0.12f, .q = 0.6f});
    s.NoiseSweep(i * beat + 0.03f, {.seconds = 0.09f, .from = 300, .to = 420, .gain = 0.5f * weight, .attack = 0.5f, .q = 0.8f});
  }
  const auto withWholeWaves = [](float hertz) { return std::round(hertz * length) / length; };  // so that the loop has no seam
  const float turbine = withWholeWaves(1180), tailRotor = withWholeWaves(61);
  Oscillator whine, rotor;
  Filter lowPass(420, 0.7f);
  // The first round only brings oscillators and filter into the state in which the loop starts again.
  for (int round = 0; round < 2; ++round)
    for (size_t i = 0; i < s.clip.left.size(); ++i) {
      const float tailHum = lowPass.Low(rotor.Next(Wave::Saw, tailRotor)) * 0.12f;
      const float hum = tailHum + whine.Next(Wave::Sine, turbine) * 0.012f * nearness;
      if (round == 1) s.clip.left[i] += hum;
    }
}

// Adds the sound of a flame that shoots up, and burns for a moment.
static void Flare(SoundBuilder& s, float time, float seconds) {
  s.Thump(time, {.from = 120, .to = 50, .seconds = 0.25f, .gain = 0.5f});
  s.NoiseSweep(time, {.seconds = 0.25f, .from = 1400, .to = 500, .gain = 0.7f, .attack = 0.1f, .q = 0.5f});
  s.NoiseSweep(time + 0.02f, {.seconds = seconds, .from = 420, .to = 200, .gain = 1.1f, .attack = 0.12f, .q = 0.5f});
}

// The recipes. Each has an event, a kind, a loudness in dB, and a function that makes the sound; see Recipe.
static const Recipe trackRecipes[] = {
    {"trackEvent/Explosion", World, -11,
        [](SoundBuilder& s) {
          s.Blast(0, {.size = 0.7f, .gain = 0.9f});
          s.Saturate(2.6f);
          s.Room({.seconds = 2, .wet = 0.22f, .damping = 2500});
        }},
    {"trackEvent/ExplosionContainers", World, -11,
        [](SoundBuilder& s) {
          s.Blast(0, {.size = 0.7f, .gain = 0.8f});
          for (float time : {0.25f, 0.62f, 0.95f, 1.4f}) {
            s.Strike(time, {.hertz = s.random.Between(90, 140), .seconds = 0.9f, .gain = 0.2f, .hardness = 0.65f});
            s.Thump(time, {.from = 90, .to = 45, .seconds = 0.25f, .gain = 0.4f});
          }
          s.Saturate(2.4f);
          s.Room({.seconds = 2.2f, .wet = 0.25f, .damping = 2500});
        }},
    {"trackEvent/ExplosionSlowmotion", World, -12,
        [](SoundBuilder& s) {
          s.NoiseSweep(0, {.seconds = 0.7f, .from = 90, .to = 500, .gain = 0.5f, .attack = 0.95f});
          s.Thump(0.65f, {.from = 75, .to = 34, .seconds = 2.4f, .gain = 1});
          s.NoiseSweep(0.65f, {.seconds = 3, .from = 520, .to = 55, .gain = 1.6f, .attack = 0.05f, .q = 0.6f});
          s.NoiseSweep(0.9f, {.seconds = 2.4f, .from = 200, .to = 700, .gain = 0.2f, .attack = 0.5f});
          s.Saturate(2.2f);
          s.Room({.seconds = 3, .wet = 0.3f, .damping = 1500});
        }},
    // Four shells, timed as in content/tracks/Salutes.cpp, each with a rain of sparks.
    {"trackEvent/Fireworks", World, -12,
        [](SoundBuilder& s) {
          for (int shell = 0; shell < 4; ++shell) {
            const float time = 0.05f + 0.35f * float(shell), size = s.random.Between(0.75f, 1.1f);
            s.Thump(time, {.from = 130 / size, .to = 46, .seconds = 0.45f * size, .gain = 0.9f});
            s.NoiseSweep(time, {.seconds = 0.7f, .from = 900 * size, .to = 180, .gain = 0.8f, .attack = 0.01f, .q = 0.5f});
            s.Crack(time, {.hertz = 1800, .decay = 0.01f, .gain = 0.4f});
            s.Debris(time + 0.15f, {.seconds = 1.5f, .count = 45, .low = 2600, .high = 8200, .gain = 0.2f, .ringSeconds = 0.01f});
          }
          s.Saturate(2);
          s.Room({.seconds = 2.4f, .wet = 0.3f, .damping = 2600});
        }},
    // The spectators at a finish: a roar, with single voices and whistles in it.
    {"trackEvent/Cheers", World, -8,
        [](SoundBuilder& s) {
          s.NoiseSweep(0, {.seconds = 6.4f, .from = 560, .to = 700, .gain = 0.9f, .attack = 0.12f, .q = 1.2f});
          s.NoiseSweep(0.05f, {.seconds = 6.2f, .from = 1050, .to = 1250, .gain = 0.6f, .attack = 0.1f, .q = 1.4f});
          s.NoiseSweep(0.1f, {.seconds = 5.6f, .from = 2300, .to = 2000, .gain = 0.25f, .attack = 0.15f, .q = 1});
          for (int voice = 0; voice < 70; ++voice) {
            const float hertz = s.random.Between(330, 980);
            const float pan = s.random.Between(-0.6f, 0.6f), lastHertz = hertz * s.random.Between(0.9f, 1.35f);
            const float seconds = s.random.Between(0.35f, 1.1f), start = s.random.Between(0, 4.2f);
            s.NoiseSweep(
                start, {.seconds = seconds, .from = hertz, .to = lastHertz, .gain = 0.55f, .attack = 0.3f, .q = 12, .pan = pan});
          }
          for (float time : {0.35f, 1.15f, 2.1f, 3.4f}) {
            s.NoiseSweep(time, {.seconds = 0.3f, .from = 1900, .to = 2900, .gain = 0.8f, .attack = 0.5f, .q = 40});
            s.NoiseSweep(time + 0.26f, {.seconds = 0.4f, .from = 3000, .to = 2200, .gain = 0.8f, .attack = 0.2f, .q = 40});
          }
          s.Room({.seconds = 1.6f, .wet = 0.2f, .damping = 4500});
        }},
    {"trackEvent/Flames", World, -11, [](SoundBuilder& s) { Flare(s, 0, 2); }},
    // One pair of bowls after the other, timed as in content/tracks/RoadsideFires.cpp.
    {"trackEvent/FireBowls", World, -12,
        [](SoundBuilder& s) {
          for (int pair = 0; pair < 5; ++pair) Flare(s, 0.28f * float(pair), 1.4f);
        }},
    {"trackEvent/Avalanche", World, -12,
        [](SoundBuilder& s) {  // gets louder as the avalanche comes down
          s.NoiseSweep(0, {.seconds = 5, .from = 70, .to = 160, .gain = 1.6f, .attack = 0.45f, .q = 0.6f});
          s.NoiseSweep(0.3f, {.seconds = 4.6f, .from = 260, .to = 420, .gain = 0.9f, .attack = 0.5f, .q = 0.5f});
          s.NoiseSweep(0.8f, {.seconds = 4, .from = 1500, .to = 900, .gain = 0.25f, .attack = 0.5f, .q = 0.5f});
          for (float time : {1.1f, 1.9f, 2.6f, 3.2f}) s.Thump(time, {.from = 90, .to = 38, .seconds = 0.5f, .gain = 0.5f});
          s.Debris(0.6f, {.seconds = 3.5f, .count = 60, .low = 200, .high = 1400, .gain = 0.12f, .ringSeconds = 0.03f});
          s.Saturate(1.8f);
          s.Room({.seconds = 2, .wet = 0.25f, .damping = 1800});
        }},
    {"trackEvent/TruckBricks", World, -13,
        [](SoundBuilder& s) {  // a car bursts through a wall of stones
          s.Crack(0, {.hertz = 1700, .decay = 0.01f, .gain = 0.4f});
          s.Thump(0.01f, {.from = 110, .to = 42, .seconds = 0.4f, .gain = 0.7f});
          s.NoiseSweep(0, {.seconds = 0.5f, .from = 1300, .to = 240, .gain = 0.9f, .attack = 0.02f, .q = 0.5f});
          s.Debris(0, {.seconds = 1.5f, .count = 60, .low = 260, .high = 3200, .gain = 0.25f, .ringSeconds = 0.02f});
          for (float time : {0.2f, 0.33f, 0.5f, 0.78f}) s.Thump(time, {.from = 140, .to = 70, .seconds = 0.12f, .gain = 0.4f});
          s.Saturate(2);
          s.Room({.seconds = 0.9f, .wet = 0.14f, .damping = 3000});
        }},
    {"trackEvent/TankerExplodes", World, -10,
        [](SoundBuilder& s) {
          s.NoiseSweep(0, {.seconds = 0.25f, .from = 300, .to = 1800, .gain = 0.4f, .attack = 0.9f});
          s.Blast(0.22f, {.size = 0.6f, .gain = 0.7f});
          s.Blast(0.5f, {.size = 1.0f, .gain = 1});
          s.Strike(0.5f, {.hertz = 75, .seconds = 1.4f, .gain = 0.2f, .hardness = 0.6f});
          s.Saturate(2.6f);
          s.Room({.seconds = 2.6f, .wet = 0.25f, .damping = 2200});
        }},

    {"chopper/loop", World, -21, [](SoundBuilder& s) { Helicopter(s, /*nearness=*/1); }},
    {"chopper/missileFire", World, -16,
        [](SoundBuilder& s) {
          s.Thump(0, {.from = 150, .to = 60, .seconds = 0.25f, .gain = 0.7f});
          s.NoiseSweep(0, {.seconds = 0.1f, .from = 2500, .to = 1300, .gain = 0.6f});
          s.NoiseSweep(0.01f, {.seconds = 1.5f, .from = 1700, .to = 420, .gain = 0.9f, .attack = 0.02f, .q = 0.7f});
        }},
    {"chopper/missileExplode", World, -12.5f,
        [](SoundBuilder& s) {
          s.Blast(0, {.size = 0.4f, .gain = 0.9f});
          s.Saturate(1.6f);
          s.Room({.seconds = 1.6f, .wet = 0.2f, .damping = 2800});
        }},
    {"chopper/takedown", World, -11,
        [](SoundBuilder& s) {
          for (int i = 0; i < 9; ++i) {
            const float time = i * (0.11f + i * 0.008f);  // the rotor slows down
            s.Thump(time, {.from = 105, .to = 55, .seconds = 0.1f, .gain = 0.5f});
            s.NoiseSweep(time, {.seconds = 0.1f, .from = 900, .to = 300, .gain = 0.4f});
          }
          s.NoiseSweep(0, {.seconds = 1.5f, .from = 1400, .to = 380, .gain = 0.25f, .attack = 0.6f, .q = 3});
          s.Blast(1.5f, {.size = 0.9f, .gain = 1});
          s.Saturate(2.4f);
          s.Room({.seconds = 2, .wet = 0.2f, .damping = 2600});
        }},
    {"chopper/missileTracking", Screen, -22.5f,
        [](SoundBuilder&
                s) {  // a beep while a missile aims; it ends before the next beep begins, so that players hear the beeps get faster
          Voice blip = soft;
          blip.envelope = {0.003f, 0.05f, 0, 0.03f};
          s.Note(blip, 0, D5);
        }},
    {"chopper/missileLocked", Screen, -20,
        [](SoundBuilder& s) {
          s.Loop(0.5f);
          for (int i = 0; i < 4; ++i) s.Note(soft, i * 0.125f, i & 1 ? A4 : D5, {.gain = 0.5f, .held = 0.07f});
        }},

    // ---- the film with which the game opens

    {"tutorial/cableRelease", World, -17,
        [](SoundBuilder& s) {  // sound of the helicopter releasing the car that it carries
          s.Strike(0, {.hertz = 420, .seconds = 0.18f, .gain = 0.3f, .hardness = 0.7f});
          s.NoiseSweep(0.03f, {.seconds = 0.5f, .from = 700, .to = 2100, .gain = 0.4f, .attack = 0.2f, .q = 3});
          s.Strike(0.4f, {.hertz = 160, .seconds = 0.3f, .gain = 0.25f, .hardness = 0.6f});
          s.Thump(0.4f, {.from = 110, .to = 60, .seconds = 0.2f, .gain = 0.6f});
        }},
    {"tutorial/chopperLoop", World, -19, [](SoundBuilder& s) { Helicopter(s, /*nearness=*/0.8f); }},
    // The helicopter, for players who have skipped the first shot
    {"tutorial/chopperLoopSkip", World, -21, [](SoundBuilder& s) { Helicopter(s, /*nearness=*/0.6f); }},
    {"tutorial/introBoost", World, -15,
        [](SoundBuilder& s) {
          s.NoiseSweep(0, {.seconds = 0.3f, .from = 250, .to = 1500, .gain = 0.4f, .attack = 0.9f});
          s.Thump(0.28f, {.from = 130, .to = 42, .seconds = 0.5f, .gain = 0.9f});
          s.NoiseSweep(0.28f, {.seconds = 2, .from = 1300, .to = 330, .gain = 0.9f, .attack = 0.02f, .q = 0.6f});
          s.NoiseSweep(0.28f, {.seconds = 2, .from = 150, .to = 95, .gain = 1.3f, .attack = 0.02f});
        }},
    {"tutorial/truckBurst", World, -13,
        [](SoundBuilder& s) {  // the car lands on the road
          CarHit(s, {.hertz = 120, .sheetMetal = 1.4f});
          s.NoiseSweep(0.05f, {.seconds = 1, .from = 900, .to = 200, .gain = 0.8f, .attack = 0.05f, .q = 0.5f});
          s.Debris(0.05f, {.seconds = 1.2f, .count = 36, .low = 300, .high = 2600, .gain = 0.16f, .ringSeconds = 0.05f});
          s.Room({.seconds = 1.2f, .wet = 0.16f});
        }},
    {"tutorial/distantRefineryExplosion", World, -17,
        [](SoundBuilder& s) {
          s.Thump(0, {.from = 62, .to = 26, .seconds = 1.6f, .gain = 1});
          s.NoiseSweep(0.02f, {.seconds = 3, .from = 260, .to = 55, .gain = 1.4f, .attack = 0.08f, .q = 0.5f});
          s.NoiseSweep(0.5f, {.seconds = 2, .from = 150, .to = 70, .gain = 1, .attack = 0.2f, .q = 0.6f});
          s.Room({.seconds = 3.5f, .wet = 0.5f, .damping = 900});
        }},
    {"tutorial/drivepastBeforeExplosion", World, -17,
        [](SoundBuilder& s) {
          s.NoiseSweep(0, {.seconds = 1.2f, .from = 330, .to = 950, .gain = 0.6f, .attack = 0.9f, .q = 0.8f});
          s.NoiseSweep(1.0f, {.seconds = 1.2f, .from = 800, .to = 190, .gain = 0.7f, .attack = 0.1f, .q = 0.8f});
          s.NoiseSweep(0.3f, {.seconds = 1.6f, .from = 140, .to = 85, .gain = 0.9f, .attack = 0.45f});
        }},
    {"tutorial/challengerEngine", World, -17,
        [](SoundBuilder& s) {
          const std::vector<Layer> motor = MakeEngineSound("MuscleNew", "RevHigh");
          s.clip = motor.at(0).clip;
          s.Room({.seconds = 0.8f, .wet = 0.15f, .damping = 3000});
        }},

    {"trackAmb/default", Place, -24, MakeAmbience},
};

std::span<const Recipe> TrackRecipes() { return trackRecipes; }

}  // namespace content::sounds
