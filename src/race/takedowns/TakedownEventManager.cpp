/*
 * Turns a takedown into an event with streaks, style, points and cash, then records it and tells
 * the listeners. RegisterTakedown fills the event step by step, and AddStyle adds what the style
 * found by StyleOf is worth. The event is recorded and sent out last, when its values are
 * complete.
 */
#include "race/takedowns/TakedownEventManager.h"
#include "core/Timers.h"
#include "data/sheets/gameplay/Takedowns.h"
#include "race/takedowns/Impacts.h"
#include "race/takedowns/TakedownOpponentData.h"
#include "vehicle/physics/DriftCar.h"

using engine::Ref, engine::Row, KovraEngine::DriftCar, KovraEngine::Impacts;

static constexpr float PlayerAttributionDuration = .25f;  // s after a hit in which how it was made counts

// The first that fits, the most spectacular before the others; whatever fits none counts as from the rear.
static Row<DTakedown> StyleOf(const DriftCar& source, const DriftCar& target) {
  auto& styles = Data_Gameplay::Takedowns();
  // After a hit .4 s ago the tests are skipped and the takedown goes straight to the rear style;
  // after one .2 s ago they are tried in order.
  if (target.TimeSinceLastHitByPlayer() <= PlayerAttributionDuration) {
    const std::pair<Row<DTakedown>, bool (*)(const DriftCar&, const DriftCar&)> tests[] = {{styles.dfa(), Impacts::Above},
        {styles.midair(), Impacts::MidAir}, {styles.tbone(), Impacts::TBone}, {styles.side(), Impacts::Side}};
    for (const auto& [style, fits] : tests)
      if (style->enabled && fits(source, target)) return style;
  }
  Row<DTakedown> rear = styles.rear();
  // With the rear style disabled there may be no style at all; AddStyle then adds neither points
  // nor cash.
  return rear->enabled ? rear : nullptr;
}

void TakedownEventManager::RegisterTakedown(Ref<DriftCar> sourceCar, Ref<DriftCar> targetCar, bool playSequence) {
  if (!sourceCar || !targetCar) return;
  TakedownEvent event{.SourceCar = sourceCar, .TargetCar = targetCar, .Time = Timers::GameTime(), .PlaySequence = playSequence};
  // Without a cash provider the streaks are evaluated as if no cash could be earned.
  mStreaks.Evaluate(event, CashProvider && CashProvider->CanEarnCash());
  // A target without this data still counts as a takedown, but gets no style and no bonus from
  // here.
  if (auto target = targetCar->object->Get<KovraEngine::TakedownOpponentData>()) {
    AddStyle(event, target->TargetType);
    event.BonusPoints = target->PointsBonus;
  }
  mScores->RecordTakedown(event);
  OnTakedown(event);
}

void TakedownEventManager::AddStyle(TakedownEvent& event, TakedownTargetType targetType) const {
  Row<DTakedown> style = StyleOf(*event.SourceCar, *event.TargetCar);
  if (!style) return;
  const int value = GetTakedownTargetBaseValue(targetType);  // times whole numbers only
  // Multipliers are cut to whole numbers before the product: with a base of 100, a multiplier of 2
  // earns 200, and one of 1.5 would earn 100, not 150.
  const TakedownStyleData earned{style, value * int(style->pointsMultiplier), value * int(GetTakedownStyleCashMultiplier(*style))};
  event.TakedownStyles.push_back(earned);
  event.BasePoints += earned.Points;
  event.TotalCash += earned.Cash;
}
