/*
 * Switches registered shadow projectors on or off by their distance from the core object or,
 * without one, the player's car. Add only makes the check due in the next frame, whereas
 * EnableProjectors and SetCoreObject run it at once.
 */
#include "game/race/effects/ShadowProjectionManager.h"
#include "core/Timers.h"
#include "engine/core/Transform.h"
#include "engine/render/Projector.h"
#include "game/race/session/GameEngine.h"

using engine::Ref, engine::Vector3;

namespace KovraEngine {

// Comparing squares avoids a square root. The limit itself counts as outside: at 174 m, 30276 <
// 30276 is false.
static bool IsWithin(Vector3 a, Vector3 b, float distance) { return engine::SqrMagnitude(a - b) < distance * distance; }

void ShadowProjectionManager::Add(Ref<engine::Projector> shadow) {
  const Ref<ShadowProjectionManager> manager = InstanceOrDefault();
  if (!manager) return;
  manager->shadowProjectors.push_back(shadow);
  manager->ForceStartUpdate();
}

void ShadowProjectionManager::EnableProjectors(bool enable) {
  projectorsEnabled = enable;
  UpdateShadowProjectors();
}

void ShadowProjectionManager::SetCoreObject(Ref<engine::SceneObject> core) {
  CoreObject = core;
  UpdateShadowProjectors();  // at once, since the manager is inactive after the race
}

void ShadowProjectionManager::EachFrame() {
  timeSinceUpdate += Timers::GameDT();
  if (timeSinceUpdate < UpdateTimeProjectors) return;
  timeSinceUpdate = 0;
  UpdateShadowProjectors();
}

void ShadowProjectionManager::UpdateShadowProjectors() {
  // Without a centre to measure from, projectors keep their state; a changed projectorsEnabled
  // then waits for a later check.
  if (!CoreObject && !GameEngine::PlayerCar()) return;
  const Vector3 corePosition = CoreObject ? CoreObject->Transform()->Position() : GameEngine::CarPosition();
  // Drops references that have become null, since the loop below dereferences each one.
  std::erase_if(shadowProjectors, [](const Ref<engine::Projector>& shadow) { return !shadow; });
  for (const Ref<engine::Projector>& shadow : shadowProjectors) {
    const bool isNear = IsWithin(shadow->object->Transform()->Position(), corePosition, shadowProjectionRenderingDistance);
    shadow->SetEnabled(projectorsEnabled && isNear);
  }
}

}  // namespace KovraEngine
