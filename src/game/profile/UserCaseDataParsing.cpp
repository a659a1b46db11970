// Responses with the player's cases.
#include "core/QuonLog.h"
#include "core/extensions/DateTimeHelpers.h"
#include "core/extensions/EnumHelpers.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/sheets/common/Tracking.h"
#include "game/data/sheets/ui/MessagePopup.h"
#include "game/profile/UserCaseData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/UnhandledError.h"
#include "game/services/AnalyticsUtilities.h"
#include "game/services/DeepLinkingHelper.h"
#include "toolkit/framework/HomeHistoryTag.h"

using engine::Value;
using Category = PendingCase::PendingCategory;

// ---- members of a response. An absent member reads as 0 or ""; one of another type than expected throws.

static const Value& Member(const Value& entry, const char* key, Value::Kind kind) {
  const Value& member = entry[key];
  if (entry.Has(key) && member.GetKind() != kind)
    throw std::invalid_argument(std::string(key) + " has the invalid value " + member.ToText());
  return member;
}

static int64_t Number(const Value& entry, const char* key) { return Member(entry, key, Value::Kind::Long).AsLong(); }
static const std::string& Text(const Value& entry, const char* key) { return Member(entry, key, Value::Kind::Text).AsText(); }
static eCaseType CaseType(const Value& entry, const char* key) { return EnumHelpers::ToEnum(Text(entry, key), eCaseType::None); }

static int ClaimedCount(const Value& entry, const char* key) {
  const int64_t count = Number(entry, key);
  if (count < 0) throw std::invalid_argument(std::string(key) + " has the invalid value " + std::to_string(count));
  return int(std::min<int64_t>(count, std::numeric_limits<int>::max()));
}

static int64_t OpeningTime(const Value& slot) {  // when the case can be opened, in ticks; 0: its countdown hasn't started
  const int64_t time = Number(slot, "available");
  return time < 1 ? 0 : DateTimeHelpers::UnixTimeToTicks(time);
}

static UserCaseData::Case MakeCase(const std::string& pendingID, Category category, const Value& entry, eCaseType type) {
  const auto newCase = engine::MakeShared<PendingCase>(pendingID, category, Text(entry, "caseLeague"), Text(entry, "caseID"), type);
  if (!newCase->Case) throw std::invalid_argument("unknown case: " + newCase->specificCaseID);
  return newCase;
}

static void SetContents(PendingCase& pendingCase, const Value& items) {
  if (!items.IsMap()) QuonLog::LogError("A case has no contents: " + pendingCase.PendingID);
  pendingCase.SetContents(items);
}

// ---- responses

void UserCaseData::ParseCasesData(Row<DServerCall> item, int error) {
  ParseOrResync(item, error, [this](const Value& data) { ParseSections(data); });
}

void UserCaseData::ParseNewServerCasesData(Row<DServerCall> item, int error) {
  ParseOrResync(item, error, [this](const Value& data) {
    ParseSections(data);
    const bool hasNewCase = data.Has("slotCaseCount") && data.Has("newCase");  // in other responses, "newCase" isn't a case's id
    if (!hasNewCase) return;
    const std::string& newID = Text(data, "newCase");
    for (const Case& pending : AllPending())
      if (pending->PendingID == newID) generatedCase = pending;
  });
}

void UserCaseData::ParseOrResync(Row<DServerCall> item, int error, const Parser& parse) {
  if (IsResyncError(error)) return ResyncCases(error);
  if (error != ErrorCode::SUCCESS || !item) return;
  if (!TryParse(item, parse)) ResyncCases(ErrorCode::PARSE_SERVER_DATA_FAILURE);
}

bool UserCaseData::TryParse(Row<DServerCall> item, const Parser& parse) {
  try {
    parse(Value(item->GetData()));  // a copy, since a resulting call may be answered at once
    return true;
  } catch (const std::exception& e) {
    QuonLog::LogError(std::string("The server's cases can't be read: ") + e.what());
    return false;
  }
}

void UserCaseData::ResyncCases(int error, const Callback& callback) {
  ShowUnhandledError("Cases out of sync. Will be resynced", error, {.altMessage = Data_UI::MessagePopup().Error_Sync_Dev()});
  const Callback onFetched(this, [this, callback](Row<DServerCall> item, int responseError) {
    // If this call fails as well, the cases aren't requested again, since that could cause an endless loop.
    if (responseError == ErrorCode::SUCCESS) TryParse(item, [this](const Value& data) { ParseSections(data); });
    callback(item, responseError);
    // Leaves the tab with the slots, which shows the current cases when the player opens it again.
    if (UIScreenManager::CurrentScreen() == UIScreenType::Home)
      DeepLinkingHelper::DeepLinkToScreen(UIScreenType::Home, HomeHistoryTag{MainNavModules::Store});
  });
  Data_Common::ServerCalls().caseGetAll()->Call(Value::List{}, onFetched);
}

bool UserCaseData::IsResyncError(int error) {
  constexpr int errors[] = {ErrorCode::SLOT_CASES_ALL_SLOTS_FULL, ErrorCode::SLOT_CASES_SLOT_ALREADY_ACTIVE,
      ErrorCode::PENDING_CASE_INVALID, ErrorCode::PENDING_INSTANT_CASE_ID_INVALID, ErrorCode::PENDING_CASE_ID_INVALID,
      ErrorCode::SLOT_CASE_SLOT_EMPTY, ErrorCode::SLOT_CASE_ID_INVALID, ErrorCode::CLEARING_PENDING_CASE_ID_INVALID};
  return std::ranges::count(errors, error);
}

// ---- the sections of a response, which contains only those that have changed

