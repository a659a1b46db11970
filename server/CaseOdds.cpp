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
    if (rarity < rarities.size() && car["inGame"] == "true" && car["manufacturer"] != "UNBRANDED" &&
        car["unlockType"] == "UserLevel" && car.Number("userUnlockLevel") <= garageLevel)
      cars.Add(rarity, std::stod(Table::Of("upgrades/UpgradeCardDropRates").Find(car["tier"]).List("dropRates").at(rarity)));
  }
  return cars;
}

// Goes through all rarities that further cars of the case can have. The case distributes its cards among the drawn cars by weight.
void AddOdds(const Cars& remaining, const Cars& drawn, int carsToDraw, double cards, double probability, CaseOdds& odds) {
  if (carsToDraw == 0 || remaining.TotalWeight() <= 0) {
    for (size_t rarity = 0; rarity < rarities.size(); ++rarity)
      if (drawn.counts[rarity])
        odds[rarity] += probability * (1 - std::pow(1 - drawn.weights[rarity] / drawn.TotalWeight(), cards));
    return;
  }
  for (size_t rarity = 0; rarity < rarities.size(); ++rarity) {
    if (!remaining.counts[rarity]) continue;
    Cars nextRemaining = remaining, nextDrawn = drawn;
    nextDrawn.Add(rarity, remaining.WeightOfOne(rarity));
    nextRemaining.RemoveOne(rarity);
    AddOdds(
        nextRemaining, nextDrawn, carsToDraw - 1, cards, probability * remaining.weights[rarity] / remaining.TotalWeight(), odds);
  }
}

}  // namespace

CaseOdds CalculateCaseOdds(std::string_view caseID, int garageLevel) {
  const Cars cars = CarsInCases(garageLevel);
  const auto row = Table::Of("common/SlotCases").Find(caseID);
  // First, the case draws 1 to n cars of each rarity that it guarantees.
  PerRarity<bool> isGuaranteed{};
  std::vector<double> countOdds{1};  // by the number of cars drawn so far
  double remainingCards = row.Number("totalCards");
  for (size_t rarity = 0; rarity < rarities.size(); ++rarity) {
    const int maxCount = std::min(int(row.Number(std::string("unique") + rarities[rarity])), cars.counts[rarity]);
    if (maxCount < 1) continue;
    isGuaranteed[rarity] = true;
    remainingCards -= row.Number(std::string("max") + rarities[rarity]);
    std::vector<double> newOdds(countOdds.size() + size_t(maxCount));
    for (size_t count = 0; count < countOdds.size(); ++count)
      for (size_t more = 1; more <= size_t(maxCount); ++more) newOdds[count + more] += countOdds[count] / maxCount;
    countOdds = newOdds;
  }
  // Then 1 to n others, up to the number of cars that it can hold.
  CaseOdds odds{};
  for (size_t count = 0; count < countOdds.size(); ++count) {
    const int maxOthers = int(row.Number("uniqueCards")) - int(count);
    for (int others = 1; others <= maxOthers; ++others)
      AddOdds(cars, {}, others, remainingCards, countOdds[count] / maxOthers, odds);
  }
  for (size_t rarity = 0; rarity < rarities.size(); ++rarity)
    if (isGuaranteed[rarity]) odds[rarity] = 1;
  return odds;
}

}  // namespace server
