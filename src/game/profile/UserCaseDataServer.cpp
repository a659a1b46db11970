#include "core/QuonLog.h"
#include "core/UnbiasedTime.h"
#include "engine/core/Frame.h"
#include "game/data/events/DPrize.h"
#include "game/data/sheets/common/CurrencyRewards.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/store/DCurrency.h"
#include "game/meta/cases/PendingRewards.h"
#include "game/meta/cases/RewardData.h"
#include "game/profile/DeprecatedCarsData.h"
#include "game/profile/UserCaseData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/UserMissionsData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/HideFlags.h"
#include "game/services/AnalyticsUtilities.h"

using Analytics::Utilities;
using engine::Value;
using Goal = DMission::eGoalCondition;

static Value Price(Row<DRewardable> currency, int cost) { return RewardData::CompileItemsForServer(currency, -cost); }

// ---- requesting a case

// extraValues: the call's parameters after the case's id, type and category.
void UserCaseData::RequestCase(Row<DServerCall> call, Row<DCase> dCase, Value::List extraValues, const Callback& callback) {
  const bool isNextInOrder = dCase->caseType == eCaseType::Mystery;
  if (isNextInOrder) dCase = DCase::GetCase(GetNextSlotCaseType());
  extraValues.insert(extraValues.begin(), {dCase->id, dCase->caseType, GetCaseCategory(dCase->caseType)});
  CallAndParse(call, std::move(extraValues), callback);
}

void UserCaseData::CallAndParse(Row<DServerCall> call, Value::List values, const Callback& callback) {
  call->Call(std::move(values), engine::To(this, [this, callback](Row<DServerCall> item, int error) {
    ParseCasesData(item, error);
    callback(item, error);
  }));
}

void UserCaseData::SetCaseAsPending(Row<DCase> dCase, const Callback& callback) {
  RequestCase(Data_Common::ServerCalls().caseSetPending(), dCase, {}, callback);
}

void UserCaseData::SetCaseAsPending(Row<DCase> dCase, const std::string& league, const Callback& callback) {
  RequestCase(Data_Common::ServerCalls().caseSetPending(), dCase, {league}, callback);
}

void UserCaseData::SetCaseAsPending(eCaseType caseType, const Callback& callback) {
  SetCaseAsPending(DCase::GetCase(caseType), callback);
}

void UserCaseData::SetCaseAsPending(eCaseType caseType, const std::string& league, const Callback& callback) {
  SetCaseAsPending(DCase::GetCase(caseType), league, callback);
}

void UserCaseData::SetCaseFromPrizeAsPending(int prizeID, Row<DPrize> prize, const Callback& callback) {
  RequestCase(Data_Common::ServerCalls().caseSetPendingPrize(), prize->Case(), {prizeID},
      engine::To(this, [prizeID, callback](Row<DServerCall> item, int error) {
        if (error == ErrorCode::SUCCESS) User().SetPrizeCaseAddedToPending(prizeID);
        callback(item, error);
      }));
}

// ---- buying a case

void UserCaseData::GetCaseFromServer(Row<DCase> dCase, eCurrencyType currency, int cost, const Callback& callback) {
  const Value noLeague;
  const Value price = Price(DRewardable::GetRewardForCurrency(currency), cost);
  const Callback onBought(this, [callback](Row<DServerCall> item, int error) {
    const bool isRepeated = !User().InventoryData().ParseInventoryItemsChanged(item, error);
    if (!isRepeated) callback(item, error);  // otherwise a popup offers the missing currency first
  });
  RequestCase(Data_Common::ServerCalls().caseSetPending(), dCase, {noLeague, price}, onBought);
}

void UserCaseData::SetMissionCaseAsPending(const Callback& callback) {
  BuyCaseForStars(Data_Common::ServerCalls().caseSetPendingMission(), callback);
}

