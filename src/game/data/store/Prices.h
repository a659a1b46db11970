#pragma once
#include <algorithm>
#include <cmath>

// Prices that the game asks and its server checks. Each finds the numbers in the sheets in its own way; both reckon here, so that the
// server never refuses what the game offers.
namespace Prices {

// Cash for a car's next upgrade. multiplier: of that car, 1 for most; dearer ones have a round price.
inline int Upgrade(int cost, float multiplier) {
  const float whole = multiplier * float(cost);
  if (multiplier <= 1) return int(std::floor(whole));
  return std::max(100, (int(std::nearbyint(whole)) + 50) / 100 * 100);
}

// Cash for a car that is mended at once. damage: 0 to 1; wreck: what that costs with all of it; least: however small the dent
inline int Repair(float damage, int wreck, int least) {
  const float health = 1 - damage;
  return std::max(int(std::floor((1 - health * health) * float(wreck))), least);
}

// Gold for what would be ready by itself after so many seconds.
inline int Rush(float seconds, float goldPerMinute, int least) {
  return std::max(int(std::nearbyint(seconds / 60 * goldPerMinute)), least);
}

// Gold for what gets dearer each time: going on after a lost race, skipping a mission. before: times that were paid
inline int Again(int before, int cost, float multiplier) {
  return int(std::floor(std::pow(multiplier, float(before)) * float(cost)));
}

// Gold for a race that is skipped. paid: skips before it that weren't free; each makes it dearer by a share, up to so many times
inline int RaceSkip(int paid, int cost, float share, int most) {
  return cost + int(std::floor(share * float(std::clamp(paid, 0, most)) * float(cost)));
}

}  // namespace Prices
