#include "server/CaseOdds.h"
#include <algorithm>
#include <cmath>
#include <numeric>
#include <vector>
#include "server/Tables.h"

namespace server {
namespace {

template <class T> using PerRarity = std::array<T, rarities.size()>;

// Cars by rarity. A case draws each car with a probability in proportion to its weight. To keep the number of combinations small,
// all cars of a rarity count with their average weight.
struct CarSet {
  PerRarity<int> counts{};
  PerRarity<double> weights{};  // total weight of all cars of a rarity

  double AverageWeight(size_t rarity) const { return counts[rarity] ? weights[rarity] / counts[rarity] : 0; }
  double TotalWeight() const { return std::accumulate(weights.begin(), weights.end(), 0.); }
  void Add(size_t rarity, double weight) {
    ++counts[rarity];
    weights[rarity] += weight;
  }
  void RemoveOne(size_t rarity) {
    weights[rarity] -= AverageWeight(rarity);
    --counts[rarity];
  }
};

bool CanFindCards(const Table::Row& car, int garageLevel) {
  const bool isTraffic = car["manufacturer"] == "UNBRANDED";  // traffic cars and takedown targets; players can't own these
  const bool isInGame = car["inGame"] == "true" && !isTraffic;
  return isInGame && car["unlockType"] == "UserLevel" && car.Number("userUnlockLevel") <= garageLevel;
}

// Returns the cars whose cards any player of this garage level can find.
CarSet CarsInCases(int garageLevel) {
  CarSet cars;
  for (auto car : Table::Of("cars/car").Rows()) {
    const size_t rarity = size_t(std::ranges::find(rarities, car["rarity"]) - rarities.begin());
    if (rarity == rarities.size() || !CanFindCards(car, garageLevel)) continue;
    // This sheet has a row for each tier of cars, with one weight for each rarity.
    const auto weightsOfTier = Table::Of("upgrades/UpgradeCardDropRates").Find(car["tier"]).List("dropRates");
    cars.Add(rarity, std::stod(weightsOfTier.at(rarity)));
  }
  return cars;
}

// ---- guaranteed cars

// A case first draws cars of the rarities that it guarantees.
struct GuaranteedCars {
  PerRarity<bool> isGuaranteed{};
  std::vector<double> countOdds{1};  // probability of each total number of these cars, from 0 on
  double cards = 0;                  // number of cards that these cars get
};

// Returns the odds of each total number of cars after one more rarity: the case draws a number from 1 to maxCount, and takes that
// many cars, or all if there are fewer.
std::vector<double> AddCars(const std::vector<double>& countOdds, size_t maxCount, size_t availableCars) {
  std::vector<double> newOdds(countOdds.size() + std::min(maxCount, availableCars));
  for (size_t count = 0; count < countOdds.size(); ++count)
    for (size_t drawnCount = 1; drawnCount <= maxCount; ++drawnCount)
      newOdds[count + std::min(drawnCount, availableCars)] += countOdds[count] / double(maxCount);
  return newOdds;
}

// The sheet's columns "uniqueRare" and "maxRare" are the highest number of rare cars and the number of their cards.
GuaranteedCars FindGuaranteedCars(const Table::Row& row, const CarSet& cars) {
  GuaranteedCars guaranteed;
  for (size_t rarity = 0; rarity < rarities.size(); ++rarity) {
    const int maxCount = int(row.Number(std::string("unique") + rarities[rarity]));
    if (maxCount < 1 || !cars.counts[rarity]) continue;
    guaranteed.isGuaranteed[rarity] = true;
    guaranteed.cards += row.Number(std::string("max") + rarities[rarity]);
    guaranteed.countOdds = AddCars(guaranteed.countOdds, size_t(maxCount), size_t(cars.counts[rarity]));
  }
  return guaranteed;
}

// ---- other cars

// A way in which the case can draw cars, one after the other.
struct Draw {
  CarSet remaining;  // cars that can still be drawn
  CarSet drawn;
  double probability = 1;
};

// Adds the odds of each rarity once the cars are chosen: the case distributes its cards among them by weight.
void AddOddsOfCards(const Draw& draw, double cards, CaseOdds& odds) {
  for (size_t rarity = 0; rarity < rarities.size(); ++rarity) {
    if (!draw.drawn.counts[rarity]) continue;
    const double share = draw.drawn.weights[rarity] / draw.drawn.TotalWeight();  // probability that a card is for this rarity
    const double atLeastOne = 1 - std::pow(1 - share, cards);
    odds[rarity] += draw.probability * atLeastOne;
  }
}

// Continues the draw with each possible rarity of the next car, and adds the odds of all of them.
void AddOdds(const Draw& draw, int carsToDraw, double cards, CaseOdds& odds) {
  if (carsToDraw == 0 || draw.remaining.TotalWeight() <= 0) {
    AddOddsOfCards(draw, cards, odds);
    return;
  }
  for (size_t rarity = 0; rarity < rarities.size(); ++rarity) {
    if (!draw.remaining.counts[rarity]) continue;
    Draw next = draw;
    next.drawn.Add(rarity, draw.remaining.AverageWeight(rarity));
    next.remaining.RemoveOne(rarity);
    next.probability *= draw.remaining.weights[rarity] / draw.remaining.TotalWeight();
    AddOdds(next, carsToDraw - 1, cards, odds);
  }
}

}  // namespace

CaseOdds CalculateCaseOdds(std::string_view caseID, int garageLevel) {
  const CarSet cars = CarsInCases(garageLevel);
  const auto row = Table::Of("common/SlotCases").Find(caseID);
  const GuaranteedCars guaranteed = FindGuaranteedCars(row, cars);
  const double otherCards = std::max(0., row.Number("totalCards") - guaranteed.cards);

  CaseOdds odds{};
  for (size_t count = 0; count < guaranteed.countOdds.size(); ++count) {
    // After the guaranteed cars, the case draws 1 to maxOthers cars of any rarity, which can include the guaranteed ones again.
    const int maxOthers = int(row.Number("uniqueCards")) - int(count);
    for (int others = 1; others <= maxOthers; ++others) {
      const double probabilityOfBothNumbers = guaranteed.countOdds[count] / maxOthers;
      AddOdds({.remaining = cars, .drawn = {}, .probability = probabilityOfBothNumbers}, others, otherCards, odds);
    }
  }
  for (size_t rarity = 0; rarity < rarities.size(); ++rarity)
    if (guaranteed.isGuaranteed[rarity]) odds[rarity] = 1;
  return odds;
}

}  // namespace server
