#pragma once
#include "engine/core/Scene.h"

class GameEngine;

// The player's car, and parts of the race controller that RaceTemplates.cpp makes
namespace content {

engine::Owned<engine::SceneObject> MakePlayerCarTemplate();  // in CarTemplates.cpp
void AddIntros(GameEngine& race);                            // adds the intros from which the race selects one; in Intros.cpp
// Adds the controller of a boss truck, to which a car can then be bound; in TruckBoss.cpp.
void AddTruckBoss(engine::SceneObject& object);

}  // namespace content
