#include "game/profile/UserCaseData.h"
#include "core/QuonLog.h"
#include "core/UnbiasedTime.h"
#include "core/extensions/CoreExtensions.h"
#include "core/extensions/EnumHelpers.h"
#include "engine/core/Log.h"
#include "game/data/sheets/common/InstantCases.h"
#include "game/data/sheets/common/MissionCaseOrder.h"
#include "game/data/sheets/common/SlotCaseOrder.h"
#include "game/data/sheets/common/Tracking.h"
#include "game/meta/cases/RewardData.h"
#include "game/profile/UserData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/services/AnalyticsUtilities.h"

using engine::Value;
using Category = PendingCase::PendingCategory;

// ---- slots and the next cases

bool UserCaseData::IsSlotClaimable(int slot) const {
  return IsSlotActive(slot) && GetTimeWhenSlotClaimable(slot) <= UnbiasedTime::Now();
}
int UserCaseData::Count(bool (UserCaseData::*predicate)(int) const) const {
  int count = 0;
  for (int slot = 0; slot < CaseSlotsMax; ++slot)
    if ((this->*predicate)(slot)) ++count;
  return count;
}

eCaseType UserCaseData::GetNextSlotCaseType() const {
  auto& order = Data_Common::SlotCaseOrder();
  return order.Item(TotalSlotCasesClaimed % order.Length())->caseType;
}
eCaseType UserCaseData::GetLastSlotCaseType() const {
  auto& order = Data_Common::SlotCaseOrder();
  return order.Item(std::max(0, TotalSlotCasesClaimed - 1) % order.Length())->caseType;
}
static auto MissionCase(int claimedCount) {  // the last entry repeats
  auto& order = Data_Common::MissionCaseOrder();
  return order.Item(std::clamp(claimedCount, 0, order.Length() - 1));
}
Row<DCase> UserCaseData::GetNextMissionCase() const { return MissionCase(TotalMissionCasesClaimed)->missionCase; }
int UserCaseData::GetNextMissionCaseStars() const { return MissionCase(TotalMissionCasesClaimed)->starsCost; }
bool UserCaseData::IsMissionCaseClaimable() const { return User().Stars() >= GetNextMissionCaseStars(); }

int UserCaseData::GetIndexForPendingCase(const Case& pending) const {
  const auto found = std::ranges::find(pendingSlotCases, pending);
  return found == pendingSlotCases.end() ? -1 : int(found - pendingSlotCases.begin());
}
void UserCaseData::OutputPendingCasesLog() const {
  const std::pair<const char*, Cases> lists[] = {{"revealed next", generatedCase ? Cases{generatedCase} : Cases{}},
      {"for a slot", pendingSlotCases}, {"instant", pendingInstantCases}, {"delayed", pendingDelayedCases}};
  for (auto& [list, cases] : lists)
    for (const Case& pendingCase : cases)
      engine::LogInfo(std::string("Case ") + list + ": " + pendingCase->PendingID + ", " + pendingCase->Case->id +
          (pendingCase->HasGenerated ? ", contents generated" : ""));
}

void UserCaseData::ClearPendingCache() {
  pendingSlotCases.clear();
  pendingInstantCases.clear();
  DeletePendingCache();
  ClearGeneratedCase();
}
void UserCaseData::ClearGeneratedCase() {
  generatedCase = nullptr;
  Set("caseSetSlot", "");
}

// ---- server responses

// An absent field reads as 0 or "". Throws if the field has another type than expected.
static const Value& Field(const Value& entry, const char* key, Value::Kind kind) {
  const Value& field = entry[key];
  if (entry.Has(key) && field.GetKind() != kind)
    throw std::invalid_argument(std::string(key) + " has the invalid value " + field.ToText());
  return field;
}
static int64_t Number(const Value& entry, const char* key) { return Field(entry, key, Value::Kind::Long).AsLong(); }
static int ClaimedCount(const Value& entry, const char* key) {
  const int64_t count = Number(entry, key);
  if (count < 0) throw std::invalid_argument(std::string(key) + " has the invalid value " + std::to_string(count));
  return int(std::min<int64_t>(count, std::numeric_limits<int>::max()));
}
static const std::string& Text(const Value& entry, const char* key) { return Field(entry, key, Value::Kind::Text).AsText(); }

static UserCaseData::Case MakeCase(const std::string& pendingID, Category category, const Value& entry, const char* type) {
  const auto newCase = engine::MakeShared<PendingCase>(pendingID, category, Text(entry, "caseLeague"), Text(entry, "caseID"),
      EnumHelpers::ToEnum(Text(entry, type), eCaseType::None));
  if (!newCase->Case) throw std::invalid_argument("unknown case: " + newCase->specificCaseID);
  return newCase;
}

