// The sounds of buttons, popups and the garage. All numbers are chosen by ear. The sheet audio/sounds.tsv tells what each event
// stands for, such as "UI Garage Car Click" for "garage/click2spin".
#include "content/sounds/Recipes.h"

namespace content::sounds {

using enum Kind;

// Makes a loop of a typewriter, which is heard while a text appears letter by letter.
static void Typewriter(SoundBuilder& s) {
  // Strokes and speed together set the length of the loop: 18 / 15 = 1.2 s.
  constexpr int strokes = 18;
  constexpr float strokesPerSecond = 15;
  s.Loop(strokes / strokesPerSecond);
  for (int i = 0; i < strokes; ++i) {
    // The delay of up to 0.02 s makes the typing uneven. It is well below the 0.067 s between
    // strokes, so they keep their order, and the last one starts by 1.153 s, before the loop ends.
    const float time = i / strokesPerSecond + s.random.Between(0, 0.02f);
    // True for strokes 5 and 12, so 16 of the 18 are heard, in groups of 5, 6 and 5. The last
    // group runs on into the first one when the loop repeats, which makes a longer word of ten.
    const bool isGapBetweenWords = i % 7 == 5;
    // The time has already been drawn here, so a gap uses up a random value as well.
    if (isGapBetweenWords) continue;
    // The start varies from stroke to stroke but stays above 1200, so each sweep falls.
    s.NoiseSweep(time, {.seconds = 0.014f, .from = s.random.Between(1300, 2100), .to = 1200, .gain = 0.5f});
    // Every fourth stroke is lower. Stroke 12 would be one of them but is a gap, which leaves 0,
    // 4, 8 and 16.
    s.Note(soft, time, i % 4 == 0 ? A4 : D5, {.gain = 0.1f, .held = 0.01f});
  }
}

// Makes the sound of a file that is opened and then read: pages that are turned, over a melody that fades away.
static void Dossier(SoundBuilder& s) {
  // Marks a step without a note. Comparing floats with != is exact here, because the value is read
  // from the melody just as it was stored.
  constexpr float rest = 0;
  constexpr std::array<float, 8> melody{D4, F4, G4, A4, C5, D5, D5, rest};
  // At 0.1 s each, the steps take 3 s. The melody has eight steps, so it is played three times and
  // then breaks off after its sixth note, when it is almost silent.
  constexpr int steps = 30;
  for (int i = 0; i < steps; ++i) {
    const float time = i * 0.1f;
    // The cast matters: i / steps in whole numbers would be 0 for every step, and nothing would
    // fade. Step 15 gets 0.5, and the last one, 29, gets 0.033.
    const float fade = 1 - float(i) / steps;
    const float note = melody[i % melody.size()];
    // The rest falls on steps 7, 15 and 23. These draw no random pan either.
    if (note != rest) s.Note(soft, time, note, {.gain = 0.22f * fade, .held = 0.03f, .pan = s.random.Signed() * 0.5f});
    // True for steps 2, 6, 10 and so on up to 26: seven pages, 0.4 s apart. They don't coincide
    // with a rest, as those are on odd steps.
    const bool isPageTurned = i % 4 == 2;
    if (isPageTurned) s.NoiseSweep(time, {.seconds = 0.05f, .from = 1700, .to = 1100, .gain = 0.15f * fade, .attack = 0.1f});
  }
  // The second note starts at 1.2 s, 0.2 s after the first one is released, and carries the sound
  // while the melody gets quieter.
  s.Notes(glow, 0, {D3, F3}, {.interval = 1.2f, .gain = 0.12f, .held = 1});
  s.Room({.seconds = 0.8f, .wet = 0.2f});
}

// Makes a loop of the garage's ambience: an air vent, and now and then a tool that is put down.
static void GarageAmbience(SoundBuilder& s) {
  // The filters and the slow noise live outside the lambda, which takes them by reference, so they
  // carry their state from one call to the next. Inside it, they would start anew for each value
  // of the noise.
  Filter room(130, 0.7f);
  Filter vent(420, 0.8f);
  // Makes the vent swell and sink. A value between -1 and 1 scales its part by 0.6 to 1.4; the low
  // rumble of the room stays as it is.
  SlowNoise ventVariation(0.6f);
  s.NoiseLoop(
      9, [&](float noise) { return room.Low(noise) * 1.2f + vent.Band(noise) * 0.12f * (1 + 0.4f * ventVariation.Next(noise)); });
  // One strike alone, then two that are only 0.3 s apart. The uneven times and the random pitches
  // keep them from sounding like a rhythm.
  for (float time : {1.7f, 5.2f, 5.5f})
    s.Strike(time, {.hertz = s.random.Between(500, 800), .seconds = 0.12f, .gain = 0.03f, .hardness = 0.5f});
  // The wet part is far larger than elsewhere in this file, so the strikes seem to come from
  // somewhere in a big hall.
  s.Room({.seconds = 2.2f, .wet = 0.5f, .damping = 2500});
}

// Makes the sound of a part that is screwed on with a ratchet, and clicks into place.
static void FitPart(SoundBuilder& s) {
  // The six clicks of the ratchet start every 0.045 s, the last one at 0.225 s. It ends at 0.25 s,
  // which leaves a short pause before the part clicks into place at 0.34 s.
  for (int i = 0; i < 6; ++i) {
    const float time = i * 0.045f;
    s.Strike(time, {.hertz = 620, .seconds = 0.025f, .gain = 0.13f, .hardness = 0.5f});
    s.Click(time, 0.05f);
  }
  // The next four sounds are layers of a single impact: a sharp crack, ringing metal, noise and a
  // low thump. They share the time 0.34 s and have to be moved together.
  s.Crack(0.34f, {.hertz = 2600, .decay = 0.004f, .gain = 0.35f});
  s.Strike(0.34f, {.hertz = 290, .seconds = 0.14f, .gain = 0.6f, .hardness = 0.7f});
  s.NoiseSweep(0.34f, {.seconds = 0.05f, .from = 1500, .to = 700, .gain = 0.6f});
  s.Thump(0.34f, {.from = 130, .to = 75, .seconds = 0.16f, .gain = 0.3f});
  s.Room({.seconds = 0.6f, .wet = 0.14f, .damping = 3500});
}

// The recipes. Each has an event, a kind, a loudness in dB, and a function that makes the sound; see Recipe.
static const Recipe screenRecipes[] = {
    // ---- buttons, popups and panels
    {"ui/flyoutOpen", Screen, -27,
        [](SoundBuilder& s) {
          // Opening rises, in the sweep as well as in the notes. "ui/flyoutClose" plays the same
          // two notes in reverse over a falling sweep, so change them as a pair.
          s.NoiseSweep(0, {.seconds = 0.2f, .from = 500, .to = 1500, .gain = 0.3f, .attack = 0.5f});
          s.Notes(soft, 0.03f, {C5, F5}, {.interval = 0.05f, .gain = 0.4f});
        }},
    {"ui/flyoutClose", Screen, -28,
        [](SoundBuilder& s) {
          s.NoiseSweep(0, {.seconds = 0.18f, .from = 1400, .to = 450, .gain = 0.3f, .attack = 0.2f});
          s.Notes(soft, 0.01f, {F5, C5}, {.interval = 0.05f, .gain = 0.35f});
        }},
    {"ui/popupOpen", Screen, -26,
        [](SoundBuilder& s) {
          s.Thump(0, {.from = 130, .to = 80, .seconds = 0.09f, .gain = 0.3f});
          s.NoiseSweep(0, {.seconds = 0.22f, .from = 600, .to = 1300, .gain = 0.2f, .attack = 0.4f});
          // The notes start at 0.02, 0.075 and 0.13 s, all while the sweep is still rising.
          s.Notes(mallet, 0.02f, {F4, C5, F5}, {.interval = 0.055f, .gain = 0.35f});
          s.Room({.seconds = 0.5f, .wet = 0.15f});
        }},
    {"ui/clickSmall", Screen, -30,
        [](SoundBuilder& s) {
          // Short and without an echo, as it is heard often. "ui/clickMid" has the same layers,
          // but adds a second note and a thump to seem heavier.
          s.Note(mallet, 0, F5, {.gain = 0.4f, .held = 0.01f});
          s.NoiseSweep(0, {.seconds = 0.012f, .from = 2200, .to = 1500, .gain = 0.25f});
          s.Click(0, 0.2f);
        }},
    {"ui/clickMid", Screen, -28,
        [](SoundBuilder& s) {
          s.Note(mallet, 0, C5, {.gain = 0.5f, .held = 0.01f});
          s.Note(mallet, 0.02f, F5, {.gain = 0.2f, .held = 0.01f});
          s.NoiseSweep(0, {.seconds = 0.015f, .from = 1800, .to = 1100, .gain = 0.3f});
          s.Click(0, 0.25f);
          s.Thump(0, {.from = 140, .to = 90, .seconds = 0.06f, .gain = 0.3f});
        }},
    {"ui/toggleOn", Screen, -28,
        [](SoundBuilder& s) {
          s.Click(0, 0.25f);
          // On goes up a fifth, off goes down the same fifth; the direction is what tells the two
          // apart.
          s.Notes(mallet, 0, {C5, G5}, {.interval = 0.06f, .gain = 0.4f});
        }},
    {"ui/toggleOff", Screen, -28,
        [](SoundBuilder& s) {
          s.Click(0, 0.2f);
          s.Notes(mallet, 0, {G5, C5}, {.interval = 0.06f, .gain = 0.4f});
        }},
    {"ui/openShop", Screen, -25,
        [](SoundBuilder& s) {
          s.Whoosh(0, {.seconds = 0.3f, .hertz = 1200, .gain = 0.25f});
          s.Notes(bell, 0.08f, {F4, A4, C5, F5}, {.interval = 0.06f, .gain = 0.3f});
          s.Room({.seconds = 0.8f, .wet = 0.18f});
        }},
    {"ui/missionBrief", Screen, -22,
        [](SoundBuilder& s) {
          s.Thump(0, {.from = 90, .to = 38, .seconds = 0.7f, .gain = 0.8f});
          s.Notes(glow, 0, {D3, A3, D4, F4}, {.gain = 0.16f, .held = 0.9f});
          // The notes wait until 0.25 s, so that the thump and the low chord are heard first.
          s.Notes(mallet, 0.25f, {A4, D5}, {.interval = 0.12f, .gain = 0.25f});
          s.Room({.seconds = 1.5f, .wet = 0.25f});
        }},
    {"ui/missionNext", Screen, -28,
        [](SoundBuilder& s) {
          s.NoiseSweep(0, {.seconds = 0.12f, .from = 900, .to = 1700, .gain = 0.25f, .attack = 0.3f});
          s.Notes(mallet, 0, {D5, F5}, {.interval = 0.05f, .gain = 0.35f});
        }},
    {"ui/missionTextLoop", Screen, -33, Typewriter},
    {"ui/caseSlam", Screen, -18,
        [](SoundBuilder& s) {
          // Crack, thump, strike and noise start together as one slam.
          s.Crack(0, {.hertz = 2200, .decay = 0.006f, .gain = 0.7f});
          s.Thump(0, {.from = 130, .to = 60, .seconds = 0.3f, .gain = 0.5f});
          s.Strike(0, {.hertz = 250, .seconds = 0.3f, .gain = 0.5f, .hardness = 0.7f});
          s.NoiseSweep(0, {.seconds = 0.12f, .from = 1700, .to = 500, .gain = 1});
          // A second, higher and quieter strike 0.11 s later, like a latch that rattles after the
          // slam.
          s.Strike(0.11f, {.hertz = 430, .seconds = 0.12f, .gain = 0.2f, .hardness = 0.6f});
          s.Room({.seconds = 0.8f, .wet = 0.16f, .damping = 3000});
        }},
    {"ui/caseAvailable", Screen, -24,
        [](SoundBuilder& s) {
          s.Notes(bell, 0, {C5, F5, A5}, {.interval = 0.08f, .gain = 0.35f});
          s.Note(glow, 0, F3, {.gain = 0.15f, .held = 0.3f});
          s.Room({.seconds = 1, .wet = 0.2f});
        }},
    {"ui/modeUnlocked", Screen, -20,
        [](SoundBuilder& s) {
          // A short strike that is over at 0.08 s, just before the thump and the brass at 0.12 s.
          s.Strike(0, {.hertz = 520, .seconds = 0.08f, .gain = 0.2f, .hardness = 0.6f});
          s.Thump(0.12f, {.from = 110, .to = 45, .seconds = 0.45f, .gain = 0.7f});
          s.Notes(brass, 0.12f, {F3, C4, F4, A4}, {.interval = 0.09f, .gain = 0.2f, .held = 0.4f});
          // The brass notes start at 0.12, 0.21, 0.3 and 0.39 s, so the bells join in with the
          // third one.
          s.Notes(bell, 0.3f, {C5, F5, A5}, {.interval = 0.07f, .gain = 0.2f});
          s.Room({.seconds = 1.3f, .wet = 0.22f});
        }},
    {"ui/AgeEntry", Screen, -32,
        [](SoundBuilder& s) {
          s.Note(mallet, 0, A4, {.gain = 0.3f, .held = 0.01f});
          s.Click(0, 0.2f);
        }},
    {"ui/UpgradeSwish", Screen, -27, [](SoundBuilder& s) { s.Whoosh(0, {.seconds = 0.32f, .hertz = 1500, .gain = 0.5f}); }},
    {"ui/handbrakeTurn", Screen, -22,
        [](SoundBuilder& s) {
          s.Whoosh(0, {.seconds = 0.5f, .hertz = 1300, .gain = 0.4f});
          s.Notes(brass, 0.1f, {D4, A4}, {.interval = 0.08f, .gain = 0.2f, .held = 0.14f});
          s.Room({.seconds = 0.7f, .wet = 0.16f});
        }},
    {"ui/dossier", Screen, -27, Dossier},
    {"ui/versusLoader", Screen, -23,
        [](SoundBuilder& s) {
          s.NoiseSweep(0, {.seconds = 0.7f, .from = 250, .to = 1600, .gain = 0.4f, .attack = 0.95f});
          // Thump, brass and strike hit together at 0.66 s, just before the sweep that leads up to
          // them ends at 0.7 s.
          s.Thump(0.66f, {.from = 110, .to = 35, .seconds = 0.9f, .gain = 1});
          s.Notes(brass, 0.66f, {D2, D3, A3, D4}, {.gain = 0.22f, .held = 0.6f});
          s.Strike(0.66f, {.hertz = 260, .seconds = 0.9f, .gain = 0.12f, .hardness = 0.6f});
          s.Room({.seconds = 1.6f, .wet = 0.24f});
        }},

    // ---- skipping and leaving the presentation of a new car
    {"logo/on", Screen, -20,
        [](SoundBuilder& s) {
          s.NoiseSweep(0, {.seconds = 0.4f, .from = 300, .to = 1700, .gain = 0.3f, .attack = 0.95f});
          // The same pattern as in "ui/versusLoader": the hit at 0.36 s overlaps the end of the
          // sweep at 0.4 s, so that there is no hole between them.
          s.Thump(0.36f, {.from = 100, .to = 38, .seconds = 0.8f, .gain = 0.9f});
          s.Notes(brass, 0.36f, {F2, F3, C4, A4}, {.gain = 0.2f, .held = 0.7f});
          s.Notes(bell, 0.5f, {C5, F5}, {.interval = 0.1f, .gain = 0.2f});
          s.Room({.seconds = 1.8f, .wet = 0.25f});
        }},
    {"logo/off", Screen, -26,
        [](SoundBuilder& s) {
          s.Whoosh(0, {.seconds = 0.5f, .hertz = 1000, .gain = 0.4f});
          // The notes go down and there is no thump, in contrast to "logo/on".
          s.Notes(glow, 0, {A4, F4, C4}, {.interval = 0.06f, .gain = 0.14f, .held = 0.12f});
          s.Room({.seconds = 0.9f, .wet = 0.2f});
        }},

    // ---- the training's missions
    {"training/missionComplete", Screen, -20,
        [](SoundBuilder& s) {
          s.Thump(0, {.from = 110, .to = 45, .seconds = 0.4f, .gain = 0.6f});
          s.Notes(brass, 0, {F3, A3, C4, F4}, {.interval = 0.13f, .gain = 0.24f, .held = 0.2f});
          // The bells start with the last brass note, at 3 * 0.13 = 0.39 s. Adapt this time if the
          // interval changes.
          s.Notes(bell, 0.39f, {A4, C5, F5}, {.interval = 0.06f, .gain = 0.22f});
          s.Room({.seconds = 1.2f, .wet = 0.2f});
        }},
    {"training/barFill", Screen, -26,
        [](SoundBuilder& s) {
          // The eight notes climb a scale of five tones, F, G, A, C and D, and the last one starts
          // at 7 * 0.06 = 0.42 s. The sweep below lasts 0.55 s and so covers them all.
          s.Notes(soft, 0, {F4, G4, A4, C5, D5, F5, G5, A5}, {.interval = 0.06f, .gain = 0.35f});
          s.NoiseSweep(0, {.seconds = 0.55f, .from = 500, .to = 1500, .gain = 0.15f, .attack = 0.9f, .q = 1.5f});
        }},
    {"training/newMission", Screen, -22,
        [](SoundBuilder& s) {
          s.Strike(0, {.hertz = 480, .seconds = 0.08f, .gain = 0.15f, .hardness = 0.6f});
          // The bells and the glow start at 0.08 s, the moment at which the strike ends.
          s.Notes(bell, 0.08f, {D4, A4, D5, F5}, {.interval = 0.09f, .gain = 0.3f});
          s.Notes(glow, 0.08f, {D3, A3}, {.gain = 0.16f, .held = 0.4f});
          s.Room({.seconds = 1, .wet = 0.2f});
        }},
    {"training/greenTick", Screen, -25,
        [](SoundBuilder& s) {
          s.Notes(mallet, 0, {C5, F5}, {.interval = 0.08f, .gain = 0.45f});
          // Falls on the second mallet note, which is one interval after the start, and adds a
          // sparkle an octave above the first one.
          s.Note(bell, 0.08f, C6, {.gain = 0.14f});
          s.Room({.seconds = 0.6f, .wet = 0.16f});
        }},
    {"training/carSlideIn", Screen, -23,
        [](SoundBuilder& s) {
          s.NoiseSweep(0, {.seconds = 0.6f, .from = 250, .to = 900, .gain = 0.6f, .attack = 0.7f});
          // A higher q lets a narrower band of noise through, which makes this part sound more
          // like a tone. It overlaps the end of the first sweep, and the thump at 0.55 s falls
          // into both.
          s.NoiseSweep(0.45f, {.seconds = 0.35f, .from = 900, .to = 650, .gain = 0.3f, .attack = 0.1f, .q = 3});
          s.Thump(0.55f, {.from = 90, .to = 50, .seconds = 0.25f, .gain = 0.6f});
          s.Room({.seconds = 0.7f, .wet = 0.14f});
        }},

    // ---- the garage
    {"garage/gold", Screen, -25,
        [](SoundBuilder& s) {
          // Gold has three notes and silver two lower ones; the thump is the same for both, which
          // makes them a family.
          s.Notes(bell, 0, {C5, F5, A5}, {.interval = 0.045f, .gain = 0.32f});
          s.Thump(0, {.from = 150, .to = 90, .seconds = 0.07f, .gain = 0.3f});
          s.Room({.seconds = 0.7f, .wet = 0.16f});
        }},
    {"garage/silver", Screen, -26,
        [](SoundBuilder& s) {
          s.Notes(bell, 0, {A4, D5}, {.interval = 0.045f, .gain = 0.34f});
          s.Thump(0, {.from = 150, .to = 90, .seconds = 0.07f, .gain = 0.3f});
          s.Room({.seconds = 0.6f, .wet = 0.14f});
        }},
    {"garage/fitPart", Screen, -21, FitPart},
    {"garage/partsItem", Screen, -28,
        [](SoundBuilder& s) {
          s.Strike(0, {.hertz = 390, .seconds = 0.05f, .gain = 0.2f, .hardness = 0.45f});
          s.Click(0, 0.2f);
          s.Note(mallet, 0.01f, D5, {.gain = 0.3f, .held = 0.01f});
        }},
    {"garage/partsOpen", Screen, -26,
        [](SoundBuilder& s) {
          s.NoiseSweep(0, {.seconds = 0.25f, .from = 400, .to = 1200, .gain = 0.3f, .attack = 0.6f, .q = 1.5f});
          // The strike and the note come 0.05 s before the sweep ends. "garage/partsClose" keeps
          // that distance with 0.17 and 0.22 s, but its sweep falls and its pitches are lower.
          s.Strike(0.2f, {.hertz = 300, .seconds = 0.08f, .gain = 0.2f, .hardness = 0.5f});
          s.Note(soft, 0.2f, C5, {.gain = 0.3f});
        }},
    {"garage/partsClose", Screen, -27,
        [](SoundBuilder& s) {
          s.NoiseSweep(0, {.seconds = 0.22f, .from = 1100, .to = 350, .gain = 0.3f, .attack = 0.2f, .q = 1.5f});
          s.Strike(0.17f, {.hertz = 240, .seconds = 0.08f, .gain = 0.2f, .hardness = 0.5f});
          s.Note(soft, 0.17f, A4, {.gain = 0.3f});
        }},
    {"garage/ambience", Screen, -34, GarageAmbience},
    {"garage/click2spin", Screen, -26,
        [](SoundBuilder& s) {
          s.Whoosh(0, {.seconds = 0.4f, .hertz = 1000, .gain = 0.45f});
          s.Note(mallet, 0, C5, {.gain = 0.22f});
        }},

    // ---- parts and paints
    {"custom/select", Screen, -27,
        [](SoundBuilder& s) {
          s.Notes(mallet, 0, {A4, D5}, {.interval = 0.045f, .gain = 0.4f, .held = 0.01f});
          s.Click(0, 0.2f);
        }},
    {"custom/part", Screen, -25,
        [](SoundBuilder& s) {
          s.Strike(0, {.hertz = 330, .seconds = 0.09f, .gain = 0.25f, .hardness = 0.5f});
          s.Click(0, 0.3f);
          s.Thump(0, {.from = 140, .to = 80, .seconds = 0.09f, .gain = 0.5f});
          s.Note(mallet, 0.03f, F5, {.gain = 0.2f});
        }},
    {"custom/paint", Screen, -25,
        [](SoundBuilder& s) {
          // A few rattling pieces, like a spray can that is shaken. The long hiss starts at 0.1 s,
          // before the rattle ends at 0.12 s.
          s.Debris(0, {.seconds = 0.12f, .count = 5, .low = 700, .high = 1100, .gain = 0.12f, .ringSeconds = 0.03f});
          s.NoiseSweep(0.1f, {.seconds = 0.55f, .from = 1700, .to = 1300, .gain = 0.5f, .attack = 0.12f, .q = 0.9f});
        }},
};

// Refers to the static array without copying it, so the span stays valid as long as the program
// runs.
std::span<const Recipe> ScreenRecipes() { return screenRecipes; }

}  // namespace content::sounds
