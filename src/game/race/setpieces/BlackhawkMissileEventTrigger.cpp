#include "game/race/setpieces/BlackhawkMissileEventTrigger.h"
#include "engine/core/Declaration.h"
#include "engine/core/Log.h"
#include "engine/core/Register.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/session/GameEngine.h"
#include "game/race/setpieces/BlackHawkMissileOld.h"
#include "game/race/setpieces/BlackHawkOld.h"
#include "game/race/track/LevelController.h"
#include "game/vehicle/physics/CarCollider.h"
#include "game/vehicle/physics/DriftCar.h"

using engine::Ref, engine::Vector3;

namespace KovraEngine {

REGISTER(BlackhawkMissileEventTrigger);

void BlackhawkMissileEventTrigger::Declare(engine::Declaration& d) {
  Component::Declare(d);
  OPTIONAL(targetTransform);
  OPTIONAL(originTransform);
  FIELD(missileOrigin);
  FIELD(missileOriginHeight);
  FIELD(missileSpeed);
}

void BlackhawkMissileEventTrigger::AtTriggerEnter(Ref<engine::Collider> other) {
  if (_didtrigger) return;
  if (!targetTransform) return engine::LogError("### MissileEventtrigger will not work because targetTransform is null.", this);
  if (!GameEngine::PlayerCar() || CarCollider::CarOf(*other) != GameEngine::PlayerCar()) return;
  _didtrigger = true;

  // Levels with a BlackHawk, the helicopter that hunts the player, have no BlackHawkOld. Nothing happens there.
  const Ref<LevelController> level = GameEngine::Instance()->Level();
  const Ref<BlackHawkOld> helicopter = level ? level->object->Get<BlackHawkOld>(engine::Scope::Descendants) : nullptr;
  if (!helicopter) return;
  const Ref<BlackHawkMissileOld> missile = helicopter->ManualFire(targetTransform->Position());
  if (!missile) return;
  missile->SetSpeed(missileSpeed);
  MoveToOrigin(*missile->object->Transform());
}

// Moves the missile from the helicopter to the place where it should start.
void BlackhawkMissileEventTrigger::MoveToOrigin(engine::Transform& missile) const {
  constexpr float heightAboveCamera = 2.5f;  // m; from there, the missile flies into the picture
  const Ref<CarCamera> camera = GameEngine::Instance()->Camera();
  switch (missileOrigin) {
    case MISSILE_ORIGIN::behindCamera:
      if (camera) missile.SetPosition(engine::PositionOf(*camera) + Vector3(0, heightAboveCamera, 0));
      break;
    case MISSILE_ORIGIN::aboveTargetPoint:
      missile.SetPosition(targetTransform->Position() + Vector3(0, missileOriginHeight, 0));
      break;
    case MISSILE_ORIGIN::transform:
      if (originTransform) missile.SetPosition(originTransform->Position());
      break;
    case MISSILE_ORIGIN::blackhawk: break;  // the missile is already at the helicopter
  }
}

}  // namespace KovraEngine
