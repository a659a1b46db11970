#include "game/race/takedowns/TakedownStreakLogic.h"
#include "core/Timers.h"
#include "game/data/sheets/gameplay/EndlessTakedown.h"
#include "game/vehicle/physics/DriftCar.h"

float TakedownStreakLogic::StreakState::TimeRemaining() const {
  return engine::Clamp(ResetDuration - (Timers::GameTime() - LastEventTime), 0, ResetDuration);
}

void TakedownStreakLogic::Evaluate(TakedownEvent& event, bool earnsCash) {
  StreakState& streak = GetStreakState(event.SourceCar);
  if (event.SourceCar->IsInFuryMode()) {  // no streaks in fury mode, where they would be too easy
    streak = {};
    return;
  }
  streak.Count = event.Time - streak.LastEventTime < ResetDuration ? streak.Count + 1 : 0;
  streak.LastEventTime = event.Time;
  const DEndlessTakedown& settings = *Data_Gameplay::EndlessTakedown().Default();  // streaks have the same value in all races
  event.StreakCount = streak.Count;
  event.StreakPoints = streak.Count * settings.pointsPerCombo;
  event.StreakCash = earnsCash ? streak.Count * settings.cashPerCombo : 0;
  event.TotalCash += event.StreakCash;
}
