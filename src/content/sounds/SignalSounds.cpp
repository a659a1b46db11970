// The signals with which the game accompanies a race, from the choice of the car to the results. All numbers are chosen by ear. The
// sheet audio/sounds.tsv tells what each event stands for.
#include "content/sounds/Recipes.h"

namespace content::sounds {

using enum Kind;

// Makes the tone for one number of the countdown. weight: volume of its low part, which makes the last number heavier
static void CountdownTone(SoundBuilder& s, float weight) {
  // The tone is built on D in two octaves, D4 here and D3 for the brass. "gameui/countgo" uses D
  // as well, so the countdown leads up to it.
  s.Note(mallet, 0, D4, {.gain = 0.5f});
  s.Click(0, 0.35f);
  s.Note(brass, 0, D3, {.gain = 0.22f, .held = 0.12f});
  // Only this part depends on weight: 0.8 gives a gain of 0.48, and 0.9 gives 0.54. The recipes
  // for 3, 2 and 1 have the same loudness, so this alone sets the last number apart.
  s.Thump(0, {.from = 120, .to = 50, .seconds = 0.25f, .gain = 0.6f * weight});
  s.Room({.seconds = 0.8f, .wet = 0.16f});
}

// Makes a loop of a slow heartbeat, over a soft tone and noise that comes and goes.
static void Heartbeat(SoundBuilder& s) {
  // The loop lasts 4 * 1.2 = 4.8 s. An even number of beats is needed for the long tones and for
  // the alternating sides below to fit when it repeats.
  constexpr int beats = 4;
  constexpr float beatSeconds = 1.2f;
  s.Loop(beats * beatSeconds);
  for (int i = 0; i < beats; ++i) {
    s.Thump(i * beatSeconds, {.from = 62, .to = 40, .seconds = 0.28f, .gain = 0.7f});
    // The second, weaker half of the heartbeat. It starts 0.02 s before the first half ends, so
    // the two run into each other. After it there are about 0.7 s of silence until the next beat.
    s.Thump(i * beatSeconds + 0.26f, {.from = 56, .to = 38, .seconds = 0.24f, .gain = 0.45f});
  }
  // The same tone twice, at 0 and 2.4 s, so that each covers two beats. Held for 2.3 s, it is
  // released 0.1 s before the next one or the end of the loop. Two tones fit four beats only.
  s.Notes(glow, 0, {D3, D3}, {.interval = 2 * beatSeconds, .gain = 0.12f, .held = 2.3f});
  for (int i = 0; i < beats; ++i) {
    // The sides alternate, also across the end of the loop: beat 3 is on the one side, and beat 0
    // on the other.
    const float pan = i % 2 == 0 ? -0.5f : 0.5f;
    // Each sweep lasts 1.9 s but the next one starts after 1.2 s, so two of them overlap and the
    // noise doesn't stop in between. The last one starts at 3.6 s and reaches 5.5 s, which is 0.7
    // s past the length of the loop.
    s.NoiseSweep(i * beatSeconds, {.seconds = 1.9f, .from = 240, .to = 420, .gain = 0.25f, .attack = 0.5f, .q = 1.5f, .pan = pan});
  }
  s.Room({.seconds = 2.5f, .wet = 0.3f, .damping = 1800});
}

// The recipes. Each has an event, a kind, a loudness in dB, and a function that makes the sound; see Recipe.
static const Recipe signalRecipes[] = {
    {"gameui/raceClick", Screen, -23,
        [](SoundBuilder& s) {
          s.Thump(0, {.from = 130, .to = 55, .seconds = 0.22f, .gain = 0.7f});
          // The notes rise at 0, 0.06 and 0.12 s on top of the thump, while the sweep below runs
          // on until 0.32 s.
          s.Notes(mallet, 0, {D4, A4, D5}, {.interval = 0.06f, .gain = 0.35f});
          s.NoiseSweep(0.02f, {.seconds = 0.3f, .from = 500, .to = 1600, .gain = 0.25f, .attack = 0.6f});
          s.Room({.seconds = 0.7f, .wet = 0.15f});
        }},
    {"gameui/selectPanel", Screen, -26,
        [](SoundBuilder& s) {
          s.Notes(mallet, 0, {F4, C5}, {.interval = 0.05f, .gain = 0.4f});
          s.NoiseSweep(0, {.seconds = 0.18f, .from = 600, .to = 1300, .gain = 0.2f, .attack = 0.4f});
        }},
    {"gameui/noRaceClick", Screen, -27,
        [](SoundBuilder& s) {  // for something that the player can't choose, such as a car on loan
          // The same low note twice, where "gameui/selectPanel" goes up: without a rise, it sounds
          // like a refusal.
          s.Notes(soft, 0, {D4, D4}, {.interval = 0.09f, .gain = 0.5f, .held = 0.04f});
          s.Thump(0, {.from = 110, .to = 70, .seconds = 0.09f, .gain = 0.4f});
        }},
    {"gameui/raceCompleted", Screen, -20,
        [](SoundBuilder& s) {
          s.Thump(0, {.from = 110, .to = 45, .seconds = 0.4f, .gain = 0.6f});
          s.Notes(brass, 0, {F3, C4, F4}, {.interval = 0.1f, .gain = 0.25f, .held = 0.3f});
          s.Room({.seconds = 1.1f, .wet = 0.2f});
        }},
    {"gameui/count3", Screen, -19, [](SoundBuilder& s) { CountdownTone(s, /*weight=*/0.8f); }},
    {"gameui/count2", Screen, -19, [](SoundBuilder& s) { CountdownTone(s, /*weight=*/0.8f); }},
    {"gameui/count1", Screen, -19, [](SoundBuilder& s) { CountdownTone(s, /*weight=*/0.9f); }},
    {"gameui/countgo", Screen, -16,
        [](SoundBuilder& s) {
          s.Thump(0, {.from = 130, .to = 40, .seconds = 0.6f, .gain = 1});
          // There is no interval, so the whole chord falls on the thump, together with the mallet
          // notes above it. Along with the higher loudness, this makes the start stand out from
          // the three numbers before it.
          s.Notes(brass, 0, {D3, D4, A4, D5}, {.gain = 0.26f, .held = 0.5f});
          s.Notes(mallet, 0, {D5, A5}, {.gain = 0.25f});
          s.NoiseSweep(0, {.seconds = 0.6f, .from = 1700, .to = 600, .gain = 0.25f, .attack = 0.05f});
          s.Room({.seconds = 1.2f, .wet = 0.2f});
        }},
    {"gameui/carRestart", Screen, -21,
        [](SoundBuilder& s) {  // the car respawns on the road
          s.NoiseSweep(0, {.seconds = 0.4f, .from = 300, .to = 1500, .gain = 0.4f, .attack = 0.95f});
          s.Thump(0.38f, {.from = 120, .to = 50, .seconds = 0.3f, .gain = 0.7f});
          // The notes at 0.1, 0.19 and 0.28 s climb towards the thump at 0.38 s, on which the
          // sweep ends as well, but for 0.02 s.
          s.Notes(glow, 0.1f, {D4, A4, D5}, {.interval = 0.09f, .gain = 0.16f, .held = 0.16f});
        }},
    {"gameui/SlowmoOn", Screen, -19,
        [](SoundBuilder& s) {
          // Sweep and thump both fall for about a second, as if time were slowing down.
          // "gameui/SlowmoOff" runs the sweep between the same two pitches in the other direction;
          // keep them equal.
          s.NoiseSweep(0, {.seconds = 0.9f, .from = 1900, .to = 130, .gain = 0.6f, .attack = 0.04f, .q = 1.2f});
          s.Thump(0, {.from = 140, .to = 28, .seconds = 1.1f, .gain = 0.9f});
          s.Room({.seconds = 1.4f, .wet = 0.25f, .damping = 2500});
        }},
    {"gameui/SlowmoOff", Screen, -20,
        [](SoundBuilder& s) {
          s.NoiseSweep(0, {.seconds = 0.7f, .from = 130, .to = 1900, .gain = 0.6f, .attack = 0.93f, .q = 1.2f});
          // Marks the return to normal speed shortly before the rising sweep ends at 0.7 s.
          s.Thump(0.62f, {.from = 130, .to = 60, .seconds = 0.18f, .gain = 0.6f});
        }},
    {"gameui/pause", Screen, -26,
        [](SoundBuilder& s) {
          // Pausing goes down from A4 to D4, and "gameui/unpause" goes back up. Their sweeps
          // mirror each other in the same way.
          s.Notes(mallet, 0, {A4, D4}, {.interval = 0.07f, .gain = 0.45f});
          s.NoiseSweep(0, {.seconds = 0.2f, .from = 1200, .to = 400, .gain = 0.25f, .attack = 0.1f});
        }},
    {"gameui/unpause", Screen, -26,
        [](SoundBuilder& s) {
          s.Notes(mallet, 0, {D4, A4}, {.interval = 0.07f, .gain = 0.45f});
          s.NoiseSweep(0, {.seconds = 0.2f, .from = 400, .to = 1200, .gain = 0.25f, .attack = 0.6f});
        }},
    {"gameui/Finish", Screen, -20,
        [](SoundBuilder& s) {  // black bars close over the picture like a shutter, see BlackBarsReveal
          s.NoiseSweep(0, {.seconds = 0.35f, .from = 900, .to = 450, .gain = 0.5f, .attack = 0.5f, .q = 1.5f});
          // Five light strikes, like the slats of the shutter. The last one starts at 0.24 s and
          // ends at 0.29 s, within the sweep of 0.35 s. The bang isn't part of this sound, since
          // it has an event of its own, "gameui/FinishClosed".
          for (int i = 0; i < 5; ++i) s.Strike(i * 0.06f, {.hertz = 280, .seconds = 0.05f, .gain = 0.1f, .hardness = 0.5f});
        }},
    {"gameui/FinishClosed", Screen, -18,
        [](SoundBuilder& s) {  // the shutter bangs shut
          s.Crack(0, {.hertz = 2200, .decay = 0.006f, .gain = 0.35f});
          // The thump starts 4 ms after the crack, so that the sharp beginning stands out before
          // the low part sets in.
          s.Thump(0.004f, {.from = 110, .to = 40, .seconds = 0.5f, .gain = 0.9f});
          s.Strike(0, {.hertz = 290, .seconds = 0.4f, .gain = 0.4f, .hardness = 0.75f});
          s.NoiseSweep(0, {.seconds = 0.14f, .from = 1700, .to = 450, .gain = 0.7f});
          s.Crumple(0.01f, {.seconds = 0.12f, .count = 5, .hertz = 420, .gain = 0.4f});
          s.Room({.seconds = 1.2f, .wet = 0.2f, .damping = 3200});
        }},
    {"gameui/SlowmoLoop", Screen, -25, Heartbeat},
    {"gameui/dialogueOpen", Screen, -27,
        [](SoundBuilder& s) {
          s.NoiseSweep(0, {.seconds = 0.08f, .from = 1500, .to = 1900, .gain = 0.2f, .attack = 0.3f});
          // Opening goes up and closing goes down between the same two notes, D5 and A5.
          s.Notes(soft, 0, {D5, A5}, {.interval = 0.06f, .gain = 0.35f});
        }},
    {"gameui/dialogueClose", Screen, -28,
        [](SoundBuilder& s) {
          s.NoiseSweep(0, {.seconds = 0.08f, .from = 1900, .to = 1300, .gain = 0.2f, .attack = 0.3f});
          s.Notes(soft, 0, {A5, D5}, {.interval = 0.06f, .gain = 0.32f});
        }},
    {"gameui/checkpoint", Screen, -20,
        [](SoundBuilder& s) {
          s.Whoosh(0, {.seconds = 0.4f, .hertz = 1500, .gain = 0.25f});
          s.Notes(bell, 0.05f, {D5, A5}, {.interval = 0.07f, .gain = 0.4f});
          // Supports the first bell note, with which it starts, an octave below.
          s.Note(brass, 0.05f, D4, {.gain = 0.15f, .held = 0.12f});
          s.Room({.seconds = 0.9f, .wet = 0.18f});
        }},
    {"gameui/timerCount", Screen, -25,
        [](SoundBuilder& s) {
          s.Note(mallet, 0, A4, {.gain = 0.5f, .held = 0.02f});
          s.Click(0, 0.25f);
          s.Thump(0, {.from = 120, .to = 80, .seconds = 0.07f, .gain = 0.4f});
        }},
    {"gameui/timerOut", Screen, -19,
        [](SoundBuilder& s) {
          s.Notes(brass, 0, {A3, F3, D3}, {.interval = 0.16f, .gain = 0.3f, .held = 0.18f});
          // Falls on the last and lowest of the three brass notes, at 2 * 0.16 = 0.32 s.
          s.Thump(0.32f, {.from = 100, .to = 38, .seconds = 0.7f, .gain = 0.8f});
          s.Room({.seconds = 1.2f, .wet = 0.2f});
        }},
    {"gameui/completeFinish", Screen, -18,
        [](SoundBuilder& s) {
          s.Thump(0, {.from = 120, .to = 42, .seconds = 0.5f, .gain = 0.8f});
          // The notes rise at 0, 0.11, 0.22 and 0.33 s. Each is held for 0.35 s, longer than the
          // interval, so they pile up into a chord.
          s.Notes(brass, 0, {F3, A3, C4, F4}, {.interval = 0.11f, .gain = 0.25f, .held = 0.35f});
          s.NoiseSweep(0, {.seconds = 0.7f, .from = 1700, .to = 500, .gain = 0.2f, .attack = 0.03f});
          s.Room({.seconds = 1.5f, .wet = 0.22f});
        }},
    {"gameui/completeVictory", Screen, -16,
        [](SoundBuilder& s) {
          // Three short notes lead up to the chord. They are 0.14 s apart, so the chord and the
          // thump at 0.42 s come exactly where a fourth one would be. If the interval changes,
          // both times have to follow.
          s.Notes(brass, 0, {C4, C4, C4}, {.interval = 0.14f, .gain = 0.26f, .held = 0.1f});
          s.Notes(brass, 0.42f, {F2, F3, C4, F4, A4}, {.gain = 0.22f, .held = 1.2f});
          s.Thump(0.42f, {.from = 120, .to = 38, .seconds = 0.8f, .gain = 0.9f});
          // The bells run from 0.6 to 0.84 s, while the brass chord is still held.
          s.Notes(bell, 0.6f, {C5, F5, A5, C6}, {.interval = 0.08f, .gain = 0.2f});
          s.Room({.seconds = 2, .wet = 0.25f});
        }},
    {"gameui/completeLose", Screen, -20,
        [](SoundBuilder& s) {
          s.Thump(0, {.from = 90, .to = 34, .seconds = 0.9f, .gain = 0.7f});
          // Held for as long as the interval, so the falling notes follow each other without a
          // gap. The next step would be at 3 * 0.24 = 0.72 s, and there the glow chord takes over.
          s.Notes(brass, 0, {A3, G3, F3}, {.interval = 0.24f, .gain = 0.24f, .held = 0.24f});
          s.Notes(glow, 0.72f, {D3, A3}, {.gain = 0.2f, .held = 0.7f});
          s.Room({.seconds = 1.8f, .wet = 0.25f});
        }},
    {"gameui/bpReveal", Screen, -23,
        [](SoundBuilder& s) {  // bonus points
          s.Whoosh(0, {.seconds = 0.3f, .hertz = 1300, .gain = 0.3f});
          // The three notes start at 0.12, 0.17 and 0.22 s, before the whoosh is over at 0.3 s.
          s.Notes(mallet, 0.12f, {F4, A4, C5}, {.interval = 0.05f, .gain = 0.35f});
          s.Room({.seconds = 0.7f, .wet = 0.15f});
        }},
    {"gameui/bpCount", Screen, -29,
        [](SoundBuilder& s) {
          // Short and without an echo, so that quick repeats while the points are counted don't
          // blur.
          s.Note(soft, 0, C5, {.gain = 0.4f, .held = 0.02f});
          s.Click(0, 0.12f);
        }},
    {"gameui/starSmash", Screen, -17,
        [](SoundBuilder& s) {
          s.Thump(0, {.from = 130, .to = 45, .seconds = 0.4f, .gain = 1});
          s.NoiseSweep(0, {.seconds = 0.18f, .from = 1900, .to = 600, .gain = 0.5f, .attack = 0.02f, .q = 0.6f});
          s.Notes(bell, 0.01f, {F5, C6}, {.interval = 0.03f, .gain = 0.28f});
          // The bells and the glass start 0.01 s after the thump and the noise. The glass goes on
          // for 0.5 s and so outlasts the impact, like splinters that are still falling.
          s.Glass(0.01f, {.seconds = 0.5f, .count = 12, .gain = 0.35f});
          s.Room({.seconds = 1, .wet = 0.18f});
        }},
    {"gameui/starCount", Screen, -25,
        [](SoundBuilder& s) {
          s.Note(bell, 0, A5, {.gain = 0.35f, .held = 0.02f});
          s.Thump(0, {.from = 150, .to = 90, .seconds = 0.06f, .gain = 0.3f});
        }},
};

// Passes on the static array as a span, without a copy. A new signal only needs an entry in the
// array, as its size is taken from there.
std::span<const Recipe> SignalRecipes() { return signalRecipes; }

}  // namespace content::sounds
