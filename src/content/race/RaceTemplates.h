#pragma once
#include "engine/core/Scene.h"

class GameEngine;

// The player's car, and parts of the race controller, "GameEngine", which holds everything of a race apart from its level.
namespace content {

engine::Owned<engine::SceneObject> MakePlayerCarTemplate();
void AddIntros(GameEngine& race);
void AddTruckBoss(engine::SceneObject& object);  // adds the controller of a boss truck, to which a car can then be bound

}  // namespace content
