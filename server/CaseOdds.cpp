#include "server/CaseOdds.h"
#include <algorithm>
#include <cmath>
#include "engine/core/Random.h"
#include "server/Tables.h"

namespace server {
namespace {

struct Car {
  size_t rarity;  // index in rarities
  float weight;
};

// Returns the cars whose cards any player of this garage level can find.
std::vector<Car> CarsInCases(int garageLevel) {
  std::vector<Car> cars;
  for (auto car : Table::Of("cars/car").Rows()) {
    const size_t rarity = size_t(std::ranges::find(rarities, car["rarity"]) - rarities.begin());
    if (rarity < rarities.size() && car["inGame"] == "true" && car["manufacturer"] != "UNBRANDED" &&
        car["unlockType"] == "UserLevel" && car.Number("userUnlockLevel") <= garageLevel)
      cars.push_back(
          {rarity, std::stof(Table::Of("upgrades/UpgradeCardDropRates").Find(car["tier"]).List("dropRates").at(rarity))});
  }
  return cars;
}

// Draws different cars by their weights.
std::vector<Car> Draw(std::vector<Car> cars, size_t count, engine::RandomGenerator& random) {
  std::vector<Car> drawnCars;
  while (!cars.empty() && drawnCars.size() < count) {
    float remaining = 0;
    for (const Car& car : cars) remaining += car.weight;
    remaining *= random.Value();
    const auto drawnCar =
        std::find_if(cars.begin(), cars.end() - 1, [&](const Car& car) { return (remaining -= car.weight) <= 0; });
    drawnCars.push_back(*drawnCar);
    cars.erase(drawnCar);
  }
  return drawnCars;
}

}  // namespace

CaseOdds CalculateCaseOdds(std::string_view caseID, int garageLevel) {
  constexpr int drawCount = 3000;  // cases drawn for the estimate
  const std::vector<Car> cars = CarsInCases(garageLevel);
  const auto row = Table::Of("common/SlotCases").Find(caseID);
  CaseOdds odds{};
  engine::RandomGenerator random;
  for (int i = 0; i < drawCount; ++i) {
    std::array<bool, rarities.size()> isCertain{};  // rarities of which the case guarantees cards
    int carCount = 0;
    double remainingCards = row.Number("totalCards");  // those that can have any rarity
    for (size_t rarity = 0; rarity < rarities.size(); ++rarity) {
      const int maxCount =
          std::min(int(row.Number(std::string("unique") + rarities[rarity])), int(std::ranges::count(cars, rarity, &Car::rarity)));
      if (maxCount < 1) continue;
      isCertain[rarity] = true;
      carCount += random.Range(1, maxCount + 1);
      remainingCards -= row.Number(std::string("max") + rarities[rarity]);
    }
    const int maxCount = int(row.Number("uniqueCards")) - carCount;
    const std::vector<Car> others = Draw(cars, size_t(maxCount > 0 ? random.Range(1, maxCount + 1) : 0), random);
    // Each remaining card belongs to one of these cars, again by weight.
    std::array<double, rarities.size()> weights{};
    double totalWeight = 0;
    for (const Car& car : others) {
      weights[car.rarity] += car.weight;
      totalWeight += car.weight;
    }
    for (size_t rarity = 0; rarity < rarities.size(); ++rarity)
      odds[rarity] += isCertain[rarity] ? 1 : totalWeight > 0 ? 1 - std::pow(1 - weights[rarity] / totalWeight, remainingCards) : 0;
  }
  for (double& probability : odds) probability /= drawCount;
  return odds;
}

}  // namespace server
