#pragma once
#include <cstddef>

// The side of a series' road on which an item stands. The road leads down in portrait, and to the right in landscape.
enum class RoadSide { RightOrAbove, LeftOrBelow };

inline RoadSide Opposite(RoadSide side) { return side == RoadSide::RightOrAbove ? RoadSide::LeftOrBelow : RoadSide::RightOrAbove; }

// Turns a distance from the middle of the road into a coordinate. A negative distance leads to the opposite side.
inline float Towards(RoadSide side, float distance) { return side == RoadSide::RightOrAbove ? distance : -distance; }

// Races stand on alternating sides, the first one opposite its chapter. The reward stands where a further race would.
inline RoadSide SideOfRace(RoadSide chapterSide, size_t raceIndex) {
  return raceIndex % 2 == 0 ? Opposite(chapterSide) : chapterSide;
}
