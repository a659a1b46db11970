#include "core/QuonLog.h"
#include "core/UnbiasedTime.h"
#include "game/data/events/DPrize.h"
#include "game/data/sheets/common/CurrencyRewards.h"
#include "game/data/sheets/common/InstantCases.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/sheets/ui/MessagePopup.h"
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
#include "game/profile/server/UnhandledError.h"
#include "game/services/AnalyticsUtilities.h"
#include "game/services/DeepLinkingHelper.h"
#include "toolkit/framework/HomeHistoryTag.h"

using Analytics::Utilities;
using engine::Value;
using Goal = DMission::eGoalCondition;

static Value Price(Row<DRewardable> currency, int cost) { return RewardData::CompileItemsForServer(currency, -cost); }

// ---- requesting a case

void UserCaseData::RequestCase(Row<DServerCall> call, Row<DCase> dCase, Value::List extraValues, const Callback& callback) {
  if (dCase->caseType == eCaseType::Mystery) dCase = DCase::GetCase(GetNextSlotCaseType());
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
  SetCaseAsPending(DCase::GetCase(caseType == eCaseType::Mystery ? GetNextSlotCaseType() : caseType), callback);
}
void UserCaseData::SetCaseAsPending(eCaseType caseType, const std::string& league, const Callback& callback) {
  SetCaseAsPending(DCase::GetCase(caseType == eCaseType::Mystery ? GetNextSlotCaseType() : caseType), league, callback);
}
void UserCaseData::GetCaseFromServer(Row<DCase> dCase, eCurrencyType currency, int cost, const Callback& callback) {
  RequestCase(Data_Common::ServerCalls().caseSetPending(), dCase,
      {/*caseLeague=*/nullptr, Price(DRewardable::GetRewardForCurrency(currency), cost)},
      engine::To(this, [callback](Row<DServerCall> item, int error) {
        if (User().InventoryData().ParseInventoryItemsChanged(item, error)) callback(item, error);
      }));
}

void UserCaseData::SetMissionCaseAsPending(const Callback& callback) {
  BuyCaseForStars(Data_Common::ServerCalls().caseSetPendingMission(), callback);
}
void UserCaseData::SetVersusCaseAsPending(const Callback& callback) {
  BuyCaseForStars(Data_Common::ServerCalls().caseSetPendingVersus(), callback);
}
void UserCaseData::BuyCaseForStars(Row<DServerCall> call, const Callback& callback) {
  RequestCase(call, GetNextMissionCase(), {Price(Data_Common::CurrencyRewards().Star(), GetNextMissionCaseStars())},
      engine::To(this, [callback](Row<DServerCall> item, int error) {
        if (error == ErrorCode::SUCCESS) User().InventoryData().ParseInventoryItemsChanged(item, error);  // updates the stars
        callback(item, error);
      }));
}
void UserCaseData::SetCaseFromPrizeAsPending(int prizeID, Row<DPrize> prize, const Callback& callback) {
  RequestCase(Data_Common::ServerCalls().caseSetPendingPrize(), prize->Case(), {prizeID},
      engine::To(this, [prizeID, callback](Row<DServerCall> item, int error) {
        if (error == ErrorCode::SUCCESS) User().SetPrizeCaseAddedToPending(prizeID);
        callback(item, error);
      }));
}

void UserCaseData::IgnoreUnwantedCase(const Case& pending, const Callback& callback) {
  ClearPendingCase(callback, pending->PendingID);
}

Row<DServerCall> UserCaseData::ClearPendingCase(const Callback& callback, const std::string& pendingID) {
  const Row<DServerCall> call = Data_Common::ServerCalls().caseClearPending();
  CallAndParse(call, {pendingID}, callback);
  return call;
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
  const Row<DServerCall> call = Data_Common::ServerCalls().caseClearPending();
  call->Call(Value::List{excessCase->PendingID}, engine::To(this, [this, excessCase, callback](Row<DServerCall> item, int error) {
    if (error != ErrorCode::SUCCESS) return ResyncCases(error, callback);
    RemovePendingSlotCase(excessCase);
    ParseCasesData(item, error);
    DiscardExcessSlotCases(callback);
  }));
  return call;
}

// ---- slots

int UserCaseData::CheckSlot(int slot) const {
  if (!IsSlot(slot)) return ErrorCode::CASE_INDEX_INVALID;
  return IsSlotFilled(slot) ? ErrorCode::SUCCESS : ErrorCode::CASE_INDEX_EMPTY;
}

