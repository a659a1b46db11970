// Signals of the race to its driver.
#include "content/sounds/SoundBuilder.h"

namespace content::sounds {

using enum Kind;

// One number of the countdown.
static void CountdownTone(SoundBuilder& s, float note, float weight) {
  // The note is at full pitch on the mallet, while the brass doubles it 12 semitones lower: D4 is
  // joined by D3.
  s.Note(mallet, 0, note, 0.5f);
  s.Click(0, 0.35f);
  s.Note(brass, 0, note - 12, 0.22f, 0.12f);
  // Only the thump scales with `weight`: 0.8 gives 0.48, and 0.9 gives 0.54. So a number can land
  // harder without a change of pitch or of the other layers.
  s.Thump(0, 120, 50, 0.25f, 0.6f * weight);
  // Room comes after all the layers, as in every recipe of the table that uses it. Keep this order
  // when adding a layer.
  s.Room(0.8f, 0.16f);
}

// Each with its event, kind, loudness in dB, and what makes the sound; SoundBuilder.h explains the numbers.
static const Recipe signalRecipes[] = {
    {"gameui/raceClick", Screen, -23,
        [](SoundBuilder& s) {
          s.Thump(0, 130, 55, 0.22f, 0.7f);
          s.Notes(mallet, 0, 0.06f, {D4, A4, D5}, 0.35f);
          s.NoiseSweep(0.02f, 0.3f, 500, 1600, 0.25f, 0.6f);
          s.Room(0.7f, 0.15f);
        }},
    {"gameui/selectPanel", Screen, -26,
        [](SoundBuilder& s) {
          s.Notes(mallet, 0, 0.05f, {F4, C5}, 0.4f);
          s.NoiseSweep(0, 0.18f, 600, 1300, 0.2f, 0.4f);
        }},
    {"gameui/noRaceClick", Screen, -27,
        [](SoundBuilder& s) {
          // The same note twice, 0.09 s apart, so the signal neither rises nor falls.
          s.Notes(soft, 0, 0.09f, {D4, D4}, 0.5f, 0.04f);
          s.Thump(0, 110, 70, 0.09f, 0.4f);
        }},
    {"gameui/raceCompleted", Screen, -20,
        [](SoundBuilder& s) {
          s.Thump(0, 110, 45, 0.4f, 0.6f);
          s.Notes(brass, 0, 0.1f, {F3, C4, F4}, 0.25f, 0.3f);
          s.Room(1.1f, 0.2f);
        }},
    {"gameui/count3", Screen, -19, [](SoundBuilder& s) { CountdownTone(s, D4, 0.8f); }},
    {"gameui/count2", Screen, -19, [](SoundBuilder& s) { CountdownTone(s, D4, 0.8f); }},
    {"gameui/count1", Screen, -19, [](SoundBuilder& s) { CountdownTone(s, D4, 0.9f); }},
    {"gameui/countgo", Screen, -16,
        [](SoundBuilder& s) {
          s.Thump(0, 130, 40, 0.6f, 1);
          // A step of 0 between the notes starts them together, as a chord. It keeps the D of the
          // countdown, doubled in octaves, and adds the fifth, A.
          s.Notes(brass, 0, 0, {D3, D4, A4, D5}, 0.26f, 0.5f);
          s.Notes(mallet, 0, 0, {D5, A5}, 0.25f);
          s.NoiseSweep(0, 0.6f, 1700, 600, 0.25f, 0.05f);
          s.Room(1.2f, 0.2f);
        }},
    {"gameui/carRestart", Screen, -21,
        [](SoundBuilder& s) {
          s.NoiseSweep(0, 0.4f, 300, 1500, 0.4f, 0.95f);
          // The thump falls on the peak of the sweep: 0.95 of its 0.4 s is 0.38 s. If the length
          // of the sweep changes, this start has to move along.
          s.Thump(0.38f, 120, 50, 0.3f, 0.7f);
          // Starts before the thump above, at 0.1 s. Layers have their own start times, so calls
          // needn't be in the order of time.
          s.Notes(glow, 0.1f, 0.09f, {D4, A4, D5}, 0.16f, 0.16f);
        }},
    {"gameui/SlowmoOn", Screen, -19,
        [](SoundBuilder& s) {
          s.NoiseSweep(0, 0.9f, 1900, 130, 0.6f, 0.04f, 1.2f);
          s.Thump(0, 140, 28, 1.1f, 0.9f);
          s.Room(1.4f, 0.25f, 2500);
        }},
    {"gameui/SlowmoOff", Screen, -20,
        [](SoundBuilder& s) {
          // Runs between the same two frequencies as the sweep of SlowmoOn, but upwards, with its
          // peak near the end instead of the start. Change both together, so that they remain a
          // pair.
          s.NoiseSweep(0, 0.7f, 130, 1900, 0.6f, 0.93f, 1.2f);
          s.Thump(0.62f, 130, 60, 0.18f, 0.6f);
        }},
    {"gameui/pause", Screen, -26,
        [](SoundBuilder& s) {
          s.Notes(mallet, 0, 0.07f, {A4, D4}, 0.45f);
          s.NoiseSweep(0, 0.2f, 1200, 400, 0.25f, 0.1f);
        }},
    {"gameui/unpause", Screen, -26,
        [](SoundBuilder& s) {
          // The two notes of pause in reverse order, and below them its sweep from 400 to 1200
          // instead of back. The dialogue's two signals mirror their notes in the same way.
          s.Notes(mallet, 0, 0.07f, {D4, A4}, 0.45f);
          s.NoiseSweep(0, 0.2f, 400, 1200, 0.25f, 0.6f);
        }},
    {"gameui/Finish", Screen, -20,
        [](SoundBuilder& s) {
          s.NoiseSweep(0, 0.35f, 900, 450, 0.5f, 0.5f, 1.5f);
          // Five strikes, at 0, 0.06, 0.12, 0.18 and 0.24 s, all within the 0.35 s of the sweep.
          for (int i = 0; i < 5; ++i) s.Strike(i * 0.06f, 280, 0.05f, 0.1f, 0.5f);
        }},
    {"gameui/FinishClosed", Screen, -18,
        [](SoundBuilder& s) {
          s.Crack(0, 2200, 0.006f, 0.35f);
          s.Thump(0.004f, 110, 40, 0.5f, 0.9f);
          s.Strike(0, 290, 0.4f, 0.4f, 0.75f);
          s.NoiseSweep(0, 0.14f, 1700, 450, 0.7f);
          s.Crumple(0.01f, 0.12f, 5, 420, 0.4f);
          s.Room(1.2f, 0.2f, 3200);
        }},
    {"gameui/SlowmoLoop", Screen, -25,
        [](SoundBuilder& s) {
          // The loop holds four beats of 1.2 s. The last one starts at 3.6 s, so the step back to
          // the beginning is as long as the others. Length, number of beats and their distance
          // must be changed together.
          s.Loop(4.8f);
          for (int i = 0; i < 4; ++i) {
            s.Thump(i * 1.2f, 62, 40, 0.28f, 0.7f);
            // A softer and lower second thump, 0.26 s after the first one of each beat.
            s.Thump(i * 1.2f + 0.26f, 56, 38, 0.24f, 0.45f);
          }
          // The second note starts in the middle of the loop, at 2.4 s. Each lasts 2.3 s, so both
          // end before the next one starts.
          s.Notes(glow, 0, 2.4f, {D3, D3}, 0.12f, 2.3f);
          // Each sweep lasts 0.7 s longer than a beat, so it overlaps the next one. The last
          // argument alternates between -0.5 and 0.5; with an even number of beats, this also
          // continues across the loop's seam.
          for (int i = 0; i < 4; ++i) s.NoiseSweep(i * 1.2f, 1.9f, 240, 420, 0.25f, 0.5f, 1.5f, i & 1 ? 0.5f : -0.5f);
          s.Room(2.5f, 0.3f, 1800);
        }},
    {"gameui/dialogueOpen", Screen, -27,
        [](SoundBuilder& s) {
          s.NoiseSweep(0, 0.08f, 1500, 1900, 0.2f, 0.3f);
          s.Notes(soft, 0, 0.06f, {D5, A5}, 0.35f);
        }},
    {"gameui/dialogueClose", Screen, -28,
        [](SoundBuilder& s) {
          s.NoiseSweep(0, 0.08f, 1900, 1300, 0.2f, 0.3f);
          s.Notes(soft, 0, 0.06f, {A5, D5}, 0.32f);
        }},
    {"gameui/checkpoint", Screen, -20,
        [](SoundBuilder& s) {
          s.Whoosh(0, 0.4f, 1500, 0.25f);
          s.Notes(bell, 0.05f, 0.07f, {D5, A5}, 0.4f);
          s.Note(brass, 0.05f, D4, 0.15f, 0.12f);
          s.Room(0.9f, 0.18f);
        }},
    {"gameui/timerCount", Screen, -25,
        [](SoundBuilder& s) {
          s.Note(mallet, 0, A4, 0.5f, 0.02f);
          s.Click(0, 0.25f);
          s.Thump(0, 120, 80, 0.07f, 0.4f);
        }},
    {"gameui/timerOut", Screen, -19,
        [](SoundBuilder& s) {
          s.Notes(brass, 0, 0.16f, {A3, F3, D3}, 0.3f, 0.18f);
          // Starts with the third and lowest note: 2 * 0.16 = 0.32 s.
          s.Thump(0.32f, 100, 38, 0.7f, 0.8f);
          s.Room(1.2f, 0.2f);
        }},
    {"gameui/completeFinish", Screen, -18,
        [](SoundBuilder& s) {
          s.Thump(0, 120, 42, 0.5f, 0.8f);
          s.Notes(brass, 0, 0.11f, {F3, A3, C4, F4}, 0.25f, 0.35f);
          s.NoiseSweep(0, 0.7f, 1700, 500, 0.2f, 0.03f);
          s.Room(1.5f, 0.22f);
        }},
    {"gameui/completeVictory", Screen, -16,
        [](SoundBuilder& s) {
          s.Notes(brass, 0, 0.14f, {C4, C4, C4}, 0.26f, 0.1f);
          // The chord follows the three short notes in their rhythm: 3 * 0.14 = 0.42 s. The thump
          // below shares this start, so both depend on the distance of those notes.
          s.Notes(brass, 0.42f, 0, {F2, F3, C4, F4, A4}, 0.22f, 1.2f);
          s.Thump(0.42f, 120, 38, 0.8f, 0.9f);
          s.Notes(bell, 0.6f, 0.08f, {C5, F5, A5, C6}, 0.2f);
          s.Room(2, 0.25f);
        }},
    {"gameui/completeLose", Screen, -20,
        [](SoundBuilder& s) {
          s.Thump(0, 90, 34, 0.9f, 0.7f);
          s.Notes(brass, 0, 0.24f, {A3, G3, F3}, 0.24f, 0.24f);
          // Takes the place of a fourth note: 3 * 0.24 = 0.72 s. Both tones start at once, after
          // the brass has descended.
          s.Notes(glow, 0.72f, 0, {D3, A3}, 0.2f, 0.7f);
          s.Room(1.8f, 0.25f);
        }},
    {"gameui/bpReveal", Screen, -23,
        [](SoundBuilder& s) {
          s.Whoosh(0, 0.3f, 1300, 0.3f);
          s.Notes(mallet, 0.12f, 0.05f, {F4, A4, C5}, 0.35f);
          s.Room(0.7f, 0.15f);
        }},
    {"gameui/bpCount", Screen, -29,
        [](SoundBuilder& s) {
          s.Note(soft, 0, C5, 0.4f, 0.02f);
          s.Click(0, 0.12f);
        }},
    {"gameui/starSmash", Screen, -17,
        [](SoundBuilder& s) {
          s.Thump(0, 130, 45, 0.4f, 1);
          s.NoiseSweep(0, 0.18f, 1900, 600, 0.5f, 0.02f, 0.6f);
          s.Notes(bell, 0.01f, 0.03f, {F5, C6}, 0.28f);
          s.Glass(0.01f, 0.5f, 12, 0.35f);
          s.Room(1, 0.18f);
        }},
    {"gameui/starCount", Screen, -25,
        [](SoundBuilder& s) {
          s.Note(bell, 0, A5, 0.35f, 0.02f);
          s.Thump(0, 150, 90, 0.06f, 0.3f);
        }},
};

// The span refers to the static table without copying it, and takes its length from the array, so
// a new recipe needs no other change here.
std::span<const Recipe> SignalRecipes() { return signalRecipes; }

}  // namespace content::sounds
