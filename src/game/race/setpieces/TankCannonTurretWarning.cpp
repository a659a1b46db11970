#include "game/race/setpieces/TankCannonTurretWarning.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/interface/Template.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/session/GameEngine.h"
#include "game/race/setpieces/TankTurrets.h"

using namespace engine;

namespace UI {

REGISTER(TankCannonTurretWarning);

void TankCannonTurretWarning::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_TextField);
  FIELD(m_UIOffset);
  FIELD(m_EdgeBuffer);
}

void TankCannonTurretWarning::Show(KovraEngine::TankCannonTurret& turret) {
  const Ref<TankCannonTurretWarning> warning =
      Templates::Make("hud/TankWarning", GameEngine::Instance()->object)->Get<TankCannonTurretWarning>();
  warning->m_Turret = &turret;
  warning->m_TextField->object->SetActive(false);
  if (const Ref<CarCamera> camera = GameEngine::Instance()->Camera())
    camera->OnCameraLateUpdate.Add<&TankCannonTurretWarning::OnCameraLateUpdate>(warning.Get());
}

void TankCannonTurretWarning::EachFrame() {
  if (!m_Turret) object->DestroyAtFrameEnd();
}

void TankCannonTurretWarning::OnCameraLateUpdate() {
  constexpr float first = 3, last = .5f;  // s before the shot
  if (!m_Turret) return;
  const Ref<Camera> camera = GameEngine::Instance()->Camera()->Camera();
  const Vector3 place = camera ? camera->WorldToScreen(PlaceOf(*m_Turret)) : Vector3(-1);
  const float timeLeft = m_Turret->TimeRemainingUntilFire();
  const bool shows = place.z >= 0 && m_Turret->IsInAttackSequence() && timeLeft > last && timeLeft <= first;
  m_TextField->object->SetActive(shows);
  if (!shows) return;
  const Canvas& canvas = *object->Get<Canvas>();
  const Vector2 offset = m_UIOffset * canvas.ScaleFactor(), edge = m_EdgeBuffer * canvas.ScaleFactor(), size = canvas.Pixels();
  RectOf(*m_TextField->object)
      .SetPosition({Clamp(place.x + offset.x, edge.x, size.x - edge.x), Clamp(place.y + offset.y, edge.y, size.y - edge.y), 0});
  m_TextField->SetText(std::to_string(int(std::ceil(timeLeft))));
}

}  // namespace UI