void UserCaseData::SetCaseInSlot(const Case& pending, const Callback& callback) {
  if (Get("caseSetSlot", "") == pending->PendingID) {  // a repeated request, so the cached list is stale
    QuonLog::LogError("The case is already in a slot: " + pending->PendingID);
    callback(nullptr, ErrorCode::PENDING_CASE_INVALID_CLEAR);
    return ClearPendingCache();
  }
  Set("caseSetSlot", pending->PendingID);
  Data_Common::ServerCalls().caseSetSlot()->Call(
      Value::List{pending->PendingID}, engine::To(this, [this, callback](Row<DServerCall> item, int error) {
        if (error == ErrorCode::SUCCESS) ParseCasesData(item, error);
        else ClearGeneratedCase();
        callback(item, error);
      }));
}

void UserCaseData::ActivateCaseSlot(int slot, const Callback& callback) {
  if (const int error = CheckSlot(slot); error != ErrorCode::SUCCESS) return callback(nullptr, error);
  if (IsSlotActive(slot)) return callback(nullptr, ErrorCode::SLOT_CASE_ALREADY_ACTIVE_SLOT);
  CallAndParse(Data_Common::ServerCalls().caseActivateSlot(), {slot + 1, GetSlotCase(slot)->specificCaseID}, callback);
}

void UserCaseData::AttemptToReduceCaseTime(int slot, float hours, const Callback& callback) {
  if (const int error = CheckSlot(slot); error != ErrorCode::SUCCESS) return callback(nullptr, error);
  Data_Common::ServerCalls().caseUpdateTimingSlot()->Call(Value::List{slot + 1, GetSlotCase(slot)->specificCaseID, hours},
      engine::To(this, [this, callback](Row<DServerCall> item, int error) {
        if (error == ErrorCode::SUCCESS) ParseCasesData(item, error);
        callback(item, error);
      }));
}

// ---- opening

UserCaseData::Contents UserCaseData::GenerateContents(const Case& pending) {
  pending->GenerateCaseRewards();
  generatedCase = pending;
  Value items, cars, parts;
  pending->GeneratedRewardData->CompileRewardsForServer(items, cars, parts);
  return {items, parts, cars};
}

void UserCaseData::Claim(Row<DServerCall> call, Value::List values, const Callback& callback) {
  call->Call(std::move(values), engine::To(this, [this, callback](Row<DServerCall> item, int error) {
    if (!User().InventoryData().ParseInventoryItemsChanged(item, error)) return;  // the player is offered the missing currency
    if (error == ErrorCode::SUCCESS) ParseCasesData(item, error);
    else ClearGeneratedCase();
    callback(item, error);
  }));
}

// Returns the ticks that the case takes to open, in whole hours. A case that takes less than one costs the minimum in any case.
static int64_t OpeningDuration(const PendingCase& pending) {
  constexpr int64_t ticksPerHour = 3600 * engine::Clock::TicksPerSecond;
  return int64_t(pending.Case->timeToOpen) * ticksPerHour;
}

void UserCaseData::AttemptToClaimSlot(int slot, const Callback& callback, SlotClaimOptions options) {
  if (const int error = CheckSlot(slot); error != ErrorCode::SUCCESS) return callback(nullptr, error);
  const Case held = GetSlotCase(slot);
  int cost = 0;
  if (options.rush) {
    const int64_t countdown = GetTimeWhenSlotClaimable(slot) - UnbiasedTime::Now();
    cost = DRewardable::CalculateRushCost(IsSlotActive(slot) ? countdown : OpeningDuration(*held));
  }
  ClaimFromSlot(Data_Common::ServerCalls().caseClaimSlot(), {slot + 1, held->Case->id}, held, cost, callback);
}
void UserCaseData::AttemptToInstaClaimSlotCase(const Case& pending, const Callback& callback) {
  ClaimFromSlot(Data_Common::ServerCalls().caseInstaClaimSlot(), {pending->PendingID, pending->Case->id, /*instaClaim=*/true},
      pending, DRewardable::CalculateRushCost(OpeningDuration(*pending)), callback);
}

