#pragma once
#include "content/tracks/Piece.h"
#include "engine/core/Scene.h"

namespace content {

// Adds what is at the end of a road that leads to a plane: the plane waits on the ice, and lights line the road.
void AddAirstrip(SceneObject& root, const Piece& piece);

}  // namespace content
