#pragma once
#include "game/data/races/DEndlessTakedown.h"
#include "game/race/takedowns/TakedownEventManager.h"

class ChallengeInfo;

namespace KovraEngine::Gameplay::EndlessTakedown {

// Cash for takedowns in events that pay for them. DEndlessTakedown has a list of amounts for each type of target: the first
// takedown pays the first amount, and so on. Takedowns after the end of the list pay the last amount.
class EndlessTakedownCashProvider final : public ITakedownEventCashProvider {
 public:
  EndlessTakedownCashProvider();
  bool CanEarnCash() const override;
  // Returns the cash of the next takedown. Its points depend on this value, too, even if no cash can be earned.
  int GetBaseValue(TakedownTargetType targetType) const override;
  float GetCashMultiplier(const DTakedown& styleType) const override { return CanEarnCash() ? styleType.cashMultiplier : 0; }

 private:
  engine::Row<DEndlessTakedown> mTakedownMode;
  engine::Shared<ChallengeInfo> mChallengeInfo;  // the current daily challenge; null in other events
  bool mIsChainEvent = false;
};

}  // namespace KovraEngine::Gameplay::EndlessTakedown
