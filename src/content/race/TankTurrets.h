#pragma once
#include "engine/core/Maths.h"
#include "engine/core/Scene.h"

namespace content {

// Adds a turret to a tank that fires at the player: a cannon or rockets, at random. deck: in the space of the car's template.
void AddTankTurrets(engine::SceneObject& vehicle, engine::Vector3 deck);

}  // namespace content
