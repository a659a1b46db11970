// Sounds of rewards: cards, chests, cash, a new car. All numbers are chosen by ear. The sheet audio/sounds.tsv tells what each
// event stands for.
#include "content/sounds/Recipes.h"

namespace content::sounds {

using enum Kind;

// Makes the sound of a card that turns over, with one more note for each step of rarity. rarity: 1 common to 5 legendary; 0 for
// cards without a rarity
static void CardFlip(SoundBuilder& s, int rarity) {
  // The loop below reads chord[0] up to chord[rarity], so the six entries fit the rarities 0 to 5.
  // operator[] doesn't check the index; a higher rarity needs another note here.
  constexpr std::array<float, 6> chord{F4, C5, F5, A5, C6, F6};
  s.Whoosh(0, {.seconds = 0.22f, .hertz = 1500, .gain = 0.22f});
  s.Thump(0.13f, {.from = 170, .to = 75, .seconds = 0.12f, .gain = 0.35f});
  // The bound is inclusive, so rarity 0 still gets one note, F4, and rarity 5 gets all six. The
  // last of those starts at 0.14 + 5 * 0.045 = 0.365 s.
  for (int i = 0; i <= rarity; ++i) {
    const float pan = i % 2 == 0 ? -0.3f : 0.3f;
    s.Note(bell, 0.14f + i * 0.045f, chord[i], {.gain = 0.3f, .held = 0.05f, .pan = pan});
  }
  constexpr int epic = 4, legendary = 5;
  // The two conditions add up: rarity 4 gets only this chord, rarity 5 gets it and the brass
  // below.
  if (rarity >= epic) s.Notes(glow, 0.16f, {F3, C4, A4}, {.gain = 0.12f, .held = 0.5f});
  if (rarity >= legendary) s.Notes(brass, 0.2f, {F2, F3, C4, F4}, {.gain = 0.16f, .held = 0.8f});
  // The echo grows with rarity too, from 0.7 s and 0.18 for rarity 0 to 1.95 s and 0.33 for rarity
  // 5.
  s.Room({.seconds = 0.7f + 0.25f * rarity, .wet = 0.18f + 0.03f * rarity});
}

namespace {
// Describes one loop for CoinLoop. notes must not be empty, since each coin picks an entry. A
// count of 0 merely gives a loop without coins.
struct CoinShower {
  std::vector<float> notes;  // each coin plays one of them, at random
  // Length of the loop. Together with count it sets the density: 18 coins in 1.5 s are 12 per
  // second.
  float seconds;
  int count;
  // The upper limit; each coin gets between half of this and all of it.
  float gain;
};
}  // namespace

// Makes a loop of coins that fall on each other, in tune.
static void CoinLoop(SoundBuilder& s, const Voice& voice, const CoinShower& coins) {
  // The last coin of "rewards/coinLoop" can start at 17.8 / 18 * 1.5 = 1.483 s, so its note
  // reaches past this length.
  s.Loop(coins.seconds);
  for (int i = 0; i < coins.count; ++i) {
    // Each coin has a slot of seconds / count and lands between 0.2 and 0.8 of it. So coins keep
    // their order and stay at least 0.4 slots apart, even from the end of the loop to its start.
    // With 18 coins in 1.5 s a slot is 0.083 s, and the first coin falls between 0.017 and 0.067
    // s.
    const float time = (i + s.random.Between(-0.3f, 0.3f) + 0.5f) * coins.seconds / coins.count;  // nearly regular
    // The cast cuts off the fraction: with four notes, 0.74 gives 2.96 and thus index 2. This
    // needs Unit() to stay below 1, since 1 would be an index past the end.
    const float note = coins.notes[size_t(s.random.Unit() * coins.notes.size())];
    // The random values are drawn in statements of their own, which fixes their order: time, note,
    // pan, gain. Among the arguments of a call, C++ would leave the order open.
    const float pan = s.random.Signed() * 0.6f;
    const float gain = coins.gain * s.random.Between(0.5f, 1.0f);
    s.Note(voice, time, note, {.gain = gain, .held = 0.03f, .pan = pan});
  }
  s.Room({.seconds = 0.6f, .wet = 0.2f});
}

namespace {
struct CloseUp {
  float note;        // as in Instruments.h
  float brightness;  // 0 to 1; also makes the sound longer
};
}  // namespace

// Makes the sound for a close-up of a new car. There are four, which get ever higher and brighter.
static void CarReveal(SoundBuilder& s, const CloseUp& closeUp) {
  // This binds by position, not by name. Both fields are floats, so reordering them in CloseUp
  // would swap the values here without an error.
  const auto [note, brightness] = closeUp;
  s.Whoosh(0, {.seconds = 0.5f, .hertz = 1100 + 200 * brightness, .gain = 0.3f});
  // The thump, the brass and the strike all start at 0.28 s and form one hit, while the whoosh is
  // still under way. Move them together.
  s.Thump(0.28f, {.from = 110, .to = 38, .seconds = 0.7f, .gain = 0.8f});
  // Notes count in semitones: 12 make an octave and 7 a fifth. The note D3 thus becomes the chord
  // D2, D3, A3.
  const float octaveBelow = note - 12;
  const float fifth = note + 7;
  s.Notes(brass, 0.28f, {octaveBelow, note, fifth}, {.gain = 0.18f, .held = 0.35f + 0.2f * brightness});
  s.Strike(0.28f, {.hertz = 210, .seconds = 0.7f, .gain = 0.10f, .hardness = 0.5f});
  s.Room({.seconds = 1.6f, .wet = 0.25f});
}

// The recipes. Each has an event, a kind, a loudness in dB, and a function that makes the sound; see Recipe.
static const Recipe rewardRecipes[] = {
    {"rewards/reveal", Screen, -19,
        [](SoundBuilder& s) {
          s.NoiseSweep(0, {.seconds = 0.5f, .from = 300, .to = 1900, .gain = 0.35f, .attack = 0.95f});
          // The hit comes 0.04 s before the sweep ends, so there is no gap between the two. The
          // bells follow one by one from 0.5 s.
          s.Thump(0.46f, {.from = 110, .to = 40, .seconds = 0.6f, .gain = 0.8f});
          s.Notes(brass, 0.46f, {F3, C4, F4}, {.gain = 0.2f, .held = 0.5f});
          s.Notes(bell, 0.5f, {F5, A5, C6}, {.interval = 0.06f, .gain = 0.2f});
          s.Room({.seconds = 1.5f, .wet = 0.24f});
        }},
    {"rewards/flip00generic", Screen, -25, [](SoundBuilder& s) { CardFlip(s, 0); }},
    {"rewards/flip01common", Screen, -24, [](SoundBuilder& s) { CardFlip(s, 1); }},
    {"rewards/flip02uncommon", Screen, -23, [](SoundBuilder& s) { CardFlip(s, 2); }},
    {"rewards/flip03rare", Screen, -22, [](SoundBuilder& s) { CardFlip(s, 3); }},
    {"rewards/flip04epic", Screen, -20, [](SoundBuilder& s) { CardFlip(s, 4); }},
    {"rewards/flip05legendary", Screen, -18, [](SoundBuilder& s) { CardFlip(s, 5); }},
    {"rewards/flipCar", Screen, -18,
        [](SoundBuilder& s) {
          // MakeEngineSound returns an empty list for a type it doesn't know. at(0) then throws,
          // where [0] would read outside the list.
          const std::vector<Layer> motor = MakeEngineSound("V8", "Rev");
          // Only the left channel of the first layer is used. The motor is added before CardFlip
          // because that function ends with the call of Room, which should come after everything
          // else.
          Add(s.clip, motor.at(0).clip.left, /*startTime=*/0.15f, /*gain=*/0.8f);
          // Rarity 4 gives five bell notes and the glow chord, but no brass.
          CardFlip(s, 4);
        }},
    {"rewards/chestOpen", Screen, -20,
        [](SoundBuilder& s) {
          // Two short strikes, the second one lower, come before the sweep at 0.15 s, like a lock
          // that opens before the lid.
          s.Strike(0, {.hertz = 420, .seconds = 0.07f, .gain = 0.25f, .hardness = 0.6f});
          s.Strike(0.09f, {.hertz = 350, .seconds = 0.07f, .gain = 0.25f, .hardness = 0.6f});
          s.NoiseSweep(0.15f, {.seconds = 0.5f, .from = 300, .to = 1300, .gain = 0.4f, .attack = 0.7f, .q = 1.5f});
          s.Notes(glow, 0.3f, {F3, C4, F4, A4}, {.interval = 0.07f, .gain = 0.16f, .held = 0.4f});
          s.Room({.seconds = 1.2f, .wet = 0.2f});
        }},
    {"rewards/chestInitialBurst", Screen, -17,
        [](SoundBuilder& s) {
          s.Blast(0, {.size = 0.1f, .gain = 0.6f});
          s.Notes(bell, 0.05f, {F4, A4, C5, F5, A5}, {.interval = 0.04f, .gain = 0.2f});
          s.Room({.seconds = 1.2f, .wet = 0.2f, .damping = 3500});
        }},
    {"rewards/chestBurst", Screen, -19,
        [](SoundBuilder& s) {
          s.Thump(0, {.from = 130, .to = 50, .seconds = 0.35f, .gain = 0.8f});
          s.NoiseSweep(0, {.seconds = 0.5f, .from = 1500, .to = 400, .gain = 0.5f, .attack = 0.02f, .q = 0.6f});
          s.Notes(bell, 0.03f, {C5, F5, A5}, {.interval = 0.05f, .gain = 0.22f});
          s.Room({.seconds = 1, .wet = 0.2f});
        }},
    {"rewards/cardFlyout", Screen, -26,
        [](SoundBuilder& s) {
          s.Whoosh(0, {.seconds = 0.25f, .hertz = 1700, .gain = 0.4f});
          s.Note(mallet, 0.14f, A4, {.gain = 0.25f});
        }},
    {"rewards/coinLoop", Screen, -27,
        [](SoundBuilder& s) {
          CoinLoop(s, bell, {.notes = {C5, F5, A5, C6}, .seconds = 1.5f, .count = 18, .gain = 0.3f});
        }},
    {"rewards/coinAppear", Screen, -26,
        [](SoundBuilder& s) {
          s.Notes(bell, 0, {F5, C6}, {.interval = 0.05f, .gain = 0.32f});
          // The clicks fall on the two bell notes; their distance has to match the interval above.
          for (float time : {0.f, 0.05f}) s.Click(time, 0.2f);
          s.Room({.seconds = 0.5f, .wet = 0.14f});
        }},
    {"rewards/coinGoldAppear", Screen, -25,
        [](SoundBuilder& s) {
          s.Notes(bell, 0, {A5, C6, F6}, {.interval = 0.05f, .gain = 0.28f});
          s.Note(glow, 0, F4, {.gain = 0.1f, .held = 0.15f});
          s.Room({.seconds = 0.8f, .wet = 0.18f});
        }},
    {"rewards/summary", Screen, -20,
        [](SoundBuilder& s) {
          s.Thump(0, {.from = 100, .to = 42, .seconds = 0.5f, .gain = 0.7f});
          s.Notes(glow, 0, {F3, A3, C4, F4}, {.gain = 0.16f, .held = 0.8f});
          s.Notes(bell, 0.1f, {C5, D5, F5}, {.interval = 0.1f, .gain = 0.25f});
          s.Room({.seconds = 1.6f, .wet = 0.24f});
        }},
    {"rewards/tap", Screen, -28,
        [](SoundBuilder& s) {
          s.Note(mallet, 0, F5, {.gain = 0.35f, .held = 0.01f});
          s.Click(0, 0.2f);
          s.Thump(0, {.from = 150, .to = 95, .seconds = 0.06f, .gain = 0.4f});
        }},
    {"rewards/rewardLoopGold", Screen, -26,
        [](SoundBuilder& s) {
          CoinLoop(s, bell, {.notes = {F5, A5, C6, F6}, .seconds = 1.8f, .count = 24, .gain = 0.26f});
        }},
    {"rewards/rewardLoopSilver", Screen, -26,
        [](SoundBuilder& s) {
          // Other notes and another voice set this apart from the gold loop, which has the same
          // length and nearly as many coins.
          CoinLoop(s, mallet, {.notes = {D5, G5, A5, D6}, .seconds = 1.8f, .count = 22, .gain = 0.28f});
        }},
    {"rewards/rewardLoopRespect", Screen, -25,
        [](SoundBuilder& s) {
          // The sparsest of the coin loops: 16 coins in 1.8 s are about 9 per second, against 13
          // for gold.
          CoinLoop(s, soft, {.notes = {F4, A4, C5, D5, F5}, .seconds = 1.8f, .count = 16, .gain = 0.3f});
        }},
    {"respect/levelUp", Screen, -17,
        [](SoundBuilder& s) {
          s.NoiseSweep(0, {.seconds = 0.35f, .from = 350, .to = 1800, .gain = 0.3f, .attack = 0.95f});
          s.Thump(0.32f, {.from = 110, .to = 38, .seconds = 0.8f, .gain = 0.9f});
          // The four brass notes start at 0.32, 0.44, 0.56 and 0.68 s. The bells take over at 0.7
          // s, so a change of the interval has to move them too.
          s.Notes(brass, 0.32f, {F3, C4, F4, A4}, {.interval = 0.12f, .gain = 0.24f, .held = 0.7f});
          s.Notes(bell, 0.7f, {C5, F5, A5, C6}, {.interval = 0.06f, .gain = 0.22f});
          s.Room({.seconds = 1.8f, .wet = 0.25f});
        }},

    {"showroom/reveal01", Screen, -18, [](SoundBuilder& s) { CarReveal(s, {.note = D3, .brightness = 0}); }},
    {"showroom/reveal02", Screen, -18, [](SoundBuilder& s) { CarReveal(s, {.note = F3, .brightness = 0.4f}); }},
    {"showroom/reveal03", Screen, -18, [](SoundBuilder& s) { CarReveal(s, {.note = G3, .brightness = 0.7f}); }},
    {"showroom/reveal04", Screen, -17, [](SoundBuilder& s) { CarReveal(s, {.note = A3, .brightness = 1}); }},
    {"showroom/revealFinal", Screen, -15,
        [](SoundBuilder& s) {
          s.NoiseSweep(0, {.seconds = 0.8f, .from = 200, .to = 1900, .gain = 0.4f, .attack = 0.95f});
          s.Blast(0.76f, {.size = 0.2f, .gain = 0.5f});
          // Without an interval, unlike in "respect/levelUp": the whole chord falls on the blast
          // at 0.76 s.
          s.Notes(brass, 0.76f, {F2, F3, C4, F4, A4}, {.gain = 0.24f, .held = 1.4f});
          s.Notes(bell, 0.9f, {C5, F5, A5}, {.interval = 0.1f, .gain = 0.18f});
          s.Room({.seconds = 2.2f, .wet = 0.28f});
        }},
};

// The span only points to the array, which therefore has to be static. Each make is a plain
// function pointer, so the lambdas in it can't capture anything; values such as the rarity stand
// in their bodies.
std::span<const Recipe> RewardRecipes() { return rewardRecipes; }

}  // namespace content::sounds
