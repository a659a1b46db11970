// Receipts, and the outstanding steps of an earlier race.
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
#include "game/race/modes/ReceiptScope.h"

using engine::Static, engine::Then, engine::Value;
using Step = SettlementStep;

Static<Step> ReceiptScope::pendingStep{Step::None};

namespace {

// ---- receipts: each call that reports a step also stores a receipt in the player's profile on the server

constexpr const char* receiptKey = "raceSettlement";

Static<std::vector<Row<DServerCall>>> callsWithReceipt;  // may have ended already; see HasPendingCalls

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

// Counts an attempt to send the outstanding steps. After too many attempts, discards the rewards, since otherwise no further race
// could start.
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

// The player's profile on the server contains the last receipt, so the steps up to this receipt needn't be sent again.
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
  // Errors that mean that the server has failed, not that it has rejected the call.
  static constexpr int failures[] = {
      ErrorCode::UNKNOWN_ERROR, ErrorCode::DATABASE_UPDATING, ErrorCode::UNHANDLED_ERROR_EIGHT, ErrorCode::UNHANDLED_ERROR_ELEVEN};
  if (error == ErrorCode::SUCCESS) return Outcome::Accepted;
  const bool isUndecided = ErrorCode::IsClientError(error) || std::ranges::count(failures, error);
  return isUndecided ? Outcome::Undecided : Outcome::Rejected;
}

}  // namespace

// ---- outstanding steps of an earlier race

void RaceSettlement::StartSettling() {
  if (HasPendingCalls()) return;
  isResending = HasOutstandingSteps();  // also resets the flag after an error that wasn't reported to OnAnswer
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
  const Step step = std::exchange(ReceiptScope::pendingStep.value, Step::None);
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
  if (isResultRejected) RaceRecord::Delete();                        // if the result is rejected, the later steps are dropped, too
  else if (outcome != Outcome::Undecided) MarkReceiptDone(receipt);  // a rejected case isn't requested again

  if (!isResending) return;
  if (outcome != Outcome::Undecided) return engine::MainThread::Later(ContinueSending);
  isResending = false;
  if (!ErrorCode::IsClientError(error)) ShowUnhandledError("", error);  // client errors are shown by the call itself
}
