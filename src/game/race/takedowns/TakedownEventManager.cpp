/*
 * Builds the event of a takedown in a fixed order: first the streak, then the styles with their
 * points and cash. The finished event goes to the scores before the listeners, so they can read
 * totals that already include it.
 */
#include "game/race/takedowns/TakedownEventManager.h"
#include "core/Timers.h"
#include "game/race/takedowns/TakedownOpponentData.h"
#include "game/vehicle/physics/DriftCar.h"

using engine::Ref, KovraEngine::DriftCar;

void TakedownEventManager::RegisterTakedown(Ref<DriftCar> sourceCar, Ref<DriftCar> targetCar, bool playSequence) {
  if (!sourceCar || !targetCar) return;
  TakedownEvent event{.SourceCar = sourceCar, .TargetCar = targetCar, .Time = Timers::GameTime(), .PlaySequence = playSequence};
  mStreaks.Evaluate(event, /*earnsCash=*/CashProvider && CashProvider->CanEarnCash());
  if (auto target = targetCar->object->Get<KovraEngine::TakedownOpponentData>()) {
    AddStyles(event, target->TargetType);
    event.BonusPoints = target->PointsBonus;  // always 0, so far
  }
  mScores->RecordTakedown(event);
  OnTakedown(event);
}

void TakedownEventManager::AddStyles(TakedownEvent& event, TakedownTargetType targetType) const {
  const int baseValue = GetTakedownTargetBaseValue(targetType);
  for (TakedownEvaluator evaluate : Evaluators) {
    const engine::Row<DTakedown> style = evaluate(event);
    if (!style) continue;
    // Only whole multiples count: a multiplier of 7.5 in the data sheet is worth 7.
    const int points = baseValue * int(style->pointsMultiplier);
    // Cut to a whole number before multiplying: with a base value of 100, a multiplier of 1.9 pays
    // 100.
    const int cash = baseValue * int(GetTakedownStyleCashMultiplier(*style));
    // Has to happen before the next evaluator runs, since RearTakedown looks at whether this list
    // is empty.
    event.TakedownStyles.push_back({.Type = style, .Points = points, .Cash = cash});
    event.BasePoints += points;
    event.TotalCash += cash;
  }
}
