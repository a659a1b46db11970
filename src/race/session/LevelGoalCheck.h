#pragma once
#include "engine/core/NotBuilt.h"

// Counts towards the goals and limits of the current race.
class LevelGoalCheck {
 public:
  static void AddPlayerDamage(float) { engine::NotBuilt("LevelGoalCheck::AddPlayerDamage"); }
  static void AddAirTime(float) { engine::NotBuilt("LevelGoalCheck::AddAirTime"); }
  static void SetDistance(float) { engine::NotBuilt("LevelGoalCheck::SetDistance"); }
  static int TakedownTargetsRemaining() { return engine::NotBuilt("LevelGoalCheck::TakedownTargetsRemaining"); }
};
