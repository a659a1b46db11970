#pragma once
#include "engine/core/Scene.h"

namespace content {

// Adds a wall of loose stones across the road. It bursts when the first car reaches it. distance: m along the road
void AddStoneWall(engine::SceneObject& parent, float distance);

}  // namespace content
