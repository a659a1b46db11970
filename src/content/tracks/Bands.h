#pragma once
#include <functional>
#include "content/tracks/Course.h"

// Bands are surfaces that run along the road between two lines, such as a lane, a wall or a roof. They have vertices at each of the
// course's rows. z and side are those of Course.
namespace content {

using RoadLine = std::function<Vector3(float z)>;                        // returns the line's position at a z
using BandDetail = std::function<Vector4(float z, bool isOnRightLine)>;  // returns Vertex::detail of a corner

// Adds a band to a mesh. It is visible from above if `left` is the line on the left. from, to: z; the band begins and ends at the
// rows between them. detail: if null, corners get their distance from the left line, their z, and the brush's own values
void AddBand(Mesh& mesh, const Course& course, const RoadLine& left, const RoadLine& right, const Brush& brush, float from,
    float to, const BandDetail& detail = nullptr);

// Adds a band on one side of the road: between an inner and an outer line, or from the foot to the top of a wall that faces the
// road.
void AddBandOnSide(Mesh& mesh, const Course& course, float side, const RoadLine& inner, const RoadLine& outer, const Brush& brush,
    float from, float to, const BandDetail& detail = nullptr);

inline constexpr Brush invisible{0};  // for bands in colliders, which aren't drawn

}  // namespace content
