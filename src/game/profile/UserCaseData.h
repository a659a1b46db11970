#pragma once
#include <array>
#include <cstdint>
#include <functional>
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

// The player's cases. A case that the player wins is pending at first. An instant case can then be opened at once; a slot case goes
// into one of the four slots, where it opens after some time or for gold:
//   SetCaseAsPending → ClaimInstantCase
//   SetCaseAsPending → SetCaseInSlot → ActivateCaseSlot → AttemptToClaimSlot
// The server owns all cases: every change is a server call. The response is parsed before the caller's callback runs.
//   UserCaseData.cpp          lookups and local cache
//   UserCaseDataParsing.cpp   server responses
//   UserCaseDataServer.cpp    server calls and navigation
class UserCaseData : public Storage {
 public:
  using Case = engine::Shared<PendingCase>;
  using Callback = delegateLoaded;  // takes the call or null, and ErrorCode::SUCCESS or the error
  using PendingCategory = PendingCase::PendingCategory;
  static constexpr int CaseSlotsMax = 4;

  static PendingCategory GetCaseCategory(eCaseType caseType) {
    if (caseType == eCaseType::Free) return PendingCategory::free;
    return DCase::IsInstantCase(caseType) ? PendingCategory::instant : PendingCategory::slot;
  }

  // ---- slots, indexed from 0; an invalid index counts as an empty slot. A slot is filled, then active while its countdown runs,
  // then claimable as well.
  Case GetSlotCase(int slot) const { return IsSlot(slot) ? slots[size_t(slot)].held : nullptr; }
  // In ticks; 0 if the slot's countdown hasn't started.
  int64_t GetTimeWhenSlotClaimable(int slot) const { return IsSlot(slot) ? slots[size_t(slot)].openTime : 0; }
  bool IsSlotFilled(int slot) const { return bool(GetSlotCase(slot)); }
  bool IsSlotActive(int slot) const { return GetTimeWhenSlotClaimable(slot) > 0; }
  bool IsSlotClaimable(int slot) const;
  int NumberOfFilledSlots() const { return CountSlots(&UserCaseData::IsSlotFilled); }
  bool AreAllCaseSlotsFull() const { return NumberOfFilledSlots() == CaseSlotsMax; }
  bool AreAllCaseSlotsEmpty() const { return !NumberOfFilledSlots(); }
  bool IsAnySlotCaseActive() const { return CountSlots(&UserCaseData::IsSlotActive); }
  bool IsAnySlotCaseClaimable() const { return CountSlots(&UserCaseData::IsSlotClaimable); }
  bool AreAllActiveSlotsClaimable() const {
    return CountSlots(&UserCaseData::IsSlotActive) == CountSlots(&UserCaseData::IsSlotClaimable);
  }

  // ---- pending cases
  bool AreAnySlotCasesPending() const { return !pendingSlotCases.empty(); }
  bool AreAnyInstantCasesPending() const { return !pendingInstantCases.empty(); }
  Case GetNextPendingSlotCase() const { return AreAnySlotCasesPending() ? pendingSlotCases.front() : nullptr; }
  Case GetNextPendingInstantCase() const { return AreAnyInstantCasesPending() ? pendingInstantCases.front() : nullptr; }
  // Returns a slot case that was won while all slots are full. The player has to decide what happens to it.
  Case GetCaseWithoutSlot() const { return AreAllCaseSlotsFull() ? GetNextPendingSlotCase() : nullptr; }
  // These functions change only the local lists, until the server's next response. They return false if the case isn't pending.
  bool RemovePendingSlotCase(const Case& pending) { return std::erase(pendingSlotCases, pending) > 0; }
  bool RemovePendingInstantCase(const Case& pending) { return std::erase(pendingInstantCases, pending) > 0; }
  void ClearPendingCache();  // empties both lists and their cache; calls ClearGeneratedCase, too

  // ---- the next cases
  // The type of the next slot case that the player wins, in the order of SlotCaseOrder.tsv. Sheets call this type Mystery.
  eCaseType GetNextSlotCaseType() const;
  Row<DCase> GetNextMissionCase() const;
  int GetNextMissionCaseStars() const;  // its price in stars
  bool IsMissionCaseClaimable() const;

