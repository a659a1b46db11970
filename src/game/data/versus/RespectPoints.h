#pragma once
#include <algorithm>
#include <cstdint>
#include <vector>

// Points for a versus race. The server awards them; the game predicts them for missions, and until the server responds. Both
// calculate them here, so that they agree.
namespace RespectPoints {

// pointsPerPosition: list of the player's league. position: from 1; the last value of the list also applies to positions beyond the
// list, and to unfinished races, whose position is below 1. score: before the race; lost points never reduce the score below 0.
inline int64_t Gained(const std::vector<int>& pointsPerPosition, int64_t position, int64_t score) {
  if (pointsPerPosition.empty()) return 0;
  const size_t lastPosition = pointsPerPosition.size();
  const size_t countedPosition = position < 1 ? lastPosition : std::min(size_t(position), lastPosition);
  return std::max<int64_t>(pointsPerPosition[countedPosition - 1], -score);
}

}  // namespace RespectPoints
