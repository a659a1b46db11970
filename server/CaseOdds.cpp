#include "server/CaseOdds.h"
#include <algorithm>
#include <cmath>
#include <numeric>
#include <vector>
#include "server/Tables.h"

namespace server {
namespace {

template <class T> using PerRarity = std::array<T, rarities.size()>;

struct Cars {
  PerRarity<int> counts{};
  // Weights of all cars of a rarity together. A case draws each car with a probability in proportion to its weight.
  PerRarity<double> weights{};

  double WeightOfOne(size_t rarity) const { return counts[rarity] ? weights[rarity] / counts[rarity] : 0; }
  double TotalWeight() const { return std::accumulate(weights.begin(), weights.end(), 0.); }
  void Add(size_t rarity, double weight) {
    ++counts[rarity];
    weights[rarity] += weight;
  }
  void RemoveOne(size_t rarity) {
    weights[rarity] -= WeightOfOne(rarity);
    --counts[rarity];
  }
};

// Returns the cars whose cards any player of this garage level can find.
Cars CarsInCases(int garageLevel) {
  Cars cars;
  for (auto car : Table::Of("cars/car").Rows()) {
    const size_t rarity = size_t(std::ranges::find(rarities, car["rarity"]) - rarities.begin());
    const bool isInGame = rarity < rarities.size() && car["inGame"] == "true" && car["manufacturer"] != "UNBRANDED";
    const bool isUnlocked = car["unlockType"] == "UserLevel" && car.Number("userUnlockLevel") <= garageLevel;
    if (!isInGame || !isUnlocked) continue;
    const auto dropRates = Table::Of("upgrades/UpgradeCardDropRates").Find(car["tier"]).List("dropRates");
    cars.Add(rarity, std::stod(dropRates.at(rarity)));
  }
  return cars;
}

// The cars that a case draws first: 1 to n of each rarity that it guarantees.
struct GuaranteedCars {
  PerRarity<bool> isGuaranteed{};
  std::vector<double> countOdds{1};  // probability of each total number of these cars
  double cards = 0;                  // that they get
};

GuaranteedCars DrawGuaranteedCars(const Table::Row& row, const Cars& cars) {
  GuaranteedCars drawn;
  for (size_t rarity = 0; rarity < rarities.size(); ++rarity) {
    const int maxCount = std::min(int(row.Number(std::string("unique") + rarities[rarity])), cars.counts[rarity]);
    if (maxCount < 1) continue;
    drawn.isGuaranteed[rarity] = true;
    drawn.cards += row.Number(std::string("max") + rarities[rarity]);
    // Each number from 1 to maxCount is equally likely.
    std::vector<double> newOdds(drawn.countOdds.size() + size_t(maxCount));
    for (size_t count = 0; count < drawn.countOdds.size(); ++count)
      for (size_t more = 1; more <= size_t(maxCount); ++more) newOdds[count + more] += drawn.countOdds[count] / maxCount;
    drawn.countOdds = newOdds;
  }
  return drawn;
}

// Adds the odds of all ways in which the case can draw further cars. In the end, it distributes its cards among the drawn cars by
// weight. probability: of the cars drawn so far
void AddOdds(const Cars& remaining, const Cars& drawn, int carsToDraw, double cards, double probability, CaseOdds& odds) {
  if (carsToDraw == 0 || remaining.TotalWeight() <= 0) {
    for (size_t rarity = 0; rarity < rarities.size(); ++rarity) {
      if (!drawn.counts[rarity]) continue;
      const double share = drawn.weights[rarity] / drawn.TotalWeight();  // probability that a card is for this rarity
      odds[rarity] += probability * (1 - std::pow(1 - share, cards));    // that at least one is
    }
    return;
  }
  for (size_t rarity = 0; rarity < rarities.size(); ++rarity) {
    if (!remaining.counts[rarity]) continue;
    Cars nextRemaining = remaining, nextDrawn = drawn;
    nextDrawn.Add(rarity, remaining.WeightOfOne(rarity));
    nextRemaining.RemoveOne(rarity);
    const double nextProbability = probability * remaining.weights[rarity] / remaining.TotalWeight();
    AddOdds(nextRemaining, nextDrawn, carsToDraw - 1, cards, nextProbability, odds);
  }
}

}  // namespace

CaseOdds CalculateCaseOdds(std::string_view caseID, int garageLevel) {
  const Cars cars = CarsInCases(garageLevel);
  const auto row = Table::Of("common/SlotCases").Find(caseID);
  const GuaranteedCars guaranteed = DrawGuaranteedCars(row, cars);
  const double otherCards = row.Number("totalCards") - guaranteed.cards;

  // Then the case draws 1 to n others, up to the number of cars that it can hold.
  CaseOdds odds{};
  for (size_t count = 0; count < guaranteed.countOdds.size(); ++count) {
    const int maxOthers = int(row.Number("uniqueCards")) - int(count);
    for (int others = 1; others <= maxOthers; ++others)
      AddOdds(cars, {}, others, otherCards, guaranteed.countOdds[count] / maxOthers, odds);
  }
  for (size_t rarity = 0; rarity < rarities.size(); ++rarity)
    if (guaranteed.isGuaranteed[rarity]) odds[rarity] = 1;
  return odds;
}

}  // namespace server