  // ---- getting a case, which is pending afterwards
  // The player has won a case, given as a row or by its type. league: where it was won, on which the league's bonus depends.
  void SetCaseAsPending(Row<DCase> dCase, const Callback& callback);
  void SetCaseAsPending(eCaseType caseType, const Callback& callback);
  void SetCaseAsPending(Row<DCase> dCase, const std::string& league, const Callback& callback);
  void SetCaseAsPending(eCaseType caseType, const std::string& league, const Callback& callback);
  void SetCaseFromPrizeAsPending(int prizeID, Row<DPrize> prize, const Callback& callback);
  // The player buys a case: the next mission case, for stars, or the given one.
  void SetMissionCaseAsPending(const Callback& callback);
  void GetCaseFromServer(Row<DCase> dCase, eCurrencyType currency, int cost, const Callback& callback);

  void IgnoreUnwantedCase(const Case& pending, const Callback& callback);  // discards a pending case

  // ---- putting a case into a slot
  void SetCaseInSlot(const Case& pending, const Callback& callback);
  void ActivateCaseSlot(int slot, const Callback& callback);                      // starts its countdown
  void AttemptToReduceCaseTime(int slot, float hours, const Callback& callback);  // after watching an advert

  // ---- opening a case. The game draws its contents, unless the server has chosen them. The opened case is the generated case
  // until SetupCaseRevealRewards has handed it to the rewards screen, and ClearGeneratedCase is called.
  void AttemptToClaimSlot(int slot, const Callback& callback, SlotClaimOptions options = {});
  void AttemptToInstaClaimSlotCase(const Case& pending, const Callback& callback);  // opens a slot case without a slot, for gold
  static int PriceWithoutSlot(const Case& pending);                                 // price of AttemptToInstaClaimSlotCase in gold
  void ClaimInstantCase(const Case& pending, const Callback& callback);
  bool HasGeneratedCaseRewards() const { return generatedCase && generatedCase->GeneratedRewardData; }
  void SetupCaseRevealRewards();
  // Also clears the record of the case that was last put into a slot: SetCaseInSlot refuses to send the same case twice.
  void ClearGeneratedCase();

  // ---- navigation. next: the screen after the rewards screen
  // Opens the rewards screen if there are pending instant cases, otherwise the home screen with the slots.
  void GoToCaseRevealScreenForPendingCases(UIScreenType next = UIScreenType::None, const ScreenSwitchOptions& options = {});
  // The same, but first shows the contents of the case that was just opened, if any.
  void GoToCaseRevealScreenForCaseRewards(UIScreenType next = UIScreenType::None, const ScreenSwitchOptions& options = {});
  engine::Event<> OnSlotCasesWon;  // raised instead of a screen change while the player is on the home screen, which has the slots

  // ---- server responses
  void ParseCasesData(Row<DServerCall> item, int error);
  // For calls that add a case whose contents the server has chosen. This case becomes the generated case.
  void ParseNewServerCasesData(Row<DServerCall> item, int error);
  static bool IsResyncError(int error);                        // true if the local cases differ from the server's
  void ResyncCases(int error, const Callback& callback = {});  // informs the player, and fetches all cases again

  void LoadLocalCache() override;
  void DeleteLocalCache() override;

