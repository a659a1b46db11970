#include "server/calls/Earnings.h"
#include "engine/core/Log.h"
#include "server/CallGroup.h"
#include "server/Tables.h"
#include "server/Text.h"
#include "server/calls/Cases.h"
#include "server/calls/RaceDuration.h"
#include "server/calls/Wallet.h"

namespace server {

bool AcceptUnearned(const Call& call, const std::string& gain) {
  const std::string text = "Game server: " + call.name + " reports " + Printable(gain) + ", which the player can't have earned";
  if (call.isTrusted) engine::LogInfo(text);
  else engine::LogWarning(text);
  return call.isTrusted;
}

// ---- cash of a race

// Returns the cash that the last race can have brought: the maximum after a certain time, and a part of it before.
static int64_t ReachableCash(const Call& call, int64_t maximum, int64_t secondsForMaximum) {
  return maximum * std::min(SecondsDriven(call), secondsForMaximum) / secondsForMaximum;
}

static int64_t MaxStatisticsCash() {
  double cash = 0;
  for (auto statistic : Table::Of("gameplay/StatsTracking").Rows())
    if (statistic["showInResults"] == "true") cash += statistic.Number("maxValue") * statistic.Number("conversionToCash");
  return int64_t(cash);
}

static int64_t ReachableStatisticsCash(const Call& call) {
  constexpr int64_t secondsForMaximum = 60;  // allows twice the cash that good players get in a run with many takedowns
  return ReachableCash(call, MaxStatisticsCash(), secondsForMaximum);
}

static int64_t ReportedCash(const Call& call, std::string_view parameter, int64_t limit) {
  const int64_t cash = call.Amount(parameter);
  const bool counts = cash <= limit || AcceptUnearned(call, std::to_string(cash) + " cash");
  return counts ? cash : limit;
}

int64_t EndlessRaceCash(const Call& call) {
  // A single run hardly reaches the cap of a day, so no player earns more than twice the cap.
  const int64_t maximum = int64_t(2 * Table::Of("gameplay/Challenges").Highest("cashCap"));
  constexpr int64_t secondsForMaximum = 240;
  return ReportedCash(call, "raceCash", ReachableCash(call, maximum, secondsForMaximum));
}

int64_t StatisticsCash(const Call& call) { return ReportedCash(call, "bonusCash", ReachableStatisticsCash(call)); }

// ---- gains that the game may report with later calls

// Returns the gold that the game gives during the tutorial: for allowing notifications, and for opening the first cases at once.
static int64_t TutorialGold() {
  int64_t gold = int64_t(Table::Of("common/Settings").First().Number("tutorialNotificationGoldAmount"));
  for (auto row : Table::Of("common/SlotCases").Rows())
    if (row["caseType"] == "Tutorial") gold += RushPrice(row.Number("timeToOpen") * hour);
  return gold;
}

void StartWithoutEarnings(Call& call) {
  call.Section("earned") = Value::Map{{"cash", 0}, {"gold", TutorialGold()}, {"cards", 0}, {"cases", 0},
      {"lastReturningUser", call.now}};  // gifts for returning players depend on the time since then
}

static int64_t MaxRaceCash() { return advertFactor * MaxStatisticsCash(); }

Value& ReportableGains(Call& call) {
  Value& gains = call.Section("earned");
  // Accounts of earlier versions have no such section, and a repaired database has lost it (State::RepairAfterLoss). The game may
  // still have the last race's rewards to report: twice the cash for statistics, since a win pays, too, and a few cards and cases.
  if (gains.IsNone()) gains = Value::Map{{"cash", 2 * MaxRaceCash()}, {"gold", TutorialGold()}, {"cards", 1}, {"cases", 2}};
  return gains;
}

// Raises the amount that the game may still report. Unreported rewards add up, since a player may have left races on many devices.
//   kind        member of ReportableGains
//   maxReward   the most that a single reward brings
static void Allow(Call& call, const char* kind, int64_t amount, int64_t maxReward) {
  constexpr int64_t maxUnreportedRewards = 10;
  Value& gains = ReportableGains(call);
  const int64_t previousTotal = gains[kind].AsLong();
  const int64_t total = std::min(previousTotal + amount, maxUnreportedRewards * maxReward);
  gains.Set(kind, std::max(previousTotal, total));  // never lowers the amount, even if the data sheets have lower rewards now
}

void AllowSlotCase(Call& call) { Allow(call, "cases", 1, /*maxReward=*/1); }
void AllowBonusCard(Call& call) { Allow(call, "cards", 1, /*maxReward=*/1); }

static bool WasSkipped(const Call& call) { return !call.account["race"].Has("began"); }  // skipped races have no start

void AllowLadderCash(Call& call, const std::string& race, bool isFirstWin) {
  if (WasSkipped(call)) return;
  const auto row = Table::Of("events/LadderEventRaces").Find(race);
  double highestCash = 0;
  // The cash for a first win depends on the player's level.
  for (auto& cashAtLevel : row.List("firstWinCash")) highestCash = std::max(highestCash, std::stod(cashAtLevel));
  const double factor = isFirstWin ? 1 : row.Number("cashRepeatMultiplier");
  Allow(call, "cash", advertFactor * int64_t(highestCash * factor), MaxRaceCash());
}

// Runs after each race.
static void AllowCashOfRace(Call& call) {
  if (WasSkipped(call)) return;
  int64_t cash = advertFactor * ReachableStatisticsCash(call);
  const bool isChallenge = call.account["race"].Has("challenge");
  // An advert also multiplies the cash of a challenge. The original amount was already paid with the race's result.
  if (isChallenge) cash += (advertFactor - 1) * EndlessRaceCash(call);
  Allow(call, "cash", cash, MaxRaceCash());
}

// This group has no initAccount, which would also run for existing accounts without "earned": see ReportableGains.
static const CallGroup earnings({.onRaceEnd = AllowCashOfRace});

// ---- changes of items

// Returns the member of the limit that applies to an item.
static int64_t& LimitOf(const std::string& item, Gains& limit) {
  if (item == "c_Cash") return limit.cash;
  if (item == "c_Gold") return limit.gold;
  if (item == "c_Star") return limit.stars;
  return item.starts_with("u_") ? limit.cards : limit.others;
}

Value CutToLimit(const Call& call, const Value& changes, Gains& limit) {
  Value cut = Value::Map(changes.AsMap());
  for (auto& [item, change] : cut.EditMap()) {
    const int64_t gain = change.AsLong();
    if (gain <= 0 || !IsItem(item)) continue;  // prices and unknown items stay as they are
    int64_t& allowed = LimitOf(item, limit);
    if (gain > allowed && !AcceptUnearned(call, std::to_string(gain) + " " + item)) change = allowed;
    allowed = std::max<int64_t>(0, allowed - gain);
  }
  return cut;
}

Value CutToReportable(Call& call, const Value& changes, int64_t boughtCash) {
  Value& gains = ReportableGains(call);
  Gains limit{.cash = gains["cash"].AsLong() + boughtCash, .gold = gains["gold"].AsLong(), .cards = gains["cards"].AsLong()};
  Value cut = CutToLimit(call, changes, limit);
  gains.Set("cash", limit.cash);
  gains.Set("gold", limit.gold);
  gains.Set("cards", limit.cards);
  return cut;
}

static Gains MaxMissionReward(const std::string& mission) {
  for (auto sheet : {"Story", "Random", "Filler", "Boss", "Tutorial"}) {
    const auto row = Table::Of(std::string("missions/") + sheet + "Missions").Find(mission);
    if (!row) continue;
    const bool isAdaptive = row["cardsRarity"] == "Adaptive";  // the number of cards depends on the car
    const double cards = isAdaptive ? Table::Of("missions/AdaptiveMissionRewards").Highest("cardsCommon") : row.Number("cardsMax");
    return {.gold = int64_t(row.Number("goldMax")), .stars = int64_t(row.Number("starsMax")), .cards = int64_t(cards)};
  }
  return {};
}

void GiveMissionReward(Call& call, const std::string& mission) {
  Gains limit = MaxMissionReward(mission);
  GiveItems(call, CutToLimit(call, call.parameters["items"], limit));
}

}  // namespace server
