#pragma once
#include <array>
#include <cstdint>
#include <functional>
#include <initializer_list>
#include <string>
#include <vector>
#include "engine/core/Event.h"
#include "game/meta/cases/PendingCase.h"
#include "game/profile/Storage.h"
#include "game/profile/server/DServerCall.h"
#include "toolkit/framework/UIScreenType.h"

class DPrize;

struct SlotClaimOptions {
  bool rush = false;  // opens the case early, for gold
};
// The player's cases. Slot cases wait for one of the four slots, in which they open after some time or for gold; instant cases wait
// to be opened. The server owns all cases: every change is a server call whose response is parsed before the caller's callback
// runs. SetCaseAsPending requests a won case, and GoToCaseRevealScreen… shows it to the player.
class UserCaseData : public Storage {
 public:
  using Case = engine::Shared<PendingCase>;
  using Callback = delegateLoaded;
  using PendingCategory = PendingCase::PendingCategory;
  static constexpr int CaseSlotsMax = 4;

  static PendingCategory GetCaseCategory(eCaseType caseType) {
    if (caseType == eCaseType::Free) return PendingCategory::free;
    return DCase::IsInstantCase(caseType) ? PendingCategory::instant : PendingCategory::slot;
  }

  // ---- slots, indexed from 0; an invalid index counts as an empty slot
  Case GetSlotCase(int slot) const { return IsSlot(slot) ? slots[size_t(slot)].held : nullptr; }
  // In ticks; 0 if the slot's countdown hasn't started.
  int64_t GetTimeWhenSlotClaimable(int slot) const { return IsSlot(slot) ? slots[size_t(slot)].openTime : 0; }
  bool IsSlotFilled(int slot) const { return bool(GetSlotCase(slot)); }
  bool IsSlotActive(int slot) const { return GetTimeWhenSlotClaimable(slot) > 0; }
  bool IsSlotClaimable(int slot) const;  // its countdown has ended
  int NumberOfFilledSlots() const { return Count(&UserCaseData::IsSlotFilled); }
  bool AreAllCaseSlotsFull() const { return NumberOfFilledSlots() == CaseSlotsMax; }
  bool AreAllCaseSlotsEmpty() const { return !NumberOfFilledSlots(); }
  bool IsAnySlotCaseActive() const { return Count(&UserCaseData::IsSlotActive); }
  bool IsAnySlotCaseClaimable() const { return Count(&UserCaseData::IsSlotClaimable); }
  bool AreAllActiveSlotsClaimable() const { return Count(&UserCaseData::IsSlotActive) == Count(&UserCaseData::IsSlotClaimable); }

  // ---- pending cases
  bool AreAnySlotCasesPending() const { return !pendingSlotCases.empty(); }
  bool AreAnyInstantCasesPending() const { return !pendingInstantCases.empty(); }
  Case GetNextPendingSlotCase() const { return AreAnySlotCasesPending() ? pendingSlotCases.front() : nullptr; }
  // Returns a slot case that was won while all slots are full. The player has to decide what happens to it.
  Case GetCaseWithoutSlot() const { return AreAllCaseSlotsFull() ? GetNextPendingSlotCase() : nullptr; }
  Case GetNextPendingInstantCase() const { return AreAnyInstantCasesPending() ? pendingInstantCases.front() : nullptr; }
  // Changes only the local list, until the server's next response.
  bool RemovePendingSlotCase(const Case& pending) { return std::erase(pendingSlotCases, pending); }
  bool RemovePendingInstantCase(const Case& pending) { return std::erase(pendingInstantCases, pending); }
  int GetIndexForPendingCase(const Case& pending) const;  // index among the pending slot cases, or -1
  void ClearPendingSlotCases() { pendingSlotCases.clear(); }
  void ClearPendingInstantCases() { pendingInstantCases.clear(); }
  void ClearPendingCache();            // removes all pending cases, here and in the stored cache
  void OutputPendingCasesLog() const;  // for finding lost cases

  // ---- the next cases
  eCaseType GetNextSlotCaseType() const;  // the type that a Mystery case stands for
  Row<DCase> GetNextMissionCase() const;
  int GetNextMissionCaseStars() const;  // its price in stars
  bool IsMissionCaseClaimable() const;

  // ---- requesting a case
  void SetCaseAsPending(Row<DCase> dCase, const Callback& callback);
  void SetCaseAsPending(eCaseType caseType, const Callback& callback);
  void SetCaseAsPending(Row<DCase> dCase, const std::string& league, const Callback& callback);  // for a case won in a league
  void SetCaseAsPending(eCaseType caseType, const std::string& league, const Callback& callback);
  void GetCaseFromServer(Row<DCase> dCase, eCurrencyType currency, int cost, const Callback& callback);  // buys the case
  void SetMissionCaseAsPending(const Callback& callback);  // buys the next mission case for stars
  void SetCaseFromPrizeAsPending(int prizeID, Row<DPrize> prize, const Callback& callback);
  void IgnoreUnwantedCase(const Case& pending, const Callback& callback);
  Row<DServerCall> ClearPendingCase(const Callback& callback, const std::string& pendingID);
  Row<DServerCall> ClearSlotCase(const Callback& callback, int slotNumber);  // from 1
  // For automatic players in tests: discards pending slot cases while all slots are full. In the game, the player decides. Returns
  // null if there is nothing to discard.
  Row<DServerCall> DiscardExcessSlotCases(const Callback& callback);

