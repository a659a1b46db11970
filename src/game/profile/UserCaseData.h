#pragma once
#include <array>
#include "engine/core/Event.h"
#include "game/meta/cases/PendingCase.h"
#include "game/profile/Storage.h"
#include "game/profile/server/DServerCall.h"
#include "toolkit/framework/UIScreenType.h"

class DPrize;

// The player's cases. Some wait for one of the four slots, in which they open with time or for gold; instant ones wait to be
// opened. The server owns them all: whatever changes them is a call to it, and what it answers is read before the caller hears
// of it. A case that was won is asked for with SetCaseAsPending, and the player sees it by GoToCaseRevealScreen….
class UserCaseData : public Storage {
 public:
  using Case = engine::Shared<PendingCase>;
  using Callback = delegateLoaded;
  using PendingCategory = PendingCase::PendingCategory;
  static constexpr int CaseSlotsMax = 4;

  static PendingCategory GetCaseCategory(eCaseType caseType) {
    return caseType == eCaseType::Free   ? PendingCategory::free
        : DCase::IsInstantCase(caseType) ? PendingCategory::instant
                                         : PendingCategory::slot;
  }

  // ---- slots, from 0; one that doesn't exist is empty
  Case GetSlotCase(int slot) const { return IsSlot(slot) ? slots[size_t(slot)].held : nullptr; }
  // ticks; 0: its time hasn't started
  int64_t GetTimeWhenSlotClaimable(int slot) const { return IsSlot(slot) ? slots[size_t(slot)].time : 0; }
  bool IsSlotFilled(int slot) const { return bool(GetSlotCase(slot)); }
  bool IsSlotActive(int slot) const { return GetTimeWhenSlotClaimable(slot) > 0; }
  bool IsSlotClaimable(int slot) const;  // its time is over
  int NumberOfFilledSlots() const { return Count(&UserCaseData::IsSlotFilled); }
  bool AreAllCaseSlotsFull() const { return NumberOfFilledSlots() == CaseSlotsMax; }
  bool AreAllCaseSlotsEmpty() const { return !NumberOfFilledSlots(); }
  bool IsAnySlotCaseActive() const { return Count(&UserCaseData::IsSlotActive); }
  bool IsAnySlotCaseClaimable() const { return Count(&UserCaseData::IsSlotClaimable); }
  bool AreAllActiveSlotsClaimable() const { return Count(&UserCaseData::IsSlotActive) == Count(&UserCaseData::IsSlotClaimable); }

  // ---- cases that wait
  bool AreAnySlotCasesPending() const { return !pendingSlotCases.empty(); }
  bool AreAnyInstantCasesPending() const { return !pendingInstantCases.empty(); }
  Case GetNextPendingSlotCase() const { return AreAnySlotCasesPending() ? pendingSlotCases.front() : nullptr; }
  // A slot case that was won while all slots are full: the player has to say what is to become of it.
  Case GetCaseWithoutSlot() const { return AreAllCaseSlotsFull() ? GetNextPendingSlotCase() : nullptr; }
  Case GetNextPendingInstantCase() const { return AreAnyInstantCasesPending() ? pendingInstantCases.front() : nullptr; }
  // here, until the server's next answer
  bool RemovePendingSlotCase(const Case& pending) { return std::erase(pendingSlotCases, pending); }
  bool RemovePendingInstantCase(const Case& pending) { return std::erase(pendingInstantCases, pending); }
  int GetIndexForPendingCase(const Case& pending) const;  // among those for slots; -1: it isn't one of them
  void ClearPendingSlotCases() { pendingSlotCases.clear(); }
  void ClearPendingInstantCases() { pendingInstantCases.clear(); }
  void ClearPendingCache();            // all of them, also at the next start
  void OutputPendingCasesLog() const;  // for whoever looks for a lost case

  // ---- what comes next
  eCaseType GetNextSlotCaseType() const;  // what a Mystery is
  eCaseType GetLastSlotCaseType() const;  // the one before it, once there was one
  Row<DCase> GetNextMissionCase() const;
  int GetNextMissionCaseStars() const;  // its price
  bool IsMissionCaseClaimable() const;

