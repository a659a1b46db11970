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
#include "game/race/modes/SettlementReceipt.h"
#include "game/race/session/LevelGoalCheck.h"
#include "toolkit/framework/Spinner.h"

using engine::Value;
using Step = SettlementStep;

// ---- 1. the result

// Reports to the missions what only counts once the server has accepted the result: the win and the points.
static void ReportOutcomeToMissions(DGameMode& mode, const MissionProgressData& missionProgress, int placement) {
  using Goal = DMission::eGoalCondition;
  if (auto* challenge = dynamic_cast<DChallenge*>(&mode)) return challenge->UpdateMissionProgress(missionProgress);

  const bool isFirstWin = LevelGoalCheck::DidWinRace() && Progress().wasLastRaceFirstWin;
  if (isFirstWin) Missions().IncrementMissionProgress(Goal::WinRace, missionProgress);

  auto* versus = dynamic_cast<DVersus*>(&mode);
  const engine::Shared<VersusInfo> standing = versus ? versus->GetInfo() : nullptr;
  const int64_t points = standing ? standing->PointsFor(placement) : 0;
  if (points > 0) Missions().IncrementMissionProgress(Goal::VersusPoints, float(points), missionProgress);
}

// Returns the mission progress that the server adds when it accepts the result, since the app may be closed by then. If the app
// still runs, the mode adds the same progress locally. placement: from 1
static Value ProgressOnceAccepted(DGameMode& mode, Row<DRace> race, int placement) {
  MissionProgressData missionProgress = MissionProgressData::FromRace(race);
  missionProgress.DamageReceived = LevelGoalCheck::PlayerDamageTaken();
  Value gained = Missions().PredictProgress([&] { ReportOutcomeToMissions(mode, missionProgress, placement); });

  auto* ownMission = dynamic_cast<DMission*>(&mode);
  if (ownMission && LevelGoalCheck::DidWinRace() && ownMission->IsDoneByWinning())
    UserMissionsData::AddGain(gained, *ownMission->currentMissionData, /*points=*/1, missionProgress.UserCarData);
  return gained;
}

static void AddMissionProgress(Value::Map& results, DGameMode& mode, Row<DRace> race) {
  // Adds the progress that the server doesn't know yet. It can't be sent later: the next player on this device has other missions.
  Missions().GetMissionsData(results);
  const Value gained = ProgressOnceAccepted(mode, race, results["finishPosn"].AsInt());
  if (gained.IsMap()) results["missionsGained"] = gained;
}

// Returns the cash that the results screen will send to the server.
static int CashReward(const DGameMode& mode, Row<DRace> race) {
  if (!RaceSettlement::DoesRacePay()) return 0;
  const bool isEndless = race->IsModeEndlessTakedown() || race->IsModeEndlessDistance();
  const bool isCashPartOfResult = isEndless && Progress().eGameMode != eGameMode::Challenge;
  if (isCashPartOfResult) return 0;

  const int cashForStatistics = DChainEvent::GetBonusForRace();
  if (isEndless) return cashForStatistics;
  const int cashForRace = mode.GetRaceBonuses(race, Progress().wasLastRaceFirstWin).cash;
  return cashForStatistics + std::max(cashForRace, 0);
}

// Stores on the device all that the later steps need.
static void StoreSettlement(Row<DServerCall> call, const Value::Map& results, const DGameMode& mode, Row<DRace> race) {
  const bool mayGiveCase = Progress().eGameMode == eGameMode::Versus && !LevelGoalCheck::DidQuitRace();
  const SettlementRecord record{
      .call = call->id,
      .results = results,
      .versusMode = mayGiveCase ? mode.id : "",
      .place = LevelGoalCheck::PlayerPlacementAtEnd(),
      .cash = CashReward(mode, race),
  };
  record.Save();
  engine::Settings::Save();  // writes the record to the device before the result is sent to the server
}

void RaceSettlement::SendResult(Row<DServerCall> call, Value::Map results, const delegateLoaded& onAnswer) {
  const Row<DGameMode> mode = Progress().currentGameMode;
  const Row<DRace> race = Progress().currentRace;
  if (mode && race && Progress().IsServerAwareOfRace()) {
    AddMissionProgress(results, *mode, race);
    StoreSettlement(call, results, *mode, race);
  }
  UI::Spinner::Show();  // hidden when the results are shown
  const ReceiptScope resultReceipt(Step::Result);
  call->Call(std::move(results), onAnswer);
}

bool RaceSettlement::IsResultWaiting() {
  const std::optional<SettlementRecord> record = SettlementRecord::Load();
  return record && record->NextStep() == Step::Result;
}

// ---- 2. the case

static bool IsCaseWon(DGameMode& mode, Row<DRace> race, bool firstWin, int position) {
  // WouldWinningGiveCase is false while all slots are full. After a versus race, the case is requested nevertheless.
  const bool hasFinishedVersusRace = mode.GameMode() == eGameMode::Versus && position > 0;
  if (hasFinishedVersusRace && Cases().AreAllCaseSlotsFull()) return true;
  return mode.WouldWinningGiveCase(race, firstWin, position);
}

// Requests the case that was won. Returns false if there is none.
static bool RequestCase(DGameMode& mode, Row<DRace> race, bool firstWin, int position) {
  if (!IsCaseWon(mode, race, firstWin, position)) return false;
  const auto [caseType, specificCase] = mode.GetRewardCaseData(race, firstWin, position);

  const ReceiptScope caseReceipt(Step::Case);
  const bool hasType = caseType != eCaseType::None;
  if (hasType && !DCase::IsInstantCase(caseType)) {
    mode.SetPendingCase(caseType);
    return true;
  }
  const Row<DCase> wonCase = hasType ? DCase::GetCase(caseType) : specificCase;
  if (wonCase) mode.SetPendingCase(wonCase);
  return wonCase;
}

bool RaceSettlement::AskForCase(DGameMode& mode, Row<DRace> race, bool firstWin, int position) {
  if (RequestCase(mode, race, firstWin, position)) return true;
  if (std::optional<SettlementRecord> record = SettlementRecord::Load()) record->MarkDone(Step::Case);
  return false;
}

// ---- 3. the cash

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
  std::optional<SettlementRecord> record = SettlementRecord::Load();
  const std::optional<Step> nextStep = record ? record->NextStep() : std::nullopt;
  const bool isEarlierStepOutstanding = nextStep && nextStep != Step::Cash;
  if (isEarlierStepOutstanding) {
    // Doesn't send the outstanding steps yet, since they would change the profile while the results screen shows it. The home
    // screen or the start of the next race sends them.
    record->cash = cash;
    record->Save();
    return onAnswer(nullptr, ErrorCode::SUCCESS);
  }
  if (cash < 1) {
    SettlementRecord::Delete();
    return onAnswer(nullptr, ErrorCode::SUCCESS);
  }
  const ReceiptScope cashReceipt(Step::Cash);
  Storage::User().InventoryData().SendRewardsToServer(Data_Common::CurrencyRewards().Cash(), cash, onAnswer);
}
