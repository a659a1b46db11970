/*
 * Switches a traffic car's shadow projector on or off each frame, depending on the global shadow
 * setting, the distance to the running cameras and the visibility of the car's parts.
 */
#include "game/race/effects/CivilianCarShadow.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/core/Transform.h"
#include "engine/render/Camera.h"
#include "engine/render/Projector.h"
#include "game/race/effects/ShadowProjectionManager.h"

using engine::Ref, engine::Vector3;

namespace KovraEngine {

REGISTER(CivilianCarShadow);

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
    // Compares squares, which saves the root. A camera 60 m and 80 m away along two axes gives
    // 3600 + 6400 = 10000, which isn't below 100 * 100, so the shadow is hidden.
    return engine::SqrMagnitude(engine::PositionOf(*camera) - position) < MinCameraDistance * MinCameraDistance;
  };
  const auto isVisible = [](const Ref<engine::Renderer>& renderer) { return renderer && renderer->IsVisible(); };
  // One near camera and one visible part are enough. With no m_Renderers, the shadow never shows.
  return std::ranges::any_of(engine::Camera::Running(), isNear) && std::ranges::any_of(m_Renderers, isVisible);
}

}  // namespace KovraEngine