void UserCaseData::BuyCaseForStars(Row<DServerCall> call, const Callback& callback) {
  const Value price = Price(Data_Common::CurrencyRewards().Star(), GetNextMissionCaseStars());
  const Callback onBought(this, [callback](Row<DServerCall> item, int error) {
    // Stars can't be bought, so the inventory only updates their number, and never offers missing stars.
    if (error == ErrorCode::SUCCESS) User().InventoryData().ParseInventoryItemsChanged(item, error);
    callback(item, error);
  });
  RequestCase(call, GetNextMissionCase(), {price}, onBought);
}

// ---- discarding a case

void UserCaseData::IgnoreUnwantedCase(const Case& pending, const Callback& callback) {
  ClearPendingCase(callback, pending->PendingID);
}

Row<DServerCall> UserCaseData::ClearPendingCase(const Callback& callback, const std::string& pendingID) {
  const Row<DServerCall> call = Data_Common::ServerCalls().caseClearPending();
  CallAndParse(call, {pendingID}, callback);
  return call;
}

// ---- slots

static int ServerSlot(int slot) { return slot + 1; }  // the server counts slots from 1

int UserCaseData::CheckSlot(int slot) const {
  if (!IsSlot(slot)) return ErrorCode::CASE_INDEX_INVALID;
  return IsSlotFilled(slot) ? ErrorCode::SUCCESS : ErrorCode::CASE_INDEX_EMPTY;
}

// The id of the case is stored before the call, so that the case isn't put into two slots if the response gets lost.
void UserCaseData::SetCaseInSlot(const Case& pending, const Callback& callback) {
  if (Get("caseSetSlot", "") == pending->PendingID) {
    QuonLog::LogError("The case is already in a slot: " + pending->PendingID);
    ClearPendingCache();  // the cache is out of date, since it still lists the case as pending
    return callback(nullptr, ErrorCode::PENDING_CASE_INVALID_CLEAR);
  }
  Set("caseSetSlot", pending->PendingID);
  const Callback onSet(this, [this, callback](Row<DServerCall> item, int error) {
    if (error != ErrorCode::SUCCESS) ClearGeneratedCase();  // also clears the stored id, so that the player can try again
    callback(item, error);
  });
  CallAndParse(Data_Common::ServerCalls().caseSetSlot(), {pending->PendingID}, onSet);
}

void UserCaseData::ActivateCaseSlot(int slot, const Callback& callback) {
  if (const int error = CheckSlot(slot); error != ErrorCode::SUCCESS) return callback(nullptr, error);
  if (IsSlotActive(slot)) return callback(nullptr, ErrorCode::SLOT_CASE_ALREADY_ACTIVE_SLOT);
  CallAndParse(Data_Common::ServerCalls().caseActivateSlot(), {ServerSlot(slot), GetSlotCase(slot)->specificCaseID}, callback);
}

void UserCaseData::AttemptToReduceCaseTime(int slot, float hours, const Callback& callback) {
  if (const int error = CheckSlot(slot); error != ErrorCode::SUCCESS) return callback(nullptr, error);
  // The caller reports errors. ParseCasesData would also load all cases again, and leave the tab with the slots.
  const Callback onReduced(this, [this, callback](Row<DServerCall> item, int error) {
    if (error == ErrorCode::SUCCESS) ParseCasesData(item, error);
    callback(item, error);
  });
  Data_Common::ServerCalls().caseUpdateTimingSlot()->Call(
      Value::List{ServerSlot(slot), GetSlotCase(slot)->specificCaseID, hours}, onReduced);
}

// ---- opening

Value::List UserCaseData::GenerateContents(const Case& pending) {
  pending->GenerateCaseRewards();
  generatedCase = pending;
  const auto contents = pending->GeneratedRewardData->CompileRewardsForServer();
  return {contents.items, contents.carParts, contents.newCars};  // in the order of the calls' parameters
}

