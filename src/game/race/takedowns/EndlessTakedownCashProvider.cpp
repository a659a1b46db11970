#include "game/race/takedowns/EndlessTakedownCashProvider.h"
#include "game/meta/events/ChallengeInfo.h"
#include "game/profile/Storage.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "game/race/modes/DGameMode.h"
#include "game/race/session/GameEngine.h"
#include "game/race/takedowns/EndlessTakedownLogic.h"

namespace KovraEngine::Gameplay::EndlessTakedown {

EndlessTakedownCashProvider::EndlessTakedownCashProvider() : mTakedownMode(EndlessTakedownLogic::GetActiveEndlessTakedownMode()) {
  const UserProgressData& progress = Storage::User().ProgressData();
  if (!progress.currentGameMode) return;
  mChallengeInfo = progress.GetChallengeInfo(progress.currentGameMode);
  mIsChainEvent = progress.currentGameMode->GameMode() == eGameMode::ChainEvent;
}

bool EndlessTakedownCashProvider::CanEarnCash() const {
  return mIsChainEvent || (mChallengeInfo && mChallengeInfo->CanEarnCashCurrentRace());
}

// Returns the cash for the first, second and further takedowns of this type.
static const std::vector<int>& CashValues(const DEndlessTakedown& mode, TakedownTargetType type) {
  switch (type) {
    case TakedownTargetType::Special: return mode.cashSpecialTargets;
    case TakedownTargetType::Boss: return mode.cashBossTargets;
    default: return mode.cashStandardTarget;
  }
}

int EndlessTakedownCashProvider::GetBaseValue(TakedownTargetType targetType) const {
  // Doesn't ask CanEarnCash, since takedowns earn points even after the player has reached the limit for cash.
  const bool valuesTakedowns = mChallengeInfo || mIsChainEvent;
  if (!mTakedownMode || !valuesTakedowns) return 0;

  const std::vector<int>& values = CashValues(*mTakedownMode, targetType);
  if (values.empty()) return 0;

  TakedownScores& scores = *GameEngine::Instance()->TakedownEventManager()->Scores();
  const int previousTakedowns = scores.GetTargetScoreData(targetType).TotalCount;
  const int lastIndex = int(values.size()) - 1;  // the last amount is for all further takedowns
  return values[std::min(previousTakedowns, lastIndex)];
}

}  // namespace KovraEngine::Gameplay::EndlessTakedown
