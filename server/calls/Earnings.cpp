#include "server/calls/Earnings.h"
#include "engine/core/Log.h"
#include "server/CallGroup.h"
#include "server/Text.h"
#include "server/calls/Cases.h"
#include "server/calls/RaceDuration.h"
#include "server/calls/Wallet.h"

namespace server {
namespace {

// ---- cash of a race

// Times in s after which a race can bring its highest cash. Shorter races can bring a part of it.
constexpr int64_t secondsForAllStatistics = 60;  // this allows twice the cash that good players get in a run with many takedowns
constexpr int64_t secondsForEndlessRace = 240;

int64_t ReachableCash(const Call& call, double maximum, int64_t secondsForMaximum) {
  return int64_t(maximum) * std::min(SecondsDriven(call), secondsForMaximum) / secondsForMaximum;
}

double MaxStatisticsCash() {
  double cash = 0;
  for (auto statistic : Table::Of("gameplay/StatsTracking").Rows())
    if (statistic["showInResults"] == "true") cash += statistic.Number("maxValue") * statistic.Number("conversionToCash");
  return cash;
}

int64_t ReachableStatisticsCash(const Call& call) { return ReachableCash(call, MaxStatisticsCash(), secondsForAllStatistics); }

// Returns the cash that the call reports, but at most the limit.
int64_t ReportedCash(const Call& call, std::string_view parameter, int64_t limit) {
  const int64_t cash = call.Amount(parameter);
  const bool counts = cash <= limit || AcceptUnearned(call, std::to_string(cash) + " cash");
  return counts ? cash : limit;
}

// ---- gains that the game hasn't reported yet

// How many races, cards and cases the game may still report. There can be several, since a player may have left races on many
// devices.
constexpr int64_t maxUnreported = 10;

int64_t MaxRaceCash() { return advertFactor * int64_t(MaxStatisticsCash()); }

// Returns the gold that the game gives during the tutorial: for allowing notifications, and for opening the first cases at once.
int64_t TutorialGold() {
  int64_t gold = int64_t(Table::Of("common/Settings").First().Number("tutorialNotificationGoldAmount"));
  for (auto row : Table::Of("common/SlotCases").Rows())
    if (row["caseType"] == "Tutorial") gold += RushPrice(row.Number("timeToOpen") * hour);
  return gold;
}

// Raises the amount that the game may still report, up to a maximum. kind: such as "cash"
void Allow(Call& call, const char* kind, int64_t amount, int64_t maximum) {
  Value& gains = ReportableGains(call);
  const int64_t total = gains[kind].AsLong();  // may already be above the maximum if the data sheets had higher rewards before
  gains.Set(kind, std::max(total, std::min(total + amount, maximum)));
}

void AllowCash(Call& call, int64_t amount) { Allow(call, "cash", amount, maxUnreported * MaxRaceCash()); }

bool WasSkipped(const Call& call) { return !call.account["race"].Has("began"); }  // skipped races have no start

void AllowCashOfRace(Call& call) {
  if (WasSkipped(call)) return;
  int64_t cash = advertFactor * ReachableStatisticsCash(call);
  const bool isChallenge = call.account["race"].Has("challenge");
  // An advert also multiplies the cash of a challenge. The original amount was already paid with the race's result.
  if (isChallenge) cash += (advertFactor - 1) * EndlessRaceCash(call);
  AllowCash(call, cash);
}

// ---- limits

Gains MissionReward(const std::string& id) {
  for (auto sheet : {"Story", "Random", "Filler", "Boss", "Tutorial"}) {
    const auto row = Table::Of(std::string("missions/") + sheet + "Missions").Find(id);
    if (!row) continue;
    const bool isAdaptive = row["cardsRarity"] == "Adaptive";  // the amount depends on the car
    return {.gold = int64_t(row.Number("goldMax")),
        .stars = int64_t(row.Number("starsMax")),
        .cards =
            int64_t(isAdaptive ? Table::Of("missions/AdaptiveMissionRewards").Highest("cardsCommon") : row.Number("cardsMax"))};
  }
  return {};
}

// Returns the member that limits an item; null for items that no reward contains.
int64_t* LimitOf(const std::string& item, Gains& limit) {
  if (item == "c_Cash") return &limit.cash;
  if (item == "c_Gold") return &limit.gold;
  if (item == "c_Star") return &limit.stars;
  return item.starts_with("u_") ? &limit.cards : nullptr;
}

const CallGroup earnings({.onRaceEnd = AllowCashOfRace});  // new accounts: see StartWithoutEarnings

}  // namespace

Value& ReportableGains(Call& call) {
  Value& gains = call.Section("earned");
  if (gains.IsNone()) {
    // The account is from an earlier version, or its limits were lost: new players get theirs from StartWithoutEarnings. The game
    // may still have the last race's rewards to report: twice the cash for statistics, since a win pays, too, and a few cards and
    // cases.
    gains = Value::Map{{"cash", 2 * MaxRaceCash()}, {"gold", TutorialGold()}, {"cards", 1}, {"cases", 2}};
  }
  return gains;
}

void StartWithoutEarnings(Call& call) {
  call.Section("earned") = Value::Map{{"cash", 0}, {"gold", TutorialGold()}, {"cards", 0}, {"cases", 0},
      {"lastReturningUser", call.now}};  // gifts for returning players depend on the time since then
}

bool AcceptUnearned(const Call& call, const std::string& gain) {
  const std::string text = "Game server: " + call.name + " reports " + Printable(gain) + ", which the player can't have earned";
  if (call.isTrusted) engine::LogInfo(text);
  else engine::LogWarning(text);
  return call.isTrusted;
}

Value CutToLimit(const Call& call, const Value& changes, Gains& limit) {
  Value cut = Value::Map(changes.AsMap());
  for (auto& [item, change] : cut.EditMap()) {
    const int64_t gain = change.AsLong();
    if (gain <= 0 || !IsItem(item)) continue;  // prices and unknown items stay as they are
    int64_t* const itemLimit = LimitOf(item, limit);
    const int64_t allowed = itemLimit ? *itemLimit : 0;
    if (gain > allowed && !AcceptUnearned(call, std::to_string(gain) + " " + item)) change = allowed;
    if (itemLimit) *itemLimit = std::max<int64_t>(0, allowed - gain);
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

// ---- races

int64_t EndlessRaceCash(const Call& call) {
  // A single run hardly reaches the cap of a day, so no player earns more than twice the cap.
  const double maximum = 2 * Table::Of("gameplay/Challenges").Highest("cashCap");
  return ReportedCash(call, "raceCash", ReachableCash(call, maximum, secondsForEndlessRace));
}

int64_t StatisticsCash(const Call& call) { return ReportedCash(call, "bonusCash", ReachableStatisticsCash(call)); }

void AllowLadderCash(Call& call, const std::string& race, bool isFirstWin) {
  if (WasSkipped(call)) return;
  const auto row = Table::Of("events/LadderEventRaces").Find(race);
  double highest = 0;
  // The cash for a first win depends on the player's level.
  for (auto& cashAtLevel : row.List("firstWinCash")) highest = std::max(highest, std::stod(cashAtLevel));
  AllowCash(call, advertFactor * int64_t(highest * (isFirstWin ? 1 : row.Number("cashRepeatMultiplier"))));
}

void AllowSlotCase(Call& call) { Allow(call, "cases", 1, maxUnreported); }

// ---- other rewards

void AllowBonusCard(Call& call) { Allow(call, "cards", 1, maxUnreported); }

void GiveMissionReward(Call& call, const std::string& mission) {
  Gains limit = MissionReward(mission);
  GiveItems(call, CutToLimit(call, call.parameters["items"], limit));
}

}  // namespace server
