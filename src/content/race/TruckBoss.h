#pragma once
#include "engine/core/Scene.h"

namespace content {

// Adds the controller that turns a rival's car into the boss truck, with its armour, bombs and fires.
void AddTruckBoss(engine::SceneObject& object);

}  // namespace content
