#pragma once
#include "engine/core/Maths.h"
#include "engine/core/Scene.h"

namespace content {

// Adds a cannon and a box of rockets to the template of a tank that fires at the player. Each copy of the template shows one of
// them, at random. deck: where the turret stands, relative to the template's origin
void AddTankTurrets(engine::SceneObject& vehicle, engine::Vector3 deck);

}  // namespace content
