#pragma once
#include "content/tracks/Piece.h"

namespace content {

// Makes the far hills, towers and the plain below them, to be drawn around the camera.
Owned<Mesh> MakeSkyline(Area area);
inline constexpr float nearestSkyline = 240, furthestSkyline = 3800;  // m from the camera

}  // namespace content