// Sends a call that opens a case. The response has the player's new possessions.
void UserCaseData::SendOpening(Row<DServerCall> call, Value::List values, const Callback& callback) {
  call->Call(std::move(values), engine::To(this, [this, callback](Row<DServerCall> item, int error) {
    if (!User().InventoryData().ParseInventoryItemsChanged(item, error)) return;  // the player is offered the missing currency
    if (error == ErrorCode::SUCCESS) ParseCasesData(item, error);
    else ClearGeneratedCase();
    callback(item, error);
  }));
}

// Returns the waiting time of a case whose countdown hasn't started, in ticks. Parts of an hour don't count, so a case that takes
// less than an hour has the minimum price.
static int64_t OpeningDuration(const PendingCase& pending) {
  constexpr int64_t ticksPerHour = 3600 * engine::Clock::TicksPerSecond;
  return int64_t(pending.Case->timeToOpen) * ticksPerHour;
}

void UserCaseData::AttemptToClaimSlot(int slot, const Callback& callback, SlotClaimOptions options) {
  if (const int error = CheckSlot(slot); error != ErrorCode::SUCCESS) return callback(nullptr, error);
  const Case held = GetSlotCase(slot);
  const int cost = options.rush ? RushPrice(slot) : 0;
  OpenSlotCase(Data_Common::ServerCalls().caseClaimSlot(), {ServerSlot(slot), held->Case->id}, held, cost, callback);
}

int UserCaseData::RushPrice(int slot) const {
  const int64_t countdown = GetTimeWhenSlotClaimable(slot) - UnbiasedTime::Now();
  return DRewardable::CalculateRushCost(IsSlotActive(slot) ? countdown : OpeningDuration(*GetSlotCase(slot)));
}

int UserCaseData::PriceWithoutSlot(const Case& pending) { return DRewardable::CalculateRushCost(OpeningDuration(*pending)); }

void UserCaseData::AttemptToInstaClaimSlotCase(const Case& pending, const Callback& callback) {
  OpenSlotCase(Data_Common::ServerCalls().caseInstaClaimSlot(), {pending->PendingID, pending->Case->id, /*instaClaim=*/true},
      pending, PriceWithoutSlot(pending), callback);
}

// Opens a case from or for a slot. cost: gold; 0 if the case has waited long enough.
void UserCaseData::OpenSlotCase(Row<DServerCall> call, Value::List values, const Case& opened, int cost, const Callback& callback) {
  // These calls expect a positive price. All other calls expect a negative change of the inventory.
  values.push_back(cost ? RewardData::CompileItemsForServer(Data_Common::CurrencyRewards().Gold(), cost) : Value());
  for (const Value& contents : GenerateContents(opened)) values.push_back(contents);
  SendOpening(call, std::move(values), engine::To(this, [this, cost, callback](Row<DServerCall> item, int error) {
    if (error == ErrorCode::SUCCESS) {
      // The opening screen logs an event with these transaction values.
      Utilities::ClearTransactionCounts();
      Utilities::TRANSACTION_GOLD = cost;
      User().MissionsData().IncrementMissionProgress(Goal::OpenCase);
    }
    const bool isSlotOutOfSync = error == ErrorCode::SLOT_CASES_SLOT_ALREADY_ACTIVE || error == ErrorCode::SLOT_CASE_SLOT_EMPTY;
    if (isSlotOutOfSync) RestartWithServerCases(error);
    callback(item, error);
  }));
}

void UserCaseData::RestartWithServerCases(int error) {
  HideFlags::RequestSection("hideCases");  // the next session start sends all cases, in case ResyncCases fails
  ResyncCases(error);
  UIScreenManager::SwitchScreen(UIScreenType::Startup, {.forceIfTransitioning = true, .recordScreenHistory = false});
}

// Other servers than the game's own keep the compensation for withdrawn cars pending, until the game clears it.
static void ClearCompensation(const std::string& openedID) {
  const auto withdrawnCars = Storage::User().GarageData().DeprecatedCarsData();
  const bool isCompensation = withdrawnCars && withdrawnCars->PendingCaseID() == openedID;
  if (isCompensation) Data_Common::ServerCalls().caseClearPending()->Call(Value::List{openedID});
}

