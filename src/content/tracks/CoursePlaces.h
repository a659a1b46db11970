#pragma once
#include <optional>
#include <vector>
#include "content/tracks/Course.h"

// Places along a course for signs, lights and scenery. z and side are those of Course.
namespace content {

// A stretch where the road bends noticeably to one side.
struct Bend {
  float from, to;  // z
  float outerSide;
};
std::vector<Bend> BendsOf(const Course& course);

struct SweepCenter {
  float z;
  float side;  // inner side of the bend
};
std::optional<SweepCenter> FindSweepCenter(const Course& course);  // middle of a sweep's longest bend; none for other shapes
// Returns true if this side is the outer one of a sweep's bend, anywhere between these z.
bool IsOuterSideOfSweep(const Course& course, float side, float from, float to);

// Returns the z at which a landmark may stand over the road, clear of ramps, roofs and islands. fraction: the preferred place, from
// 0 at the piece's beginning to 1 at its end
float LandmarkZ(const Course& course, float fraction);

// Selects one of several kinds of scenery, from 0 on, so that neighbouring pieces usually differ.
int PickKind(const Course& course, int kinds);

}  // namespace content
