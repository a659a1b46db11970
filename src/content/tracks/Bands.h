#pragma once
#include <functional>
#include "content/tracks/Course.h"

// Surfaces along the road, with a row of vertices at each of the course's rows. For parameters, see Course.
namespace content {

using RoadLine = std::function<Vector3(float z)>;  // a line along the road: returns its point at a z
// Returns Vertex::detail of a corner. isRight: on the right line
using BandDetail = std::function<Vector4(float z, bool isRight)>;

// Adds a band between two lines along the road, facing up when `left` is left of `right`. It begins and ends at the course's rows
// between the z `from` and `to`. detail: null for the distance from the left line, z, and the brush's own values
void AddBand(Mesh& mesh, const Course& course, const RoadLine& left, const RoadLine& right, const Brush& brush, float from,
    float to, const BandDetail& detail = nullptr);

// Adds a band on one side of the road: between an inner and an outer line, or from the foot to the top of a wall that faces the
// road.
void AddBandOnSide(Mesh& mesh, const Course& course, float side, const RoadLine& inner, const RoadLine& outer, const Brush& brush,
    float from, float to, const BandDetail& detail = nullptr);

inline constexpr Brush invisible{0};  // for collision shapes, which aren't drawn

}  // namespace content
