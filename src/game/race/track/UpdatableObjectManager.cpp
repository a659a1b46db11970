#include "game/race/track/UpdatableObjectManager.h"
#include "core/Timers.h"
#include "engine/core/Log.h"
#include "engine/core/Register.h"
#include "engine/core/Transform.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/SmashableObject.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Ref, engine::SceneObject, engine::Vector3;

REGISTER(UpdatableObjectManager);

void UpdatableObjectManager::AddSmashableObject(Ref<SmashableObject> obj) {
  if (std::ranges::find(smashableObjects, obj) != smashableObjects.end())
    return engine::LogInfo(obj->object->name + " is already registered");
  smashableObjects.push_back(obj);
  timeSinceUpdate = UpdateTime;  // updates in the next frame
}

void UpdatableObjectManager::RemoveSmashableObject(Ref<SmashableObject> obj) {
  if (!std::erase(smashableObjects, obj)) engine::LogError(obj->object->name + " wasn't registered");
}

void UpdatableObjectManager::Clear() {
  smashableObjects.clear();
  CoreObject = nullptr;
  activeSmashables = 0;
}

void UpdatableObjectManager::SetCoreObject(Ref<SceneObject> core) {
  CoreObject = core;
  timeSinceUpdate = UpdateTime;  // updates in the next frame
}

Vector3 UpdatableObjectManager::Center() const {
  return CoreObject ? CoreObject->Transform()->Position() : GameEngine::CarPosition();
}

void UpdatableObjectManager::EachFrame() {
  if (Timers::GameDT() <= 0) return;
  timeSinceUpdate += Timers::GameDT();
  if (timeSinceUpdate <= UpdateTime) return;
  timeSinceUpdate = 0;
  if (CoreObject || GameEngine::PlayerCar()) UpdateSmashableObjects();
}

// Returns true if the whole object is far behind a car at this position.
static bool IsFarBehind(const SmashableObject& smashable, Vector3 position, Vector3 forward) {
  constexpr float minDistance = 30;  // m
  const engine::CullingGroup::Sphere sphere = smashable.GetBoundingSphere();
  return engine::Dot(sphere.center - position, forward) + sphere.radius < -minDistance;
}

void UpdatableObjectManager::UpdateSmashableObjects() {
  UpdateRadius();
  const Ref<KovraEngine::DriftCar> player = GameEngine::PlayerCar();
  const Vector3 center = Center();
  const Vector3 forward = player ? player->object->Transform()->Forward() : engine::Vector3Forward;
  // The camera may show what is behind the player.
  const bool isFilmed = CoreObject || GameEngine::Instance()->CurrentScriptedSequence();

  activeSmashables = 0;
  for (const Ref<SmashableObject>& smashable : std::vector(smashableObjects)) {  // a copy, since activated objects may add others
    if (!smashable) continue;
    const bool isNear = engine::Distance(engine::PositionOf(*smashable), center) < radius;
    // Compares the object's own switch, since IsActive() is also false while a parent is inactive.
    if (isNear != smashable->object->IsSwitchedOn()) smashable->object->SetActive(isNear);
    if (!isNear) continue;
    ++activeSmashables;
    if (!isFilmed && smashable->IsFlying() && IsFarBehind(*smashable, center, forward)) smashable->SettleOnGround();
  }
}

// Adapts the radius to the player's speed, so that a fast car, too, reaches objects only some seconds after they appeared.
void UpdatableObjectManager::UpdateRadius() {
  constexpr float factorPerSpeed = .01f;  // 1 at 100 km/h
  constexpr float maxFactor = 3.48f;      // reached at 348 km/h
  const Ref<KovraEngine::DriftCar> player = GameEngine::PlayerCar();
  if (!player || !player->Handling()) return;
  radius = SmashableObjectUpdateDistance * engine::Clamp(player->Handling()->VisualSpeed() * factorPerSpeed, 1, maxFactor);
}