void UserCaseData::Parse(Row<DServerCall> item, int error, ParseOptions options) {
  if (IsResyncError(error) && options.canResync) return ResyncCases(error);
  if (error != ErrorCode::SUCCESS || !item) return;
  const auto read = [&](const Value& data) {
    if (data.Has("slotCaseCount")) {
      TotalSlotCasesClaimed = ClaimedCount(data, "slotCaseCount");
      SetSlotCache();
    }
    if (data.Has("missionCaseCount")) {
      TotalMissionCasesClaimed = ClaimedCount(data, "missionCaseCount");
      Set("missionCase_count", TotalMissionCasesClaimed);
    }
    if (data.Has("cases")) {
      ParseSlots(Field(data, "cases", Value::Kind::List).AsList());
      SetSlotCache();
    }
    if (data.Has("pendingCases")) {
      ParsePending(data, options.generated);
      SetPendingCache();
    }
  };
  TryParse(item, read, options.canResync);
}

void UserCaseData::TryParse(Row<DServerCall> item, const std::function<void(const Value& data)>& parse, bool canResync) {
  try {
    parse(Value(item->GetData()));  // a copy, since a resulting call may be answered at once
  } catch (const std::exception& e) {
    QuonLog::LogError(std::string("The server's cases can't be read: ") + e.what());
    if (canResync) ResyncCases(ErrorCode::PARSE_SERVER_DATA_FAILURE);
  }
}

static int64_t OpeningTime(const Value& slot) {  // when the case can be opened, in ticks; 0: its countdown hasn't started
  const int64_t time = Number(slot, "available");
  return time < 1 ? 0 : DateTimeHelpers::UnixTimeToTicks(time);
}

void UserCaseData::ParseSlots(const Value::List& entries) {
  for (size_t i = 0; i < entries.size(); ++i) {
    const Value& entry = entries[i];
    const int64_t index = entry.Has("slotNumber") ? Number(entry, "slotNumber") - 1 : int64_t(i);
    if (!entry.Count() || Number(entry, "empty") || index < 0) {
      slots.at(i) = {};
      continue;
    }
    Slot& slot = slots.at(size_t(index));
    const bool isSame = slot.held &&
        slot.held->IsCaseIdentical(Text(entry, "caseID"), EnumHelpers::ToEnum(Text(entry, "caseType"), eCaseType::None));
    if (!isSame) slot.held = MakeCase("SLOT", Category::CaseInSlot, entry, "caseType");
    if (!entry.Has("available")) throw std::invalid_argument("a case in a slot has no opening time");
    slot.openTime = OpeningTime(entry);
  }
}

static void SetContents(PendingCase& pendingCase, const Value& items) {
  if (!items.IsMap()) QuonLog::LogError("A case has no contents: " + pendingCase.PendingID);
  pendingCase.SetContents(items);
}

void UserCaseData::ParsePending(const Value& data, bool generated) {
  pendingSlotCases.clear();
  pendingInstantCases.clear();
  const std::string newCase = generated && data.Has("slotCaseCount") ? Text(data, "newCase") : "";
  for (auto& [id, entry] : data["pendingCases"].AsMap()) {
    if (!entry.IsMap()) {
      QuonLog::LogError("Invalid pending case: " + id);
      continue;
    }
    const Category category = generated ? Category::Unknown : EnumHelpers::ToEnum(Text(entry, "category"), Category::Unknown);
    const Case pending = MakeCase(id, category, entry, "type");
    if (generated || entry.Has("contents")) {  // later responses repeat the contents
      SetContents(*pending, entry["contents"]["items"]);
      if (id == newCase) generatedCase = pending;
    }
    using Analytics::Utilities;
    Utilities::CASE_ORIGIN = engine::EnumNames<CaseOrigin>::Of(pending->Case->caseOrigin);
    Utilities::TYPE = engine::EnumNames<eCaseType>::Of(pending->Case->caseType);
    Data_Common::Tracking().Event_Metric_Case_Reward()->LogEvent();
    AddPending(pending);
  }
}

void UserCaseData::ParseNewServerCasesData(Row<DServerCall> item, int error, bool delayed) {
  Parse(item, error, {.generated = true, .canResync = true});
  if (!delayed || error != ErrorCode::SUCCESS) return;
  pendingDelayedCases.insert(pendingDelayedCases.end(), pendingInstantCases.begin(), pendingInstantCases.end());
  pendingInstantCases.clear();
  SetPendingCache();
}

void UserCaseData::ParseStoreGeneratedCasesData(Row<DServerCall> item, int error) {
  if (IsResyncError(error)) return ResyncCases(error);
  if (error != ErrorCode::SUCCESS || !item || !item->ContainsKey("caseItems") || item->ContainsKey("pendingCases")) return;
  const auto read = [this](const Value& data) {
    pendingInstantCases.clear();
    generatedCase = engine::MakeShared<PendingCase>("", EnumHelpers::ToEnum(Text(data, "caseCategory"), Category::Unknown),
        Text(data, "caseLeague"), Text(data, "caseID"), EnumHelpers::ToEnum(Text(data, "caseType"), eCaseType::StoreCase),
        CaseOrigin::Shop);
    if (!generatedCase->Case) throw std::invalid_argument("unknown case: " + generatedCase->specificCaseID);
    SetContents(*generatedCase, data["caseItems"]);
    AddPending(generatedCase);
    SetPendingCache();
  };
  TryParse(item, read);
}

