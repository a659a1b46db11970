#include "game/race/modes/RaceSettlement.h"
#include "engine/core/WorkerPool.h"
#include "engine/storage/Settings.h"
#include "game/data/sheets/common/CurrencyRewards.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/sheets/gameplay/Versus.h"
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
#include "game/profile/server/UnhandledError.h"
#include "game/race/modes/DChainEvent.h"
#include "game/race/modes/DChallenge.h"
#include "game/race/modes/DMission.h"
#include "game/race/modes/DVersus.h"
#include "game/race/modes/RaceRecord.h"
#include "game/race/session/LevelGoalCheck.h"
#include "toolkit/framework/Spinner.h"

using engine::Static, engine::Then, engine::Value;
using Step = SettlementStep;

namespace {

// ---- receipts: each call that reports a step also stores a receipt in the player's profile on the server

constexpr const char* receiptKey = "raceSettlement";

Static<Step> pendingReceiptStep{Step::None};             // step whose receipt the next call carries
Static<std::vector<Row<DServerCall>>> callsWithReceipt;  // may have ended already; see HasPendingCalls

// While a ReceiptScope exists, the next server call that starts gets the receipt of this step: DServerCall calls AddReceipt before
// it sends the data, and OnAnswer with the same data when the server has answered.
struct ReceiptScope {
  explicit ReceiptScope(Step step) { pendingReceiptStep = step; }
  ~ReceiptScope() { pendingReceiptStep = Step::None; }
};

Value ReadReceipt(const Value& text) {  // null if there is none, or if it is damaged
  try {
    return text.AsText().empty() ? Value() : engine::ReadJson(text.AsText());
  } catch (const std::invalid_argument&) {
    return {};
  }
}

// Marks the step of the receipt as done, unless the receipt belongs to another race.
void MarkReceiptDone(const Value& receipt) {
  std::optional<RaceRecord> record = RaceRecord::Load();
  if (record && record->RaceID() == receipt["race"].AsText()) record->MarkDone(Step(receipt["step"].AsInt()));
}

bool HasPendingCalls() {
  // A call that can start again has ended. OnAnswer may never have been called for it, since some errors lead the player to another
  // screen instead.
  std::erase_if(callsWithReceipt, [](Row<DServerCall> call) { return call->CanStartCall(); });
  return !callsWithReceipt.empty();
}

// ---- rewards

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

// ---- sending the outstanding steps of an earlier race
//
// Each step is one server call. When it is answered, OnAnswer calls ContinueSending, which sends the next step.

Static<bool> isResending;
Static<bool> needsProfileReload;  // an earlier result was sent, so the profile is loaded again when all steps are done

bool HasOutstandingSteps() {
  const std::optional<RaceRecord> record = RaceRecord::Load();
  return record && !record->IsComplete();
}

void FinishSending() {
  RaceRecord::Delete();
  if (!needsProfileReload) return;
  needsProfileReload = false;
  Storage::User().RefreshUserInfo({.fullRefresh = true});
}

void SendResultAgain(const RaceRecord& record) {
  const ReceiptScope resultReceipt(Step::Result);
  needsProfileReload = true;
  Data_Common::ServerCalls().Item(record.call)->Call(record.results.AsMap());
}

// Requests the case of a versus race. Returns false if there is nothing to request.
bool RequestCaseAgain(RaceRecord record) {
  if (const Row<DVersus> versus = Data_Gameplay::Versus().Item(record.versusMode))
    return RaceSettlement::AskForCase(*versus, /*race=*/nullptr, /*firstWin=*/false, record.place);
  record.MarkDone(Step::Case);  // the mode no longer exists
  return false;
}

// Sends the first outstanding step, or finishes if there is none.
void SendNextStep() {
  const std::optional<RaceRecord> record = RaceRecord::Load();
  if (!record || record->IsComplete()) return FinishSending();
  if (record->lastStep < Step::Result) return SendResultAgain(*record);
  if (!record->IsReadyForCash() && RequestCaseAgain(*record)) return;
  if (record->cash != 0) return RaceSettlement::SendCash(record->cash, {});
  FinishSending();
}

void ContinueSending() {
  SendNextStep();
  // No call is running: all steps are done, or the call couldn't start. The home screen then tries again.
  if (!HasPendingCalls()) isResending = false;
}

// Counts an attempt to send the outstanding steps. After too many, gives up the rewards, since otherwise no further race could
// start.
void CountAttempt() {
  constexpr int maxAttempts = 5;
  std::optional<RaceRecord> record = RaceRecord::Load();
  if (!record) return;
  ++record->attempts;
  record->Save();
  if (record->attempts <= maxAttempts) return;
  engine::LogError("The last race's rewards are lost, since sending them to the server has failed too often");
  RaceRecord::Delete();
}

// The player's profile on the server contains the last receipt, so steps up to that one needn't be sent again.
void ContinueAfterProfile(Row<DServerCall> profile, int error) {
  if (error != ErrorCode::SUCCESS) {
    isResending = false;
    return;
  }
  MarkReceiptDone(ReadReceipt(profile->GetData()["data"][receiptKey]));
  CountAttempt();
  ContinueSending();
}

// ---- answers

enum class Outcome { Accepted, Rejected, Undecided };  // Undecided: no answer has arrived, or the server has failed

Outcome OutcomeOf(int error) {
  // Errors in which the server itself has failed.
  static constexpr int failures[] = {
      ErrorCode::UNKNOWN_ERROR, ErrorCode::DATABASE_UPDATING, ErrorCode::UNHANDLED_ERROR_EIGHT, ErrorCode::UNHANDLED_ERROR_ELEVEN};
  if (error == ErrorCode::SUCCESS) return Outcome::Accepted;
  const bool isUndecided = ErrorCode::IsClientError(error) || std::ranges::count(failures, error);
  return isUndecided ? Outcome::Undecided : Outcome::Rejected;
}

}  // namespace

