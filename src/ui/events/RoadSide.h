#pragma once
#include <cstddef>

// The side of a series' road on which an item stands. The road leads down in portrait, and to the right in landscape.
enum class RoadSide { RightOrAbove, LeftOrBelow };

inline RoadSide Opposite(RoadSide side) { return side == RoadSide::RightOrAbove ? RoadSide::LeftOrBelow : RoadSide::RightOrAbove; }

// Returns the distance with the sign of this side: positive to the right and upwards.
inline float Towards(RoadSide side, float distance) { return side == RoadSide::RightOrAbove ? distance : -distance; }

// Races stand on alternating sides, the first one opposite its chapter. The reward stands where a further race would.
inline RoadSide SideOfRace(RoadSide chapterSide, size_t raceIndex) {
  return raceIndex % 2 == 0 ? Opposite(chapterSide) : chapterSide;
}
