#pragma once
#include "engine/core/Scene.h"

// Films before a race with a gunship. Call these after AddGunship: they look for the level's gunship, and hide it until it arrives.
namespace content {

// Adds the opening scene of the game's first race: a helicopter drops the player's car on the road.
void AddOpeningScene(engine::SceneObject& level);
// Adds the film that introduces the gunship in later races; defined in GunshipEntrance.cpp.
void AddGunshipEntrance(engine::SceneObject& level);

}  // namespace content
