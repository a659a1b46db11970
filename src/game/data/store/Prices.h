#pragma once
#include <algorithm>
#include <cmath>

// Prices that the game asks and its server checks. Both look up the values in their own way, but calculate the price here, so that
// the server never refuses what the game offers.
namespace Prices {

// Cash for a car's next upgrade. multiplier: 1 for most cars; with a higher multiplier, prices are multiples of 100.
inline int Upgrade(int cost, float multiplier) {
  const float price = multiplier * float(cost);
  if (multiplier <= 1) return int(std::floor(price));
  return std::max(100, (int(std::nearbyint(price)) + 50) / 100 * 100);
}

// Cash for an immediate repair. The first damage costs most, so the price is quadratic. damage: 0 to 1; fullPrice: at full damage;
// minPrice: for any damage, however small.
inline int Repair(float damage, int fullPrice, int minPrice) {
  const float health = 1 - damage;
  return std::max(int(std::floor((1 - health * health) * float(fullPrice))), minPrice);
}

// Gold for completing a task immediately that would take that many more seconds.
inline int Rush(float seconds, float goldPerMinute, int minPrice) {
  return std::max(int(std::nearbyint(seconds / 60 * goldPerMinute)), minPrice);
}

// Gold for an action that gets more expensive each time: continuing after a lost race, skipping a mission. timesPaid: number of
// previous payments.
inline int RepeatedPayment(int timesPaid, int cost, float multiplier) {
  return int(std::floor(std::pow(multiplier, float(timesPaid)) * float(cost)));
}

// Gold for skipping a race. paidSkips: number of previous skips that weren't free; each raises the price by the fraction
// `increase`, up to maxRaises times.
inline int RaceSkip(int paidSkips, int cost, float increase, int maxRaises) {
  return cost + int(std::floor(increase * float(std::clamp(paidSkips, 0, maxRaises)) * float(cost)));
}

}  // namespace Prices