  // ---- asking for a case
  void SetCaseAsPending(Row<DCase> dCase, const Callback& callback);
  void SetCaseAsPending(eCaseType caseType, const Callback& callback);
  void SetCaseAsPending(Row<DCase> dCase, const std::string& league, const Callback& callback);  // won in a league
  void SetCaseAsPending(eCaseType caseType, const std::string& league, const Callback& callback);
  void GetCaseFromServer(Row<DCase> dCase, eCurrencyType currency, int cost, const Callback& callback);  // bought
  void SetMissionCaseAsPending(const Callback& callback);                                                // the next one, for stars
  void SetVersusCaseAsPending(const Callback& callback);  // the same for a versus race
  void SetCaseDelayedAsPending(Row<DCase> dCase, const Callback& callback) { SetCaseAsPending(dCase, callback); }
  void SetCaseDelayedAsPending(eCaseType caseType, const Callback& callback) { SetCaseAsPending(caseType, callback); }
  void SetCaseFromPrizeAsPending(int prizeID, Row<DPrize> prize, const Callback& callback);
  void IgnoreUnwantedCase(const Case& pending, const Callback& callback);
  Row<DServerCall> ClearPendingCase(const Callback& callback, const std::string& pendingID);
  Row<DServerCall> ClearSlotCase(const Callback& callback, int slotNumber);  // from 1
  // While all slots are full, without asking the player, which the game does; none: there are none.
  Row<DServerCall> DiscardExcessSlotCases(const Callback& callback);

  // ---- slots and opening. The contents go to GeneratedCase, of which the rewards screen tells the player.
  void SetCaseInSlot(const Case& pending, const Callback& callback);
  void ActivateCaseSlot(int slot, const Callback& callback);  // its time starts
  void AttemptToReduceCaseTime(int slot, float hours, const Callback& callback);
  void AttemptToClaimSlot(int slot, bool rush, const Callback& callback);           // rush: for gold
  void AttemptToInstaClaimSlotCase(const Case& pending, const Callback& callback);  // without a slot, for gold
  void ClaimInstantCase(const Case& pending, const Callback& callback);
  Case GeneratedCase() const { return generatedCase; }
  bool HasGeneratedCaseRewards() const { return generatedCase && generatedCase->GeneratedRewardData; }
  void ClearGeneratedCase();

  // ---- on to the screen that shows them: rewards, or the slots; and then to the next one
  void GoToCaseRevealScreenForPendingCases(
      UIScreenType next, bool recordHistory, bool forceTransition, std::any customHistoryTag = {});
  void GoToCaseRevealScreenForCaseRewards(UIScreenType next, bool recordHistory, bool forceTransition);
  void SetupCaseRevealRewards();
  engine::Event<> OnSlotCasesWon;  // while the player is at home, where the slots are

  // ---- the server's answers
  void ParseCasesData(Row<DServerCall> item, int error) { Parse(item, error, false, true); }
  // It has chosen their contents. delayed: the instant ones aren't shown until the server tells of them again.
  void ParseNewServerCasesData(Row<DServerCall> item, int error, bool delayed = false);
  size_t PendingDelayedCases() const { return pendingDelayedCases.size(); }
  void ClearPendingDelayedCases() { pendingDelayedCases.clear(); }
  void ParseStoreGeneratedCasesData(Row<DServerCall> item, int error);      // one that was bought
  void ParseStoreSlotGeneratedCasesData(Row<DServerCall> item, int error);  // one that was opened in its slot
  static bool IsResyncError(int error);  // the device has taken the cases for others than they are
  void ResyncCases(int error, const Callback& callback = {});

  void SetPendingCache() const;
  void SetSlotCache() const;
  void LoadLocalCache() override;
  void DeleteLocalCache() override;

 private:
  struct Slot {
    Case held;
    int64_t time = 0;
  };
  using Cases = std::vector<Case>;
  using Contents = std::array<engine::Value, 3>;  // items, parts and cars, for the server

  static bool IsSlot(int slot) { return slot >= 0 && slot < CaseSlotsMax; }
  int Count(bool (UserCaseData::*is)(int) const) const;
  int ErrorOfSlot(int slot) const;  // SUCCESS: it holds a case
  void AddPending(const Case& pending) {
    (pending->Case->IsInstantCase() ? pendingInstantCases : pendingSlotCases).push_back(pending);
  }

  static void DeletePendingCache();
  static void SetPendingCache(const char* list, std::initializer_list<const Cases*> of);
  void Parse(Row<DServerCall> item, int error, bool generated, bool canResync);
  void ParseSlots(const engine::Value::List& entries);
  void ParsePending(const engine::Value& data, bool generated);
  void Read(Row<DServerCall> item, const std::function<void(const engine::Value& data)>& with, bool canResync);

  void AskFor(Row<DServerCall> call, Row<DCase> dCase, engine::Value::List more, const Callback& callback);
  void AskForStars(Row<DServerCall> call, const Callback& callback);
  void Change(Row<DServerCall> call, engine::Value::List values, const Callback& callback);
  void Claim(Row<DServerCall> call, engine::Value::List values, const Callback& callback);
  void ClaimFromSlot(Row<DServerCall> call, engine::Value::List values, const Case& opened, int cost, const Callback& callback);
  Contents Generate(const Case& pending);

  std::array<Slot, CaseSlotsMax> slots;
  Cases pendingSlotCases, pendingInstantCases, pendingDelayedCases;
  Case generatedCase;
  int TotalSlotCasesClaimed = 0, TotalMissionCasesClaimed = 0;
};
