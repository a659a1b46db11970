// Buttons, popups and the garage.
#include "content/sounds/SoundBuilder.h"

namespace content::sounds {

using enum Kind;

// Each with its event, kind, loudness in dB, and what makes the sound; SoundBuilder.h explains the numbers.
static const Recipe screenRecipes[] = {
    {"ui/flyoutOpen", Screen, -27,
        [](SoundBuilder& s) {
          s.NoiseSweep(0, 0.2f, 500, 1500, 0.3f, 0.5f);
          s.Notes(soft, 0.03f, 0.05f, {C5, F5}, 0.4f);
        }},
    {"ui/flyoutClose", Screen, -28,
        [](SoundBuilder& s) {
          s.NoiseSweep(0, 0.18f, 1400, 450, 0.3f, 0.2f);
          s.Notes(soft, 0.01f, 0.05f, {F5, C5}, 0.35f);
        }},
    {"ui/popupOpen", Screen, -26,
        [](SoundBuilder& s) {
          s.Thump(0, 130, 80, 0.09f, 0.3f);
          s.NoiseSweep(0, 0.22f, 600, 1300, 0.2f, 0.4f);
          s.Notes(mallet, 0.02f, 0.055f, {F4, C5, F5}, 0.35f);
          s.Room(0.5f, 0.15f);
        }},
    {"ui/clickSmall", Screen, -30,
        [](SoundBuilder& s) {
          s.Note(mallet, 0, F5, 0.4f, 0.01f);
          s.NoiseSweep(0, 0.012f, 2200, 1500, 0.25f);
          s.Click(0, 0.2f);
        }},
    {"ui/clickMid", Screen, -28,
        [](SoundBuilder& s) {
          s.Note(mallet, 0, C5, 0.5f, 0.01f);
          s.Note(mallet, 0.02f, F5, 0.2f, 0.01f);
          s.NoiseSweep(0, 0.015f, 1800, 1100, 0.3f);
          s.Click(0, 0.25f);
          s.Thump(0, 140, 90, 0.06f, 0.3f);
        }},
    {"ui/toggleOn", Screen, -28,
        [](SoundBuilder& s) {
          s.Click(0, 0.25f);
          s.Notes(mallet, 0, 0.06f, {C5, G5}, 0.4f);
        }},
    {"ui/toggleOff", Screen, -28,
        [](SoundBuilder& s) {
          s.Click(0, 0.2f);
          s.Notes(mallet, 0, 0.06f, {G5, C5}, 0.4f);
        }},
    {"ui/openShop", Screen, -25,
        [](SoundBuilder& s) {
          s.Whoosh(0, 0.3f, 1200, 0.25f);
          s.Notes(bell, 0.08f, 0.06f, {F4, A4, C5, F5}, 0.3f);
          s.Room(0.8f, 0.18f);
        }},
    {"ui/missionBrief", Screen, -22,
        [](SoundBuilder& s) {
          s.Thump(0, 90, 38, 0.7f, 0.8f);
          s.Notes(glow, 0, 0, {D3, A3, D4, F4}, 0.16f, 0.9f);
          s.Notes(mallet, 0.25f, 0.12f, {A4, D5}, 0.25f);
          s.Room(1.5f, 0.25f);
        }},
    {"ui/missionNext", Screen, -28,
        [](SoundBuilder& s) {
          s.NoiseSweep(0, 0.12f, 900, 1700, 0.25f, 0.3f);
          s.Notes(mallet, 0, 0.05f, {D5, F5}, 0.35f);
        }},
    {"ui/missionTextLoop", Screen, -33,
        [](SoundBuilder& s) {
          s.Loop(1.2f);
          for (int i = 0; i < 18; ++i) {
            const float time = i / 15.0f + s.random.Between(0, 0.02f);
            if (i % 7 != 5) {
              s.NoiseSweep(time, 0.014f, s.random.Between(1300, 2100), 1200, 0.5f);
              s.Note(soft, time, i % 4 ? D5 : A4, 0.1f, 0.01f);
            }
          }
        }},
    {"ui/caseSlam", Screen, -18,
        [](SoundBuilder& s) {
          s.Crack(0, 2200, 0.006f, 0.7f);
          s.Thump(0, 130, 60, 0.3f, 0.5f);
          s.Strike(0, 250, 0.3f, 0.5f, 0.7f);
          s.NoiseSweep(0, 0.12f, 1700, 500, 1);
          s.Strike(0.11f, 430, 0.12f, 0.2f, 0.6f);
          s.Room(0.8f, 0.16f, 3000);
        }},
    {"ui/caseAvailable", Screen, -24,
        [](SoundBuilder& s) {
          s.Notes(bell, 0, 0.08f, {C5, F5, A5}, 0.35f);
          s.Note(glow, 0, F3, 0.15f, 0.3f);
          s.Room(1, 0.2f);
        }},
    {"ui/modeUnlocked", Screen, -20,
        [](SoundBuilder& s) {
          s.Strike(0, 520, 0.08f, 0.2f, 0.6f);
          s.Thump(0.12f, 110, 45, 0.45f, 0.7f);
          s.Notes(brass, 0.12f, 0.09f, {F3, C4, F4, A4}, 0.2f, 0.4f);
          s.Notes(bell, 0.3f, 0.07f, {C5, F5, A5}, 0.2f);
          s.Room(1.3f, 0.22f);
        }},
    {"ui/AgeEntry", Screen, -32,
        [](SoundBuilder& s) {
          s.Note(mallet, 0, A4, 0.3f, 0.01f);
          s.Click(0, 0.2f);
        }},
    {"ui/UpgradeSwish", Screen, -27, [](SoundBuilder& s) { s.Whoosh(0, 0.32f, 1500, 0.5f); }},
    {"ui/handbrakeTurn", Screen, -22,
        [](SoundBuilder& s) {
          s.Whoosh(0, 0.5f, 1300, 0.4f);
          s.Notes(brass, 0.1f, 0.08f, {D4, A4}, 0.2f, 0.14f);
          s.Room(0.7f, 0.16f);
        }},
    {"ui/dossier", Screen, -27,
        [](SoundBuilder& s) {  // a file is opened, and then read
          for (int i = 0; i < 30; ++i) {
            constexpr std::array<float, 8> line{D4, A4, D5, F4, C5, A4, G4, D5};
            const float left = 1 - float(i) / 30;
            if (i % 8 != 7) s.Note(soft, i * 0.1f, line[(i * 3) % 8], 0.22f * left, 0.03f, s.random.Signed() * 0.5f);
            if (i % 4 == 2) s.NoiseSweep(i * 0.1f, 0.05f, 1700, 1100, 0.15f * left, 0.1f);
          }
          s.Notes(glow, 0, 1.2f, {D3, F3}, 0.12f, 1);
          s.Room(0.8f, 0.2f);
        }},
    {"ui/versusLoader", Screen, -23,
        [](SoundBuilder& s) {
          s.NoiseSweep(0, 0.7f, 250, 1600, 0.4f, 0.95f);
          s.Thump(0.66f, 110, 35, 0.9f, 1);
          s.Notes(brass, 0.66f, 0, {D3 - 12, D3, A3, D4}, 0.22f, 0.6f);
          s.Strike(0.66f, 260, 0.9f, 0.12f, 0.6f);
          s.Room(1.6f, 0.24f);
        }},

    {"logo/on", Screen, -20,
        [](SoundBuilder& s) {
          s.NoiseSweep(0, 0.4f, 300, 1700, 0.3f, 0.95f);
          s.Thump(0.36f, 100, 38, 0.8f, 0.9f);
          s.Notes(brass, 0.36f, 0, {F2, F3, C4, A4}, 0.2f, 0.7f);
          s.Notes(bell, 0.5f, 0.1f, {C5, F5}, 0.2f);
          s.Room(1.8f, 0.25f);
        }},
    {"logo/off", Screen, -26,
        [](SoundBuilder& s) {
          s.Whoosh(0, 0.5f, 1000, 0.4f);
          s.Notes(glow, 0, 0.06f, {A4, F4, C4}, 0.14f, 0.12f);
          s.Room(0.9f, 0.2f);
        }},

    {"training/missionComplete", Screen, -20,
        [](SoundBuilder& s) {
          s.Thump(0, 110, 45, 0.4f, 0.6f);
          s.Notes(brass, 0, 0.13f, {F3, A3, C4, F4}, 0.24f, 0.2f);
          s.Notes(bell, 0.39f, 0.06f, {A4, C5, F5}, 0.22f);
          s.Room(1.2f, 0.2f);
        }},
    {"training/barFill", Screen, -26,
        [](SoundBuilder& s) {
          s.Notes(soft, 0, 0.06f, {F4, G4, A4, C5, D5, F5, G5, A5}, 0.35f);
          s.NoiseSweep(0, 0.55f, 500, 1500, 0.15f, 0.9f, 1.5f);
        }},
    {"training/newMission", Screen, -22,
        [](SoundBuilder& s) {
          s.Strike(0, 480, 0.08f, 0.15f, 0.6f);
          s.Notes(bell, 0.08f, 0.09f, {D4, A4, D5, F5}, 0.3f);
          s.Notes(glow, 0.08f, 0, {D3, A3}, 0.16f, 0.4f);
          s.Room(1, 0.2f);
        }},
    {"training/greenTick", Screen, -25,
        [](SoundBuilder& s) {
          s.Notes(mallet, 0, 0.08f, {C5, F5}, 0.45f);
          s.Note(bell, 0.08f, C6, 0.14f);
          s.Room(0.6f, 0.16f);
        }},
    {"training/carSlideIn", Screen, -23,
        [](SoundBuilder& s) {
          s.NoiseSweep(0, 0.6f, 250, 900, 0.6f, 0.7f);
          s.NoiseSweep(0.45f, 0.35f, 900, 650, 0.3f, 0.1f, 3);
          s.Thump(0.55f, 90, 50, 0.25f, 0.6f);
          s.Room(0.7f, 0.14f);
        }},

    {"garage/gold", Screen, -25,
        [](SoundBuilder& s) {
          s.Notes(bell, 0, 0.045f, {C5, F5, A5}, 0.32f);
          s.Thump(0, 150, 90, 0.07f, 0.3f);
          s.Room(0.7f, 0.16f);
        }},
    {"garage/silver", Screen, -26,
        [](SoundBuilder& s) {
          s.Notes(bell, 0, 0.045f, {A4, D5}, 0.34f);
          s.Thump(0, 150, 90, 0.07f, 0.3f);
          s.Room(0.6f, 0.14f);
        }},
    {"garage/fitPart", Screen, -21,
        [](SoundBuilder& s) {
          for (int i = 0; i < 6; ++i) {  // a ratchet
            s.Strike(i * 0.045f, 620, 0.025f, 0.13f, 0.5f);
            s.Click(i * 0.045f, 0.05f);
          }
          s.Crack(0.34f, 2600, 0.004f, 0.35f);
          s.Strike(0.34f, 290, 0.14f, 0.6f, 0.7f);
          s.NoiseSweep(0.34f, 0.05f, 1500, 700, 0.6f);
          s.Thump(0.34f, 130, 75, 0.16f, 0.3f);
          s.Room(0.6f, 0.14f, 3500);
        }},
    {"garage/partsItem", Screen, -28,
        [](SoundBuilder& s) {
          s.Strike(0, 390, 0.05f, 0.2f, 0.45f);
          s.Click(0, 0.2f);
          s.Note(mallet, 0.01f, D5, 0.3f, 0.01f);
        }},
    {"garage/partsOpen", Screen, -26,
        [](SoundBuilder& s) {
          s.NoiseSweep(0, 0.25f, 400, 1200, 0.3f, 0.6f, 1.5f);
          s.Strike(0.2f, 300, 0.08f, 0.2f, 0.5f);
          s.Note(soft, 0.2f, C5, 0.3f);
        }},
    {"garage/partsClose", Screen, -27,
        [](SoundBuilder& s) {
          s.NoiseSweep(0, 0.22f, 1100, 350, 0.3f, 0.2f, 1.5f);
          s.Strike(0.17f, 240, 0.08f, 0.2f, 0.5f);
          s.Note(soft, 0.17f, A4, 0.3f);
        }},
    {"garage/ambience", Screen, -34,
        [](SoundBuilder& s) {
          Filter room(130, 0.7f), vent(420, 0.8f);
          SlowNoise slow(0.6f);
          s.NoiseLoop(9, [&](float noise, float) {
            return room.Low(noise) * 1.2f + vent.Band(noise) * 0.12f * (1 + 0.4f * slow.Next(noise));
          });
          for (float time : {1.7f, 5.2f, 5.5f}) s.Strike(time, s.random.Between(500, 800), 0.12f, 0.03f, 0.5f);
          s.Room(2.2f, 0.5f, 2500);
        }},
    {"garage/click2spin", Screen, -26,
        [](SoundBuilder& s) {
          s.Whoosh(0, 0.4f, 1000, 0.45f);
          s.Note(mallet, 0, C5, 0.22f);
        }},

    {"custom/select", Screen, -27,
        [](SoundBuilder& s) {
          s.Notes(mallet, 0, 0.045f, {A4, D5}, 0.4f, 0.01f);
          s.Click(0, 0.2f);
        }},
    {"custom/part", Screen, -25,
        [](SoundBuilder& s) {
          s.Strike(0, 330, 0.09f, 0.25f, 0.5f);
          s.Click(0, 0.3f);
          s.Thump(0, 140, 80, 0.09f, 0.5f);
          s.Note(mallet, 0.03f, F5, 0.2f);
        }},
    {"custom/paint", Screen, -25,
        [](SoundBuilder& s) {
          s.Debris(0, 0.12f, 5, 700, 1100, 0.12f, 0.03f);
          s.NoiseSweep(0.1f, 0.55f, 1700, 1300, 0.5f, 0.12f, 0.9f);
        }},
};

std::span<const Recipe> ScreenRecipes() { return screenRecipes; }

}  // namespace content::sounds
