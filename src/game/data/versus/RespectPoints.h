#pragma once
#include <algorithm>
#include <cstdint>
#include <vector>

// Points for a versus race. The server awards them; the game predicts them for missions, and until the server responds. Both
// calculate them here, so that they agree.
namespace RespectPoints {

// Returns the points that a race adds to the player's score. They can be negative, but never reduce the score below 0.
//   pointsPerPosition   list of the player's league; the last value also counts for all further positions
//   position            from 1; below 1 if the player hasn't finished, which counts as the last position
//   score               before the race
inline int64_t Gained(const std::vector<int>& pointsPerPosition, int64_t position, int64_t score) {
  if (pointsPerPosition.empty()) return 0;
  const size_t lastPosition = pointsPerPosition.size();
  const size_t countedPosition = position < 1 ? lastPosition : std::min(size_t(position), lastPosition);
  return std::max<int64_t>(pointsPerPosition[countedPosition - 1], -score);
}

}  // namespace RespectPoints
