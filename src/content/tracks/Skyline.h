#pragma once
#include "content/tracks/Piece.h"

namespace content {

// Makes the far landscape around the camera: a plain, and hills, towers or peaks on the horizon.
Owned<Mesh> MakeSkyline(Area area);

// Distances in m from the camera to the nearest and the furthest points of this mesh. RaceSkyline.cpp shrinks the mesh for races.
inline constexpr float nearestSkyline = 240, furthestSkyline = 3800;

}  // namespace content
