#pragma once
#include <algorithm>
#include <cstdint>
#include <vector>

// Points for a versus race. The server awards them; the game predicts them for missions, and until the server responds. Both
// calculate them here, so that they agree.
namespace RespectPoints {

// perPlace: list of the player's league. place: from 1; below 1, the race wasn't finished, which counts as the last place in the
// list, as does any place beyond it. score: before the race; it never falls below 0.
inline int64_t Gained(const std::vector<int>& perPlace, int64_t place, int64_t score) {
  if (perPlace.empty()) return 0;
  const size_t last = perPlace.size();
  const size_t counted = place < 1 ? last : std::min(size_t(place), last);
  return std::max<int64_t>(perPlace[counted - 1], -score);
}

}  // namespace RespectPoints
