#include "server/calls/Cases.h"
#include "game/data/store/Prices.h"
#include "server/Tables.h"
#include "server/calls/Announcements.h"
#include "server/calls/Earnings.h"
#include "server/calls/Garage.h"
#include "server/calls/Series.h"
#include "server/calls/Store.h"
#include "server/calls/Versus.h"
#include "server/calls/Wallet.h"

namespace server {
namespace {

constexpr int slotCount = 4;
constexpr int64_t tolerance = 10;  // seconds by which the game's clock may be ahead

Value::List& Slots(Call& call) { return call.Section("cases").EditMap()["slots"].EditList(); }

// Returns the slot that the call names. Refuses if it doesn't hold the named case.
Value& RequestedSlot(Call& call) {
  const int64_t slotNumber = call.Number("caseSlotID");
  const std::string slotName = "slot " + std::to_string(slotNumber);
  if (slotNumber < 1 || slotNumber > slotCount)
    throw Refusal(ErrorCode::SLOT_CASE_SLOT_EMPTY, "unknown slot: " + std::to_string(slotNumber));
  Value& slot = Slots(call)[size_t(slotNumber - 1)];
  if (slot["empty"].AsLong()) throw Refusal(ErrorCode::SLOT_CASE_SLOT_EMPTY, slotName + " is empty");
  const std::string& id = call.parameters["caseID"].AsText();
  if (!id.empty() && id != slot["caseID"].AsText())
    throw Refusal(ErrorCode::SLOT_CASE_ID_INVALID, slotName + " holds another case: " + slot["caseID"].AsText());
  return slot;
}
void Empty(Value& slot) { slot = Value::Map{{"slotNumber", slot["slotNumber"]}, {"empty", 1}}; }

Value::Map& PendingCases(Call& call) { return call.Section("cases").EditMap()["pending"].EditMap(); }

Value RemovePendingCase(Call& call, int errorCode) {
  const std::string& id = call.Text("pendingCaseID");
  const auto entry = PendingCases(call).find(id);
  if (entry == PendingCases(call).end()) throw Refusal(errorCode, "no case " + id + " is pending");
  const Value pendingCase = entry->second;
  PendingCases(call).erase(entry);
  return pendingCase;
}

// Returns the hours until a case opens. Cases of a league or an event have their own rows; others use the first row of their type.
double TimeToOpen(const Value& slot) {
  const Table& cases = Table::Of("common/SlotCases");
  if (const auto row = cases.Find(slot["caseID"].AsText())) return row.Number("timeToOpen");
  for (auto row : cases.Rows())
    if (row["caseType"] == slot["caseType"].AsText()) return row.Number("timeToOpen");
  return 0;
}

// Returns how long a case takes whose timer hasn't started, in seconds. Counts whole hours, as the game does for the price.
double OpeningSeconds(const Value& slot) {
  const double hours = TimeToOpen(slot);
  return (hours < 1 ? hours : std::floor(hours)) * hour;
}

void GetAll(Call& call) { RespondWithCases(call); }

void GetPending(Call& call) {
  GiveWithdrawalCase(call);
  RespondWithCases(call);
}

// Adds a case that the player has bought, won or claimed as a prize.
void SetPending(Call& call) {
  const std::string &id = call.Text("caseID"), &league = call.parameters["caseLeague"].AsText();
  if (call.parameters.Has("prizeID")) {
    Value::List& prizes = call.Section("prizes").EditList();
    const auto wonPrize =
        std::ranges::find(prizes, call.Number("prizeID"), [](const Value& prize) { return prize["id"].AsLong(); });
    if (wonPrize == prizes.end() || (*wonPrize)["caseID"] != call.parameters["caseID"])
      throw Refusal(ErrorCode::UNKNOWN_ERROR, "this prize can't be claimed");
    prizes.erase(wonPrize);
  } else if (IsVersusMode(league)) {
    ClaimLeaguePrize(call, league, id);
  } else if (IsSeriesPrize(id)) {
    if (!ClaimSeriesPrize(call, id)) throw Refusal(ErrorCode::UNKNOWN_ERROR, "the prize " + id + " can't be claimed");
  } else if (!IsBoughtCase(call, id)) {
    TakeEarnedCase(call, id);
  }
  Pay(call, call.parameters["items"]);
  // Stars pay for mission cases, whose number determines the next one.
  if (call.parameters["items"]["c_Star"].AsLong() < 0) {
    Value& cases = call.Section("cases");
    cases.Set("missionCount", cases["missionCount"].AsLong() + 1);
  }
  AddPendingCase(call, id, call.Text("caseType"), call.Text("caseCategory"), league);
  RespondWithCases(call);
}

// The case has usually been removed already, since the game also clears cases that it has just opened.
void ClearPending(Call& call) {
  PendingCases(call).erase(call.Text("pendingCaseID"));
  RespondWithCases(call);
}

void ClearSlot(Call& call) {
  const int64_t slotNumber = call.Number("caseSlotID");
  if (slotNumber >= 1 && slotNumber <= slotCount) Empty(Slots(call)[size_t(slotNumber - 1)]);
  RespondWithCases(call);
}

void SetSlot(Call& call) {
  const Value pendingCase = RemovePendingCase(call, ErrorCode::PENDING_CASE_INVALID);
  Value::List& allSlots = Slots(call);
  const auto freeSlot = std::ranges::find_if(allSlots, [](const Value& slot) { return slot["empty"].AsLong(); });
  if (freeSlot == allSlots.end()) throw Refusal(ErrorCode::SLOT_CASES_ALL_SLOTS_FULL, "all slots are full");
  *freeSlot = Value::Map{{"slotNumber", (*freeSlot)["slotNumber"]}, {"empty", 0}, {"caseID", pendingCase["caseID"]},
      {"caseType", pendingCase["type"]}, {"caseLeague", pendingCase["caseLeague"]}, {"available", 0}};
  RespondWithCases(call);
}

void ActivateSlot(Call& call) {
  Value& slot = RequestedSlot(call);
  if (slot["available"].AsLong()) throw Refusal(ErrorCode::SLOT_CASES_SLOT_ALREADY_ACTIVE, "the case's timer is already running");
  slot.Set("available", call.now + int64_t(TimeToOpen(slot) * hour));
  RespondWithCases(call);
}

// Shortens the waiting time of a case by some hours, for an advert that the player has watched.
void ShortenSlot(Call& call) {
  Value& slot = RequestedSlot(call);
  if (call.Number("timeReduction") < 0) throw Refusal(ErrorCode::UNKNOWN_ERROR, "timeReduction can't be negative");
  double hours = std::min(call.parameters["timeReduction"].AsDouble(), 1000.);
  const double advertHours = Table::Of("common/Settings").First().Number("adTimeReduction");
  if (hours > advertHours && !IsBelieved(call, std::to_string(hours) + " hours for an advert")) hours = advertHours;
  const int64_t openTime = slot["available"].AsLong();
  if (openTime) slot.Set("available", std::max(call.now, openTime - int64_t(hours * hour)));
  RespondWithCases(call);
}

// The gold that the game takes for opening a case now. Prices are positive here, unlike in all other changes of items.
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

// Opens a case in a slot, or a pending one for which there is no slot.
void Claim(Call& call) {
  double skippedSeconds = 0;  // that the player pays to skip
  std::string id, type;
  if (call.parameters.Has("pendingCaseID")) {
    const Value pendingCase = RemovePendingCase(call, ErrorCode::PENDING_CASE_INVALID);
    if (pendingCase["category"].AsText() == "slot") skippedSeconds = OpeningSeconds(pendingCase);
    id = pendingCase["caseID"].AsText();
    type = pendingCase["type"].AsText();
  } else {
    Value& slot = RequestedSlot(call);
    const int64_t openTime = slot["available"].AsLong();  // 0 if the timer hasn't started
    skippedSeconds = openTime ? double(openTime - call.now - tolerance) : OpeningSeconds(slot);
    const bool isFree = !call.parameters["cost"].Count();
    if (isFree && skippedSeconds > 0) throw Refusal(ErrorCode::SLOT_CASES_SLOT_ALREADY_ACTIVE, "the case can't be opened yet");
    id = slot["caseID"].AsText();
    type = slot["caseType"].AsText();
    Empty(slot);
  }
  PayToSkip(call, skippedSeconds);
  GiveCaseContents(call, id, type);
  RespondWithCases(call);
}

void ClaimInstant(Call& call) {
  const Value pendingCase = RemovePendingCase(call, ErrorCode::PENDING_INSTANT_CASE_ID_INVALID);
  const std::string& id = pendingCase["caseID"].AsText();
  if (Table::Of("common/SlotCases").Find(id) && !IsBelieved(call, "the case " + id + " opened without waiting"))
    throw Refusal(ErrorCode::PENDING_INSTANT_CASE_ID_INVALID, "a case " + id + " opens in a slot");
  GiveCaseContents(call, id, pendingCase["type"].AsText());
  RespondWithCases(call);
}

// Opens a case whose contents the server has chosen.
void OpenPending(Call& call) {
  const Value pendingCase = RemovePendingCase(call, ErrorCode::PENDING_INSTANT_CASE_ID_INVALID);
  GiveItems(call, pendingCase["contents"]["items"]);
  EarnBonusCard(call);
  if (const std::string& nextCase = pendingCase["next"].AsText(); !nextCase.empty())
    AddPendingCase(call, nextCase, "StoreCase", "instant");
  RespondWithCases(call);
}

// Upgrades of cars give points, and points lead to the next level.
int64_t LevelPoints(const Call& call) {
  int64_t upgrades = call.account["bonusUpgradePoints"].AsLong();
  for (auto& [id, car] : call.account["cars"].AsMap()) upgrades += UpgradeLevelOf(car);
  return upgrades * int64_t(Table::Of("upgrades/Settings").First().Number("pointsPerUpgradeLevel"));
}

void LevelUp(Call& call) {
  const int64_t level = ItemCount(call, "c_Level"), points = LevelPoints(call);
  const auto row = Table::Of("common/Levels").Find("Level_" + std::to_string(level));
  const bool isNextLevel = call.Number("newUserLevel") == level + 1;
  if (!isNextLevel || !row || points < int64_t(row.Number("totalToNextLevel"))) {
    throw Refusal(ErrorCode::UNKNOWN_ERROR,
        "can't level up: the player has level " + std::to_string(level) + " and " + std::to_string(points) + " points");
  }
  const std::string& reward = call.Text("caseID");
  if (Table::Of("common/InstantCases").Find(reward)["caseType"] != "LevelUp")
    throw Refusal(ErrorCode::UNKNOWN_ERROR, "a new level doesn't bring a " + reward);
  ChangeItem(call, "c_Level", 1);
  AddPendingCase(call, reward, call.Text("caseType"), call.Text("caseCategory"));
  RespondWithCases(call);
}

void InitAccount(Call& call) {
  Value::List emptySlots;
  for (int number = 1; number <= slotCount; ++number) emptySlots.push_back(Value::Map{{"slotNumber", number}, {"empty", 1}});
  call.Section("cases") =
      Value::Map{{"slots", std::move(emptySlots)}, {"pending", Value::Map{}}, {"slotCount", 0}, {"missionCount", 0}, {"lastId", 0}};
}

void AddToProfile(Call& call) {
  if (!call.IsSet("hideCases")) RespondWithCases(call);
}

const CallGroup cases({.calls = {{"caseGetAll", GetAll}, {"caseGetPending", GetPending}, {"caseSetPending", SetPending},
                           {"caseClearPending", ClearPending}, {"caseClearSlot", ClearSlot}, {"caseSetSlot", SetSlot},
                           {"caseActivateSlot", ActivateSlot}, {"caseUpdateTimingSlot", ShortenSlot}, {"caseClaimSlot", Claim},
                           {"caseClaimInstant", ClaimInstant}, {"caseOpenPending", OpenPending}, {"profileLevelUp", LevelUp}},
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
  if (category == "slot") cases.Set("slotCount", cases["slotCount"].AsLong() + 1);  // determines the type of the next case
  const std::string pendingId = "p" + std::to_string(caseNumber);
  cases.EditMap()["pending"].Set(
      pendingId, Value::Map{{"caseID", id}, {"type", type}, {"caseLeague", league}, {"category", category}, {"opened", 0}});
  return pendingId;
}

void RespondWithCases(Call& call) {
  Value& cases = call.Section("cases");
  for (Value& slot : cases.EditMap()["slots"].EditList()) call.LimitTimer(slot, "available", int64_t(TimeToOpen(slot) * hour));
  call.response.Set("slotCaseCount", cases["slotCount"]);
  call.response.Set("missionCaseCount", cases["missionCount"]);
  call.response.Set("cases", cases["slots"]);
  call.response.Set("pendingCases", cases["pending"]);
}

}  // namespace server