  // ---- not called by the game yet
  Case GeneratedCase() const { return generatedCase; }
  eCaseType GetLastSlotCaseType() const;                  // the type of the slot case before GetNextSlotCaseType()
  int GetIndexForPendingCase(const Case& pending) const;  // index among the pending slot cases, or -1
  void OutputPendingCasesLog() const;                     // for finding lost cases
  void ClearPendingSlotCases() { pendingSlotCases.clear(); }
  void ClearPendingInstantCases() { pendingInstantCases.clear(); }
  void SetVersusCaseAsPending(const Callback& callback);  // buys the same case as SetMissionCaseAsPending, after versus races
  void SetCaseDelayedAsPending(Row<DCase> dCase, const Callback& callback) { SetCaseAsPending(dCase, callback); }
  void SetCaseDelayedAsPending(eCaseType caseType, const Callback& callback) { SetCaseAsPending(caseType, callback); }
  Row<DServerCall> ClearPendingCase(const Callback& callback, const std::string& pendingID);  // the same as IgnoreUnwantedCase
  Row<DServerCall> ClearSlotCase(const Callback& callback, int slotNumber);  // slotNumber: from 1, as the server counts
  // For automatic players in tests: discards pending slot cases while all slots are full. In the game, the player decides. Returns
  // null if there is nothing to discard.
  Row<DServerCall> DiscardExcessSlotCases(const Callback& callback);
  void ParseStoreGeneratedCasesData(Row<DServerCall> item, int error);      // a case bought in the store
  void ParseStoreSlotGeneratedCasesData(Row<DServerCall> item, int error);  // a case opened in its slot
  // The same as ParseNewServerCasesData, but instant cases stay hidden until the server reports them again.
  void ParseNewDelayedServerCasesData(Row<DServerCall> item, int error);
  size_t PendingDelayedCases() const { return pendingDelayedCases.size(); }
  void ClearPendingDelayedCases() { pendingDelayedCases.clear(); }

 private:
  struct Slot {
    Case held;
    int64_t openTime = 0;  // ticks; 0: its countdown hasn't started
  };
  using Cases = std::vector<Case>;

  // ---- slots and lists
  static constexpr const char* idInSlot = "SLOT";  // stands for the pending id of a case in a slot, which no longer has one
  static bool IsSlot(int slot) { return slot >= 0 && slot < CaseSlotsMax; }
  int CountSlots(bool (UserCaseData::*predicate)(int slot) const) const;
  Cases AllPending() const;  // the slot cases, then the instant cases
  void AddPending(const Case& pending);
  void ClearPendingLists();

  // ---- local cache
  void SetSlotCache() const;
  static Slot LoadSlot(int slot, int64_t openTime);
  static void DeleteSlotCache();
  void SetPendingCache() const;
  static void SetPendingCache(const char* key, const Cases& cases);
  void LoadPendingCases();
  static Case LoadPendingCase(const std::string& id);  // null if this version of the game doesn't have the case
  static void DeletePendingCache();

  // ---- server responses
  using Parser = std::function<void(const engine::Value& data)>;              // throws if the data is invalid
  static bool TryParse(Row<DServerCall> item, const Parser& parse);           // false, and a message in the log, if that fails
  void ParseOrResync(Row<DServerCall> item, int error, const Parser& parse);  // fetches all cases again if there is an error
  void ParseSections(const engine::Value& data);
  void ParseSlots(const engine::Value::List& entries);
  static void ParseSlot(Slot& slot, const engine::Value& entry);
  void ParsePending(const engine::Value::Map& entries);

  // ---- server calls
  void CallAndParse(Row<DServerCall> call, engine::Value::List values, const Callback& callback);
  void RequestCase(Row<DServerCall> call, Row<DCase> dCase, engine::Value::List extraValues, const Callback& callback);
  void BuyCaseForStars(Row<DServerCall> call, const Callback& callback);
  int CheckSlot(int slot) const;                              // SUCCESS if the slot holds a case
  engine::Value::List GenerateContents(const Case& pending);  // items, parts and cars, for the server
  void SendOpening(Row<DServerCall> call, engine::Value::List values, const Callback& callback);
  void OpenSlotCase(Row<DServerCall> call, engine::Value::List values, const Case& opened, int cost, const Callback& callback);
  void RestartWithServerCases(int error);
  int RushPrice(int slot) const;  // gold for opening the slot's case now
  void ShowSlots(const ScreenSwitchOptions& options);

  std::array<Slot, CaseSlotsMax> slots;
  Cases pendingSlotCases;
  Cases pendingInstantCases;
  Cases pendingDelayedCases;         // see ParseNewDelayedServerCasesData
  Case generatedCase;                // the case whose contents are shown next; null: none
  int TotalSlotCasesClaimed = 0;     // the player's place in the order of slot cases
  int TotalMissionCasesClaimed = 0;  // the player's place in the order of mission cases
};
