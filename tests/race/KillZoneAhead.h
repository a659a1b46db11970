#pragma once
#include "core/Layers.h"
#include "engine/physics/Collider.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/KillZone.h"
#include "game/race/track/LevelController.h"
#include "game/vehicle/physics/DriftCar.h"

// Adds a kill zone ahead of the car. Cars that enter a kill zone respawn on the road. distance: m
inline engine::Ref<engine::SceneObject> AddKillZoneAhead(const KovraEngine::DriftCar& car, float distance = 20) {
  auto zone = engine::SceneObject::Create("zone", GameEngine::Instance()->Level()->object);
  zone->layer = Layers::EngineTrigger;
  const engine::Transform& transform = *car.object->Transform();
  zone->Transform()->SetPosition(transform.Position() + transform.Forward() * distance);
  zone->Add<engine::BoxCollider>()->SetSize({80, 20, 4});
  zone->Add<KovraEngine::KillZone>();
  return zone;
}
