#include "game/race/setpieces/TankRocketTurret.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/particles/ParticleSystem.h"
#include "game/race/session/GameEngine.h"

namespace KovraEngine {

REGISTER(TankRocketAttackController);
REGISTER(TankRocketTurret);

void TankRocketAttackController::Declare(engine::Declaration& d) {
  BlackHawkAttackController::Declare(d);
  OPTIONAL(m_SmokeEmitter);
  FIELD(m_SmokeParticlesPerLaunch);
}

void TankRocketAttackController::OnProjectileLaunched(Projectile projectile) {
  BlackHawkAttackController::OnProjectileLaunched(projectile);
  if (m_SmokeEmitter) m_SmokeEmitter->Emit(m_SmokeParticlesPerLaunch);
}

void TankRocketTurret::Declare(engine::Declaration& d) {
  VehicleAddon::Declare(d);
  FIELD(m_Pitch);
  FIELD(m_RotationSpeed);
}

void TankRocketTurret::OnAwake() { mAttackController = object->Get<TankRocketAttackController>(); }

void TankRocketTurret::StartAttackSequence() {
  mCompleted = false;
  mInAttackSequence = true;
  mAttackController->GotoFirstSequence();
}

void TankRocketTurret::CancelAttack() {
  mAttackController->StopSequenceImmediately();
  mCompleted = mInAttackSequence = false;
}

void TankRocketTurret::UpdateState(float dt) {
  // The attack ends when its sequence is over and no rocket is in the air. In a tunnel, all targets are discarded, so there may
  // have been no shot at all.
  if (mInAttackSequence && mAttackController->IsOver()) mCompleted = true;
  const engine::Vector3 toPlayer = GameEngine::CarPosition() - engine::PositionOf(*this);
  if (engine::SqrMagnitude(toPlayer) <= .01f) return;  // the player is at the turret, so there is no direction
  engine::Transform& transform = *object->Transform();
  const float yaw = std::atan2(toPlayer.x, toPlayer.z) * engine::Rad2Deg;
  const engine::Quaternion targetRotation = engine::Euler(m_Pitch, yaw, 0);
  transform.SetRotation(engine::Slerp(transform.Rotation(), targetRotation, engine::Clamp01(dt * m_RotationSpeed)));
}

}  // namespace KovraEngine