void UserCaseData::ParseSections(const Value& data) {
  if (data.Has("slotCaseCount")) {
    TotalSlotCasesClaimed = ClaimedCount(data, "slotCaseCount");
    SetSlotCache();  // also stores this count
  }
  if (data.Has("missionCaseCount")) {
    TotalMissionCasesClaimed = ClaimedCount(data, "missionCaseCount");
    Set("missionCase_count", TotalMissionCasesClaimed);
  }
  if (data.Has("cases")) {
    ParseSlots(Member(data, "cases", Value::Kind::List).AsList());
    SetSlotCache();
  }
  if (data.Has("pendingCases")) {
    ParsePending(data["pendingCases"].AsMap());
    SetPendingCache();
  }
}

void UserCaseData::ParseSlots(const Value::List& entries) {
  for (size_t place = 0; place < entries.size(); ++place) {
    const Value& entry = entries[place];
    const int64_t number = Number(entry, "slotNumber");                   // from 1; if it is absent, the place in the list counts
    const bool hasInvalidNumber = entry.Has("slotNumber") && number < 1;  // another way to mark the slot of this place as empty
    const bool isEmpty = !entry.Count() || Number(entry, "empty") || hasInvalidNumber;
    Slot& slot = slots.at(number > 0 ? size_t(number - 1) : place);
    if (isEmpty) slot = {};
    else ParseSlot(slot, entry);
  }
}

void UserCaseData::ParseSlot(Slot& slot, const Value& entry) {
  const eCaseType type = CaseType(entry, "caseType");
  // The object of a known case stays, since a popup may be showing it.
  const bool isKnown = slot.held && slot.held->IsCaseIdentical(Text(entry, "caseID"), type);
  if (!isKnown) slot.held = MakeCase(idInSlot, Category::CaseInSlot, entry, type);
  if (!entry.Has("available")) throw std::invalid_argument("a case in a slot has no opening time");
  slot.openTime = OpeningTime(entry);
}

static void TrackWonCase(const DCase& won) {
  using Analytics::Utilities;
  Utilities::CASE_ORIGIN = engine::EnumNames<CaseOrigin>::Of(won.caseOrigin);
  Utilities::TYPE = engine::EnumNames<eCaseType>::Of(won.caseType);
  Data_Common::Tracking().Event_Metric_Case_Reward()->LogEvent();
}

void UserCaseData::ParsePending(const Value::Map& entries) {
  std::set<std::string> knownIDs;
  for (const Case& known : AllPending()) knownIDs.insert(known->PendingID);

  ClearPendingLists();
  for (auto& [id, entry] : entries) {
    if (!entry.IsMap()) {
      QuonLog::LogError("Invalid pending case: " + id);
      continue;
    }
    // The category is stored, but has no effect: the type decides whether the case needs a slot.
    const Category category = EnumHelpers::ToEnum(Text(entry, "category"), Category::Unknown);
    const Case pending = MakeCase(id, category, entry, CaseType(entry, "type"));
    if (entry.Has("contents")) SetContents(*pending, entry["contents"]["items"]);  // the server has chosen the contents
    AddPending(pending);
    if (!knownIDs.contains(id)) TrackWonCase(*pending->Case);
  }
}

// ---- not called by the game yet: responses of a server that opens the cases itself

void UserCaseData::ParseNewDelayedServerCasesData(Row<DServerCall> item, int error) {
  ParseNewServerCasesData(item, error);
  if (error != ErrorCode::SUCCESS) return;
  pendingDelayedCases.insert(pendingDelayedCases.end(), pendingInstantCases.begin(), pendingInstantCases.end());
  pendingInstantCases.clear();
  SetPendingCache();
}

void UserCaseData::ParseStoreGeneratedCasesData(Row<DServerCall> item, int error) {
  ParseOrResync(item, error, [this](const Value& data) {
    if (!data.Has("caseItems") || data.Has("pendingCases")) return;
    pendingInstantCases.clear();
    generatedCase = engine::MakeShared<PendingCase>("", EnumHelpers::ToEnum(Text(data, "caseCategory"), Category::Unknown),
        Text(data, "caseLeague"), Text(data, "caseID"), EnumHelpers::ToEnum(Text(data, "caseType"), eCaseType::StoreCase),
        CaseOrigin::Shop);
    if (!generatedCase->Case) throw std::invalid_argument("unknown case: " + generatedCase->specificCaseID);
    SetContents(*generatedCase, data["caseItems"]);
    AddPending(generatedCase);
    SetPendingCache();
  });
}

void UserCaseData::ParseStoreSlotGeneratedCasesData(Row<DServerCall> item, int error) {
  const bool isOpened = error == ErrorCode::SLOT_CASE_ALREADY_OPENED;  // the response has its contents, too
  ParseOrResync(item, isOpened ? ErrorCode::SUCCESS : error, [this](const Value& data) {
    if (!data.Has("cases")) return;
    const int64_t slotNumber = Number(data, "openedCaseID");  // slot of the opened case, from 1
    const int64_t slotIndex = slotNumber - 1;
    for (const Value& entry : Member(data, "cases", Value::Kind::List).AsList()) {
      const bool isOpenedCase = slotNumber >= 1 && Number(entry, "slotNumber") == slotNumber && !Number(entry, "empty");
      if (!isOpenedCase) continue;
      Slot& slot = slots.at(size_t(slotIndex));
      const std::string pendingID = "Slot" + std::to_string(slotIndex);
      slot.held = MakeCase(pendingID, Category::CaseInSlot, entry, CaseType(entry, "caseType"));
      slot.openTime = OpeningTime(entry);
      SetContents(*slot.held, entry["contents"]["items"]);
      generatedCase = slot.held;
      ClearSlotCase({}, int(slotNumber));  // tells the server that the contents have arrived, so that it empties the slot
    }
    SetSlotCache();
  });
}
