#pragma once
#include "content/tracks/Piece.h"

namespace content {

// Makes the far landscape round the camera: a plain, and hills, towers or peaks on the horizon.
Owned<Mesh> MakeSkyline(Area area);
// Distances in m from the middle of this mesh to its nearest and furthest points. Surroundings.cpp shrinks it for races.
inline constexpr float nearestSkyline = 240, furthestSkyline = 3800;

}  // namespace content
