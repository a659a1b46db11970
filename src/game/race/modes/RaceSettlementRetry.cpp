// Sends the outstanding steps of an earlier race, and evaluates the server's answers to all steps.
#include <optional>
#include "engine/core/Log.h"
#include "engine/core/WorkerPool.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/sheets/gameplay/Versus.h"
#include "game/profile/Storage.h"
#include "game/profile/UserData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/UnhandledError.h"
#include "game/race/modes/DVersus.h"
#include "game/race/modes/RaceSettlement.h"
#include "game/race/modes/SettlementReceipt.h"

using engine::Static, engine::Value;
using Step = SettlementStep;

namespace {

Static<bool> isResending;         // true while the outstanding steps are sent, one after the other
Static<bool> needsProfileReload;  // true once an outstanding result was sent: no game mode applies the server's answer

bool HasOutstandingSteps() {
  const std::optional<SettlementRecord> record = SettlementRecord::Load();
  return record && record->NextStep();
}

// Returns true while the server hasn't answered a call that reports a step.
bool IsReportRunning() {
  for (const Row<DServerCall> call : Data_Common::ServerCalls())
    if (!call->CanStartCall() && SettlementReceipt::Find(call->PassedData())) return true;
  return false;
}

// Marks the step of the receipt as done, unless the receipt belongs to another race.
void MarkStepDone(const SettlementReceipt& receipt) {
  std::optional<SettlementRecord> record = SettlementRecord::Load();
  if (record && record->RaceID() == receipt.raceID) record->MarkDone(receipt.step);
}

// ---- the steps of an earlier race. When the server has answered one, OnAnswer calls ContinueSending, which sends the next.

void SendResultAgain(const SettlementRecord& record) {
  const ReceiptScope resultReceipt(Step::Result);
  needsProfileReload = true;
  Data_Common::ServerCalls().Item(record.call)->Call(record.results.AsMap());
}

// Requests the case of a versus race. If there is none, marks the step as done, and returns false.
bool RequestCaseAgain(SettlementRecord record) {
  if (const Row<DVersus> versus = Data_Gameplay::Versus().Item(record.versusMode))
    return RaceSettlement::AskForCase(*versus, /*race=*/nullptr, /*firstWin=*/false, record.place);
  record.MarkDone(Step::Case);  // the mode no longer exists
  return false;
}

void FinishSending() {
  SettlementRecord::Delete();
  if (!needsProfileReload) return;
  needsProfileReload = false;
  Storage::User().RefreshUserInfo({.fullRefresh = true});
}

void SendNextStep() {
  const std::optional<SettlementRecord> record = SettlementRecord::Load();
  const std::optional<Step> step = record ? record->NextStep() : std::nullopt;
  if (!step) return FinishSending();
  if (*step == Step::Result) return SendResultAgain(*record);
  if (*step == Step::Cash) return RaceSettlement::SendCash(record->cash, {});
  const bool isRequested = RequestCaseAgain(*record);
  if (!isRequested) SendNextStep();  // the step is done, since there is no case
}

void ContinueSending() {
  SendNextStep();
  // Without a running call, all steps are done, or the call couldn't start. In that case, the home screen tries again.
  if (!IsReportRunning()) isResending = false;
}

// ---- the start: reads from the profile which steps have arrived

// Counts an attempt to send the outstanding steps. After too many attempts, discards the rewards, since otherwise no further race
// could start.
void CountAttempt() {
  constexpr int maxAttempts = 5;
  std::optional<SettlementRecord> record = SettlementRecord::Load();
  if (!record) return;
  ++record->attempts;
  record->Save();
  if (record->attempts <= maxAttempts) return;
  engine::LogError("The last race's rewards are lost, since sending them to the server has failed too often");
  SettlementRecord::Delete();
}

void OnProfileLoaded(Row<DServerCall> profile, int error) {
  if (error != ErrorCode::SUCCESS) {
    isResending = false;
    return;
  }
  if (const auto lastReceipt = SettlementReceipt::Find(profile->GetData())) MarkStepDone(*lastReceipt);
  CountAttempt();
  ContinueSending();
}

// ---- answers

enum class Outcome { Accepted, Rejected, Undecided };  // Undecided: no answer has arrived, or the server has failed

Outcome OutcomeOf(int error) {
  // Errors that mean that the server has failed, not that it has rejected the call.
  static constexpr int failures[] = {
      ErrorCode::UNKNOWN_ERROR, ErrorCode::DATABASE_UPDATING, ErrorCode::UNHANDLED_ERROR_EIGHT, ErrorCode::UNHANDLED_ERROR_ELEVEN};
  if (error == ErrorCode::SUCCESS) return Outcome::Accepted;
  const bool isUndecided = ErrorCode::IsClientError(error) || std::ranges::count(failures, error);
  return isUndecided ? Outcome::Undecided : Outcome::Rejected;
}

// Ends the sending after an error. The step stays outstanding.
void InterruptSending(int error) {
  if (!isResending) return;
  isResending = false;
  if (!ErrorCode::IsClientError(error)) ShowUnhandledError("", error);  // client errors are shown by the call itself
}

}  // namespace

// ---- outstanding steps of an earlier race

void RaceSettlement::StartSettling() {
  if (IsReportRunning()) return;
  isResending = HasOutstandingSteps();  // also resets the flag after an error that wasn't reported to OnAnswer
  if (!isResending) return SettlementRecord::Delete();
  Storage::User().RefreshUserInfo({.fullRefresh = true}, engine::Then(&OnProfileLoaded));
}

bool RaceSettlement::IsSending() { return isResending || IsReportRunning(); }
bool RaceSettlement::IsSettled() { return !IsSending() && !HasOutstandingSteps(); }

engine::Routine RaceSettlement::Settle() {
  while (IsSending()) co_await engine::NextFrame();
  if (HasOutstandingSteps()) StartSettling();
  while (IsSending()) co_await engine::NextFrame();
}

// ---- called by DServerCall

void RaceSettlement::AddReceipt(Value& callData) {
  const Step step = ReceiptScope::TakeStep();
  if (step == Step::None) return;
  const std::optional<SettlementRecord> record = SettlementRecord::Load();
  if (record) SettlementReceipt{.raceID = record->RaceID(), .step = step}.AddTo(callData);
}

void RaceSettlement::OnAnswer(const Value& callData, int error) {
  const std::optional<SettlementReceipt> receipt = SettlementReceipt::Find(callData);
  if (!receipt) return;
  const Outcome outcome = OutcomeOf(error);
  if (outcome == Outcome::Undecided) return InterruptSending(error);

  const bool isRaceRejected = outcome == Outcome::Rejected && receipt->step == Step::Result;
  if (isRaceRejected) SettlementRecord::Delete();  // a rejected race brings neither a case nor cash
  else MarkStepDone(*receipt);                     // a rejected case isn't requested again
  if (isResending) engine::MainThread::Later(ContinueSending);
}
