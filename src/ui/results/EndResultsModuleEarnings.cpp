#include "game/data/sheets/ui/Copy/General.h"
#include "game/profile/Profile.h"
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
  const bool isPaid = Progress().currentRace && RaceSettlement::DoesRacePay();
  earnedCashTotal = 0;
  rewardsSentToServer = false;
  bonusesContainer->object->SetActive(isPaid);
  if (!isPaid) return;

  const Row<DRace> race = Progress().currentRace;
  if (race->IsModeEndlessTakedown() || race->IsModeEndlessDistance()) SetupEndlessBonuses();
  else {
    AddStatRows();
    AddBonusRow();
  }
  earningRowTotal->SetCashTotal(earnedCashTotal);
}

void EndResultsModule::AddBonusRow() {
  const Row<DGameMode> mode = Progress().currentGameMode;
  if (!mode) return;
  const RaceBonus bonus = mode->GetRaceBonuses(Progress().currentRace, Progress().wasLastRaceFirstWin);
  if (bonus.cash <= 0) return;
  AddRow(earningRowToClone)->Init(bonus.caption, "", bonus.cash);
  earnedCashTotal += bonus.cash;
}

void EndResultsModule::SetupEndlessBonuses() {
  const Row<DGameMode> mode = Progress().currentGameMode;
  const auto challenge = Progress().GetChallengeInfo(mode);
  if (!challenge && !Progress().GetChainEventInfo(mode)) return;  // the event is no longer known
  AddStatRows();
  if (challenge) SendStatCash();            // before the rows below increase the total
  if (!LevelGoalCheck::IsVailid()) return;  // the server has rejected the result
  const bool canEarnCash = !challenge || challenge->CanEarnCashCurrentRace();
  if (Progress().currentRace->IsModeEndlessTakedown()) AddTakedownRows(canEarnCash);
  else AddCheckpointRows(canEarnCash);
}

// Sends the cash earned by statistics to the server. The cash for takedowns and checkpoints is part of the race result, so it isn't
// sent here, although the rows below add it to the total.
void EndResultsModule::SendStatCash() {
  rewardsSentToServer = true;
  RaceSettlement::SendCash(earnedCashTotal, To<&EndResultsModule::OnBonusesUpdated>(this));
}
void EndResultsModule::OnBonusesUpdated(Row<DServerCall> item, int error) {
  if (error != ErrorCode::SUCCESS) ShowUnhandledError(item, error);
}

void EndResultsModule::AddStatRows() {
  for (auto& [stat, result] : GameEndScreen::StatsFromRace->GetFormattedRaceStats()) {
    if (result.cash < 1) continue;
    const Ref<EarningRow> row = AddRow(earningRowToClone);
    row->Init(stat->copy(), result.copy, result.cash);
    if (result.raw > result.clamped) row->ShowLimit(stat->GetStatCopy(stat->maxValue));
    earnedCashTotal += result.cash;
  }
}

void EndResultsModule::AddTakedownRows(bool canEarnCash) {
  const TakedownScores& scores = *LevelGoalCheck::EndlessTakedownScores;
  for (auto& [target, result] : scores.TargetScores()) {
    AddRow(earningRowTakedownTargetTypeToClone)->Init(target);
    for (auto& [style, score] : result.StyleScores) {
      AddRow(earningRowTakedownToClone)->InitTakedown(style, score, canEarnCash);
      if (canEarnCash) earnedCashTotal += score.Cash;
    }
  }
  if (canEarnCash && scores.TotalStreakPoints() > 0) {  // the row for combos is only shown if it pays
    AddRow(earningRowTakedownToClone)->InitTakedownCombo(scores.TotalStreakPoints(), scores.TotalStreakCash());
    earnedCashTotal += scores.TotalStreakCash();
  }
}

// Returns the cash for a checkpoint. Checkpoints beyond the end of the list earn as much as the last checkpoint in the list.
// number: from 1
static int CashOfCheckpoint(const std::vector<int>& cashOfCheckpoints, int number) {
  if (cashOfCheckpoints.empty()) return 0;
  return cashOfCheckpoints[std::min(size_t(number), cashOfCheckpoints.size()) - 1];
}

void EndResultsModule::AddCheckpointRows(bool canEarnCash) {
  const std::vector<int> cashOfCheckpoints = Progress().GetCheckpointCash();
  const std::string label = UICopy::General_Checkpoints()->copy();
  for (int number = 1; number <= LevelGoalCheck::NumCheckpointsHit(); ++number) {
    const int cash = CashOfCheckpoint(cashOfCheckpoints, number);
    AddRow(earningRowDistanceToClone)->Init(label, StringHelpers::TwoDigits(number), cash, canEarnCash);
    if (canEarnCash) earnedCashTotal += cash;
  }
}

}  // namespace UI
