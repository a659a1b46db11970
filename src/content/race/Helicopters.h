#pragma once
#include <cstdint>
#include "engine/core/Transform.h"

namespace content {

// The model of a helicopter without any behaviour. It faces along z.
struct Helicopter {
  engine::Ref<engine::SceneObject> shape;
  engine::Ref<engine::Transform> mainRotor;
  engine::Ref<engine::Transform> tailRotor;
};
// paint: 0xRRGGBB
Helicopter AddHelicopter(engine::SceneObject& parent, uint32_t paint = 0x3A434C);
engine::Ref<engine::Transform> AddMainRotor(engine::SceneObject& parent);  // the rotor alone, for a wreck

// ---- helicopters of a level

struct GunshipMissiles {
  float damage;  // percent; 0: harmless
  float radius;  // m
};
void AddGunship(engine::SceneObject& level, const GunshipMissiles& missiles);  // hunts the player
void AddGunshipFinale(engine::SceneObject& level);      // for levels with a gunship: it is shot down, which wins the race
void AddPursuitHelicopter(engine::SceneObject& level);  // far ahead of the player; its missiles do no damage

}  // namespace content