void UserCaseData::ClaimFromSlot(
    Row<DServerCall> call, Value::List values, const Case& opened, int cost, const Callback& callback) {
  const Contents contents = GenerateContents(opened);
  values.push_back(cost ? RewardData::CompileItemsForServer(Data_Common::CurrencyRewards().Gold(), cost) : Value());
  values.insert(values.end(), contents.begin(), contents.end());
  Claim(call, std::move(values), engine::To(this, [this, cost, callback](Row<DServerCall> item, int error) {
    if (error == ErrorCode::SUCCESS) {
      Utilities::ClearTransactionCounts();
      Utilities::TRANSACTION_GOLD = cost;
      User().MissionsData().IncrementMissionProgress(Goal::OpenCase);
    } else if (error == ErrorCode::SLOT_CASES_SLOT_ALREADY_ACTIVE || error == ErrorCode::SLOT_CASE_SLOT_EMPTY) {
      HideFlags::RequestSection("hideCases");  // restarts with the server's cases
      ResyncCases(error);
      UIScreenManager::SwitchScreen(UIScreenType::Startup, {.forceIfTransitioning = true, .recordScreenHistory = false});
    }
    callback(item, error);
  }));
}

void UserCaseData::ClaimInstantCase(const Case& pending, const Callback& callback) {
  if (!pending) return callback(nullptr, ErrorCode::CASE_INDEX_INVALID);
  const bool isForStars = pending->Case->caseType == eCaseType::MissionsStar;
  const Callback onClaimed(this, [id = pending->PendingID, isForStars, callback](Row<DServerCall> item, int error) {
    const auto deprecated = User().GarageData().DeprecatedCarsData();
    if (error == ErrorCode::SUCCESS && deprecated && deprecated->PendingCaseID() == id)
      Data_Common::ServerCalls().caseClearPending()->Call(Value::List{id});
    if (error == ErrorCode::SUCCESS && isForStars) User().MissionsData().IncrementMissionProgress(Goal::OpenMissionCase);
    callback(item, error);
  });
  if (pending->HasGenerated) {
    generatedCase = pending;
    return Claim(Data_Common::ServerCalls().caseOpenPending(), {pending->PendingID}, onClaimed);
  }
  const auto [items, parts, cars] = GenerateContents(pending);
  Claim(Data_Common::ServerCalls().caseClaimInstant(), {pending->PendingID, items, parts, cars}, onClaimed);
}

// ---- navigation

void UserCaseData::SetupCaseRevealRewards() { PendingRewards::SetupRewards(generatedCase); }

void UserCaseData::GoToCaseRevealScreenForPendingCases(UIScreenType next, const ScreenSwitchOptions& options) {
  if (AreAnyInstantCasesPending()) PendingRewards::OpenWithNavigationTarget(next, options);
  else if (AreAnySlotCasesPending()) {
    if (UIScreenManager::CurrentScreen() == UIScreenType::Home) OnSlotCasesWon();
    else {
      ScreenSwitchOptions homeOptions = options;
      homeOptions.customHistoryTag.reset();  // it is meant for the rewards screen
      UIScreenManager::SwitchScreen(UIScreenType::Home, homeOptions);
    }
  }
  ClearGeneratedCase();
}
void UserCaseData::GoToCaseRevealScreenForCaseRewards(UIScreenType next, const ScreenSwitchOptions& options) {
  if (!AreAnyInstantCasesPending() && !HasGeneratedCaseRewards()) return GoToCaseRevealScreenForPendingCases(next, options);
  SetupCaseRevealRewards();
  PendingRewards::OpenWithNavigationTarget(next, options);
  ClearGeneratedCase();
}

// ---- resynchronisation when the local cases differ from the server's

bool UserCaseData::IsResyncError(int error) {
  constexpr int errors[] = {ErrorCode::SLOT_CASES_ALL_SLOTS_FULL, ErrorCode::SLOT_CASES_SLOT_ALREADY_ACTIVE,
      ErrorCode::PENDING_CASE_INVALID, ErrorCode::PENDING_INSTANT_CASE_ID_INVALID, ErrorCode::PENDING_CASE_ID_INVALID,
      ErrorCode::SLOT_CASE_SLOT_EMPTY, ErrorCode::SLOT_CASE_ID_INVALID, ErrorCode::CLEARING_PENDING_CASE_ID_INVALID};
  return std::ranges::count(errors, error);
}

void UserCaseData::ResyncCases(int error, const Callback& callback) {
  ShowUnhandledError("Cases out of sync. Will be resynced", error, {.altMessage = Data_UI::MessagePopup().Error_Sync_Dev()});
  Data_Common::ServerCalls().caseGetAll()->Call(
      Value::List{}, engine::To(this, [this, callback](Row<DServerCall> item, int responseError) {
        Parse(item, responseError, {.generated = false, .canResync = false});
        callback(item, responseError);
        if (UIScreenManager::CurrentScreen() == UIScreenType::Home)
          DeepLinkingHelper::DeepLinkToScreen(UIScreenType::Home, HomeHistoryTag{MainNavModules::Store});
      }));
}
