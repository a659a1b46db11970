// Buttons, rewards, the garage and what the race tells its driver.
#include "content/sounds/Sketch.h"

namespace content::sounds {

using enum Kind;

// A card turns over; the rarer it is, the longer and richer the chord.
static void Flip(Sketch& s, int rarity) {
  constexpr std::array<float, 6> chord{F4, C5, F5, A5, C6, F6};
  s.Whoosh(0, 0.22f, 1500, 0.22f);
  s.Thump(0.13f, 170, 75, 0.12f, 0.35f);
  for (int i = 0; i <= rarity; ++i) s.Note(bell, 0.14f + i * 0.045f, chord[i], 0.30f, 0.05f, i & 1 ? 0.3f : -0.3f);
  if (rarity >= 4) s.Notes(glow, 0.16f, 0, {F3, C4, A4}, 0.12f, 0.5f);
  if (rarity >= 5) s.Notes(brass, 0.2f, 0, {F2, F3, C4, F4}, 0.16f, 0.8f);
  s.Room(0.7f + 0.25f * rarity, 0.18f + 0.03f * rarity);
}

// Small bright pieces falling on each other, in tune.
static void Shower(Sketch& s, std::initializer_list<float> notes, float seconds, int count, float gain, const Voice& voice) {
  s.Loop(seconds);
  const std::vector<float> choice(notes);
  for (int i = 0; i < count; ++i) {
    const float at = (i + s.random.Between(-0.3f, 0.3f) + 0.5f) * seconds / count;
    const float note = choice[size_t(s.random.Unit() * choice.size())];
    s.Note(voice, at, note, gain * s.random.Between(0.5f, 1.0f), 0.03f, s.random.Signed() * 0.6f);
  }
  s.Room(0.6f, 0.2f);
}

static void Count(Sketch& s, float note, float weight) {
  s.Note(mallet, 0, note, 0.5f);
  s.Note(brass, 0, note - 12, 0.22f, 0.12f);
  s.Thump(0, 120, 50, 0.25f, 0.6f * weight);
  s.Room(0.8f, 0.16f);
}

static void Reveal(Sketch& s, float note, float weight) {
  s.Whoosh(0, 0.5f, 1100 + 200 * weight, 0.3f);
  s.Thump(0.28f, 110, 38, 0.7f, 0.8f);
  s.Notes(brass, 0.28f, 0, {note - 12, note, note + 7}, 0.18f, 0.35f + 0.2f * weight);
  s.Struck(0.28f, 210, 0.7f, 0.10f, 0.5f);
  s.Room(1.6f, 0.25f);
}

static const Recipe screenRecipes[] = {
    {"ui/flyoutOpen", Screen, -27,
        [](Sketch& s) {
          s.Air(0, 0.2f, 500, 1500, 0.3f, 0.5f);
          s.Notes(soft, 0.03f, 0.05f, {C5, F5}, 0.4f);
        }},
    {"ui/flyoutClose", Screen, -28,
        [](Sketch& s) {
          s.Air(0, 0.18f, 1400, 450, 0.3f, 0.2f);
          s.Notes(soft, 0.01f, 0.05f, {F5, C5}, 0.35f);
        }},
    {"ui/popupOpen", Screen, -26,
        [](Sketch& s) {
          s.Thump(0, 130, 80, 0.09f, 0.3f);
          s.Air(0, 0.22f, 600, 1300, 0.2f, 0.4f);
          s.Notes(mallet, 0.02f, 0.055f, {F4, C5, F5}, 0.35f);
          s.Room(0.5f, 0.15f);
        }},
    {"ui/clickSmall", Screen, -30,
        [](Sketch& s) {
          s.Note(mallet, 0, F5, 0.4f, 0.01f);
          s.Air(0, 0.012f, 2200, 1500, 0.25f);
        }},
    {"ui/clickMid", Screen, -28,
        [](Sketch& s) {
          s.Note(mallet, 0, C5, 0.5f, 0.01f);
          s.Note(mallet, 0.02f, F5, 0.2f, 0.01f);
          s.Air(0, 0.015f, 1800, 1100, 0.3f);
          s.Thump(0, 140, 90, 0.06f, 0.3f);
        }},
    {"ui/toggleOn", Screen, -28,
        [](Sketch& s) {
          s.Air(0, 0.01f, 1800, 1400, 0.25f);
          s.Notes(mallet, 0, 0.06f, {C5, G5}, 0.4f);
        }},
    {"ui/toggleOff", Screen, -28,
        [](Sketch& s) {
          s.Air(0, 0.01f, 1500, 1100, 0.25f);
          s.Notes(mallet, 0, 0.06f, {G5, C5}, 0.4f);
        }},
    {"ui/openShop", Screen, -25,
        [](Sketch& s) {
          s.Whoosh(0, 0.3f, 1200, 0.25f);
          s.Notes(bell, 0.08f, 0.06f, {F4, A4, C5, F5}, 0.3f);
          s.Room(0.8f, 0.18f);
        }},
    {"ui/missionBrief", Screen, -22,
        [](Sketch& s) {
          s.Thump(0, 90, 38, 0.7f, 0.8f);
          s.Notes(glow, 0, 0, {D3, A3, D4, F4}, 0.16f, 0.9f);
          s.Notes(mallet, 0.25f, 0.12f, {A4, D5}, 0.25f);
          s.Room(1.5f, 0.25f);
        }},
    {"ui/missionNext", Screen, -28,
        [](Sketch& s) {
          s.Air(0, 0.12f, 900, 1700, 0.25f, 0.3f);
          s.Notes(mallet, 0, 0.05f, {D5, F5}, 0.35f);
        }},
    {"ui/missionTextLoop", Screen, -33,
        [](Sketch& s) {
          s.Loop(1.2f);
          for (int i = 0; i < 18; ++i) {
            const float at = i / 15.0f + s.random.Between(0, 0.02f);
            if (i % 7 != 5) {
              s.Air(at, 0.014f, s.random.Between(1300, 2100), 1200, 0.5f);
              s.Note(soft, at, i % 4 ? D5 : A4, 0.1f, 0.01f);
            }
          }
        }},
    {"ui/caseSlam", Screen, -18,
        [](Sketch& s) {
          s.Thump(0, 120, 45, 0.4f, 1);
          s.Struck(0, 190, 0.3f, 0.22f, 0.6f);
          s.Air(0, 0.1f, 1700, 500, 0.5f);
          s.Struck(0.11f, 330, 0.12f, 0.07f, 0.6f);
          s.Room(0.8f, 0.16f, 3000);
        }},
    {"ui/caseAvailable", Screen, -24,
        [](Sketch& s) {
          s.Notes(bell, 0, 0.08f, {C5, F5, A5}, 0.35f);
          s.Note(glow, 0, F3, 0.15f, 0.3f);
          s.Room(1, 0.2f);
        }},
    {"ui/modeUnlocked", Screen, -20,
        [](Sketch& s) {
          s.Struck(0, 520, 0.08f, 0.2f, 0.6f);
          s.Thump(0.12f, 110, 45, 0.45f, 0.7f);
          s.Notes(brass, 0.12f, 0.09f, {F3, C4, F4, A4}, 0.2f, 0.4f);
          s.Notes(bell, 0.3f, 0.07f, {C5, F5, A5}, 0.2f);
          s.Room(1.3f, 0.22f);
        }},
    {"ui/AgeEntry", Screen, -32,
        [](Sketch& s) {
          s.Note(mallet, 0, A4, 0.3f, 0.01f);
          s.Air(0, 0.01f, 1600, 1300, 0.35f);
        }},
    {"ui/UpgradeSwish", Screen, -27, [](Sketch& s) { s.Whoosh(0, 0.32f, 1500, 0.5f); }},
    {"ui/handbrakeTurn", Screen, -22,
        [](Sketch& s) {
          s.Whoosh(0, 0.5f, 1300, 0.4f);
          s.Notes(brass, 0.1f, 0.08f, {D4, A4}, 0.2f, 0.14f);
          s.Room(0.7f, 0.16f);
        }},
    {"ui/dossier", Screen, -27,
        [](Sketch& s) {
          s.Loop(3.2f);
          for (int i = 0; i < 32; ++i) {
            constexpr std::array<float, 8> line{D4, A4, D5, F4, C5, A4, G4, D5};
            if (i % 8 != 7) s.Note(soft, i * 0.1f, line[(i * 3) % 8], 0.22f, 0.03f, s.random.Signed() * 0.5f);
            if (i % 4 == 2) s.Air(i * 0.1f, 0.05f, 1700, 1100, 0.15f, 0.1f);
          }
          s.Notes(glow, 0, 1.6f, {D3, F3}, 0.12f, 1.4f);
          s.Room(0.8f, 0.2f);
        }},
    {"ui/versusLoader", Screen, -20,
        [](Sketch& s) {
          s.Air(0, 0.7f, 250, 1600, 0.4f, 0.95f);
          s.Thump(0.66f, 110, 35, 0.9f, 1);
          s.Notes(brass, 0.66f, 0, {D3 - 12, D3, A3, D4}, 0.22f, 0.6f);
          s.Struck(0.66f, 260, 0.9f, 0.12f, 0.6f);
          s.Room(1.6f, 0.24f);
        }},

    {"logo/on", Screen, -20,
        [](Sketch& s) {
          s.Air(0, 0.4f, 300, 1700, 0.3f, 0.95f);
          s.Thump(0.36f, 100, 38, 0.8f, 0.9f);
          s.Notes(brass, 0.36f, 0, {F2, F3, C4, A4}, 0.2f, 0.7f);
          s.Notes(bell, 0.5f, 0.1f, {C5, F5}, 0.2f);
          s.Room(1.8f, 0.25f);
        }},
    {"logo/off", Screen, -26,
        [](Sketch& s) {
          s.Whoosh(0, 0.5f, 1000, 0.4f);
          s.Notes(glow, 0, 0.06f, {A4, F4, C4}, 0.14f, 0.12f);
          s.Room(0.9f, 0.2f);
        }},

    {"training/missionComplete", Screen, -20,
        [](Sketch& s) {
          s.Thump(0, 110, 45, 0.4f, 0.6f);
          s.Notes(brass, 0, 0.13f, {F3, A3, C4, F4}, 0.24f, 0.2f);
          s.Notes(bell, 0.39f, 0.06f, {A4, C5, F5}, 0.22f);
          s.Room(1.2f, 0.2f);
        }},
    {"training/barFill", Screen, -26,
        [](Sketch& s) {
          s.Notes(soft, 0, 0.06f, {F4, G4, A4, C5, D5, F5, G5, A5}, 0.35f);
          s.Air(0, 0.55f, 500, 1500, 0.15f, 0.9f, 1.5f);
        }},
    {"training/newMission", Screen, -22,
        [](Sketch& s) {
          s.Struck(0, 480, 0.08f, 0.15f, 0.6f);
          s.Notes(bell, 0.08f, 0.09f, {D4, A4, D5, F5}, 0.3f);
          s.Notes(glow, 0.08f, 0, {D3, A3}, 0.16f, 0.4f);
          s.Room(1, 0.2f);
        }},
    {"training/greenTick", Screen, -25,
        [](Sketch& s) {
          s.Notes(mallet, 0, 0.08f, {C5, F5}, 0.45f);
          s.Note(bell, 0.08f, C6, 0.14f);
          s.Room(0.6f, 0.16f);
        }},
    {"training/carSlideIn", Screen, -21,
        [](Sketch& s) {
          s.Air(0, 0.6f, 250, 900, 0.6f, 0.7f);
          s.Air(0.45f, 0.35f, 900, 650, 0.3f, 0.1f, 3);
          s.Thump(0.55f, 90, 50, 0.25f, 0.6f);
          s.Room(0.7f, 0.14f);
        }},

    {"garage/gold", Screen, -25,
        [](Sketch& s) {
          s.Notes(bell, 0, 0.045f, {C5, F5, A5}, 0.32f);
          s.Thump(0, 150, 90, 0.07f, 0.3f);
          s.Room(0.7f, 0.16f);
        }},
    {"garage/silver", Screen, -26,
        [](Sketch& s) {
          s.Notes(bell, 0, 0.045f, {A4, D5}, 0.34f);
          s.Thump(0, 150, 90, 0.07f, 0.3f);
          s.Room(0.6f, 0.14f);
        }},
    {"garage/fitPart", Screen, -21,
        [](Sketch& s) {
          for (int i = 0; i < 6; ++i) s.Struck(i * 0.045f, 620, 0.025f, 0.13f, 0.5f);
          s.Struck(0.34f, 240, 0.14f, 0.3f, 0.6f);
          s.Thump(0.34f, 130, 65, 0.16f, 0.7f);
          s.Room(0.6f, 0.14f, 3500);
        }},
    {"garage/partsItem", Screen, -28,
        [](Sketch& s) {
          s.Struck(0, 390, 0.05f, 0.2f, 0.45f);
          s.Note(mallet, 0.01f, D5, 0.3f, 0.01f);
        }},
    {"garage/partsOpen", Screen, -26,
        [](Sketch& s) {
          s.Air(0, 0.25f, 400, 1200, 0.3f, 0.6f, 1.5f);
          s.Struck(0.2f, 300, 0.08f, 0.2f, 0.5f);
          s.Note(soft, 0.2f, C5, 0.3f);
        }},
    {"garage/partsClose", Screen, -27,
        [](Sketch& s) {
          s.Air(0, 0.22f, 1100, 350, 0.3f, 0.2f, 1.5f);
          s.Struck(0.17f, 240, 0.08f, 0.2f, 0.5f);
          s.Note(soft, 0.17f, A4, 0.3f);
        }},
    {"garage/ambience", Screen, -34,
        [](Sketch& s) {
          Filter room(130, 0.7f), vent(420, 0.8f);
          Drift slow(0.6f);
          s.Stream(9, [&](float noise, float) {
            return room.Low(noise) * 1.2f + vent.Band(noise) * 0.12f * (1 + 0.4f * slow.Next(noise));
          });
          for (float at : {1.7f, 5.2f, 5.5f}) s.Struck(at, s.random.Between(500, 800), 0.12f, 0.03f, 0.5f);
          s.Room(2.2f, 0.5f, 2500);
        }},
    {"garage/click2spin", Screen, -26,
        [](Sketch& s) {
          s.Whoosh(0, 0.4f, 1000, 0.45f);
          s.Note(mallet, 0, C5, 0.22f);
        }},

    {"custom/select", Screen, -27,
        [](Sketch& s) {
          s.Notes(mallet, 0, 0.045f, {A4, D5}, 0.4f, 0.01f);
          s.Air(0, 0.012f, 1800, 1300, 0.25f);
        }},
    {"custom/part", Screen, -25,
        [](Sketch& s) {
          s.Struck(0, 330, 0.09f, 0.25f, 0.5f);
          s.Thump(0, 140, 80, 0.09f, 0.5f);
          s.Note(mallet, 0.03f, F5, 0.2f);
        }},
    {"custom/paint", Screen, -25,
        [](Sketch& s) {
          s.Pieces(0, 0.12f, 5, 700, 1100, 0.12f, 0.03f);
          s.Air(0.1f, 0.55f, 1700, 1300, 0.5f, 0.12f, 0.9f);
        }},

    {"rewards/reveal", Screen, -19,
        [](Sketch& s) {
          s.Air(0, 0.5f, 300, 1900, 0.35f, 0.95f);
          s.Thump(0.46f, 110, 40, 0.6f, 0.8f);
          s.Notes(brass, 0.46f, 0, {F3, C4, F4}, 0.2f, 0.5f);
          s.Notes(bell, 0.5f, 0.06f, {F5, A5, C6}, 0.2f);
          s.Room(1.5f, 0.24f);
        }},
    {"rewards/flip00generic", Screen, -25, [](Sketch& s) { Flip(s, 0); }},
    {"rewards/flip01common", Screen, -24, [](Sketch& s) { Flip(s, 1); }},
    {"rewards/flip02uncommon", Screen, -23, [](Sketch& s) { Flip(s, 2); }},
    {"rewards/flip03rare", Screen, -22, [](Sketch& s) { Flip(s, 3); }},
    {"rewards/flip04epic", Screen, -20, [](Sketch& s) { Flip(s, 4); }},
    {"rewards/flip05legendary", Screen, -18, [](Sketch& s) { Flip(s, 5); }},
    {"rewards/flipCar", Screen, -18,
        [](Sketch& s) {
          const std::vector<Layer> motor = MakeEngineSound("V8", "Rev");
          Add(s.clip, motor.front().clip.left, 0.15f, 0.8f);
          Flip(s, 4);
        }},
    {"rewards/chestOpen", Screen, -20,
        [](Sketch& s) {
          s.Struck(0, 420, 0.07f, 0.25f, 0.6f);
          s.Struck(0.09f, 350, 0.07f, 0.25f, 0.6f);
          s.Air(0.15f, 0.5f, 300, 1300, 0.4f, 0.7f, 1.5f);
          s.Notes(glow, 0.3f, 0.07f, {F3, C4, F4, A4}, 0.16f, 0.4f);
          s.Room(1.2f, 0.2f);
        }},
    {"rewards/chestInitialBurst", Screen, -17,
        [](Sketch& s) {
          s.Blast(0, 0.1f, 0.6f);
          s.Notes(bell, 0.05f, 0.04f, {F4, A4, C5, F5, A5}, 0.2f);
          s.Room(1.2f, 0.2f, 3500);
        }},
    {"rewards/chestBurst", Screen, -19,
        [](Sketch& s) {
          s.Thump(0, 130, 50, 0.35f, 0.8f);
          s.Air(0, 0.5f, 1500, 400, 0.5f, 0.02f, 0.6f);
          s.Notes(bell, 0.03f, 0.05f, {C5, F5, A5}, 0.22f);
          s.Room(1, 0.2f);
        }},
    {"rewards/cardFlyout", Screen, -26,
        [](Sketch& s) {
          s.Whoosh(0, 0.25f, 1700, 0.4f);
          s.Note(mallet, 0.14f, A4, 0.25f);
        }},
    {"rewards/coinLoop", Screen, -27,
        [](Sketch& s) {
          Shower(s, {C5, F5, A5, C6}, 1.5f, 18, 0.3f, bell);
        }},
    {"rewards/coinAppear", Screen, -26,
        [](Sketch& s) {
          s.Notes(bell, 0, 0.05f, {F5, C6}, 0.32f);
          s.Room(0.5f, 0.14f);
        }},
    {"rewards/coinGoldAppear", Screen, -25,
        [](Sketch& s) {
          s.Notes(bell, 0, 0.05f, {A5, C6, F6}, 0.28f);
          s.Note(glow, 0, F4, 0.1f, 0.15f);
          s.Room(0.8f, 0.18f);
        }},
    {"rewards/summary", Screen, -20,
        [](Sketch& s) {
          s.Thump(0, 100, 42, 0.5f, 0.7f);
          s.Notes(glow, 0, 0, {F3, A3, C4, F4}, 0.16f, 0.8f);
          s.Notes(bell, 0.1f, 0.1f, {C5, D5, F5}, 0.25f);
          s.Room(1.6f, 0.24f);
        }},
    {"rewards/tap", Screen, -28,
        [](Sketch& s) {
          s.Note(mallet, 0, F5, 0.35f, 0.01f);
          s.Thump(0, 150, 95, 0.06f, 0.4f);
        }},
    {"rewards/rewardLoopGold", Screen, -26,
        [](Sketch& s) {
          Shower(s, {F5, A5, C6, F6}, 1.8f, 24, 0.26f, bell);
        }},
    {"rewards/rewardLoopSilver", Screen, -26,
        [](Sketch& s) {
          Shower(s, {D5, G5, A5, D6}, 1.8f, 22, 0.28f, mallet);
        }},
    {"rewards/rewardLoopRespect", Screen, -25,
        [](Sketch& s) {
          Shower(s, {F4, A4, C5, D5, F5}, 1.8f, 16, 0.3f, soft);
        }},
    {"respect/levelUp", Screen, -17,
        [](Sketch& s) {
          s.Air(0, 0.35f, 350, 1800, 0.3f, 0.95f);
          s.Thump(0.32f, 110, 38, 0.8f, 0.9f);
          s.Notes(brass, 0.32f, 0.12f, {F3, C4, F4, A4}, 0.24f, 0.7f);
          s.Notes(bell, 0.7f, 0.06f, {C5, F5, A5, C6}, 0.22f);
          s.Room(1.8f, 0.25f);
        }},

    {"showroom/reveal01", Screen, -18, [](Sketch& s) { Reveal(s, D3, 0); }},
    {"showroom/reveal02", Screen, -18, [](Sketch& s) { Reveal(s, F3, 0.4f); }},
    {"showroom/reveal03", Screen, -18, [](Sketch& s) { Reveal(s, G3, 0.7f); }},
    {"showroom/reveal04", Screen, -17, [](Sketch& s) { Reveal(s, A3, 1); }},
    {"showroom/revealFinal", Screen, -15,
        [](Sketch& s) {
          s.Air(0, 0.8f, 200, 1900, 0.4f, 0.95f);
          s.Blast(0.76f, 0.2f, 0.5f);
          s.Notes(brass, 0.76f, 0, {F2, F3, C4, F4, A4}, 0.24f, 1.4f);
          s.Notes(bell, 0.9f, 0.1f, {C5, F5, A5}, 0.18f);
          s.Room(2.2f, 0.28f);
        }},

    {"gameui/raceClick", Screen, -23,
        [](Sketch& s) {
          s.Thump(0, 130, 55, 0.22f, 0.7f);
          s.Notes(mallet, 0, 0.06f, {D4, A4, D5}, 0.35f);
          s.Air(0.02f, 0.3f, 500, 1600, 0.25f, 0.6f);
          s.Room(0.7f, 0.15f);
        }},
    {"gameui/selectPanel", Screen, -26,
        [](Sketch& s) {
          s.Notes(mallet, 0, 0.05f, {F4, C5}, 0.4f);
          s.Air(0, 0.18f, 600, 1300, 0.2f, 0.4f);
        }},
    {"gameui/noRaceClick", Screen, -27,
        [](Sketch& s) {
          s.Notes(soft, 0, 0.09f, {D4, D4}, 0.5f, 0.04f);
          s.Thump(0, 110, 70, 0.09f, 0.4f);
        }},
    {"gameui/raceCompleted", Screen, -20,
        [](Sketch& s) {
          s.Thump(0, 110, 45, 0.4f, 0.6f);
          s.Notes(brass, 0, 0.1f, {F3, C4, F4}, 0.25f, 0.3f);
          s.Room(1.1f, 0.2f);
        }},
    {"gameui/count3", Screen, -19, [](Sketch& s) { Count(s, D4, 0.8f); }},
    {"gameui/count2", Screen, -19, [](Sketch& s) { Count(s, D4, 0.8f); }},
    {"gameui/count1", Screen, -19, [](Sketch& s) { Count(s, D4, 0.9f); }},
    {"gameui/countgo", Screen, -16,
        [](Sketch& s) {
          s.Thump(0, 130, 40, 0.6f, 1);
          s.Notes(brass, 0, 0, {D3, D4, A4, D5}, 0.26f, 0.5f);
          s.Notes(mallet, 0, 0, {D5, A5}, 0.25f);
          s.Air(0, 0.6f, 1700, 600, 0.25f, 0.05f);
          s.Room(1.2f, 0.2f);
        }},
    {"gameui/carRestart", Screen, -21,
        [](Sketch& s) {
          s.Air(0, 0.4f, 300, 1500, 0.4f, 0.95f);
          s.Thump(0.38f, 120, 50, 0.3f, 0.7f);
          s.Notes(glow, 0.1f, 0.09f, {D4, A4, D5}, 0.16f, 0.16f);
        }},
    {"gameui/SlowmoOn", Screen, -19,
        [](Sketch& s) {
          s.Air(0, 0.9f, 1900, 130, 0.6f, 0.04f, 1.2f);
          s.Thump(0, 140, 28, 1.1f, 0.9f);
          s.Room(1.4f, 0.25f, 2500);
        }},
    {"gameui/SlowmoOff", Screen, -20,
        [](Sketch& s) {
          s.Air(0, 0.7f, 130, 1900, 0.6f, 0.93f, 1.2f);
          s.Thump(0.62f, 130, 60, 0.18f, 0.6f);
        }},
    {"gameui/pause", Screen, -26,
        [](Sketch& s) {
          s.Notes(mallet, 0, 0.07f, {A4, D4}, 0.45f);
          s.Air(0, 0.2f, 1200, 400, 0.25f, 0.1f);
        }},
    {"gameui/unpause", Screen, -26,
        [](Sketch& s) {
          s.Notes(mallet, 0, 0.07f, {D4, A4}, 0.45f);
          s.Air(0, 0.2f, 400, 1200, 0.25f, 0.6f);
        }},
    {"gameui/Finish", Screen, -20,
        [](Sketch& s) {
          s.Air(0, 0.35f, 900, 450, 0.5f, 0.5f, 1.5f);
          for (int i = 0; i < 5; ++i) s.Struck(i * 0.06f, 280, 0.05f, 0.1f, 0.5f);
        }},
    {"gameui/FinishClosed", Screen, -18,
        [](Sketch& s) {
          s.Thump(0, 110, 40, 0.5f, 1);
          s.Struck(0, 290, 0.4f, 0.5f, 0.75f);
          s.Air(0, 0.14f, 1700, 450, 0.7f);
          s.Crumple(0.01f, 0.12f, 5, 420, 0.4f);
          s.Room(1.2f, 0.2f, 3200);
        }},
    {"gameui/SlowmoLoop", Screen, -25,
        [](Sketch& s) {
          s.Loop(4.8f);
          for (int i = 0; i < 4; ++i) {
            s.Thump(i * 1.2f, 62, 40, 0.28f, 0.7f);
            s.Thump(i * 1.2f + 0.26f, 56, 38, 0.24f, 0.45f);
          }
          s.Notes(glow, 0, 2.4f, {D3, D3}, 0.12f, 2.3f);
          for (int i = 0; i < 4; ++i) s.Air(i * 1.2f, 1.9f, 240, 420, 0.25f, 0.5f, 1.5f, i & 1 ? 0.5f : -0.5f);
          s.Room(2.5f, 0.3f, 1800);
        }},
    {"gameui/dialogueOpen", Screen, -27,
        [](Sketch& s) {
          s.Air(0, 0.08f, 1500, 1900, 0.2f, 0.3f);
          s.Notes(soft, 0, 0.06f, {D5, A5}, 0.35f);
        }},
    {"gameui/dialogueClose", Screen, -28,
        [](Sketch& s) {
          s.Air(0, 0.08f, 1900, 1300, 0.2f, 0.3f);
          s.Notes(soft, 0, 0.06f, {A5, D5}, 0.32f);
        }},
    {"gameui/checkpoint", Screen, -20,
        [](Sketch& s) {
          s.Whoosh(0, 0.4f, 1500, 0.25f);
          s.Notes(bell, 0.05f, 0.07f, {D5, A5}, 0.4f);
          s.Note(brass, 0.05f, D4, 0.15f, 0.12f);
          s.Room(0.9f, 0.18f);
        }},
    {"gameui/timerCount", Screen, -25,
        [](Sketch& s) {
          s.Note(mallet, 0, A4, 0.5f, 0.02f);
          s.Thump(0, 120, 80, 0.07f, 0.4f);
        }},
    {"gameui/timerOut", Screen, -19,
        [](Sketch& s) {
          s.Notes(brass, 0, 0.16f, {A3, F3, D3}, 0.3f, 0.18f);
          s.Thump(0.32f, 100, 38, 0.7f, 0.8f);
          s.Room(1.2f, 0.2f);
        }},
    {"gameui/completeFinish", Screen, -18,
        [](Sketch& s) {
          s.Thump(0, 120, 42, 0.5f, 0.8f);
          s.Notes(brass, 0, 0.11f, {F3, A3, C4, F4}, 0.25f, 0.35f);
          s.Air(0, 0.7f, 1700, 500, 0.2f, 0.03f);
          s.Room(1.5f, 0.22f);
        }},
    {"gameui/completeVictory", Screen, -16,
        [](Sketch& s) {
          s.Notes(brass, 0, 0.14f, {C4, C4, C4}, 0.26f, 0.1f);
          s.Notes(brass, 0.42f, 0, {F2, F3, C4, F4, A4}, 0.22f, 1.2f);
          s.Thump(0.42f, 120, 38, 0.8f, 0.9f);
          s.Notes(bell, 0.6f, 0.08f, {C5, F5, A5, C6}, 0.2f);
          s.Room(2, 0.25f);
        }},
    {"gameui/completeLose", Screen, -20,
        [](Sketch& s) {
          s.Thump(0, 90, 34, 0.9f, 0.7f);
          s.Notes(brass, 0, 0.24f, {A3, G3, F3}, 0.24f, 0.24f);
          s.Notes(glow, 0.72f, 0, {D3, A3}, 0.2f, 0.7f);
          s.Room(1.8f, 0.25f);
        }},
    {"gameui/bpReveal", Screen, -23,
        [](Sketch& s) {
          s.Whoosh(0, 0.3f, 1300, 0.3f);
          s.Notes(mallet, 0.12f, 0.05f, {F4, A4, C5}, 0.35f);
          s.Room(0.7f, 0.15f);
        }},
    {"gameui/bpCount", Screen, -29,
        [](Sketch& s) {
          s.Note(soft, 0, C5, 0.4f, 0.02f);
          s.Air(0, 0.01f, 1800, 1500, 0.15f);
        }},
    {"gameui/starSmash", Screen, -17,
        [](Sketch& s) {
          s.Thump(0, 130, 45, 0.4f, 1);
          s.Air(0, 0.18f, 1900, 600, 0.5f, 0.02f, 0.6f);
          s.Notes(bell, 0.01f, 0.03f, {F5, C6}, 0.28f);
          s.Pieces(0.05f, 0.5f, 10, 1400, 3200, 0.04f, 0.1f);
          s.Room(1, 0.18f);
        }},
    {"gameui/starCount", Screen, -25,
        [](Sketch& s) {
          s.Note(bell, 0, A5, 0.35f, 0.02f);
          s.Thump(0, 150, 90, 0.06f, 0.3f);
        }},

};

std::span<const Recipe> ScreenRecipes() { return screenRecipes; }

}  // namespace content::sounds
