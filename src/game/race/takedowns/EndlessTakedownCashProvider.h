#pragma once
#include "game/data/races/DEndlessTakedown.h"
#include "game/race/takedowns/TakedownEventManager.h"

class ChallengeInfo;

namespace KovraEngine::Gameplay::EndlessTakedown {

// Cash for takedowns in events that pay for them. Each further takedown of a type pays the next amount of its list.
class EndlessTakedownCashProvider final : public ITakedownEventCashProvider {
 public:
  EndlessTakedownCashProvider();
  bool CanEarnCash() const override;
  int GetBaseValue(TakedownTargetType targetType) const override;  // also determines the points, even if no cash can be earned
  float GetCashMultiplier(const DTakedown& styleType) const override { return CanEarnCash() ? styleType.cashMultiplier : 0; }

 private:
  engine::Row<DEndlessTakedown> mTakedownMode;
  engine::Shared<ChallengeInfo> mChallengeInfo;  // null in other events
  bool mIsChainEvent = false;
};

}  // namespace KovraEngine::Gameplay::EndlessTakedown
