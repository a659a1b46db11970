/*
 * Answers questions about the slots and the pending cases, and keeps a copy of both in local
 * storage. SetSlotCache and SetPendingCache write this copy, and LoadLocalCache rebuilds the
 * fields from it. A case is spread over several keys, each made of a field name and the slot's
 * index or the pending id, so writing, loading and deleting must agree on the field names. The ids
 * of the pending cases are stored as lists, which are the only way to find their entries again.
 */
#include "game/profile/UserCaseData.h"
#include "core/UnbiasedTime.h"
#include "engine/core/Log.h"
#include "game/data/sheets/common/InstantCases.h"
#include "game/data/sheets/common/MissionCaseOrder.h"
#include "game/data/sheets/common/SlotCaseOrder.h"
#include "game/meta/cases/RewardData.h"
#include "game/profile/UserData.h"
#include "game/profile/server/HideFlags.h"

using Category = PendingCase::PendingCategory;

// ---- slots and the next cases

bool UserCaseData::IsSlotClaimable(int slot) const {
  // An empty or waiting slot has the time 0, which is in the past, so the time alone would make it
  // claimable.
  return IsSlotActive(slot) && GetTimeWhenSlotClaimable(slot) <= UnbiasedTime::Now();
}

int UserCaseData::CountSlots(bool (UserCaseData::*predicate)(int slot) const) const {
  int count = 0;
  for (int slot = 0; slot < CaseSlotsMax; ++slot)
    if ((this->*predicate)(slot)) ++count;
  return count;
}

eCaseType UserCaseData::GetNextSlotCaseType() const {
  auto& order = Data_Common::SlotCaseOrder();
  // Starts again after the end of the list: with 10 entries, a count of 23 gives entry 3. The list
  // must not be empty.
  return order.Item(TotalSlotCasesClaimed % order.Length())->caseType;
}

static auto MissionCase(int claimedCount) {  // after the end of the list, the last entry repeats
  auto& order = Data_Common::MissionCaseOrder();
  // With 5 entries, a count of 2 gives entry 2, and a count of 7 gives entry 4. The list must not
  // be empty here either, or the upper bound would be below the lower one.
  return order.Item(std::clamp(claimedCount, 0, order.Length() - 1));
}
Row<DCase> UserCaseData::GetNextMissionCase() const { return MissionCase(TotalMissionCasesClaimed)->missionCase; }
int UserCaseData::GetNextMissionCaseStars() const { return MissionCase(TotalMissionCasesClaimed)->starsCost; }
bool UserCaseData::IsMissionCaseClaimable() const { return User().Stars() >= GetNextMissionCaseStars(); }

// ---- pending cases

UserCaseData::Cases UserCaseData::AllPending() const {
  // The result is a new list, which stays usable when the members are cleared, but its cases are
  // the same objects.
  Cases all = pendingSlotCases;
  all.insert(all.end(), pendingInstantCases.begin(), pendingInstantCases.end());
  return all;
}

void UserCaseData::AddPending(const Case& pending) {
  // The row decides, not the stored category, so pending must have one. LoadPendingCase and the
  // parsing code check this beforehand.
  Cases& list = pending->Case->IsInstantCase() ? pendingInstantCases : pendingSlotCases;
  list.push_back(pending);
}

void UserCaseData::ClearPendingLists() {
  pendingSlotCases.clear();
  pendingInstantCases.clear();
}

void UserCaseData::ClearPendingCache() {
  ClearPendingLists();
  // Works although the lists are already empty, since it takes the ids from storage.
  DeletePendingCache();
  ClearGeneratedCase();
}

void UserCaseData::ClearGeneratedCase() {
  generatedCase = nullptr;
  Set("caseSetSlot", "");  // lets SetCaseInSlot send the same case again
}

// ---- local cache of the slots

static std::string SlotKey(const char* field, int slot) {  // "slotCase_slotType_0"
  return std::string("slotCase_slot") + field + "_" + std::to_string(slot);
}

void UserCaseData::SetSlotCache() const {
  std::vector<int64_t> times;
  for (int i = 0; i < CaseSlotsMax; ++i) {
    // Empty slots are written as well, to replace what an earlier case left under the same keys.
    const auto& [held, openTime] = slots[size_t(i)];
    Set(SlotKey("Type", i), held ? held->caseType : eCaseType::None);
    Set(SlotKey("ID", i), held ? held->specificCaseID : "");
    Set(SlotKey("League", i), held ? held->caseLeague : "");
    times.push_back(openTime);
  }
  SetArray("slotCase_times", times);
  Set("slotCase_count", TotalSlotCasesClaimed);
}

UserCaseData::Slot UserCaseData::LoadSlot(int slot, int64_t openTime) {
  const std::string id = Get(SlotKey("ID", slot), "");
  const eCaseType type = Get(SlotKey("Type", slot), eCaseType::None);
  // Either value can identify a case, so the slot is empty only if both are missing.
  if (id.empty() && type == eCaseType::None) return {};
  const std::string league = Get(SlotKey("League", slot), "");
  const Case held = engine::MakeShared<PendingCase>(idInSlot, Category::CaseInSlot, league, id, type);
  const bool isKnown = bool(held->Case);  // false for a case that the game no longer has
  // An unknown case leaves the slot empty, so that a filled slot has a row to read from.
  return isKnown ? Slot{held, openTime} : Slot();
}

void UserCaseData::DeleteSlotCache() {
  for (int i = 0; i < CaseSlotsMax; ++i)
    for (const char* field : {"Type", "ID", "League"}) Delete(SlotKey(field, i));
  DeleteArray("slotCase_times");
  Delete("slotCase_count");
}

// ---- local cache of the pending cases, with their contents if the server has chosen these

