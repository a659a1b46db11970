#pragma once
#include <algorithm>
#include <cstdint>
#include <vector>

// What a versus race brings. The server gives it and the game foretells it, for missions and where no answer has come yet; both
// reckon here, so that they agree.
namespace RespectPoints {

// perPlace: of the player's league. place: from 1, below it the race wasn't finished; whoever comes after the last place in the
// league's list gets as much as that. score: before the race; nobody falls below 0
inline int64_t Gained(const std::vector<int>& perPlace, int64_t place, int64_t score) {
  if (perPlace.empty()) return 0;
  const size_t last = perPlace.size();
  const size_t counted = place < 1 ? last : std::min(size_t(place), last);
  return std::max<int64_t>(perPlace[counted - 1], -score);
}

}  // namespace RespectPoints
