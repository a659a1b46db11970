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
#include "game/profile/server/ServerSettings.h"
#include "game/profile/server/UnhandledError.h"
#include "game/race/modes/DChainEvent.h"
#include "game/race/modes/DChallenge.h"
#include "game/race/modes/DMission.h"
#include "game/race/modes/DVersus.h"
#include "game/race/session/LevelGoalCheck.h"
#include "toolkit/framework/Spinner.h"

using engine::Static, engine::Then, engine::Value;

namespace {

constexpr const char* recordKey = "raceSettlement";  // key of the record on the device, and of the receipt on the server

// The steps of reporting a race, in order. A record contains the last completed step.
enum Step { NoStep, ResultStep, CaseStep, CashStep };

Static<Step> pendingReceiptStep;                         // step whose receipt the next call carries; see ReceiptScope
Static<std::vector<Row<DServerCall>>> callsWithReceipt;  // may have ended already; see ForgetEndedCalls
Static<bool> isResending;                                // the steps of an earlier race are being sent
Static<bool> hasSentResult;  // an earlier result was sent, so the profile must be loaded again when all steps are done

// Removes calls that have ended: a call that can start again isn't running. OnAnswer may never have been called for it, since some
// errors lead the player to another screen instead.
void ForgetEndedCalls() {
  std::erase_if(callsWithReceipt, [](Row<DServerCall> call) { return call->CanStartCall(); });
}

bool HasPendingCalls() {
  ForgetEndedCalls();
  return !callsWithReceipt.empty();
}

Value Read(const std::string& text) {  // null if the text can't be parsed
  try {
    return text.empty() ? Value() : engine::ReadJson(text);
  } catch (const std::invalid_argument&) {
    return {};
  }
}

// ---- records on the device
//
// The record of a race is a map:
//   server, user   to whom the race belongs
//   call, results  the server call for the result, and its arguments
//   step           the last step that is done
//   versus, place  id of the versus mode and the player's placement from 1, if a case must be reported
//   cash           the amount that the results screen pays
//   tries          number of attempts to send the outstanding steps; see CountAttempt

// Returns the stored records: the last race of each player on this device. Records of other players or other servers are kept until
// these are used again.
Value::List LoadAllRecords() {
  const Value records = Read(Storage::Get(recordKey, ""));
  return records.IsMap() ? Value::List{records} : records.AsList();  // earlier versions stored a single race
}

bool IsOfPlayer(const Value& record) {
  const bool isOnThisServer = !record.Has("server") || record["server"].AsText() == Storage::ServerSettings().PersistentAddress();
  return isOnThisServer && record["user"].AsLong() == Storage::User().UserID();
}

Value LoadRecord() {  // null if there is no record
  const Value::List records = LoadAllRecords();
  const auto found = std::ranges::find_if(records, IsOfPlayer);
  return found == records.end() ? Value() : *found;
}

void SaveAllRecords(const Value::List& records) {
  if (records.empty()) Storage::Delete(recordKey);
  else Storage::Set(recordKey, engine::WriteJson(records));
}

// Replaces the current player's record.
void SaveRecord(const Value& record) {
  constexpr size_t maxRecords = 10;  // some players never return
  Value::List records = LoadAllRecords();
  std::erase_if(records, IsOfPlayer);
  records.push_back(record);
  if (records.size() > maxRecords) records.erase(records.begin());
  SaveAllRecords(records);
}

void DeleteRecord() {  // of the current player
  Value::List records = LoadAllRecords();
  if (std::erase_if(records, IsOfPlayer)) SaveAllRecords(records);
}

void MarkStepDone(const std::string& raceId, int64_t step) {
  Value record = LoadRecord();
  if (!record.IsMap() || record["results"]["raceID"].AsText() != raceId) return;
  record.Set("step", std::max(step, record["step"].AsLong()));
  SaveRecord(record);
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

// Returns the cash that the results screen will show. Challenges and versus races always pay, other races only for a win. The
// training pays nothing, and endless races outside of challenges send their cash with the result itself. These rules must agree
// with EndResultsModuleEarnings.cpp.
int CashReward(Row<DGameMode> mode, Row<DRace> race) {
  const eGameMode gameMode = Progress().eGameMode;
  const bool isEndless = race->IsModeEndlessTakedown() || race->IsModeEndlessDistance();
  if (gameMode == eGameMode::Training || (isEndless && gameMode != eGameMode::Challenge)) return 0;
  const bool paysLosers = gameMode == eGameMode::Challenge || gameMode == eGameMode::Versus;
  if (!paysLosers && !LevelGoalCheck::DidWinRace()) return 0;

  int bonus = 0;
  std::string bonusCopy;
  if (!isEndless) mode->GetRaceBonuses(race, bonus, bonusCopy, Progress().wasLastRaceFirstWin);
  return DChainEvent::GetBonusForRace() + std::max(bonus, 0);
}

// ---- outstanding steps

// While a ReceiptScope exists, the next server call that starts gets the receipt of this step: DServerCall calls AddReceipt before
// it sends the data, and OnAnswer with the same data when the server has answered.
struct ReceiptScope {
  explicit ReceiptScope(Step step) { pendingReceiptStep = step; }
  ~ReceiptScope() { pendingReceiptStep = NoStep; }
};

// Returns true if all steps before the cash are done. Only versus races report a case; the server itself records the cases of a
// series.
bool AreStepsBeforeCashDone(const Value& record) {
  return record["step"].AsLong() >= (record["versus"].IsText() ? CaseStep : ResultStep);
}

bool IsComplete(const Value& record) {
  return record["step"].AsLong() >= CashStep || (AreStepsBeforeCashDone(record) && !record["cash"].AsLong());
}

enum class Outcome { Accepted, Rejected, Undecided };  // Undecided: no answer has arrived, or the server has failed

Outcome OutcomeOf(int error) {
  // Errors in which the server itself has failed.
  static constexpr int failures[] = {
      ErrorCode::UNKNOWN_ERROR, ErrorCode::DATABASE_UPDATING, ErrorCode::UNHANDLED_ERROR_EIGHT, ErrorCode::UNHANDLED_ERROR_ELEVEN};
  if (error == ErrorCode::SUCCESS) return Outcome::Accepted;
  const bool isUndecided = ErrorCode::IsClientError(error) || std::ranges::count(failures, error);
  return isUndecided ? Outcome::Undecided : Outcome::Rejected;
}

bool HasOutstandingSteps() {
  const Value record = LoadRecord();
  return record.IsMap() && !IsComplete(record);
}

// Deletes the record of a race whose steps are all sent.
void FinishSending() {
  DeleteRecord();
  if (!hasSentResult) return;
  hasSentResult = false;
  Storage::User().RefreshUserInfo({.fullRefresh = true});
}

void SendNextStep() {
  if (!HasOutstandingSteps()) return FinishSending();
  const Value record = LoadRecord();
  if (record["step"].AsLong() < ResultStep) {
    const ReceiptScope resultReceipt(ResultStep);
    hasSentResult = true;
    return Data_Common::ServerCalls().Item(record["call"].AsText())->Call(record["results"].AsMap());
  }
  if (!AreStepsBeforeCashDone(record)) {
    const Row<DVersus> versus = Data_Gameplay::Versus().Item(record["versus"].AsText());
    if (!versus) MarkStepDone(record["results"]["raceID"].AsText(), CaseStep);  // the mode no longer exists
    else if (RaceSettlement::AskForCase(*versus, /*race=*/nullptr, /*firstWin=*/false, record["place"].AsInt())) return;
  }
  if (record["cash"].AsLong()) return RaceSettlement::SendCash(record["cash"].AsInt(), {});
  FinishSending();
}

// Counts an attempt to send the outstanding steps. Returns false if there have been too many: the rewards are then given up, since
// otherwise no further race could start.
bool CountAttempt() {
  constexpr int maxAttempts = 5;
  Value record = LoadRecord();
  if (!record.IsMap()) return true;
  record.Set("tries", record["tries"].AsLong() + 1);
  SaveRecord(record);
  return record["tries"].AsLong() <= maxAttempts;
}

void ContinueSending() {
  SendNextStep();
  // No call is running: all steps are done, or the call couldn't start. The home screen then tries again.
  if (!HasPendingCalls()) isResending = false;
}

// The player's profile on the server contains the last receipt, so steps up to that one needn't be sent again.
void ContinueAfterProfile(Row<DServerCall> profile, int error) {
  if (error != ErrorCode::SUCCESS) {
    isResending = false;
    return;
  }
  const Value receipt = Read(profile->GetData()["data"][recordKey].AsText());
  MarkStepDone(receipt["race"].AsText(), receipt["step"].AsLong());
  if (!CountAttempt()) {
    engine::LogError("The last race's rewards are lost, since sending them to the server has failed too often");
    DeleteRecord();
  }
  ContinueSending();
}

// ---- steps of the last race

// Stores the result with all that the later steps need, before the server counts it.
void SaveResult(Row<DServerCall> call, const Value::Map& results, const DGameMode& mode, int cash) {
  Value record = Value::Map{
      {"server", Storage::ServerSettings().PersistentAddress()},
      {"user", Storage::User().UserID()},
      {"call", call->id},
      {"results", results},
      {"step", int(NoStep)},
      {"cash", cash},
      {"place", LevelGoalCheck::PlayerPlacementAtEnd()},
  };
  if (Progress().eGameMode == eGameMode::Versus && !LevelGoalCheck::DidQuitRace()) record.Set("versus", mode.id);
  SaveRecord(record);
  engine::Settings::Save();
}

// Requests the case that was won. Returns false if there is none.
bool RequestCase(DGameMode& mode, Row<DRace> race, bool firstWin, int position) {
  // After a versus race, the case is requested even if there is no free slot for it.
  const bool isVersusWithFullSlots =
      mode.GameMode() == eGameMode::Versus && position > 0 && Storage::User().CaseData().AreAllCaseSlotsFull();
  if (!isVersusWithFullSlots && !mode.WouldWinningGiveCase(race, firstWin, position)) return false;

  eCaseType caseType = eCaseType::None;
  Row<DCase> specificCase;
  mode.GetRewardCaseData(race, firstWin, position, caseType, specificCase);

  const ReceiptScope caseReceipt(CaseStep);
  if (caseType != eCaseType::None && !DCase::IsInstantCase(caseType)) {
    mode.SetPendingCase(caseType);
    return true;
  }
  if (caseType != eCaseType::None) specificCase = DCase::GetCase(caseType);
  if (specificCase) mode.SetPendingCase(specificCase);
  return bool(specificCase);
}

}  // namespace

void RaceSettlement::SendResult(Row<DServerCall> call, Value::Map results, const delegateLoaded& onAnswer) {
  const Row<DGameMode> mode = Progress().currentGameMode;
  const Row<DRace> race = Progress().currentRace;
  if (mode && race && Progress().IsServerAwareOfRace()) {
    // Adds the current missions, since the next player on this device has different ones.
    Storage::User().MissionsData().GetMissionsData(results);
    const Value gained = MissionsGained(mode, race, results["finishPosn"].AsInt());
    if (gained.IsMap()) results["missionsGained"] = gained;
    SaveResult(call, results, *mode, CashReward(mode, race));
  }
  UI::Spinner::Show();  // hidden when the results are shown
  const ReceiptScope resultReceipt(ResultStep);
  call->Call(std::move(results), onAnswer);
}

bool RaceSettlement::IsResultWaiting() {
  const Value record = LoadRecord();
  return record.IsMap() && record["step"].AsLong() < ResultStep;
}

bool RaceSettlement::AskForCase(DGameMode& mode, Row<DRace> race, bool firstWin, int position) {
  const bool isAsked = RequestCase(mode, race, firstWin, position);
  if (!isAsked) MarkStepDone(LoadRecord()["results"]["raceID"].AsText(), CaseStep);
  return isAsked;
}

void RaceSettlement::SendCash(int cash, const delegateLoaded& onAnswer) {
  if (Value record = LoadRecord(); record.IsMap() && !AreStepsBeforeCashDone(record)) {
    // The server hasn't answered an earlier step, but may have processed it. The home screen or the next race start clears this up,
    // since the results screen needs an unchanged profile.
    record.Set("cash", cash);
    SaveRecord(record);
    return onAnswer(nullptr, ErrorCode::SUCCESS);
  }
  if (cash < 1) {
    DeleteRecord();
    return onAnswer(nullptr, ErrorCode::SUCCESS);
  }
  const ReceiptScope cashReceipt(CashStep);
  Storage::User().InventoryData().SendRewardsToServer(Data_Common::CurrencyRewards().Cash(), cash, onAnswer);
}

void RaceSettlement::StartSettling() {
  if (HasPendingCalls()) return;
  isResending = HasOutstandingSteps();  // HasPendingCalls may still report a call whose error has led the player here
  if (!isResending) return DeleteRecord();
  Storage::User().RefreshUserInfo({.fullRefresh = true}, Then(&ContinueAfterProfile));
}

bool RaceSettlement::IsSending() { return isResending || HasPendingCalls(); }
bool RaceSettlement::IsSettled() { return !IsSending() && !HasOutstandingSteps(); }

engine::Routine RaceSettlement::Settle() {
  while (IsSending()) co_await engine::NextFrame();
  if (HasOutstandingSteps()) StartSettling();
  while (IsSending()) co_await engine::NextFrame();
}

// ---- receipts

void RaceSettlement::AddReceipt(DServerCall& serverCall, Value& call) {
  const Step step = std::exchange(pendingReceiptStep.value, NoStep);
  const Value record = step ? LoadRecord() : Value();
  if (!record.IsMap()) return;
  call.EditMap()["data"].Set(recordKey, engine::WriteJson(Value::Map{{"race", record["results"]["raceID"]}, {"step", int(step)}}));
  callsWithReceipt.push_back(&serverCall);
}

void RaceSettlement::OnAnswer(const Value& call, int error) {
  const Value receipt = Read(call["data"][recordKey].AsText());
  if (receipt.IsNone()) return;

  const int64_t step = receipt["step"].AsLong();
  const Outcome outcome = OutcomeOf(error);
  const bool isResultRejected = outcome == Outcome::Rejected && step <= ResultStep;
  if (isResultRejected) DeleteRecord();  // without a result, the other steps are void
  else if (outcome != Outcome::Undecided) MarkStepDone(receipt["race"].AsText(), step);  // a rejected case isn't requested again

  if (!isResending) return;
  if (outcome != Outcome::Undecided) return engine::MainThread::Later(ContinueSending);
  isResending = false;
  if (!ErrorCode::IsClientError(error)) ShowUnhandledError("", error);  // other errors are shown by the call itself
}
