#pragma once
#include <algorithm>
#include <cmath>

// Prices that the game asks and its server checks. Both look up the values in their own way, but calculate the price here, so that
// the server never refuses what the game offers.
namespace Prices {

// Cash for a car's next upgrade. multiplier: 1 for most cars; prices with a higher multiplier are rounded to hundreds.
inline int Upgrade(int cost, float multiplier) {
  const float price = multiplier * float(cost);
  if (multiplier <= 1) return int(std::floor(price));
  const int hundreds = (int(std::nearbyint(price)) + 50) / 100;
  return std::max(hundreds, 1) * 100;
}

// Cash for an immediate repair. damage: 0 to 1; fullPrice: at full damage; minPrice: for any damage, however small.
inline int Repair(float damage, int fullPrice, int minPrice) {
  const float health = 1 - damage;
  const float share = 1 - health * health;  // share of fullPrice; rises fastest at low damage: 50% damage costs 75%
  return std::max(int(std::floor(share * float(fullPrice))), minPrice);
}

// Gold for ending a timer immediately. seconds: time that is left
inline int Rush(float seconds, float goldPerMinute, int minPrice) {
  const float minutes = seconds / 60;
  return std::max(int(std::nearbyint(minutes * goldPerMinute)), minPrice);
}

// Gold for an action that gets more expensive each time: continuing after a lost race, skipping a mission. timesPaid: number of
// previous payments.
inline int RepeatedPayment(int timesPaid, int cost, float multiplier) {
  return int(std::floor(std::pow(multiplier, float(timesPaid)) * float(cost)));
}

// Gold for skipping a race. paidSkips: number of previous skips that weren't free. Each of them raises the price by this fraction
// of `cost`, up to maxRaises times.
inline int RaceSkip(int paidSkips, int cost, float fraction, int maxRaises) {
  const int raises = std::clamp(paidSkips, 0, maxRaises);
  return cost + int(std::floor(fraction * float(raises) * float(cost)));
}

}  // namespace Prices