void UserCaseData::ParseStoreSlotGeneratedCasesData(Row<DServerCall> item, int error) {
  if (IsResyncError(error)) return ResyncCases(error);
  if ((error != ErrorCode::SUCCESS && error != ErrorCode::SLOT_CASE_ALREADY_OPENED) || !item || !item->ContainsKey("cases")) return;
  const auto read = [this](const Value& data) {
    const int64_t openedSlot = Number(data, "openedCaseID");  // its slot, from 1
    for (const Value& entry : Field(data, "cases", Value::Kind::List).AsList()) {
      if (openedSlot < 1 || Number(entry, "slotNumber") != openedSlot || Number(entry, "empty")) continue;
      Slot& slot = slots.at(size_t(openedSlot - 1));
      slot.held = MakeCase("Slot" + std::to_string(openedSlot - 1), Category::CaseInSlot, entry, "caseType");
      slot.openTime = OpeningTime(entry);
      SetContents(*slot.held, entry["contents"]["items"]);
      generatedCase = slot.held;
      ClearSlotCase({}, int(openedSlot));
    }
    SetSlotCache();
  };
  TryParse(item, read);
}

// ---- local cache: the pending cases, and their contents if the server has chosen them

static std::string SlotKey(const char* field, int slot) { return "slotCase_slot" + (field + ("_" + std::to_string(slot))); }
static std::string CaseKey(const char* field, const std::string& id) { return "pending_" + (field + ("_" + id)); }

void UserCaseData::DeletePendingCache() {
  for (const char* list : {"pendingCases", "pendingDelayedCases"}) {
    for (const std::string& id : GetArray<std::string>(list))
      for (const char* field : {"cat", "case", "type", "league", "hasgenerated", "contents"}) Delete(CaseKey(field, id));
    DeleteArray(list);
  }
}

void UserCaseData::SetSlotCache() const {
  std::vector<int64_t> times;
  for (int i = 0; i < CaseSlotsMax; ++i) {
    const auto& [held, openTime] = slots[size_t(i)];
    Set(SlotKey("Type", i), held ? held->caseType : eCaseType::None);
    Set(SlotKey("ID", i), held ? held->specificCaseID : "");
    Set(SlotKey("League", i), held ? held->caseLeague : "");
    times.push_back(openTime);
  }
  SetArray("slotCase_times", times);
  Set("slotCase_count", TotalSlotCasesClaimed);
}

void UserCaseData::SetPendingCache() const {
  DeletePendingCache();  // case ids are unique, so old entries would pile up
  SetPendingCache("pendingCases", {&pendingSlotCases, &pendingInstantCases});
  // Not loaded at the next start, since the server reports delayed cases again.
  if (!pendingDelayedCases.empty()) SetPendingCache("pendingDelayedCases", {&pendingDelayedCases});
}
void UserCaseData::SetPendingCache(const char* key, std::initializer_list<const Cases*> lists) {
  std::vector<std::string> ids;
  for (const Cases* cases : lists)
    for (const Case& pending : *cases) {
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

void UserCaseData::LoadLocalCache() {
  ClearGeneratedCase();  // the result of its opening can no longer arrive
  const auto times = GetArray<int64_t>("slotCase_times", 0, CaseSlotsMax);
  for (int i = 0; i < CaseSlotsMax; ++i) {
    const std::string id = Get(SlotKey("ID", i), "");
    const eCaseType type = Get(SlotKey("Type", i), eCaseType::None);
    slots[size_t(i)] = {nullptr, times[size_t(i)]};
    if (id.empty() && type == eCaseType::None) continue;
    const Case held = engine::MakeShared<PendingCase>("SLOT", Category::CaseInSlot, Get(SlotKey("League", i), ""), id, type);
    if (held->Case) slots[size_t(i)].held = held;
  }
  TotalSlotCasesClaimed = Get("slotCase_count", 0);
  TotalMissionCasesClaimed = Get("missionCase_count", 0);
  pendingSlotCases.clear();
  pendingInstantCases.clear();
  for (const std::string& id : GetArray<std::string>("pendingCases")) {
    const Case pending = engine::MakeShared<PendingCase>(id, Get(CaseKey("cat", id), Category::Unknown),
        Get(CaseKey("league", id), ""), Get(CaseKey("case", id), ""), Get(CaseKey("type", id), eCaseType::None));
    if (Get(CaseKey("hasgenerated", id), false)) pending->SetContents(engine::ReadJson(Get(CaseKey("contents", id), "{}")));
    if (pending->Case) AddPending(pending);  // null if it has been removed from the sheets since
  }
}

void UserCaseData::DeleteLocalCache() {
  for (int i = 0; i < CaseSlotsMax; ++i)
    for (const char* field : {"Type", "ID", "League"}) Delete(SlotKey(field, i));
  DeleteArray("slotCase_times");
  for (const char* key : {"slotCase_count", "missionCase_count"}) Delete(key);
  ClearPendingCache();
  LoadLocalCache();
}