  // ---- slots and opening. The contents are in GeneratedCase, which the rewards screen shows.
  void SetCaseInSlot(const Case& pending, const Callback& callback);
  void ActivateCaseSlot(int slot, const Callback& callback);  // starts its countdown
  void AttemptToReduceCaseTime(int slot, float hours, const Callback& callback);
  void AttemptToClaimSlot(int slot, const Callback& callback, SlotClaimOptions options = {});
  void AttemptToInstaClaimSlotCase(const Case& pending, const Callback& callback);  // opens it without a slot, for gold
  void ClaimInstantCase(const Case& pending, const Callback& callback);
  bool HasGeneratedCaseRewards() const { return generatedCase && generatedCase->GeneratedRewardData; }
  void ClearGeneratedCase();

  // ---- navigation to the screen that shows the cases, either the rewards or the slots, and then to `next`
  void GoToCaseRevealScreenForPendingCases(UIScreenType next = UIScreenType::None, const ScreenSwitchOptions& options = {});
  void GoToCaseRevealScreenForCaseRewards(UIScreenType next = UIScreenType::None, const ScreenSwitchOptions& options = {});
  void SetupCaseRevealRewards();
  engine::Event<> OnSlotCasesWon;  // raised instead of a screen change while the player is on the home screen, which has the slots

  // ---- server responses
  void ParseCasesData(Row<DServerCall> item, int error) { Parse(item, error); }
  // Parses a response in which the server has chosen the contents of the cases. With `delayed`, instant cases stay hidden until the
  // server reports them again.
  void ParseNewServerCasesData(Row<DServerCall> item, int error, bool delayed = false);
  size_t PendingDelayedCases() const { return pendingDelayedCases.size(); }
  void ClearPendingDelayedCases() { pendingDelayedCases.clear(); }
  void ParseStoreGeneratedCasesData(Row<DServerCall> item, int error);      // a case bought in the store
  void ParseStoreSlotGeneratedCasesData(Row<DServerCall> item, int error);  // a case opened in its slot
  static bool IsResyncError(int error);                                     // true if the local cases differ from the server's
  void ResyncCases(int error, const Callback& callback = {});

  void SetPendingCache() const;
  void SetSlotCache() const;
  void LoadLocalCache() override;
  void DeleteLocalCache() override;

  // ---- not called by the game yet
  eCaseType GetLastSlotCaseType() const;                  // the previous type in that order
  void SetVersusCaseAsPending(const Callback& callback);  // buys the same case, by the server call for versus races
  void SetCaseDelayedAsPending(Row<DCase> dCase, const Callback& callback) { SetCaseAsPending(dCase, callback); }
  void SetCaseDelayedAsPending(eCaseType caseType, const Callback& callback) { SetCaseAsPending(caseType, callback); }
  Case GeneratedCase() const { return generatedCase; }

 private:
  struct Slot {
    Case held;
    int64_t openTime = 0;
  };
  using Cases = std::vector<Case>;
  using Contents = std::array<engine::Value, 3>;  // items, parts and cars, for the server

  static bool IsSlot(int slot) { return slot >= 0 && slot < CaseSlotsMax; }
  int Count(bool (UserCaseData::*predicate)(int) const) const;
  int CheckSlot(int slot) const;  // SUCCESS if the slot holds a case
  void AddPending(const Case& pending) {
    Cases& list = pending->Case->IsInstantCase() ? pendingInstantCases : pendingSlotCases;
    list.push_back(pending);
  }

  static void DeletePendingCache();
  static void SetPendingCache(const char* key, std::initializer_list<const Cases*> lists);
  struct ParseOptions {
    bool generated;  // the server has chosen the contents of the cases
    bool canResync;  // an error leads to fetching all cases again
  };
  void Parse(Row<DServerCall> item, int error, ParseOptions options = {.generated = false, .canResync = true});
  void ParseSlots(const engine::Value::List& entries);
  void ParsePending(const engine::Value& data, bool generated);
  void TryParse(Row<DServerCall> item, const std::function<void(const engine::Value& data)>& parse, bool canResync = true);

  void RequestCase(Row<DServerCall> call, Row<DCase> dCase, engine::Value::List extraValues, const Callback& callback);
  void BuyCaseForStars(Row<DServerCall> call, const Callback& callback);
  void CallAndParse(Row<DServerCall> call, engine::Value::List values, const Callback& callback);
  void Claim(Row<DServerCall> call, engine::Value::List values, const Callback& callback);
  void ClaimFromSlot(Row<DServerCall> call, engine::Value::List values, const Case& opened, int cost, const Callback& callback);
  Contents GenerateContents(const Case& pending);

  std::array<Slot, CaseSlotsMax> slots;
  Cases pendingSlotCases;
  Cases pendingInstantCases;
  Cases pendingDelayedCases;
  Case generatedCase;
  int TotalSlotCasesClaimed = 0;
  int TotalMissionCasesClaimed = 0;
};
