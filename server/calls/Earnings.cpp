#include "server/calls/Earnings.h"
#include "engine/core/Log.h"
#include "server/Tables.h"
#include "server/calls/Cases.h"
#include "server/calls/Garage.h"
#include "server/calls/Leaderboard.h"
#include "server/calls/Wallet.h"

namespace server {
namespace {

double HighestValue(std::string_view sheet, std::string_view member) {
  double highest = 0;
  for (auto row : Table::Of(sheet).Rows()) highest = std::max(highest, row.Number(member));
  return highest;
}

// ---- cash of a race

// Returns how much of a race's maximum the player can have reached by now. seconds: the shortest time for all of it
int64_t ReachableCash(const Call& call, double maximum, int64_t seconds) {
  return int64_t(maximum) * std::min(SecondsDriven(call), seconds) / seconds;
}

double MaxStatisticsCash() {
  double cash = 0;
  for (auto statistic : Table::Of("gameplay/StatsTracking").Rows())
    if (statistic["showInResults"] == "true") cash += statistic.Number("maxValue") * statistic.Number("conversionToCash");
  return cash;
}

int64_t ReachableStatisticsCash(const Call& call) {
  // Good players get a fifth of it in the first 24 s of a run with many takedowns. This allows twice as much.
  return ReachableCash(call, MaxStatisticsCash(), /*seconds=*/60);
}

// ---- gains that the game hasn't reported yet

constexpr int64_t maxUnreported = 10;  // races, cards and cases; a player may have left a race on each device
int64_t MaxRaceCash() { return advertFactor * int64_t(MaxStatisticsCash()); }

// Returns the gold that the game gives during the tutorial: for allowing notifications, and for opening the first cases at once.
int64_t TutorialGold() {
  int64_t gold = int64_t(Table::Of("common/Settings").First().Number("tutorialNotificationGoldAmount"));
  for (auto row : Table::Of("common/SlotCases").Rows())
    if (row["caseType"] == "Tutorial") gold += RushPrice(row.Number("timeToOpen") * hour);
  return gold;
}

Value& Earned(Call& call) {
  Value& earned = call.Section("earned");
  if (earned.IsNone())  // stored by an earlier version, or lost; the game may still have the rewards of the last race to report
    earned = Value::Map{{"cash", 2 * MaxRaceCash()}, {"gold", TutorialGold()}, {"cards", 1}, {"cases", 2}};
  return earned;
}

// Raises what the game may still report, up to a maximum.
void Earn(Call& call, const char* kind, int64_t amount, int64_t maximum) {
  const int64_t total = Earned(call)[kind].AsLong();
  Earned(call).Set(kind, std::max(total, std::min(total + amount, maximum)));
}

void EarnCash(Call& call, int64_t amount) { Earn(call, "cash", amount, maxUnreported * MaxRaceCash()); }

bool WasSkipped(const Call& call) { return !call.account["race"].Has("began"); }

void EndRace(Call& call) {
  if (WasSkipped(call)) return;
  int64_t cash = advertFactor * ReachableStatisticsCash(call);
  if (call.account["race"].Has("challenge")) cash += (advertFactor - 1) * EndlessRaceCash(call);  // the first part is paid at once
  EarnCash(call, cash);
}

// ---- cases

// Returns the case's row: the one with this id, or else the first of its type.
Table::Row CaseRow(const std::string& id, const std::string& type) {
  for (auto sheet : {"common/SlotCases", "common/InstantCases"})
    if (const auto row = Table::Of(sheet).Find(id)) return row;
  for (auto sheet : {"common/SlotCases", "common/InstantCases"})
    for (auto row : Table::Of(sheet).Rows())
      if (row["caseType"] == type) return row;
  return Table::Of("common/SlotCases").Find("");  // no such row
}

double SumOverRarities(const Table::Row& row, const std::string& prefix) {
  double sum = 0;
  for (auto rarity : {"Legendary", "Epic", "Rare", "Uncommon", "Common"}) sum += row.Number(prefix + rarity);
  return sum;
}

// Returns the most that a case contains, with the bonus of the highest league. It has cash instead of cards for a player who needs
// no more cards.
Gains MaxContents(const Table::Row& row, int64_t reportedCash) {
  constexpr const char* bonuses = "gameplay/VersusBonuses";
  const double cards =
      std::max(row.Number("totalCards") * (1 + HighestValue(bonuses, "totalBonusCards")), SumOverRarities(row, "max"));
  const double cashFactor = 1 + HighestValue(bonuses, "totalBonusCash"), goldFactor = 1 + HighestValue(bonuses, "totalBonusGold");
  const auto settings = Table::Of("common/Settings").First();
  const double cashForCard = settings.Number("casesCashMultiplier") * cashFactor;
  // The game adds up to a quarter, rounded to tens.
  Gains most{.cash = int64_t(std::ceil(row.Number("guaranteedCash") * 1.25 * cashFactor)) + 10,
      .gold = int64_t(std::ceil(row.Number("guaranteedGold") * goldFactor)),
      .cards = int64_t(std::ceil(cards))};
  if (row.Number("goldDropRate") > 0) most.gold += int64_t(cards * settings.Number("casesGoldMultiplier") * goldFactor);
  if (reportedCash > most.cash && cashForCard > 0) {
    const int64_t replaced = std::min(most.cards, int64_t(std::ceil(double(reportedCash - most.cash) / cashForCard)));
    most.cash += int64_t(std::ceil(double(replaced) * cashForCard));
    most.cards -= replaced;
  }
  return most;
}

bool CanContainCar(const Call& call, const Table::Row& row, const std::string& name) {
  const auto car = Table::Of("cars/car").Find(name);
  const auto onlyCars = row.List("restrictedCars");
  if (!onlyCars.empty() && !std::ranges::count(onlyCars, name)) return false;
  if (row["caseType"] == "IAP" || (!onlyCars.empty() && row["restrictedCarIgnoresGarageLevel"] == "true")) return true;
  return car["unlockType"] == "UserLevel" && int64_t(car.Number("userUnlockLevel")) <= ItemCount(call, "c_Level");
}

// True if the case is at most as good as the next one in the order in which players win cases. The game may be one case behind or
// ahead, if a response got lost.
bool IsDue(const Call& call, const Table::Row& row) {
  const auto order = Table::Of("common/SlotCaseOrder").Rows();
  if (order.empty()) return true;
  const size_t next =
      order.size() + size_t(call.account["cases"]["slotCount"].AsLong());  // a whole turn ahead, since it may go back
  return std::ranges::any_of(std::array{next - 1, next, next + 1}, [&](size_t number) {
    const Table::Row expected = CaseRow("", order[number % order.size()]["caseType"]);
    return row.Number("totalCards") <= expected.Number("totalCards");
  });
}

// Returns the days after which a player can get this case again; 0 if it isn't for returning players.
int64_t DaysBetween(const Table::Row& row, const std::string& id) {
  if (row["caseType"] == "UpdateApp") return 1;  // for a new version of the game
  for (auto reward : Table::Of("common/UserReturnedRewards").Rows())
    if (reward["caseID"] == id) return int64_t(reward.Number("daysAway"));
  return 0;
}

// Uses up the player's claim to this case; false if there is none.
bool UseEarnedCase(Call& call, const std::string& id) {
  for (auto row : Table::Of("common/MissionCaseOrder").Rows())
    if (row["missionCase"] == id) return -call.parameters["items"]["c_Star"].AsLong() >= int64_t(row.Number("starsCost"));
  const Table::Row row = CaseRow(id, "");
  if (const int64_t days = DaysBetween(row, id)) {
    const std::string kind = "last" + row["caseType"];
    const int64_t last = Earned(call)[kind].AsLong();
    const bool isTooEarly = call.now >= last && call.now < last + days * day - hour;  // before `last` if the clock was put back
    if (isTooEarly) return false;
    Earned(call).Set(kind, call.now);
    return true;
  }
  const int64_t cases = Earned(call)["cases"].AsLong();
  if (!Table::Of("common/SlotCases").Find(id) || !cases || !IsDue(call, row)) return false;
  Earned(call).Set("cases", cases - 1);
  return true;
}

// ---- missions

Gains MissionReward(const std::string& id) {
  for (auto sheet : {"Story", "Random", "Filler", "Boss", "Tutorial"}) {
    const auto row = Table::Of(std::string("missions/") + sheet + "Missions").Find(id);
    if (!row) continue;
    const bool isAdaptive = row["cardsRarity"] == "Adaptive";  // the amount depends on the car
    return {.gold = int64_t(row.Number("goldMax")),
        .stars = int64_t(row.Number("starsMax")),
        .cards = int64_t(isAdaptive ? HighestValue("missions/AdaptiveMissionRewards", "cardsCommon") : row.Number("cardsMax"))};
  }
  return {};
}

const CallGroup earnings({.onRaceEnd = EndRace});

}  // namespace

void StartWithoutEarnings(Call& call) {
  call.Section("earned") = Value::Map{{"cash", 0}, {"gold", TutorialGold()}, {"cards", 0}, {"cases", 0},
      {"lastReturningUser", call.now}};  // nobody returns before having been away
}

bool IsBelieved(const Call& call, const std::string& gain) {
  const std::string text = "Game server: " + call.name + " reports " + Printable(gain) + ", which the player can't have earned";
  if (call.isTrusted) engine::LogInfo(text);
  else engine::LogWarning(text);
  return call.isTrusted;
}

// Returns how much of an item may still be gained; null if nothing.
static int64_t* LimitOf(const std::string& item, Gains& limit) {
  if (item == "c_Cash") return &limit.cash;
  if (item == "c_Gold") return &limit.gold;
  if (item == "c_Star") return &limit.stars;
  return item.starts_with("u_") ? &limit.cards : nullptr;
}

Value CutToLimit(const Call& call, const Value& changes, Gains& limit) {
  Value cut = Value::Map(changes.AsMap());
  for (auto& [item, change] : cut.EditMap()) {
    const int64_t gain = change.AsLong();
    if (gain <= 0 || !IsItem(item)) continue;
    int64_t* const itemLimit = LimitOf(item, limit);
    const int64_t left = itemLimit ? *itemLimit : 0;
    if (gain > left && !IsBelieved(call, std::to_string(gain) + " " + item)) change = left;
    if (itemLimit) *itemLimit = std::max<int64_t>(0, left - gain);
  }
  return cut;
}

Value CutToEarnings(Call& call, const Value& changes, int64_t boughtCash) {
  const Value& earned = Earned(call);
  Gains limit{.cash = earned["cash"].AsLong() + boughtCash, .gold = earned["gold"].AsLong(), .cards = earned["cards"].AsLong()};
  Value cut = CutToLimit(call, changes, limit);
  for (auto& [kind, left] : {std::pair{"cash", limit.cash}, {"gold", limit.gold}, {"cards", limit.cards}})
    Earned(call).Set(kind, left);
  return cut;
}

static int64_t ReportedCash(const Call& call, std::string_view parameter, int64_t limit) {
  const int64_t cash = call.Amount(parameter);
  const bool counts = cash <= limit || IsBelieved(call, std::to_string(cash) + " cash");
  return counts ? cash : limit;
}

int64_t EndlessRaceCash(const Call& call) {
  // A single run hardly reaches the cap of a day, so nobody earns more than twice the cap.
  const double maximum = 2 * HighestValue("gameplay/Challenges", "cashCap");
  return ReportedCash(call, "raceCash", ReachableCash(call, maximum, /*seconds=*/240));
}

int64_t StatisticsCash(const Call& call) { return ReportedCash(call, "bonusCash", ReachableStatisticsCash(call)); }

void GiveMissionReward(Call& call, const std::string& mission) {
  Gains limit = MissionReward(mission);
  GiveItems(call, CutToLimit(call, call.parameters["items"], limit));
}

void TakeEarnedCase(Call& call, const std::string& id) {
  if (!UseEarnedCase(call, id) && !IsBelieved(call, "the case " + id))
    throw Refusal(ErrorCode::PENDING_CASE_INVALID, "the player hasn't won the case " + id);
}

void GiveCaseContents(Call& call, const std::string& id, const std::string& type) {
  const Table::Row row = CaseRow(id, type);
  const Value& items = call.parameters["items"];
  Gains limit = MaxContents(row, items["c_Cash"].AsLong());
  GiveItems(call, CutToLimit(call, items, limit));
  // The first cards of a car include the car itself.
  int64_t newCars = int64_t(std::max(row.Number("uniqueCards"), SumOverRarities(row, "unique")));
  AddCarsAndParts(call, [&](const std::string& car, const std::string& part) {
    if (!part.empty()) return std::ranges::count(row.List("fixedParts"), part) > 0;
    if (items["u_" + car].AsLong() <= 0 || newCars <= 0) return false;
    --newCars;
    return CanContainCar(call, row, car);
  });
  EarnBonusCard(call);
}

void EarnWinCash(Call& call, const std::string& race, bool isFirstWin) {
  if (WasSkipped(call)) return;
  const auto row = Table::Of("events/LadderEventRaces").Find(race);
  double highest = 0;  // it depends on the player's level
  for (auto& cash : row.List("firstWinCash")) highest = std::max(highest, std::stod(cash));
  EarnCash(call, advertFactor * int64_t(highest * (isFirstWin ? 1 : row.Number("cashRepeatMultiplier"))));
}

void EarnBonusCard(Call& call) { Earn(call, "cards", 1, maxUnreported); }
void EarnSlotCase(Call& call) { Earn(call, "cases", 1, maxUnreported); }

}  // namespace server
