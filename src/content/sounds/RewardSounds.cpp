// Sounds of rewards: cards, chests, cash, a new car.
#include "content/sounds/SoundBuilder.h"

namespace content::sounds {

using enum Kind;

// A card turns over; the rarer it is, the longer and richer the chord.
static void CardFlip(SoundBuilder& s, int rarity) {
  constexpr std::array<float, 6> chord{F4, C5, F5, A5, C6, F6};
  s.Whoosh(0, 0.22f, 1500, 0.22f);
  s.Thump(0.13f, 170, 75, 0.12f, 0.35f);
  for (int i = 0; i <= rarity; ++i) s.Note(bell, 0.14f + i * 0.045f, chord[i], 0.30f, 0.05f, i & 1 ? 0.3f : -0.3f);
  if (rarity >= 4) s.Notes(glow, 0.16f, 0, {F3, C4, A4}, 0.12f, 0.5f);
  if (rarity >= 5) s.Notes(brass, 0.2f, 0, {F2, F3, C4, F4}, 0.16f, 0.8f);
  s.Room(0.7f + 0.25f * rarity, 0.18f + 0.03f * rarity);
}

// Small bright pieces falling on each other, in tune.
static void CoinShower(
    SoundBuilder& s, std::initializer_list<float> notes, float seconds, int count, float gain, const Voice& voice) {
  s.Loop(seconds);
  const std::vector<float> choice(notes);
  for (int i = 0; i < count; ++i) {
    const float time = (i + s.random.Between(-0.3f, 0.3f) + 0.5f) * seconds / count;
    const float note = choice[size_t(s.random.Unit() * choice.size())];
    const float pan = s.random.Signed() * 0.6f, loudness = s.random.Between(0.5f, 1.0f);
    s.Note(voice, time, note, gain * loudness, 0.03f, pan);
  }
  s.Room(0.6f, 0.2f);
}

static void CarReveal(SoundBuilder& s, float note, float weight) {
  s.Whoosh(0, 0.5f, 1100 + 200 * weight, 0.3f);
  s.Thump(0.28f, 110, 38, 0.7f, 0.8f);
  s.Notes(brass, 0.28f, 0, {note - 12, note, note + 7}, 0.18f, 0.35f + 0.2f * weight);
  s.Strike(0.28f, 210, 0.7f, 0.10f, 0.5f);
  s.Room(1.6f, 0.25f);
}

// Each with its event, kind, loudness in dB, and what makes the sound; SoundBuilder.h explains the numbers.
static const Recipe rewardRecipes[] = {
    {"rewards/reveal", Screen, -19,
        [](SoundBuilder& s) {
          s.NoiseSweep(0, 0.5f, 300, 1900, 0.35f, 0.95f);
          s.Thump(0.46f, 110, 40, 0.6f, 0.8f);
          s.Notes(brass, 0.46f, 0, {F3, C4, F4}, 0.2f, 0.5f);
          s.Notes(bell, 0.5f, 0.06f, {F5, A5, C6}, 0.2f);
          s.Room(1.5f, 0.24f);
        }},
    {"rewards/flip00generic", Screen, -25, [](SoundBuilder& s) { CardFlip(s, 0); }},
    {"rewards/flip01common", Screen, -24, [](SoundBuilder& s) { CardFlip(s, 1); }},
    {"rewards/flip02uncommon", Screen, -23, [](SoundBuilder& s) { CardFlip(s, 2); }},
    {"rewards/flip03rare", Screen, -22, [](SoundBuilder& s) { CardFlip(s, 3); }},
    {"rewards/flip04epic", Screen, -20, [](SoundBuilder& s) { CardFlip(s, 4); }},
    {"rewards/flip05legendary", Screen, -18, [](SoundBuilder& s) { CardFlip(s, 5); }},
    {"rewards/flipCar", Screen, -18,
        [](SoundBuilder& s) {
          const std::vector<Layer> motor = MakeEngineSound("V8", "Rev");
          Add(s.clip, motor.front().clip.left, 0.15f, 0.8f);
          CardFlip(s, 4);
        }},
    {"rewards/chestOpen", Screen, -20,
        [](SoundBuilder& s) {
          s.Strike(0, 420, 0.07f, 0.25f, 0.6f);
          s.Strike(0.09f, 350, 0.07f, 0.25f, 0.6f);
          s.NoiseSweep(0.15f, 0.5f, 300, 1300, 0.4f, 0.7f, 1.5f);
          s.Notes(glow, 0.3f, 0.07f, {F3, C4, F4, A4}, 0.16f, 0.4f);
          s.Room(1.2f, 0.2f);
        }},
    {"rewards/chestInitialBurst", Screen, -17,
        [](SoundBuilder& s) {
          s.Blast(0, 0.1f, 0.6f);
          s.Notes(bell, 0.05f, 0.04f, {F4, A4, C5, F5, A5}, 0.2f);
          s.Room(1.2f, 0.2f, 3500);
        }},
    {"rewards/chestBurst", Screen, -19,
        [](SoundBuilder& s) {
          s.Thump(0, 130, 50, 0.35f, 0.8f);
          s.NoiseSweep(0, 0.5f, 1500, 400, 0.5f, 0.02f, 0.6f);
          s.Notes(bell, 0.03f, 0.05f, {C5, F5, A5}, 0.22f);
          s.Room(1, 0.2f);
        }},
    {"rewards/cardFlyout", Screen, -26,
        [](SoundBuilder& s) {
          s.Whoosh(0, 0.25f, 1700, 0.4f);
          s.Note(mallet, 0.14f, A4, 0.25f);
        }},
    {"rewards/coinLoop", Screen, -27,
        [](SoundBuilder& s) {
          CoinShower(s, {C5, F5, A5, C6}, 1.5f, 18, 0.3f, bell);
        }},
    {"rewards/coinAppear", Screen, -26,
        [](SoundBuilder& s) {
          s.Notes(bell, 0, 0.05f, {F5, C6}, 0.32f);
          for (float time : {0.f, 0.05f}) s.Click(time, 0.2f);
          s.Room(0.5f, 0.14f);
        }},
    {"rewards/coinGoldAppear", Screen, -25,
        [](SoundBuilder& s) {
          s.Notes(bell, 0, 0.05f, {A5, C6, F6}, 0.28f);
          s.Note(glow, 0, F4, 0.1f, 0.15f);
          s.Room(0.8f, 0.18f);
        }},
    {"rewards/summary", Screen, -20,
        [](SoundBuilder& s) {
          s.Thump(0, 100, 42, 0.5f, 0.7f);
          s.Notes(glow, 0, 0, {F3, A3, C4, F4}, 0.16f, 0.8f);
          s.Notes(bell, 0.1f, 0.1f, {C5, D5, F5}, 0.25f);
          s.Room(1.6f, 0.24f);
        }},
    {"rewards/tap", Screen, -28,
        [](SoundBuilder& s) {
          s.Note(mallet, 0, F5, 0.35f, 0.01f);
          s.Click(0, 0.2f);
          s.Thump(0, 150, 95, 0.06f, 0.4f);
        }},
    {"rewards/rewardLoopGold", Screen, -26,
        [](SoundBuilder& s) {
          CoinShower(s, {F5, A5, C6, F6}, 1.8f, 24, 0.26f, bell);
        }},
    {"rewards/rewardLoopSilver", Screen, -26,
        [](SoundBuilder& s) {
          CoinShower(s, {D5, G5, A5, D6}, 1.8f, 22, 0.28f, mallet);
        }},
    {"rewards/rewardLoopRespect", Screen, -25,
        [](SoundBuilder& s) {
          CoinShower(s, {F4, A4, C5, D5, F5}, 1.8f, 16, 0.3f, soft);
        }},
    {"respect/levelUp", Screen, -17,
        [](SoundBuilder& s) {
          s.NoiseSweep(0, 0.35f, 350, 1800, 0.3f, 0.95f);
          s.Thump(0.32f, 110, 38, 0.8f, 0.9f);
          s.Notes(brass, 0.32f, 0.12f, {F3, C4, F4, A4}, 0.24f, 0.7f);
          s.Notes(bell, 0.7f, 0.06f, {C5, F5, A5, C6}, 0.22f);
          s.Room(1.8f, 0.25f);
        }},

    {"showroom/reveal01", Screen, -18, [](SoundBuilder& s) { CarReveal(s, D3, 0); }},
    {"showroom/reveal02", Screen, -18, [](SoundBuilder& s) { CarReveal(s, F3, 0.4f); }},
    {"showroom/reveal03", Screen, -18, [](SoundBuilder& s) { CarReveal(s, G3, 0.7f); }},
    {"showroom/reveal04", Screen, -17, [](SoundBuilder& s) { CarReveal(s, A3, 1); }},
    {"showroom/revealFinal", Screen, -15,
        [](SoundBuilder& s) {
          s.NoiseSweep(0, 0.8f, 200, 1900, 0.4f, 0.95f);
          s.Blast(0.76f, 0.2f, 0.5f);
          s.Notes(brass, 0.76f, 0, {F2, F3, C4, F4, A4}, 0.24f, 1.4f);
          s.Notes(bell, 0.9f, 0.1f, {C5, F5, A5}, 0.18f);
          s.Room(2.2f, 0.28f);
        }},
};

std::span<const Recipe> RewardRecipes() { return rewardRecipes; }

}  // namespace content::sounds
