#pragma once
#include "engine/core/Scene.h"

// Helicopters that accompany the player through a level.
namespace content {

struct GunshipMissiles {
  float damage;  // percent; 0: harmless
  float radius;  // m
};
// Adds the gunship, which hunts the player.
void AddGunship(engine::SceneObject& level, const GunshipMissiles& missiles);
// Adds the gunship's end: near the finish, it is shot down, which wins the race. Only for levels with a gunship.
void AddGunshipFinale(engine::SceneObject& level);

// Adds a helicopter just for show. It flies far ahead of the player, and its missiles do no damage.
void AddHarmlessHelicopter(engine::SceneObject& level);

}  // namespace content
