#pragma once
#include "engine/core/Scene.h"

// Salutes: fireworks over the road ahead of the player.
namespace content {

// Adds the salutes of a level: at fixed times in versus races, and before the finish. The times are the same for all drivers, since
// versus races are against recorded driving.
void AddSalutes(engine::SceneObject& level);
void AddStartSalute(engine::SceneObject& startPiece);  // adds a salute just after the start, for all other races

}  // namespace content
