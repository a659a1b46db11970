/*
 * Shows the seconds left until a tank cannon fires, near the cannon's place on the screen. Show
 * creates a warning from a template and ties it to one turret. After that, AfterFrame reads this
 * turret's countdown and the race camera, and places or hides the text.
 */
#include "game/race/setpieces/TankCannonTurretWarning.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/interface/Template.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/session/GameEngine.h"
#include "game/race/setpieces/TankCannonTurret.h"

using engine::Ref, engine::Vector2, engine::Vector3;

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
  // Keeps the text hidden until AfterFrame first finds a shot to announce.
  warning->m_TextField->object->SetActive(false);
}

void TankCannonTurretWarning::AfterFrame() {
  constexpr float showFrom = 3, hideAt = .5f;  // s before the shot
  if (!m_Turret) return object->DestroyAtFrameEnd();
  const Ref<CarCamera> camera = CarCamera::OfRace();
  if (!camera) return;  // the race is still loading

  const float timeLeft = m_Turret->TimeRemainingUntilFire();
  // The timer only counts during an attack, hence the first test. Since the time is rounded up
  // below, 2.4 s shows as 3 and .6 s as 1, and 0 never appears.
  const bool isAboutToFire = m_Turret->IsInAttackSequence() && timeLeft > hideAt && timeLeft <= showFrom;
  const Vector3 screenPosition = camera->Camera()->WorldToScreen(engine::PositionOf(*m_Turret));  // z: m in front of the camera
  const bool isVisible = isAboutToFire && screenPosition.z >= 0;
  m_TextField->object->SetActive(isVisible);
  if (!isVisible) return;

  m_TextField->SetText(std::to_string(int(std::ceil(timeLeft))));
  PlaceAbove(Vector2(screenPosition));
}

void TankCannonTurretWarning::PlaceAbove(Vector2 turretOnScreen) {
  const engine::Canvas& canvas = *object->Get<engine::Canvas>();
  const Vector2 margin = m_EdgeBuffer * canvas.ScaleFactor();  // pixels
  const Vector2 position = turretOnScreen + m_UIOffset * canvas.ScaleFactor();
  // At a scale factor of 2, the default margin is 120 pixels, so a tank left of the picture gets
  // its text at x = 120.
  const Vector2 positionInPicture = glm::clamp(position, margin, canvas.Pixels() - margin);
  engine::RectOf(*m_TextField->object).SetPosition(Vector3(positionInPicture, 0));
}

}  // namespace UI
