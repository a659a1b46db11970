#pragma once
#include "core/Layers.h"
#include "engine/physics/Collider.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/KillZone.h"
#include "game/race/track/LevelController.h"
#include "game/vehicle/physics/DriftCar.h"

// Adds a kill zone across the road, `distance` m ahead of the car, and returns its object. Cars that enter a kill zone respawn on
// the road.
inline engine::Ref<engine::SceneObject> AddKillZoneAhead(const KovraEngine::DriftCar& car, float distance = 20) {
  constexpr float width = 80, height = 20, length = 4;  // m along x, y and z; roads lead along z
  const engine::Ref<engine::SceneObject> zone = engine::SceneObject::Create("zone", GameEngine::Instance()->Level()->object);
  zone->layer = Layers::EngineTrigger;
  zone->Transform()->SetPosition(engine::PositionOf(car) + car.object->Transform()->Forward() * distance);
  zone->Add<engine::BoxCollider>()->SetSize({width, height, length});
  zone->Add<KovraEngine::KillZone>();
  return zone;
}
