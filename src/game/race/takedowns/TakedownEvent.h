#pragma once
#include "engine/core/EnumNames.h"
#include "engine/core/Object.h"
#include "engine/core/Pointers.h"
#include "game/data/races/DTakedown.h"

namespace KovraEngine {
class DriftCar;
}

ENUM(TakedownTargetType, None, Standard, Special, Boss)

// A kind of takedown that one was, and what that earned.
struct TakedownStyleData {
  engine::Row<DTakedown> Type;
  int Points = 0, Cash = 0;
};

// One takedown, as the whole race hears of it.
struct TakedownEvent {
  engine::Ref<KovraEngine::DriftCar> SourceCar, TargetCar;
  float Time = 0;              // s of game time
  bool SelfInflicted = false;  // the rival wrecked itself
  bool PlaySequence = false;   // in slow motion
  std::vector<TakedownStyleData> TakedownStyles;
  int StreakCount = 0, StreakCash = 0, StreakPoints = 0;  // of the streak that it goes on with; 0: none
  int BasePoints = 0, BonusPoints = 0;                    // of its styles; of the target
  int TotalCash = 0;
  int TotalPoints() const { return BasePoints + BonusPoints + StreakPoints; }
};

struct DamageInflictedEvent {
  float damageValue = 0;  // of 100
  engine::Ref<KovraEngine::DriftCar> TargetCar;
};
