#pragma once
#include "core/Layers.h"
#include "engine/physics/Collider.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/KillZone.h"
#include "game/race/track/LevelController.h"
#include "game/vehicle/physics/DriftCar.h"

// Adds a kill zone across the road, the given distance in m ahead of the car.
inline engine::Ref<engine::SceneObject> AddKillZoneAhead(const KovraEngine::DriftCar& car, float away = 20) {
  auto zone = engine::SceneObject::Create("zone", GameEngine::Instance()->Level()->object);
  zone->layer = Layers::EngineTrigger;
  const engine::Transform& place = *car.object->Transform();
  zone->Transform()->SetPosition(place.Position() + place.Forward() * away);
  zone->Add<engine::BoxCollider>()->SetSize({80, 20, 4});
  zone->Add<KovraEngine::KillZone>();
  return zone;
}
