#include "server/calls/CaseRewards.h"
#include <array>
#include <cmath>
#include <optional>
#include "server/CaseOdds.h"
#include "server/Tables.h"
#include "server/calls/Earnings.h"
#include "server/calls/Garage.h"
#include "server/calls/Wallet.h"

namespace server {
namespace {

// Returns the case's row: the one with this id, or else the first of its type.
Table::Row CaseRow(const std::string& id, const std::string& type) {
  constexpr const char* sheets[] = {"common/SlotCases", "common/InstantCases"};
  for (auto sheet : sheets)
    if (const auto row = Table::Of(sheet).Find(id)) return row;
  for (auto sheet : sheets)
    for (auto row : Table::Of(sheet).Rows())
      if (row["caseType"] == type) return row;
  return Table::Of("common/SlotCases").Find("");  // no such row
}

// ---- the most that a case contains, with the bonus of the highest league

double HighestBonusFactor(const std::string& contents) {  // "Cards", "Cash" or "Gold"
  return 1 + Table::Of("gameplay/VersusBonuses").Highest("totalBonus" + contents);
}

double SumOverRarities(const Table::Row& row, const std::string& prefix) {  // prefix: "max" for maxCommon, maxUncommon …
  double sum = 0;
  for (auto rarity : rarities) sum += row.Number(prefix + rarity);
  return sum;
}

double MaxCards(const Table::Row& row) {
  return std::max(row.Number("totalCards") * HighestBonusFactor("Cards"), SumOverRarities(row, "max"));
}

int64_t MaxCash(const Table::Row& row) {
  constexpr double maxExtraFactor = 1.25;  // the game adds up to a quarter to the cash
  constexpr int64_t roundingStep = 10;     // the game rounds the cash to tens
  return int64_t(std::ceil(row.Number("guaranteedCash") * maxExtraFactor * HighestBonusFactor("Cash"))) + roundingStep;
}

int64_t MaxGold(const Table::Row& row, double cards) {
  const double goldFactor = HighestBonusFactor("Gold");
  int64_t gold = int64_t(std::ceil(row.Number("guaranteedGold") * goldFactor));
  const bool canReplaceCards = row.Number("goldDropRate") > 0;
  if (canReplaceCards) gold += int64_t(cards * Table::Of("common/Settings").First().Number("casesGoldMultiplier") * goldFactor);
  return gold;
}

// A player who needs no more cards gets cash instead. Raises the limit for cash accordingly, and lowers the limit for cards.
void ExchangeCardsForCash(Gains& limit, int64_t reportedCash) {
  const double cashForCard = Table::Of("common/Settings").First().Number("casesCashMultiplier") * HighestBonusFactor("Cash");
  if (reportedCash <= limit.cash || cashForCard <= 0) return;
  const int64_t neededCards = int64_t(std::ceil(double(reportedCash - limit.cash) / cashForCard));
  const int64_t exchangedCards = std::min(limit.cards, neededCards);
  limit.cash += int64_t(std::ceil(double(exchangedCards) * cashForCard));
  limit.cards -= exchangedCards;
}

Gains MaxContents(const Table::Row& row, int64_t reportedCash) {
  const double cards = MaxCards(row);
  Gains limit{.cash = MaxCash(row), .gold = MaxGold(row, cards), .cards = int64_t(std::ceil(cards))};
  ExchangeCardsForCash(limit, reportedCash);
  return limit;
}

bool CanContainCar(const Call& call, const Table::Row& row, const std::string& name) {
  const auto allowedCars = row.List("restrictedCars");  // empty: all
  const bool isRestricted = !allowedCars.empty();
  if (isRestricted && !std::ranges::count(allowedCars, name)) return false;
  if (row["caseType"] == "IAP") return true;  // bought for money
  if (isRestricted && row["restrictedCarIgnoresGarageLevel"] == "true") return true;
  const auto car = Table::Of("cars/car").Find(name);
  return car["unlockType"] == "UserLevel" && int64_t(car.Number("userUnlockLevel")) <= ItemCount(call, "c_Level");
}

// ---- cases that the player has earned

// Returns the stars that a mission case costs; none for other cases.
std::optional<int64_t> PriceInStars(const std::string& id) {
  for (auto row : Table::Of("common/MissionCaseOrder").Rows())
    if (row["missionCase"] == id) return int64_t(row.Number("starsCost"));
  return {};
}

// Returns the days after which a player can get this case again; 0 for cases without such a limit.
int64_t DaysBetween(const Table::Row& row, const std::string& id) {
  if (row["caseType"] == "UpdateApp") return 1;  // this case rewards players for installing a new version of the game
  for (auto reward : Table::Of("common/UserReturnedRewards").Rows())
    if (reward["caseID"] == id) return int64_t(reward.Number("daysAway"));
  return 0;
}

// Accepts a case that players can get again after some days. Returns false if the player got the previous case of this type too
// recently.
bool TakeRepeatedGift(Call& call, const std::string& caseType, int64_t daysBetween) {
  Value& gains = ReportableGains(call);
  const std::string key = "last" + caseType;  // "lastReturningUser" or "lastUpdateApp"
  const int64_t last = gains[key].AsLong();
  const bool wasClockPutBack = call.now < last;
  constexpr int64_t tolerance = hour;  // the game's clock may be ahead
  const bool isTooEarly = call.now < last + daysBetween * day - tolerance;
  if (isTooEarly && !wasClockPutBack) return false;
  gains.Set(key, call.now);
  return true;
}

// Players win cases in a fixed order. Returns true if the case that the game reports has no more cards than the one that is due.
// The game may be one case behind or ahead, if a response got lost.
bool IsDue(const Call& call, const Table::Row& row) {
  const auto order = Table::Of("common/SlotCaseOrder").Rows();
  if (order.empty()) return true;
  const size_t wonCases = size_t(call.account["cases"]["slotCount"].AsLong());
  const size_t due = wonCases, next = due + 1;
  const size_t previous = due + order.size() - 1;  // the order repeats; adding its size avoids a negative number
  for (const size_t number : {previous, due, next}) {
    const Table::Row expected = CaseRow("", order[number % order.size()]["caseType"]);
    if (row.Number("totalCards") <= expected.Number("totalCards")) return true;
  }
  return false;
}

// Accepts a case that the player has won in a versus race. Returns false if no won case is left, or if a different case is due.
bool TakeWonCase(Call& call, const Table::Row& row, const std::string& id) {
  Value& gains = ReportableGains(call);
  const int64_t cases = gains["cases"].AsLong();
  const bool isSlotCase = bool(Table::Of("common/SlotCases").Find(id));
  if (!isSlotCase || !cases || !IsDue(call, row)) return false;
  gains.Set("cases", cases - 1);
  return true;
}

bool TakeIfEarned(Call& call, const std::string& id) {
  if (const auto price = PriceInStars(id)) return -call.parameters["items"]["c_Star"].AsLong() >= *price;
  const Table::Row row = CaseRow(id, "");
  if (const int64_t days = DaysBetween(row, id)) return TakeRepeatedGift(call, row["caseType"], days);
  return TakeWonCase(call, row, id);
}

}  // namespace

void TakeEarnedCase(Call& call, const std::string& id) {
  if (!TakeIfEarned(call, id) && !AcceptUnearned(call, "the case " + id))
    throw Refusal(ErrorCode::PENDING_CASE_INVALID, "the player hasn't won the case " + id);
}

void GiveCaseContents(Call& call, const std::string& id, const std::string& type) {
  const Table::Row row = CaseRow(id, type);
  const Value& items = call.parameters["items"];
  Gains limit = MaxContents(row, items["c_Cash"].AsLong());
  GiveItems(call, CutToLimit(call, items, limit));

  int64_t remainingCars = int64_t(std::max(row.Number("uniqueCards"), SumOverRarities(row, "unique")));
  const auto isPartIncluded = [&](const std::string& part) { return std::ranges::count(row.List("fixedParts"), part) > 0; };
  const auto takeCar = [&](const std::string& car) {
    const bool hasCards = items["u_" + car].AsLong() > 0;  // the first cards of a car include the car itself
    if (!hasCards || remainingCars <= 0) return false;
    --remainingCars;
    return CanContainCar(call, row, car);
  };
  AddCarsAndParts(call, [&](const std::string& car, const std::string& part) {  // called once for each new car and part
    return part.empty() ? takeCar(car) : isPartIncluded(part);
  });
  AllowBonusCard(call);
}

}  // namespace server
