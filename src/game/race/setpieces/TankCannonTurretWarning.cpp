#include "game/race/setpieces/TankCannonTurretWarning.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/interface/Template.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/session/GameEngine.h"
#include "game/race/setpieces/TankCannonTurret.h"

using engine::Clamp, engine::PositionOf, engine::Ref, engine::Vector2, engine::Vector3;

namespace UI {

REGISTER(TankCannonTurretWarning);

void TankCannonTurretWarning::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(m_TextField);
  FIELD(m_UIOffset);
  FIELD(m_EdgeBuffer);
}

void TankCannonTurretWarning::Show(KovraEngine::TankCannonTurret& turret) {
  const Ref<TankCannonTurretWarning> warning =
      engine::Templates::Make("hud/TankWarning", GameEngine::Instance()->object)->Get<TankCannonTurretWarning>();
  warning->m_Turret = &turret;
  warning->m_TextField->object->SetActive(false);
}

void TankCannonTurretWarning::EachFrame() {
  if (!m_Turret) return object->DestroyAtFrameEnd();
  // Listens to the race's camera as soon as it exists, since the race may create it after the tank.
  const Ref<CarCamera> camera = GameEngine::Instance()->Camera();
  if (!camera || camera == mCamera) return;
  mCamera = camera;
  camera->OnCameraLateUpdate.Add<&TankCannonTurretWarning::OnCameraLateUpdate>(this);
}

void TankCannonTurretWarning::OnCameraLateUpdate() {
  constexpr float showFrom = 3, hideAt = .5f;  // s before the shot
  if (!m_Turret) return;
  const Ref<engine::Camera> camera = GameEngine::Instance()->Camera()->Camera();
  const Vector3 screenPosition = camera ? camera->WorldToScreen(PositionOf(*m_Turret)) : engine::Vector3Zero;  // x and y in pixels
  const float timeLeft = m_Turret->TimeRemainingUntilFire();
  const bool isAboutToFire = m_Turret->IsInAttackSequence() && timeLeft > hideAt && timeLeft <= showFrom;
  const bool isAheadOfCamera = camera && screenPosition.z >= 0;
  const bool isVisible = isAboutToFire && isAheadOfCamera;
  m_TextField->object->SetActive(isVisible);
  if (!isVisible) return;

  // All of these are in pixels.
  const engine::Canvas& canvas = *object->Get<engine::Canvas>();
  const Vector2 canvasSize = canvas.Pixels();
  const Vector2 offset = m_UIOffset * canvas.ScaleFactor();
  const Vector2 margin = m_EdgeBuffer * canvas.ScaleFactor();
  const float x = Clamp(screenPosition.x + offset.x, margin.x, canvasSize.x - margin.x);
  const float y = Clamp(screenPosition.y + offset.y, margin.y, canvasSize.y - margin.y);
  engine::RectOf(*m_TextField->object).SetPosition({x, y, 0});
  m_TextField->SetText(std::to_string(int(std::ceil(timeLeft))));
}

}  // namespace UI