// ---- the steps of the last race

void RaceSettlement::SendResult(Row<DServerCall> call, Value::Map results, const delegateLoaded& onAnswer) {
  const Row<DGameMode> mode = Progress().currentGameMode;
  const Row<DRace> race = Progress().currentRace;
  if (mode && race && Progress().IsServerAwareOfRace()) {
    // Adds the current missions, since the next player on this device has different ones.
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

// ---- outstanding steps of an earlier race

void RaceSettlement::StartSettling() {
  if (HasPendingCalls()) return;
  isResending = HasOutstandingSteps();  // also resets it after an error that OnAnswer wasn't told of
  if (!isResending) return RaceRecord::Delete();
  Storage::User().RefreshUserInfo({.fullRefresh = true}, Then(&ContinueAfterProfile));
}

bool RaceSettlement::IsSending() { return isResending || HasPendingCalls(); }
bool RaceSettlement::IsSettled() { return !IsSending() && !HasOutstandingSteps(); }

engine::Routine RaceSettlement::Settle() {
  while (IsSending()) co_await engine::NextFrame();
  if (HasOutstandingSteps()) StartSettling();
  while (IsSending()) co_await engine::NextFrame();
}

// ---- called by DServerCall

void RaceSettlement::AddReceipt(DServerCall& serverCall, Value& call) {
  const Step step = std::exchange(pendingReceiptStep.value, Step::None);
  if (step == Step::None) return;
  const std::optional<RaceRecord> record = RaceRecord::Load();
  if (!record) return;
  const Value receipt = Value::Map{{"race", record->RaceID()}, {"step", int(step)}};
  call.EditMap()["data"].Set(receiptKey, engine::WriteJson(receipt));
  callsWithReceipt.push_back(&serverCall);
}

void RaceSettlement::OnAnswer(const Value& call, int error) {
  const Value receipt = ReadReceipt(call["data"][receiptKey]);
  if (receipt.IsNone()) return;

  const Outcome outcome = OutcomeOf(error);
  const bool isResultRejected = outcome == Outcome::Rejected && Step(receipt["step"].AsInt()) <= Step::Result;
  if (isResultRejected) RaceRecord::Delete();                        // without a result, the other steps are void
  else if (outcome != Outcome::Undecided) MarkReceiptDone(receipt);  // a rejected case isn't requested again

  if (!isResending) return;
  if (outcome != Outcome::Undecided) return engine::MainThread::Later(ContinueSending);
  isResending = false;
  if (!ErrorCode::IsClientError(error)) ShowUnhandledError("", error);  // other errors are shown by the call itself
}