void UserCaseData::ClaimInstantCase(const Case& pending, const Callback& callback) {
  if (!pending) return callback(nullptr, ErrorCode::CASE_INDEX_INVALID);
  const bool isForStars = pending->Case->caseType == eCaseType::MissionsStar;
  const Callback onClaimed(this, [id = pending->PendingID, isForStars, callback](Row<DServerCall> item, int error) {
    if (error == ErrorCode::SUCCESS) {
      ClearCompensation(id);
      if (isForStars) User().MissionsData().IncrementMissionProgress(Goal::OpenMissionCase);
    }
    callback(item, error);
  });

  const bool isChosenByServer = pending->HasGenerated;
  if (isChosenByServer) {
    generatedCase = pending;
    SendOpening(Data_Common::ServerCalls().caseOpenPending(), {pending->PendingID}, onClaimed);
  } else {
    Value::List values = GenerateContents(pending);
    values.insert(values.begin(), pending->PendingID);
    SendOpening(Data_Common::ServerCalls().caseClaimInstant(), std::move(values), onClaimed);
  }
}

void UserCaseData::SetupCaseRevealRewards() { PendingRewards::SetupRewards(generatedCase); }

// ---- navigation

void UserCaseData::GoToCaseRevealScreenForPendingCases(UIScreenType next, const ScreenSwitchOptions& options) {
  if (AreAnyInstantCasesPending()) PendingRewards::OpenWithNavigationTarget(next, options);
  else if (AreAnySlotCasesPending()) ShowSlots(options);
  ClearGeneratedCase();
}

void UserCaseData::GoToCaseRevealScreenForCaseRewards(UIScreenType next, const ScreenSwitchOptions& options) {
  const bool hasNothingToReveal = !AreAnyInstantCasesPending() && !HasGeneratedCaseRewards();
  if (hasNothingToReveal) return GoToCaseRevealScreenForPendingCases(next, options);
  SetupCaseRevealRewards();
  PendingRewards::OpenWithNavigationTarget(next, options);
  ClearGeneratedCase();
}

void UserCaseData::ShowSlots(const ScreenSwitchOptions& options) {
  if (UIScreenManager::CurrentScreen() == UIScreenType::Home) return OnSlotCasesWon();
  ScreenSwitchOptions homeOptions = options;
  homeOptions.customHistoryTag.reset();  // the tag is meant for the rewards screen
  UIScreenManager::SwitchScreen(UIScreenType::Home, homeOptions);
}

// ---- not called by the game yet

void UserCaseData::SetVersusCaseAsPending(const Callback& callback) {
  BuyCaseForStars(Data_Common::ServerCalls().caseSetPendingVersus(), callback);
}

Row<DServerCall> UserCaseData::ClearSlotCase(const Callback& callback, int slotNumber) {
  const Row<DServerCall> call = Data_Common::ServerCalls().caseClearSlot();
  CallAndParse(call, {slotNumber}, callback);
  return call;
}

Row<DServerCall> UserCaseData::DiscardExcessSlotCases(const Callback& callback) {
  if (!AreAnySlotCasesPending() || !AreAllCaseSlotsFull()) {
    callback(nullptr, ErrorCode::SUCCESS);
    return nullptr;
  }
  const Case excessCase = GetNextPendingSlotCase();
  const Callback onDiscarded(this, [this, excessCase, callback](Row<DServerCall> item, int error) {
    if (error != ErrorCode::SUCCESS) return ResyncCases(error, callback);
    RemovePendingSlotCase(excessCase);
    ParseCasesData(item, error);
    DiscardExcessSlotCases(callback);  // discards the next case
  });
  const Row<DServerCall> call = Data_Common::ServerCalls().caseClearPending();
  call->Call(Value::List{excessCase->PendingID}, onDiscarded);
  return call;
}
