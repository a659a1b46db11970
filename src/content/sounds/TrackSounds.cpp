// Explosions, the helicopter, and the first race's scenes.
#include "content/sounds/SoundBuilder.h"

namespace content::sounds {

using enum Kind;

// A helicopter's rotor and turbine. nearness: 1 for close by; lower values sound duller, as from further away
static void Helicopter(SoundBuilder& s, float nearness) {
  constexpr int slaps = 22;
  constexpr float beat = 0.092f;
  s.Loop(slaps * beat);
  for (int i = 0; i < slaps; ++i) {
    const float weight = (i & 1 ? 0.82f : 1.0f) * s.random.Between(0.92f, 1.08f);
    s.Thump(i * beat, 150, 90, 0.06f, 0.2f * weight);
    s.NoiseSweep(i * beat, 0.08f, 900 * nearness, 260, 1.0f * weight, 0.12f, 0.6f);
    s.NoiseSweep(i * beat + 0.03f, 0.09f, 300, 420, 0.5f * weight, 0.5f, 0.8f);
  }
  const float length = slaps * beat;
  const float turbine = std::round(1180 * length) / length;
  const float tailRotor = std::round(61 * length) / length;
  Oscillator whine, rotor;
  Filter lowPass(420, 0.7f);
  // The first round only brings oscillators and filter into the state in which the loop starts again.
  for (int round = 0; round < 2; ++round)
    for (size_t i = 0; i < s.clip.left.size(); ++i) {
      const float hum = lowPass.Low(rotor.Next(Wave::Saw, tailRotor)) * 0.12f + whine.Next(Wave::Sine, turbine) * 0.012f * nearness;
      if (round == 1) s.clip.left[i] += hum;
    }
}

// A flame that shoots up, and burns for a moment.
static void Flare(SoundBuilder& s, float time, float seconds) {
  s.Thump(time, 120, 50, 0.25f, 0.5f);
  s.NoiseSweep(time, 0.25f, 1400, 500, 0.7f, 0.1f, 0.5f);
  s.NoiseSweep(time + 0.02f, seconds, 420, 200, 1.1f, 0.12f, 0.5f);
}

// Each with its event, kind, loudness in dB, and what makes the sound; SoundBuilder.h explains the numbers.
static const Recipe trackRecipes[] = {
    {"trackEvent/Explosion", World, -11,
        [](SoundBuilder& s) {
          s.Blast(0, 0.7f, 0.9f);
          s.Saturate(2.6f);
          s.Room(2, 0.22f, 2500);
        }},
    {"trackEvent/ExplosionContainers", World, -11,
        [](SoundBuilder& s) {
          s.Blast(0, 0.7f, 0.8f);
          for (float time : {0.25f, 0.62f, 0.95f, 1.4f}) {
            s.Strike(time, s.random.Between(90, 140), 0.9f, 0.2f, 0.65f);
            s.Thump(time, 90, 45, 0.25f, 0.4f);
          }
          s.Saturate(2.4f);
          s.Room(2.2f, 0.25f, 2500);
        }},
    {"trackEvent/ExplosionSlowmotion", World, -12,
        [](SoundBuilder& s) {
          s.NoiseSweep(0, 0.7f, 90, 500, 0.5f, 0.95f);
          s.Thump(0.65f, 75, 34, 2.4f, 1);
          s.NoiseSweep(0.65f, 3, 520, 55, 1.6f, 0.05f, 0.6f);
          s.NoiseSweep(0.9f, 2.4f, 200, 700, 0.2f, 0.5f);
          s.Saturate(2.2f);
          s.Room(3, 0.3f, 1500);
        }},
    // Four shells, timed as in content/tracks/Salutes.cpp, each with a rain of sparks.
    {"trackEvent/Fireworks", World, -12,
        [](SoundBuilder& s) {
          for (int shell = 0; shell < 4; ++shell) {
            const float time = .05f + .35f * float(shell), size = s.random.Between(.75f, 1.1f);
            s.Thump(time, 130 / size, 46, .45f * size, .9f);
            s.NoiseSweep(time, .7f, 900 * size, 180, .8f, .01f, .5f);
            s.Crack(time, 1800, .01f, .4f);
            s.Debris(time + .15f, 1.5f, 45, 2600, 8200, .2f, .01f);
          }
          s.Saturate(2);
          s.Room(2.4f, .3f, 2600);
        }},
    // The spectators at a finish: a roar, with single voices and whistles in it.
    {"trackEvent/Cheers", World, -8,
        [](SoundBuilder& s) {
          s.NoiseSweep(0, 6.4f, 560, 700, .9f, .12f, 1.2f);
          s.NoiseSweep(.05f, 6.2f, 1050, 1250, .6f, .1f, 1.4f);
          s.NoiseSweep(.1f, 5.6f, 2300, 2000, .25f, .15f, 1);
          for (int voice = 0; voice < 70; ++voice) {
            const float hertz = s.random.Between(330, 980);
            const float pan = s.random.Between(-.6f, .6f), lastHertz = hertz * s.random.Between(.9f, 1.35f);
            const float seconds = s.random.Between(.35f, 1.1f), start = s.random.Between(0, 4.2f);
            s.NoiseSweep(start, seconds, hertz, lastHertz, .55f, .3f, 12, pan);
          }
          for (float time : {.35f, 1.15f, 2.1f, 3.4f}) {
            s.NoiseSweep(time, .3f, 1900, 2900, .8f, .5f, 40);
            s.NoiseSweep(time + .26f, .4f, 3000, 2200, .8f, .2f, 40);
          }
          s.Room(1.6f, .2f, 4500);
        }},
    {"trackEvent/Flames", World, -11, [](SoundBuilder& s) { Flare(s, 0, 2); }},
    // One pair of bowls after the other, timed as in content/tracks/SetPieces.cpp.
    {"trackEvent/FireBowls", World, -12,
        [](SoundBuilder& s) {
          for (int pair = 0; pair < 5; ++pair) Flare(s, 0.28f * float(pair), 1.4f);
        }},
    {"trackEvent/Avalanche", World, -12,
        [](SoundBuilder& s) {  // grows as it comes down
          s.NoiseSweep(0, 5, 70, 160, 1.6f, 0.45f, 0.6f);
          s.NoiseSweep(0.3f, 4.6f, 260, 420, 0.9f, 0.5f, 0.5f);
          s.NoiseSweep(0.8f, 4, 1500, 900, 0.25f, 0.5f, 0.5f);
          for (float time : {1.1f, 1.9f, 2.6f, 3.2f}) s.Thump(time, 90, 38, 0.5f, 0.5f);
          s.Debris(0.6f, 3.5f, 60, 200, 1400, 0.12f, 0.03f);
          s.Saturate(1.8f);
          s.Room(2, 0.25f, 1800);
        }},
    {"trackEvent/TruckBricks", World, -13,
        [](SoundBuilder& s) {
          s.Crack(0, 1700, 0.01f, 0.4f);
          s.Thump(0.01f, 110, 42, 0.4f, 0.7f);
          s.NoiseSweep(0, 0.5f, 1300, 240, 0.9f, 0.02f, 0.5f);
          s.Debris(0, 1.5f, 60, 260, 3200, 0.25f, 0.02f);
          for (float time : {0.2f, 0.33f, 0.5f, 0.78f}) s.Thump(time, 140, 70, 0.12f, 0.4f);
          s.Saturate(2);
          s.Room(0.9f, 0.14f, 3000);
        }},
    {"trackEvent/TankerExplodes", World, -10,
        [](SoundBuilder& s) {
          s.NoiseSweep(0, 0.25f, 300, 1800, 0.4f, 0.9f);
          s.Blast(0.22f, 0.6f, 0.7f);
          s.Blast(0.5f, 1.0f, 1);
          s.Strike(0.5f, 75, 1.4f, 0.2f, 0.6f);
          s.Saturate(2.6f);
          s.Room(2.6f, 0.25f, 2200);
        }},

    {"chopper/loop", World, -21, [](SoundBuilder& s) { Helicopter(s, /*nearness=*/1); }},
    {"chopper/missileFire", World, -16,
        [](SoundBuilder& s) {
          s.Thump(0, 150, 60, 0.25f, 0.7f);
          s.NoiseSweep(0, 0.1f, 2500, 1300, 0.6f);
          s.NoiseSweep(0.01f, 1.5f, 1700, 420, 0.9f, 0.02f, 0.7f);
        }},
    {"chopper/missileExplode", World, -12.5f,
        [](SoundBuilder& s) {
          s.Blast(0, 0.4f, 0.9f);
          s.Saturate(1.6f);
          s.Room(1.6f, 0.2f, 2800);
        }},
    {"chopper/takedown", World, -11,
        [](SoundBuilder& s) {
          for (int i = 0; i < 9; ++i) {
            s.Thump(i * (0.11f + i * 0.008f), 105, 55, 0.1f, 0.5f);
            s.NoiseSweep(i * (0.11f + i * 0.008f), 0.1f, 900, 300, 0.4f);
          }
          s.NoiseSweep(0, 1.5f, 1400, 380, 0.25f, 0.6f, 3);
          s.Blast(1.5f, 0.9f, 1);
          s.Saturate(2.4f);
          s.Room(2, 0.2f, 2600);
        }},
    {"chopper/missileTracking", Screen, -22.5f,
        [](SoundBuilder& s) {  // ends before the next one, so that players hear how they quicken
          Voice blip = soft;
          blip.envelope = {0.003f, 0.05f, 0, 0.03f};
          s.Note(blip, 0, D5);
        }},
    {"chopper/missileLocked", Screen, -20,
        [](SoundBuilder& s) {
          s.Loop(0.5f);
          for (int i = 0; i < 4; ++i) s.Note(soft, i * 0.125f, i & 1 ? A4 : D5, 0.5f, 0.07f);
        }},

    {"tutorial/cableRelease", World, -17,
        [](SoundBuilder& s) {
          s.Strike(0, 420, 0.18f, 0.3f, 0.7f);
          s.NoiseSweep(0.03f, 0.5f, 700, 2100, 0.4f, 0.2f, 3);
          s.Strike(0.4f, 160, 0.3f, 0.25f, 0.6f);
          s.Thump(0.4f, 110, 60, 0.2f, 0.6f);
        }},
    {"tutorial/chopperLoop", World, -19, [](SoundBuilder& s) { Helicopter(s, /*nearness=*/0.8f); }},
    {"tutorial/chopperLoopSkip", World, -21, [](SoundBuilder& s) { Helicopter(s, /*nearness=*/0.6f); }},
    {"tutorial/introBoost", World, -15,
        [](SoundBuilder& s) {
          s.NoiseSweep(0, 0.3f, 250, 1500, 0.4f, 0.9f);
          s.Thump(0.28f, 130, 42, 0.5f, 0.9f);
          s.NoiseSweep(0.28f, 2, 1300, 330, 0.9f, 0.02f, 0.6f);
          s.NoiseSweep(0.28f, 2, 150, 95, 1.3f, 0.02f);
        }},
    {"tutorial/truckBurst", World, -13,
        [](SoundBuilder& s) {
          CarHit(s, 120, /*sheetMetal=*/1.4f);
          s.NoiseSweep(0.05f, 1, 900, 200, 0.8f, 0.05f, 0.5f);
          s.Debris(0.05f, 1.2f, 36, 300, 2600, 0.16f, 0.05f);
          s.Room(1.2f, 0.16f);
        }},
    {"tutorial/distantRefineryExplosion", World, -17,
        [](SoundBuilder& s) {
          s.Thump(0, 62, 26, 1.6f, 1);
          s.NoiseSweep(0.02f, 3, 260, 55, 1.4f, 0.08f, 0.5f);
          s.NoiseSweep(0.5f, 2, 150, 70, 1, 0.2f, 0.6f);
          s.Room(3.5f, 0.5f, 900);
        }},
    {"tutorial/drivepastBeforeExplosion", World, -17,
        [](SoundBuilder& s) {
          s.NoiseSweep(0, 1.2f, 330, 950, 0.6f, 0.9f, 0.8f);
          s.NoiseSweep(1.0f, 1.2f, 800, 190, 0.7f, 0.1f, 0.8f);
          s.NoiseSweep(0.3f, 1.6f, 140, 85, 0.9f, 0.45f);
        }},
    {"tutorial/challengerEngine", World, -17,
        [](SoundBuilder& s) {
          const std::vector<Layer> motor = MakeEngineSound("MuscleNew", "RevHigh");
          s.clip = motor.front().clip;
          s.Room(0.8f, 0.15f, 3000);
        }},

    {"trackAmb/default", Place, -24, MakeAmbience},
};

std::span<const Recipe> TrackRecipes() { return trackRecipes; }

}  // namespace content::sounds
