#include "server/calls/CaseRewards.h"
#include <cmath>
#include "server/CaseOdds.h"
#include "server/calls/Earnings.h"
#include "server/calls/Garage.h"
#include "server/calls/Wallet.h"

namespace server {

Table::Row CaseWithId(const std::string& id) {
  const auto slotCase = Table::Of("common/SlotCases").Find(id);
  return slotCase ? slotCase : Table::Of("common/InstantCases").Find(id);
}

Table::Row FirstCaseOfType(const std::string& type) {
  for (auto sheet : {"common/SlotCases", "common/InstantCases"})
    for (auto row : Table::Of(sheet).Rows())
      if (row["caseType"] == type) return row;
  return CaseWithId("");  // no such row
}

namespace {

// ---- the most that a case contains, with the bonus of the highest versus league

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

bool CanContainCar(const Call& call, const Table::Row& row, const std::string& model) {
  const auto allowedCars = row.List("restrictedCars");  // empty: all
  const bool isRestricted = !allowedCars.empty();
  if (isRestricted && !std::ranges::count(allowedCars, model)) return false;
  if (row["caseType"] == "IAP") return true;  // bought for money
  if (isRestricted && row["restrictedCarIgnoresGarageLevel"] == "true") return true;
  const auto car = Table::Of("cars/car").Find(model);
  return car["unlockType"] == "UserLevel" && int64_t(car.Number("userUnlockLevel")) <= ItemCount(call, "c_Level");
}

// Returns the models among the reported new cars that the case can have brought. A case contains cards for a limited number of
// cars, and the first cards for a car include the car itself.
std::vector<std::string> CarsInCase(const Call& call, const Table::Row& row) {
  const auto maxCars = int64_t(std::max(row.Number("uniqueCards"), SumOverRarities(row, "unique")));
  std::vector<std::string> models;
  for (auto& [model, newCar] : call.parameters["carsAdd"].AsMap()) {
    const bool hasCards = call.parameters["items"]["u_" + model].AsLong() > 0;
    if (hasCards && std::ssize(models) < maxCars) models.push_back(model);
  }
  std::erase_if(models, [&](const std::string& model) { return !CanContainCar(call, row, model); });
  return models;
}

}  // namespace

void GiveCaseContents(Call& call, const std::string& id, const std::string& type) {
  const Table::Row caseWithId = CaseWithId(id);
  const Table::Row row = caseWithId ? caseWithId : FirstCaseOfType(type);
  const Value& items = call.parameters["items"];
  Gains limit = MaxContents(row, items["c_Cash"].AsLong());
  GiveItems(call, CutToLimit(call, items, limit));
  AddCarsAndParts(call, {.models = CarsInCase(call, row), .parts = row.List("fixedParts")});
  AllowBonusCard(call);
}

}  // namespace server
