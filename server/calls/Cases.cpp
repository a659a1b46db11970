#include "server/calls/Cases.h"
#include "game/data/store/Prices.h"
#include "server/Tables.h"
#include "server/calls/Announcements.h"
#include "server/calls/Garage.h"
#include "server/calls/Series.h"
#include "server/calls/Store.h"
#include "server/calls/Versus.h"
#include "server/calls/Wallet.h"

namespace server {
namespace {

constexpr int slots = 4;
constexpr int64_t tolerance = 10;  // seconds by which the game's clock may be ahead

Value& Slot(Call& call) {  // the slot that the call names; refuses if it doesn't hold the named case
  const int64_t number = call.Number("caseSlotID");
  if (number < 1 || number > slots) throw Refusal(ErrorCode::SLOT_CASE_SLOT_EMPTY, "there is no slot " + std::to_string(number));
  Value& slot = call.Of("cases").EditMap()["slots"].EditList()[size_t(number - 1)];
  if (slot["empty"].AsLong()) throw Refusal(ErrorCode::SLOT_CASE_SLOT_EMPTY, "slot " + std::to_string(number) + " is empty");
  const std::string& id = call.sent["caseID"].AsText();
  if (!id.empty() && id != slot["caseID"].AsText()) {
    throw Refusal(ErrorCode::SLOT_CASE_ID_INVALID, "slot " + std::to_string(number) + " holds " + slot["caseID"].AsText());
  }
  return slot;
}
void Empty(Value& slot) { slot = Value::Map{{"slotNumber", slot["slotNumber"]}, {"empty", 1}}; }

Value::Map& Pending(Call& call) { return call.Of("cases").EditMap()["pending"].EditMap(); }

Value TakePending(Call& call, int errorCode) {
  const std::string& id = call.Text("pendingCaseID");
  const auto found = Pending(call).find(id);
  if (found == Pending(call).end()) throw Refusal(errorCode, "no case " + id + " is pending");
  const Value taken = found->second;
  Pending(call).erase(found);
  return taken;
}

// Returns the hours until a case opens. Cases of a league or an event have their own rows; others use the first row of their type.
double TimeToOpen(const Value& slot) {
  const Table& cases = Table::Of("common/SlotCases");
  if (const auto row = cases.Find(slot["caseID"].AsText())) return row.Number("timeToOpen");
  for (auto row : cases.Rows())
    if (row["caseType"] == slot["caseType"].AsText()) return row.Number("timeToOpen");
  return 0;
}

// Returns the seconds that a case takes whose timer hasn't started. The game calculates the price for whole hours.
double FullWait(const Value& slot) {
  const double hours = TimeToOpen(slot);
  return (hours < 1 ? hours : std::floor(hours)) * hour;
}

// Returns the price in gold for opening a case at once that would open by itself after these seconds.
int64_t RushPrice(double seconds) {
  if (seconds <= 0) return 0;
  const auto rules = Table::Of("common/Settings").First();
  return Prices::Rush(float(seconds), float(rules.Number("rushGoldPerMinute")), int(rules.Number("minRushGoldCost")));
}

void GetAll(Call& call) { AnswerCases(call); }
void GetPending(Call& call) {
  GiveWithdrawalCase(call);
  AnswerCases(call);
}

void SetPending(Call& call) {
  if (call.sent.Has("prizeID")) {
    Value::List& prizes = call.Of("prizes").EditList();
    const auto won = std::ranges::find(prizes, call.Number("prizeID"), [](const Value& prize) { return prize["id"].AsLong(); });
    if (won == prizes.end() || (*won)["caseID"] != call.sent["caseID"])
      throw Refusal(ErrorCode::UNKNOWN_ERROR, "there is no such prize to claim");
    prizes.erase(won);
  } else PayStoreCase(call, call.Text("caseID"));
  const std::string& league = call.sent["caseLeague"].AsText();
  if (IsVersusMode(league)) TakeLeaguePrize(call, league, call.Text("caseID"));
  if (const std::string& id = call.Text("caseID"); IsSeriesPrize(id) && !TakeSeriesPrize(call, id)) {
    throw Refusal(ErrorCode::UNKNOWN_ERROR, "no prize " + id + " waits");
  }
  ChangeItems(call, call.sent["items"]);
  if (call.sent["items"]["c_Star"].AsLong() < 0) {
    Value& cases = call.Of("cases");
    cases.Set("missionCount", cases["missionCount"].AsLong() + 1);
  }
  AddPendingCase(call, call.Text("caseID"), call.Text("caseType"), call.Text("caseCategory"), league);
  AnswerCases(call);
}

void ClearPending(Call& call) {  // usually removed already: the game clears the case that it has just opened
  Pending(call).erase(call.Text("pendingCaseID"));
  AnswerCases(call);
}

void ClearSlot(Call& call) {
  const int64_t number = call.Number("caseSlotID");
  if (number >= 1 && number <= slots) Empty(call.Of("cases").EditMap()["slots"].EditList()[size_t(number - 1)]);
  AnswerCases(call);
}

void SetSlot(Call& call) {
  const Value taken = TakePending(call, ErrorCode::PENDING_CASE_INVALID);
  auto& all = call.Of("cases").EditMap()["slots"].EditList();
  const auto free = std::ranges::find_if(all, [](const Value& slot) { return slot["empty"].AsLong(); });
  if (free == all.end()) throw Refusal(ErrorCode::SLOT_CASES_ALL_SLOTS_FULL, "all slots hold a case");
  *free = Value::Map{{"slotNumber", (*free)["slotNumber"]}, {"empty", 0}, {"caseID", taken["caseID"]}, {"caseType", taken["type"]},
      {"caseLeague", taken["caseLeague"]}, {"available", 0}};
  AnswerCases(call);
}

void ActivateSlot(Call& call) {
  Value& slot = Slot(call);
  if (slot["available"].AsLong()) throw Refusal(ErrorCode::SLOT_CASES_SLOT_ALREADY_ACTIVE, "its time runs already");
  slot.Set("available", call.now + int64_t(TimeToOpen(slot) * hour));
  AnswerCases(call);
}

void ShortenSlot(Call& call) {  // by hours, for watching an advert
  Value& slot = Slot(call);
  if (call.Number("timeReduction") < 0) throw Refusal(ErrorCode::UNKNOWN_ERROR, "time can't be added");
  const double hours = std::min(call.sent["timeReduction"].AsDouble(), 1000.);
  const int64_t available = slot["available"].AsLong();
  if (available) slot.Set("available", std::max(call.now, available - int64_t(hours * hour)));
  AnswerCases(call);
}

// The game draws the contents of a case, and the server grants them.
void GiveContents(Call& call) {
  GiveItems(call, call.sent["items"]);
  AddCarsAndParts(call);
}

void Claim(Call& call) {
  const Value& cost = call.sent["cost"];
  double wait = 0;  // s that the player pays to skip
  if (call.sent.Has("pendingCaseID")) {
    const Value taken = TakePending(call, ErrorCode::PENDING_CASE_INVALID);
    if (taken["category"].AsText() == "slot") wait = FullWait(taken);
  } else {
    Value& slot = Slot(call);
    const int64_t available = slot["available"].AsLong();
    wait = available ? double(available - call.now - tolerance) : FullWait(slot);
    if (!cost.Count() && wait > 0) throw Refusal(ErrorCode::SLOT_CASES_SLOT_ALREADY_ACTIVE, "the case isn't open yet");
    Empty(slot);
  }
  if (const int64_t price = RushPrice(wait); cost["c_Gold"].AsLong() < price)
    throw Refusal(ErrorCode::UNKNOWN_ERROR, "to open the case at once costs " + std::to_string(price) + " gold");
  for (auto& [item, price] : cost.AsMap()) {  // positive here, unlike in all other changes
    if (price.AsLong() < 0) throw Refusal(ErrorCode::UNKNOWN_ERROR, "a price can't be negative");
    ChangeItem(call, item, -price.AsLong());
  }
  GiveContents(call);
  AnswerCases(call);
}

void ClaimInstant(Call& call) {
  TakePending(call, ErrorCode::PENDING_INSTANT_CASE_ID_INVALID);
  GiveContents(call);
  AnswerCases(call);
}

void OpenPending(Call& call) {  // for cases whose contents the server chose
  const Value taken = TakePending(call, ErrorCode::PENDING_INSTANT_CASE_ID_INVALID);
  GiveItems(call, taken["contents"]["items"]);
  if (const std::string& next = taken["next"].AsText(); !next.empty()) AddPendingCase(call, next, "StoreCase", "instant");
  AnswerCases(call);
}

void LevelUp(Call& call) {
  const int64_t level = Owned(call, "c_Level"), wanted = call.Number("newUserLevel");
  int64_t points = call.account["bonusUpgradePoints"].AsLong();
  for (auto& [id, car] : call.account["cars"].AsMap()) points += UpgradeLevelOf(car);
  points *= int64_t(Table::Of("upgrades/Settings").First().Number("pointsPerUpgradeLevel"));
  const auto row = Table::Of("common/Levels").Find("Level_" + std::to_string(level));
  if (wanted != level + 1 || !row || points < int64_t(row.Number("totalToNextLevel"))) {
    throw Refusal(
        ErrorCode::UNKNOWN_ERROR, "the player has level " + std::to_string(level) + " and " + std::to_string(points) + " points");
  }
  ChangeItem(call, "c_Level", 1);
  AddPendingCase(call, call.Text("caseID"), call.Text("caseType"), call.Text("caseCategory"));
  AnswerCases(call);
}

void Begin(Call& call) {
  Value::List empty;
  for (int number = 1; number <= slots; ++number) empty.push_back(Value::Map{{"slotNumber", number}, {"empty", 1}});
  call.Of("cases") =
      Value::Map{{"slots", std::move(empty)}, {"pending", Value::Map{}}, {"slotCount", 0}, {"missionCount", 0}, {"lastId", 0}};
}

void Profile(Call& call) {
  if (!call.Is("hideCases")) AnswerCases(call);
}

const Family cases({.calls = {{"caseGetAll", GetAll}, {"caseGetPending", GetPending}, {"caseSetPending", SetPending},
                        {"caseClearPending", ClearPending}, {"caseClearSlot", ClearSlot}, {"caseSetSlot", SetSlot},
                        {"caseActivateSlot", ActivateSlot}, {"caseUpdateTimingSlot", ShortenSlot}, {"caseClaimSlot", Claim},
                        {"caseClaimInstant", ClaimInstant}, {"caseOpenPending", OpenPending}, {"profileLevelUp", LevelUp}},
    .begin = Begin,
    .profile = Profile});

}  // namespace

std::string AddPendingCase(
    Call& call, const std::string& id, const std::string& type, const std::string& category, const std::string& league) {
  Value& cases = call.Of("cases");
  const int64_t number = cases.Set("lastId", cases["lastId"].AsLong() + 1).AsLong();
  if (category == "slot") cases.Set("slotCount", cases["slotCount"].AsLong() + 1);  // determines the type of the next case
  const std::string pending = "p" + std::to_string(number);
  cases.EditMap()["pending"].Set(
      pending, Value::Map{{"caseID", id}, {"type", type}, {"caseLeague", league}, {"category", category}, {"opened", 0}});
  return pending;
}

void AnswerCases(Call& call) {
  Value& cases = call.Of("cases");
  for (Value& slot : cases.EditMap()["slots"].EditList()) call.LimitTimer(slot, "available", int64_t(TimeToOpen(slot) * hour));
  call.answer.Set("slotCaseCount", cases["slotCount"]);
  call.answer.Set("missionCaseCount", cases["missionCount"]);
  call.answer.Set("cases", cases["slots"]);
  call.answer.Set("pendingCases", cases["pending"]);
}

}  // namespace server
