#pragma once
#include "engine/core/Scene.h"

// Films before the race, for levels that have their gunship already.
namespace content {

// Adds the opening scene of the game's first race: a helicopter drops the player's car on the road.
void AddOpeningScene(engine::SceneObject& level);
void AddGunshipEntrance(engine::SceneObject& level);  // introduces the gunship

}  // namespace content
