#include "server/calls/Cases.h"
#include "game/data/store/Prices.h"
#include "server/CallGroup.h"
#include "server/Tables.h"
#include "server/calls/Announcements.h"
#include "server/calls/CaseClaims.h"
#include "server/calls/CaseRewards.h"
#include "server/calls/Earnings.h"
#include "server/calls/Wallet.h"

namespace server {
namespace {

constexpr int slotsPerPlayer = 4;

// ---- waiting times

// Returns the hours that a case takes to open in a slot. Cases of a league or an event have their own rows; others use the first
// row of their type.
double HoursToOpen(const std::string& id, const std::string& type) {
  const Table& cases = Table::Of("common/SlotCases");
  if (const auto row = cases.Find(id)) return row.Number("timeToOpen");
  for (auto row : cases.Rows())
    if (row["caseType"] == type) return row.Number("timeToOpen");
  return 0;
}

int64_t SecondsToOpen(const Value& slot) { return int64_t(HoursToOpen(slot["caseID"].AsText(), slot["caseType"].AsText()) * hour); }

// Returns the seconds for which a player pays who opens a case before its timer has started. Above one hour, only whole hours
// count, as in the game's price.
double PaidSeconds(const std::string& id, const std::string& type) {
  const double hours = HoursToOpen(id, type);
  return (hours < 1 ? hours : std::floor(hours)) * hour;
}

// ---- pending cases

Value::Map& PendingCases(Call& call) { return call.Section("cases").EditMap()["pending"].EditMap(); }

// Removes and returns the pending case that the call names.
//   errorCode   tells the game that there is no such case
Value TakePendingCase(Call& call, int errorCode) {
  const std::string& id = call.Text("pendingCaseID");
  const auto entry = PendingCases(call).find(id);
  if (entry == PendingCases(call).end()) throw Refusal(errorCode, "no case " + id + " is pending");
  const Value pendingCase = entry->second;
  PendingCases(call).erase(entry);
  return pendingCase;
}

void GetAll(Call& call) { RespondWithCases(call); }

void GetPending(Call& call) {
  GiveWithdrawalCase(call);  // in this way, the game asks for the compensation for withdrawn cars
  RespondWithCases(call);
}

// Adds a case that the player has bought, won or claimed as a prize.
void SetPending(Call& call) {
  const std::string& id = call.Text("caseID");
  ClaimCase(call, id);
  const Value& items = call.parameters["items"];
  Pay(call, items);
  const bool isMissionCase = items["c_Star"].AsLong() < 0;  // only mission cases cost stars
  if (isMissionCase) {
    Value& cases = call.Section("cases");
    cases.Set("missionCount", cases["missionCount"].AsLong() + 1);
  }
  AddPendingCase(call, id, call.Text("caseType"), call.Text("caseCategory"), call.parameters["caseLeague"].AsText());
  RespondWithCases(call);
}

// Removes a pending case. Usually it has been removed already, since the game also clears cases that it has just opened.
void ClearPending(Call& call) {
  PendingCases(call).erase(call.Text("pendingCaseID"));
  RespondWithCases(call);
}

// ---- cases in slots

Value::List& Slots(Call& call) { return call.Section("cases").EditMap()["slots"].EditList(); }

void Clear(Value& slot) { slot = Value::Map{{"slotNumber", slot["slotNumber"]}, {"empty", 1}}; }

// Returns the slot that the call names. Refuses the call if the slot is empty, or if it holds another case than the call says.
Value& RequestedSlot(Call& call) {
  const int64_t slotNumber = call.Number("caseSlotID");
  const std::string slotName = "slot " + std::to_string(slotNumber);
  if (slotNumber < 1 || slotNumber > slotsPerPlayer) throw Refusal(ErrorCode::SLOT_CASE_SLOT_EMPTY, slotName + " doesn't exist");
  Value& slot = Slots(call)[size_t(slotNumber - 1)];
  if (slot["empty"].AsLong()) throw Refusal(ErrorCode::SLOT_CASE_SLOT_EMPTY, slotName + " is empty");
  const std::string& id = call.parameters["caseID"].AsText();
  if (!id.empty() && id != slot["caseID"].AsText())
    throw Refusal(ErrorCode::SLOT_CASE_ID_INVALID, slotName + " holds another case: " + slot["caseID"].AsText());
  return slot;
}

// Removes a case without opening it.
void ClearSlot(Call& call) {
  const int64_t slotNumber = call.Number("caseSlotID");
  if (slotNumber >= 1 && slotNumber <= slotsPerPlayer) Clear(Slots(call)[size_t(slotNumber - 1)]);
  RespondWithCases(call);
}

// Moves a pending case to a free slot.
void SetSlot(Call& call) {
  const Value pendingCase = TakePendingCase(call, ErrorCode::PENDING_CASE_INVALID);
  Value::List& allSlots = Slots(call);
  const auto freeSlot = std::ranges::find_if(allSlots, [](const Value& slot) { return slot["empty"].AsLong(); });
  if (freeSlot == allSlots.end()) throw Refusal(ErrorCode::SLOT_CASES_ALL_SLOTS_FULL, "all slots are full");
  *freeSlot = Value::Map{{"slotNumber", (*freeSlot)["slotNumber"]}, {"empty", 0}, {"caseID", pendingCase["caseID"]},
      {"caseType", pendingCase["type"]}, {"caseLeague", pendingCase["caseLeague"]}, {"available", 0}};
  RespondWithCases(call);
}

// Starts the timer of a case.
void ActivateSlot(Call& call) {
  Value& slot = RequestedSlot(call);
  if (slot["available"].AsLong()) throw Refusal(ErrorCode::SLOT_CASES_SLOT_ALREADY_ACTIVE, "the case's timer is already running");
  slot.Set("available", call.now + SecondsToOpen(slot));
  RespondWithCases(call);
}

// Shortens the waiting time of a case by some hours, for an advert that the player has watched.
void ShortenSlot(Call& call) {
  constexpr double maxHours = 1000;  // avoids an overflow below
  Value& slot = RequestedSlot(call);
  double hours = std::min(call.parameters["timeReduction"].AsDouble(), maxHours);
  if (hours < 0) throw Refusal(ErrorCode::UNKNOWN_ERROR, "timeReduction can't be negative");
  const double advertHours = Table::Of("common/Settings").First().Number("adTimeReduction");
  if (hours > advertHours && !AcceptUnearned(call, std::to_string(hours) + " hours for an advert")) hours = advertHours;
  const int64_t openTime = slot["available"].AsLong();
  if (openTime) slot.Set("available", std::max(call.now, openTime - int64_t(hours * hour)));
  RespondWithCases(call);
}

// ---- opening cases

// Takes the gold for opening a case now. Prices are positive here, unlike in all other changes of items.
void PayToSkip(Call& call, double skippedSeconds) {
  const Value& cost = call.parameters["cost"];
  const int64_t rushPrice = RushPrice(skippedSeconds);
  if (cost["c_Gold"].AsLong() < rushPrice)
    throw Refusal(ErrorCode::UNKNOWN_ERROR, "opening the case now costs " + std::to_string(rushPrice) + " gold");
  for (auto& [item, price] : cost.AsMap()) {
    if (price.AsLong() < 0) throw Refusal(ErrorCode::UNKNOWN_ERROR, "a price can't be negative");
    ChangeItem(call, item, -price.AsLong());
  }
}

// Opens a pending case at once. This costs gold if the case would have to wait in a slot.
void OpenWithoutSlot(Call& call) {
  const Value pendingCase = TakePendingCase(call, ErrorCode::PENDING_CASE_INVALID);
  const std::string& id = pendingCase["caseID"].AsText();
  const std::string& type = pendingCase["type"].AsText();
  const bool needsSlot = pendingCase["category"].AsText() == "slot";
  PayToSkip(call, needsSlot ? PaidSeconds(id, type) : 0);
  GiveCaseContents(call, id, type);
}

// Opens the case in a slot: free of charge after the waiting time, or before for gold.
void OpenSlot(Call& call) {
  constexpr int64_t tolerance = 10;  // s that the game's clock may be ahead
  Value& slot = RequestedSlot(call);
  const std::string id = slot["caseID"].AsText();
  const std::string type = slot["caseType"].AsText();
  const int64_t openTime = slot["available"].AsLong();  // 0 if the timer hasn't started
  const double skippedSeconds = openTime ? double(openTime - call.now - tolerance) : PaidSeconds(id, type);
  const bool isFree = !call.parameters["cost"].Count();
  // There is no error code for this situation. The game reacts to the code below by fetching its cases again.
  if (isFree && skippedSeconds > 0) throw Refusal(ErrorCode::SLOT_CASES_SLOT_ALREADY_ACTIVE, "the case can't be opened yet");
  PayToSkip(call, skippedSeconds);
  Clear(slot);
  GiveCaseContents(call, id, type);
}

void Claim(Call& call) {
  if (call.parameters.Has("pendingCaseID")) OpenWithoutSlot(call);
  else OpenSlot(call);
  RespondWithCases(call);
}

// Opens a pending case that never needs a slot. The game has drawn the contents.
void ClaimInstant(Call& call) {
  const Value pendingCase = TakePendingCase(call, ErrorCode::PENDING_INSTANT_CASE_ID_INVALID);
  const std::string& id = pendingCase["caseID"].AsText();
  if (Table::Of("common/SlotCases").Find(id) && !AcceptUnearned(call, "the case " + id + " opened without waiting"))
    throw Refusal(ErrorCode::PENDING_INSTANT_CASE_ID_INVALID, "a case " + id + " opens in a slot");
  GiveCaseContents(call, id, pendingCase["type"].AsText());
  RespondWithCases(call);
}

// Opens a pending case whose contents the server has chosen, see GiveCaseWith.
void OpenPending(Call& call) {
  const Value pendingCase = TakePendingCase(call, ErrorCode::PENDING_INSTANT_CASE_ID_INVALID);
  GiveItems(call, pendingCase["contents"]["items"]);
  AllowBonusCard(call);
  const std::string& nextCase = pendingCase["next"].AsText();  // a second case that follows, see GiveWithdrawalCase
  if (!nextCase.empty()) AddInstantCase(call, nextCase);
  RespondWithCases(call);
}

void InitAccount(Call& call) {
  Value::List emptySlots;
  for (int number = 1; number <= slotsPerPlayer; ++number) emptySlots.push_back(Value::Map{{"slotNumber", number}, {"empty", 1}});
  // "slotCount" and "missionCount" are the numbers of cases for slots and of mission cases that the player has got so far. The game
  // derives the type of the next case from them.
  call.Section("cases") =
      Value::Map{{"slots", std::move(emptySlots)}, {"pending", Value::Map{}}, {"slotCount", 0}, {"missionCount", 0}, {"lastId", 0}};
}

void AddToProfile(Call& call) {
  if (!call.IsSet("hideCases")) RespondWithCases(call);
}

const CallGroup cases({.calls = {{"caseGetAll", GetAll}, {"caseGetPending", GetPending}, {"caseSetPending", SetPending},
                           {"caseClearPending", ClearPending}, {"caseClearSlot", ClearSlot}, {"caseSetSlot", SetSlot},
                           {"caseActivateSlot", ActivateSlot}, {"caseUpdateTimingSlot", ShortenSlot}, {"caseClaimSlot", Claim},
                           {"caseClaimInstant", ClaimInstant}, {"caseOpenPending", OpenPending}},
    .initAccount = InitAccount,
    .addToProfile = AddToProfile});

}  // namespace

int64_t RushPrice(double seconds) {
  if (seconds <= 0) return 0;
  const auto settings = Table::Of("common/Settings").First();
  return Prices::Rush(float(seconds), float(settings.Number("rushGoldPerMinute")), int(settings.Number("minRushGoldCost")));
}

std::string AddPendingCase(
    Call& call, const std::string& id, const std::string& type, const std::string& category, const std::string& league) {
  Value& cases = call.Section("cases");
  const int64_t caseNumber = cases.Set("lastId", cases["lastId"].AsLong() + 1).AsLong();
  if (category == "slot") cases.Set("slotCount", cases["slotCount"].AsLong() + 1);
  const std::string pendingId = "p" + std::to_string(caseNumber);
  PendingCases(call)[pendingId] =
      Value::Map{{"caseID", id}, {"type", type}, {"caseLeague", league}, {"category", category}, {"opened", 0}};
  return pendingId;
}

std::string AddInstantCase(Call& call, const std::string& id) {
  return AddPendingCase(call, id, Table::Of("common/InstantCases").Find(id)["caseType"], "instant");
}

void GiveCaseWith(Call& call, const std::string& id, Value items) {
  const std::string pendingId = AddInstantCase(call, id);
  PendingCases(call)[pendingId].Set("contents", Value::Map{{"items", std::move(items)}});
  call.response.Set("newCase", pendingId);
  RespondWithCases(call);
}

void RespondWithCases(Call& call) {
  Value& cases = call.Section("cases");
  for (Value& slot : cases.EditMap()["slots"].EditList()) call.LimitTimer(slot, "available", SecondsToOpen(slot));
  call.response.Set("slotCaseCount", cases["slotCount"]);
  call.response.Set("missionCaseCount", cases["missionCount"]);
  call.response.Set("cases", cases["slots"]);
  call.response.Set("pendingCases", cases["pending"]);
}

}  // namespace server
