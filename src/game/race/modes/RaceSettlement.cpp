#include "game/race/modes/RaceSettlement.h"
#include "engine/storage/Settings.h"
#include "game/data/sheets/common/CurrencyRewards.h"
#include "game/data/store/DCase.h"
#include "game/meta/missions/MissionData.h"
#include "game/meta/missions/MissionProgressData.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/Profile.h"
#include "game/profile/UserCaseData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/UserMissionsData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/race/modes/DChainEvent.h"
#include "game/race/modes/DChallenge.h"
#include "game/race/modes/DMission.h"
#include "game/race/modes/DVersus.h"
#include "game/race/modes/RaceRecord.h"
#include "game/race/modes/ReceiptScope.h"
#include "game/race/session/LevelGoalCheck.h"
#include "toolkit/framework/Spinner.h"

using engine::Value;
using Step = SettlementStep;

namespace {

// Returns the mission progress that counts only once the server has accepted the result. The server adds it at that moment, since
// the app may be closed by then; if the app still runs, the mode adds the same progress locally. "placement" counts from 1.
Value MissionsGained(Row<DGameMode> mode, Row<DRace> race, int placement) {
  using Goal = DMission::eGoalCondition;
  UserMissionsData& missions = Storage::User().MissionsData();
  MissionProgressData missionProgress = MissionProgressData::FromRace(race);
  missionProgress.DamageReceived = LevelGoalCheck::PlayerDamageTaken();
  const bool isWon = LevelGoalCheck::DidWinRace();
  // PredictProgress returns the progress that this function makes, and undoes it.
  Value gained = missions.PredictProgress([&] {
    if (const Row<DChallenge> challenge = dynamic_cast<DChallenge*>(mode.Get()))
      return challenge->UpdateMissionProgress(missionProgress);
    if (isWon && Progress().wasLastRaceFirstWin) missions.IncrementMissionProgress(Goal::WinRace, missionProgress);
    const Row<DVersus> versus = dynamic_cast<DVersus*>(mode.Get());
    const engine::Shared<VersusInfo> state = versus ? versus->GetInfo() : nullptr;
    const int64_t points = state ? state->PointsFor(placement) : 0;
    if (points > 0) missions.IncrementMissionProgress(Goal::VersusPoints, float(points), missionProgress);
  });
  const Row<DMission> ownMission = dynamic_cast<DMission*>(mode.Get());
  if (ownMission && isWon && ownMission->IsDoneByWinning())
    UserMissionsData::AddGain(gained, *ownMission->currentMissionData, /*points=*/1, missionProgress.UserCarData);
  return gained;
}

// Returns the cash that the results screen will send to the server.
int CashReward(Row<DGameMode> mode, Row<DRace> race) {
  if (!RaceSettlement::DoesRacePay()) return 0;
  const bool isEndless = race->IsModeEndlessTakedown() || race->IsModeEndlessDistance();
  const bool isCashPartOfResult = isEndless && Progress().eGameMode != eGameMode::Challenge;
  if (isCashPartOfResult) return 0;

  int bonus = 0;
  std::string bonusCopy;
  if (!isEndless) mode->GetRaceBonuses(race, bonus, bonusCopy, Progress().wasLastRaceFirstWin);
  return DChainEvent::GetBonusForRace() + std::max(bonus, 0);
}

// Requests the case that was won. Returns false if there is none.
bool RequestCase(DGameMode& mode, Row<DRace> race, bool firstWin, int position) {
  // After a versus race, the case is requested even if there is no free slot for it.
  const bool isVersusWithFullSlots =
      mode.GameMode() == eGameMode::Versus && position > 0 && Storage::User().CaseData().AreAllCaseSlotsFull();
  if (!isVersusWithFullSlots && !mode.WouldWinningGiveCase(race, firstWin, position)) return false;

  eCaseType caseType = eCaseType::None;
  Row<DCase> specificCase;
  mode.GetRewardCaseData(race, firstWin, position, caseType, specificCase);  // sets either a type or a specific case
  const bool isForSlot = caseType != eCaseType::None && !DCase::IsInstantCase(caseType);
  if (caseType != eCaseType::None && !isForSlot) specificCase = DCase::GetCase(caseType);

  const ReceiptScope caseReceipt(Step::Case);
  if (isForSlot) mode.SetPendingCase(caseType);
  else if (specificCase) mode.SetPendingCase(specificCase);
  return isForSlot || specificCase;
}

}  // namespace

// ---- the steps of the last race

void RaceSettlement::SendResult(Row<DServerCall> call, Value::Map results, const delegateLoaded& onAnswer) {
  const Row<DGameMode> mode = Progress().currentGameMode;
  const Row<DRace> race = Progress().currentRace;
  if (mode && race && Progress().IsServerAwareOfRace()) {
    // Adds the progress of the current missions now, since the next player on this device has different missions.
    Storage::User().MissionsData().GetMissionsData(results);
    const Value gained = MissionsGained(mode, race, results["finishPosn"].AsInt());
    if (gained.IsMap()) results["missionsGained"] = gained;

    // Stores all that the later steps need, before the server counts the result.
    const bool mayGiveCase = Progress().eGameMode == eGameMode::Versus && !LevelGoalCheck::DidQuitRace();
    const RaceRecord record{
        .call = call->id,
        .results = results,
        .versusMode = mayGiveCase ? mode->id : "",
        .place = LevelGoalCheck::PlayerPlacementAtEnd(),
        .cash = CashReward(mode, race),
    };
    record.Save();
    engine::Settings::Save();
  }
  UI::Spinner::Show();  // hidden when the results are shown
  const ReceiptScope resultReceipt(Step::Result);
  call->Call(std::move(results), onAnswer);
}

bool RaceSettlement::IsResultWaiting() {
  const std::optional<RaceRecord> record = RaceRecord::Load();
  return record && record->lastStep < Step::Result;
}

bool RaceSettlement::AskForCase(DGameMode& mode, Row<DRace> race, bool firstWin, int position) {
  if (RequestCase(mode, race, firstWin, position)) return true;
  if (std::optional<RaceRecord> record = RaceRecord::Load()) record->MarkDone(Step::Case);
  return false;
}

bool RaceSettlement::DoesRacePay() {
  switch (Progress().eGameMode) {
    case eGameMode::Training: return false;
    case eGameMode::Challenge:
    case eGameMode::Versus:
    case eGameMode::ChainEvent: return true;
    default: return LevelGoalCheck::DidWinRace();
  }
}

void RaceSettlement::SendCash(int cash, const delegateLoaded& onAnswer) {
  if (std::optional<RaceRecord> record = RaceRecord::Load(); record && !record->IsReadyForCash()) {
    // The server hasn't answered an earlier step, but may have processed it. The home screen or the next race start clears this up,
    // since the results screen needs an unchanged profile.
    record->cash = cash;
    record->Save();
    return onAnswer(nullptr, ErrorCode::SUCCESS);
  }
  if (cash < 1) {
    RaceRecord::Delete();
    return onAnswer(nullptr, ErrorCode::SUCCESS);
  }
  const ReceiptScope cashReceipt(Step::Cash);
  Storage::User().InventoryData().SendRewardsToServer(Data_Common::CurrencyRewards().Cash(), cash, onAnswer);
}
