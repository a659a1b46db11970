#include "server/calls/Cases.h"
#include "game/data/store/Prices.h"
#include "server/CallGroup.h"
#include "server/Tables.h"
#include "server/calls/Announcements.h"
#include "server/calls/CaseRewards.h"
#include "server/calls/Earnings.h"
#include "server/calls/Garage.h"
#include "server/calls/Series.h"
#include "server/calls/Store.h"
#include "server/calls/Versus.h"
#include "server/calls/Wallet.h"

namespace server {
namespace {

constexpr int slotsOfPlayer = 4;
constexpr int64_t tolerance = 10;  // cases may be opened this many s too early, since the game's clock may be ahead

// ---- slots

Value::List& Slots(Call& call) { return call.Section("cases").EditMap()["slots"].EditList(); }

// Returns the slot that the call names. Refuses if it doesn't hold the named case.
Value& RequestedSlot(Call& call) {
  const int64_t slotNumber = call.Number("caseSlotID");
  const std::string slotName = "slot " + std::to_string(slotNumber);
  if (slotNumber < 1 || slotNumber > slotsOfPlayer)
    throw Refusal(ErrorCode::SLOT_CASE_SLOT_EMPTY, "unknown slot: " + std::to_string(slotNumber));
  Value& slot = Slots(call)[size_t(slotNumber - 1)];
  if (slot["empty"].AsLong()) throw Refusal(ErrorCode::SLOT_CASE_SLOT_EMPTY, slotName + " is empty");
  const std::string& id = call.parameters["caseID"].AsText();
  if (!id.empty() && id != slot["caseID"].AsText())
    throw Refusal(ErrorCode::SLOT_CASE_ID_INVALID, slotName + " holds another case: " + slot["caseID"].AsText());
  return slot;
}

void Clear(Value& slot) { slot = Value::Map{{"slotNumber", slot["slotNumber"]}, {"empty", 1}}; }

// Returns the hours until a case opens. Cases of a league or an event have their own rows; others use the first row of their type.
double HoursToOpen(const std::string& id, const std::string& type) {
  const Table& cases = Table::Of("common/SlotCases");
  if (const auto row = cases.Find(id)) return row.Number("timeToOpen");
  for (auto row : cases.Rows())
    if (row["caseType"] == type) return row.Number("timeToOpen");
  return 0;
}
double HoursToOpen(const Value& slot) { return HoursToOpen(slot["caseID"].AsText(), slot["caseType"].AsText()); }

// Returns the waiting time in seconds for which the player pays if the case's timer hasn't started. Above one hour, only whole
// hours count, as in the game's price.
double OpeningSeconds(const std::string& id, const std::string& type) {
  const double hours = HoursToOpen(id, type);
  return (hours < 1 ? hours : std::floor(hours)) * hour;
}

// ---- pending cases

Value::Map& PendingCases(Call& call) { return call.Section("cases").EditMap()["pending"].EditMap(); }

Value RemovePendingCase(Call& call, int errorCode) {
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

// Uses up a prize for a place in a daily challenge.
void TakeChallengePrize(Call& call, const std::string& caseId) {
  Value::List& prizes = call.Section("prizes").EditList();
  const auto prize = std::ranges::find(prizes, call.Number("prizeID"), [](const Value& other) { return other["id"].AsLong(); });
  if (prize == prizes.end() || (*prize)["caseID"].AsText() != caseId)
    throw Refusal(ErrorCode::UNKNOWN_ERROR, "this prize can't be claimed");
  prizes.erase(prize);
}

// Uses up what entitles the player to this case: a prize, a payment or a win. Refuses the call if there is nothing.
void TakeEntitlement(Call& call, const std::string& id) {
  // To claim a league's prize, the game sends the versus mode as "caseLeague".
  const std::string& versusMode = call.parameters["caseLeague"].AsText();
  if (call.parameters.Has("prizeID")) TakeChallengePrize(call, id);
  else if (IsVersusMode(versusMode)) ClaimLeaguePrize(call, versusMode, id);
  else if (IsSeriesPrize(id)) ClaimSeriesPrize(call, id);
  else if (IsSoldInStore(id)) CheckCasePrice(call, id);
  else TakeEarnedCase(call, id);
}

// Adds a case that the player has bought, won or claimed as a prize.
void SetPending(Call& call) {
  const std::string& id = call.Text("caseID");
  TakeEntitlement(call, id);
  const Value& items = call.parameters["items"];
  Pay(call, items);
  const bool isMissionCase = items["c_Star"].AsLong() < 0;  // only mission cases cost stars; missionCount selects the next case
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

// Removes a case without opening it.
void ClearSlot(Call& call) {
  const int64_t slotNumber = call.Number("caseSlotID");
  if (slotNumber >= 1 && slotNumber <= slotsOfPlayer) Clear(Slots(call)[size_t(slotNumber - 1)]);
  RespondWithCases(call);
}

// Moves a pending case to a free slot.
void SetSlot(Call& call) {
  const Value pendingCase = RemovePendingCase(call, ErrorCode::PENDING_CASE_INVALID);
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
  slot.Set("available", call.now + int64_t(HoursToOpen(slot) * hour));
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

// A case that the player opens, which removes it from its slot or from the pending cases.
struct OpenedCase {
  std::string id;
  std::string type;
  double skippedSeconds;  // waiting time in s that the player pays to skip
};

OpenedCase TakePendingCase(Call& call) {
  const Value pendingCase = RemovePendingCase(call, ErrorCode::PENDING_CASE_INVALID);
  const std::string &id = pendingCase["caseID"].AsText(), &type = pendingCase["type"].AsText();
  const bool needsSlot = pendingCase["category"].AsText() == "slot";
  return {id, type, needsSlot ? OpeningSeconds(id, type) : 0};
}

OpenedCase TakeCaseFromSlot(Call& call) {
  Value& slot = RequestedSlot(call);
  const std::string id = slot["caseID"].AsText(), type = slot["caseType"].AsText();
  const int64_t openTime = slot["available"].AsLong();  // 0 if the timer hasn't started
  const double skippedSeconds = openTime ? double(openTime - call.now - tolerance) : OpeningSeconds(id, type);
  const bool isFree = !call.parameters["cost"].Count();
  // There is no error code for this situation. The game reacts to the code below by fetching its cases again.
  if (isFree && skippedSeconds > 0) throw Refusal(ErrorCode::SLOT_CASES_SLOT_ALREADY_ACTIVE, "the case can't be opened yet");
  const OpenedCase opened{id, type, skippedSeconds};
  Clear(slot);
  return opened;
}

// Opens a case in a slot, or a pending one for which there is no slot.
void Claim(Call& call) {
  const OpenedCase opened = call.parameters.Has("pendingCaseID") ? TakePendingCase(call) : TakeCaseFromSlot(call);
  PayToSkip(call, opened.skippedSeconds);
  GiveCaseContents(call, opened.id, opened.type);
  RespondWithCases(call);
}

void ClaimInstant(Call& call) {
  const Value pendingCase = RemovePendingCase(call, ErrorCode::PENDING_INSTANT_CASE_ID_INVALID);
  const std::string& id = pendingCase["caseID"].AsText();
  if (Table::Of("common/SlotCases").Find(id) && !AcceptUnearned(call, "the case " + id + " opened without waiting"))
    throw Refusal(ErrorCode::PENDING_INSTANT_CASE_ID_INVALID, "a case " + id + " opens in a slot");
  GiveCaseContents(call, id, pendingCase["type"].AsText());
  RespondWithCases(call);
}

// Opens a case whose contents the server has chosen.
void OpenPending(Call& call) {
  const Value pendingCase = RemovePendingCase(call, ErrorCode::PENDING_INSTANT_CASE_ID_INVALID);
  GiveItems(call, pendingCase["contents"]["items"]);
  AllowBonusCard(call);
  const std::string& nextCase = pendingCase["next"].AsText();  // a second case that follows, see GiveWithdrawalCase
  if (!nextCase.empty()) AddInstantCase(call, nextCase);
  RespondWithCases(call);
}

void InitAccount(Call& call) {
  Value::List emptySlots;
  for (int number = 1; number <= slotsOfPlayer; ++number) emptySlots.push_back(Value::Map{{"slotNumber", number}, {"empty", 1}});
  // "slotCount" is the number of cases for slots that the player has won so far, "missionCount" that of mission cases.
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
  // The game derives the type of the next case from this number.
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
  for (Value& slot : cases.EditMap()["slots"].EditList()) call.LimitTimer(slot, "available", int64_t(HoursToOpen(slot) * hour));
  call.response.Set("slotCaseCount", cases["slotCount"]);
  call.response.Set("missionCaseCount", cases["missionCount"]);
  call.response.Set("cases", cases["slots"]);
  call.response.Set("pendingCases", cases["pending"]);
}

}  // namespace server
