/*
 * Gathers shares of frame time in batches of 90, lowers the limit if the upper quartile exceeds 1,
 * and counts races until the limit is lifted.
 */
#include "game/boot/CardPixels.h"
#include <algorithm>

bool CardPixels::TakeFrame(float card, float time, float drawn) {
  constexpr float fewest = 500'000, spare = .8f;  // the road must stay readable
  shares[frames++] = card / time;
  if (frames < shares.size()) return false;
  frames = 0;
  const auto usual = shares.begin() + shares.size() * 3 / 4;  // the longest ones are those of loading
  std::ranges::nth_element(shares, usual);
  if (*usual <= 1) return false;
  if (most == all) {
    races = wait;
    wait *= 4;
  }
  // With 2,000,000 pixels drawn and a usual share of 1.6, the limit becomes 2,000,000 * .8 / 1.6 =
  // 1,000,000.
  most = std::max(fewest, drawn * spare / *usual);
  return most < drawn * .95f;
}

bool CardPixels::EndRace() {
  if (most == all) wait = 1;
  else if (--races <= 0) {
    most = all;
    return true;
  }
  return false;
}
