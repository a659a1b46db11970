#include "engine/core/Frame.h"
#include "game/data/sheets/gameplay/Settings.h"
#include "game/data/sheets/ui/Copy/General.h"
#include "game/profile/Profile.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/UnhandledError.h"
#include "game/race/modes/RaceSettlement.h"
#include "game/race/session/LevelGoalCheck.h"
#include "game/race/session/StatsTrackingManager.h"
#include "toolkit/widgets/StringHelpers.h"
#include "ui/results/EndResultsModule.h"
#include "ui/results/GameEndScreen.h"

using namespace engine;

namespace UI {

template <class T> Ref<T> EndResultsModule::AddRow(Ref<T> rowToClone) {
  const Ref<T> row = rowToClone->object->Copy(rowToClone->object->Parent())->template Get<T>();
  row->object->SetActive(true);
  earningRows.push_back(row);
  return row;
}

void EndResultsModule::SetupBonuses() {
  const Row<DRace> race = Progress().currentRace;
  const eGameMode modeType = Progress().eGameMode;
  earnedCashTotal = 0;
  rewardsSentToServer = false;
  const bool paysLosers = modeType == eGameMode::Versus || modeType == eGameMode::ChainEvent;
  const bool isPaid = race && modeType != eGameMode::Training && (victoryOrDailyChallenge || paysLosers);
  bonusesContainer->object->SetActive(isPaid);
  if (!isPaid) return;

  if (race->IsModeEndlessTakedown() || race->IsModeEndlessDistance()) AddEndlessRows();
  else {
    earnedCashTotal = AddStatRows();
    AddBonusRow();
  }
  earningRowTotal->SetCashTotal(earnedCashTotal);
}

void EndResultsModule::AddBonusRow() {
  const Row<DGameMode> mode = Progress().currentGameMode;
  int cash = 0;
  std::string text;
  if (mode) mode->GetRaceBonuses(Progress().currentRace, cash, text, Progress().wasLastRaceFirstWin);
  if (cash <= 0) return;
  AddRow(earningRowToClone)->Init(text, "", float(cash));
  earnedCashTotal += cash;
}

void EndResultsModule::AddEndlessRows() {
  const Row<DGameMode> mode = Progress().currentGameMode;
  const auto challenge = Progress().GetChallengeInfo(mode);
  if (!challenge && !Progress().GetChainEventInfo(mode)) return;
  earnedCashTotal = AddStatRows();
  if (challenge) {  // cash for takedowns and checkpoints has been sent with the race result
    rewardsSentToServer = true;
    RaceSettlement::SendCash(earnedCashTotal, To<&EndResultsModule::OnBonusesUpdated>(this));
  }
  if (!LevelGoalCheck::IsVailid()) return;  // the server has rejected the result
  const bool canEarnCash = !challenge || challenge->CanEarnCashCurrentRace();
  if (Progress().currentRace->IsModeEndlessTakedown()) AddTakedownRows(canEarnCash);
  else AddCheckpointRows(Progress().GetCheckpointCash(), canEarnCash);
}

int EndResultsModule::AddStatRows() {
  int sum = 0;
  for (auto& [stat, result] : GameEndScreen::StatsFromRace->GetFormattedRaceStats()) {
    if (result.cash < 1) continue;
    const Ref<EarningRow> row = AddRow(earningRowToClone);
    row->Init(stat->copy(), result.copy, float(result.cash));
    if (result.raw > result.clamped) row->ShowLimit(stat->GetStatCopy(stat->maxValue));
    sum += result.cash;
  }
  return sum;
}

void EndResultsModule::AddTakedownRows(bool canEarnCash) {
  const TakedownScores& scores = *LevelGoalCheck::EndlessTakedownScores;
  int sum = 0;
  for (auto& [target, result] : scores.TargetScores()) {
    AddRow(earningRowTakedownTargetTypeToClone)->Init(target);
    for (auto& [style, score] : result.StyleScores) {
      AddRow(earningRowTakedownToClone)->InitTakedown(style, score, canEarnCash);
      sum += score.Cash;
    }
  }
  if (canEarnCash && scores.TotalStreakPoints() > 0) {
    AddRow(earningRowTakedownToClone)->InitTakedownCombo(scores.TotalStreakPoints(), scores.TotalStreakCash());
    sum += scores.TotalStreakCash();
  }
  if (canEarnCash) earnedCashTotal += sum;
}

void EndResultsModule::AddCheckpointRows(const std::vector<int>& cash, bool canEarnCash) {
  const std::string label = UICopy::General_Checkpoints()->copy();
  for (int i = 1; i <= LevelGoalCheck::NumCheckpointsHit(); ++i) {
    // Further checkpoints earn as much as the last one.
    const int earned = cash.empty() ? 0 : cash[std::min(size_t(i), cash.size()) - 1];
    AddRow(earningRowDistanceToClone)->Init(label, StringHelpers::TwoDigits(i), float(earned), canEarnCash);
    if (canEarnCash) earnedCashTotal += earned;
  }
}

void EndResultsModule::OnBonusesUpdated(Row<DServerCall> item, int error) {
  if (error != ErrorCode::SUCCESS) ShowUnhandledError(item, error);
}

}  // namespace UI