static std::string CaseKey(const char* field, const std::string& id) {  // "pending_type_p12"
  return std::string("pending_") + field + "_" + id;
}

void UserCaseData::SetPendingCache() const {
  // This also has to happen before the new list of ids replaces the old one, which leads to the
  // old entries.
  DeletePendingCache();  // case ids are unique, so old entries would pile up
  SetPendingCache("pendingCases", AllPending());
  // The stored format includes delayed cases, but the game doesn't load them: the server reports them again at the next start.
  if (!pendingDelayedCases.empty()) SetPendingCache("pendingDelayedCases", pendingDelayedCases);
}

void UserCaseData::SetPendingCache(const char* key, const Cases& cases) {
  std::vector<std::string> ids;
  for (const Case& pending : cases) {
    // The reference stays valid for this round only, as the next emplace_back may move the
    // strings.
    const std::string& id = ids.emplace_back(pending->PendingID);
    Set(CaseKey("cat", id), pending->Category);
    Set(CaseKey("case", id), pending->specificCaseID);
    Set(CaseKey("type", id), pending->caseType);
    Set(CaseKey("league", id), pending->caseLeague);
    Set(CaseKey("hasgenerated", id), pending->HasGenerated);
    if (pending->HasGenerated)
      Set(CaseKey("contents", id), WriteJson(RewardData::CompileItemsForServer(pending->GeneratedRewardData->Inventory())));
  }
  SetArray(key, ids);
}

void UserCaseData::LoadPendingCases() {
  // Otherwise a second load would add each case again.
  ClearPendingLists();
  for (const std::string& id : GetArray<std::string>("pendingCases")) {
    // Inside the loop, so that one unreadable case doesn't keep the others from loading.
    try {
      // An unknown case comes back as null and is skipped without a new request to the server.
      if (const Case pending = LoadPendingCase(id)) AddPending(pending);
    } catch (const std::exception& e) {
      engine::LogError("The stored case " + id + " can't be read: " + e.what());
      HideFlags::RequestSection("hideCases");  // the session start then delivers all cases
    }
  }
}

UserCaseData::Case UserCaseData::LoadPendingCase(const std::string& id) {
  const Category category = Get(CaseKey("cat", id), Category::Unknown);
  const std::string league = Get(CaseKey("league", id), "");
  const std::string caseID = Get(CaseKey("case", id), "");
  const eCaseType type = Get(CaseKey("type", id), eCaseType::None);
  const Case pending = engine::MakeShared<PendingCase>(id, category, league, caseID, type);
  const bool isKnown = bool(pending->Case);  // false for a case that the game no longer has
  if (!isKnown) return nullptr;
  // The flag separates a case without chosen contents from one whose contents are empty. An
  // exception from here ends up in LoadPendingCases.
  if (Get(CaseKey("hasgenerated", id), false)) pending->SetContents(engine::ReadJson(Get(CaseKey("contents", id), "{}")));
  return pending;
}

void UserCaseData::DeletePendingCache() {
  for (const char* list : {"pendingCases", "pendingDelayedCases"}) {
    // The list goes last, since its ids are needed to build the keys. A field added to
    // SetPendingCache has to be added here too, or its entries would remain.
    for (const std::string& id : GetArray<std::string>(list))
      for (const char* field : {"cat", "case", "type", "league", "hasgenerated", "contents"}) Delete(CaseKey(field, id));
    DeleteArray(list);
  }
}

// ---- the whole local cache

void UserCaseData::LoadLocalCache() {
  const auto times = GetArray<int64_t>("slotCase_times", 0, CaseSlotsMax);
  // Each slot needs its own time, hence the size CaseSlotsMax; 0 means that no countdown has
  // started.
  for (int i = 0; i < CaseSlotsMax; ++i) slots[size_t(i)] = LoadSlot(i, times[size_t(i)]);
  TotalSlotCasesClaimed = Get("slotCase_count", 0);
  TotalMissionCasesClaimed = Get("missionCase_count", 0);  // stored by ParseSections
  LoadPendingCases();
  ClearGeneratedCase();  // if the game ended while a case was being opened, the result can no longer arrive
}

void UserCaseData::DeleteLocalCache() {
  DeleteSlotCache();
  DeletePendingCache();
  Delete("missionCase_count");
  // Has to follow the deletions: with nothing stored, loading yields empty slots, no pending slot
  // or instant cases and counts of 0.
  LoadLocalCache();  // resets the fields
}

// ---- not called by the game yet

eCaseType UserCaseData::GetLastSlotCaseType() const {
  auto& order = Data_Common::SlotCaseOrder();
  // Before the first slot case the count is 0, and max avoids the index -1. With 10 entries, a
  // count of 10 gives entry 9, while GetNextSlotCaseType gives entry 0.
  return order.Item(std::max(0, TotalSlotCasesClaimed - 1) % order.Length())->caseType;
}

int UserCaseData::GetIndexForPendingCase(const Case& pending) const {
  // Only slot cases are searched, so an instant case gives -1 even while it is pending.
  const auto found = std::ranges::find(pendingSlotCases, pending);
  return found == pendingSlotCases.end() ? -1 : int(found - pendingSlotCases.begin());
}

void UserCaseData::OutputPendingCasesLog() const {
  const auto log = [](const char* list, const Cases& cases) {
    for (const Case& pending : cases)
      engine::LogInfo(std::string("Case ") + list + ": " + pending->PendingID + ", " + pending->Case->id +
          (pending->HasGenerated ? ", contents generated" : ""));
  };
  // This case can be logged twice, as ParseNewServerCasesData picks it from the pending ones.
  if (generatedCase) log("revealed next", {generatedCase});
  log("for a slot", pendingSlotCases);
  log("instant", pendingInstantCases);
  log("delayed", pendingDelayedCases);
}
