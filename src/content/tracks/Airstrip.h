#pragma once
#include "content/tracks/Piece.h"
#include "engine/core/Scene.h"

namespace content {

// Adds an airstrip at the end of the road: a plane that waits on the ice, a lorry, and lights along the road.
void AddAirstrip(SceneObject& root, const Piece& piece);

}  // namespace content
