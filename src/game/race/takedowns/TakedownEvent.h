#pragma once
#include <vector>
#include "engine/core/EnumNames.h"
#include "engine/core/Object.h"
#include "engine/core/Pointers.h"
#include "game/data/races/DTakedown.h"

namespace KovraEngine {
class DriftCar;
}

ENUM(TakedownTargetType, None, Standard, Special, Boss)

// A style in which a takedown was achieved, such as from the side or in the air, and what it earned.
struct TakedownStyleData {
  engine::Row<DTakedown> Type;
  int Points = 0;
  int Cash = 0;
};

// A takedown, as reported to the whole race.
struct TakedownEvent {
  engine::Ref<KovraEngine::DriftCar> SourceCar;
  engine::Ref<KovraEngine::DriftCar> TargetCar;
  float Time = 0;             // s of game time
  bool PlaySequence = false;  // shown in slow motion
  std::vector<TakedownStyleData> TakedownStyles;
  int StreakCount = 0;  // takedowns of the streak before this one; 0: it doesn't continue a streak
  int StreakCash = 0;
  int StreakPoints = 0;
  int BasePoints = 0;   // points for the takedown's styles
  int BonusPoints = 0;  // additional points for this target
  int TotalCash = 0;    // cash for the takedown's styles and its streak
  int TotalPoints() const { return BasePoints + BonusPoints + StreakPoints; }

  // ---- not used by the game yet
  bool SelfInflicted = false;  // the opponent crashed without the player's help
};

// Damage that a takedown target has taken.
struct DamageInflictedEvent {
  float damageValue = 0;  // % of the car's health
  engine::Ref<KovraEngine::DriftCar> TargetCar;
};
