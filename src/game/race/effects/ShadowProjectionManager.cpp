#include "game/race/effects/ShadowProjectionManager.h"
#include "core/Timers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/core/Transform.h"
#include "engine/render/Camera.h"
#include "engine/render/Projector.h"
#include "game/race/session/GameEngine.h"

using engine::Ref, engine::Vector3;

namespace KovraEngine {

REGISTER(CivilianCarShadow);

static bool IsWithin(float distance, Vector3 a, Vector3 b) { return engine::SqrMagnitude(a - b) < distance * distance; }

// ---- race cars

void ShadowProjectionManager::Add(Ref<engine::Projector> shadow) {
  if (!IsInstantiated()) return;
  _Instance()->shadowProjectors.push_back(shadow);
  _Instance()->ForceStartUpdate();
}

void ShadowProjectionManager::EnableProjectors(bool enable) {
  projectorsEnabled = enable;
  UpdateShadowProjectors();
}

// Updates at once, since the manager is inactive after the race.
void ShadowProjectionManager::SetCoreObject(Ref<engine::SceneObject> core) {
  CoreObject = core;
  UpdateShadowProjectors();
}

void ShadowProjectionManager::EachFrame() {
  timeSinceUpdate += Timers::GameDT();
  if (timeSinceUpdate < UpdateTimeProjectors) return;
  timeSinceUpdate = 0;
  UpdateShadowProjectors();
}

void ShadowProjectionManager::UpdateShadowProjectors() {
  if (!CoreObject && !GameEngine::PlayerCar()) return;
  const Vector3 corePosition = CoreObject ? CoreObject->Transform()->Position() : GameEngine::CarPosition();
  std::erase_if(shadowProjectors, [](const Ref<engine::Projector>& shadow) { return !shadow; });
  for (const Ref<engine::Projector>& shadow : shadowProjectors)
    shadow->SetEnabled(
        projectorsEnabled && IsWithin(shadowProjectionRenderingDistance, shadow->object->Transform()->Position(), corePosition));
}

// ---- traffic

void CivilianCarShadow::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(m_Renderers);
}
void CivilianCarShadow::AtCreation() { projector = object->Get<engine::Projector>(); }
void CivilianCarShadow::EachFrame() { projector->SetEnabled(ShouldShow()); }

bool CivilianCarShadow::ShouldShow() const {
  if (const auto shadows = ShadowProjectionManager::InstanceOrDefault(); shadows && !shadows->ProjectorsEnabled()) return false;
  const Vector3 position = object->Transform()->Position();
  const auto isNear = [&](const engine::Camera* camera) {
    return IsWithin(MinCameraDistance, camera->object->Transform()->Position(), position);
  };
  const auto isVisible = [](const Ref<engine::Renderer>& renderer) { return renderer && renderer->IsVisible(); };
  return std::ranges::any_of(engine::Camera::Running(), isNear) && std::ranges::any_of(m_Renderers, isVisible);
}

}  // namespace KovraEngine
