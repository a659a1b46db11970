/*
 * Runs a tank's rocket launcher and turns it towards the player. TankRocketTurret keeps the attack
 * state and leaves the launches to the TankRocketAttackController on its object, which adds smoke
 * to each launch. UpdateState polls that controller to learn when the attack is over.
 */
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
  FIELD(m_SmokeEmitter);
  FIELD(m_SmokeParticlesPerLaunch);
}

void TankRocketAttackController::OnProjectileLaunched(Projectile projectile) {
  BlackHawkAttackController::OnProjectileLaunched(projectile);
  m_SmokeEmitter->Emit(m_SmokeParticlesPerLaunch);
}

void TankRocketTurret::Declare(engine::Declaration& d) {
  VehicleAddon::Declare(d);
  FIELD(m_Pitch);
  FIELD(m_RotationSpeed);
}

void TankRocketTurret::OnAwake() { mAttackController = object->Get<TankRocketAttackController>(); }

void TankRocketTurret::StartAttackSequence() {
  mAttack = Attack::Running;
  mAttackController->GotoFirstSequence();
}

void TankRocketTurret::CancelAttack() {
  mAttack = Attack::None;
  mAttackController->StopSequenceImmediately();
}

void TankRocketTurret::UpdateState(float dt) {
  // IsOver is also true if the attack ends without a shot: in a tunnel, all targets are discarded.
  if (mAttack == Attack::Running && mAttackController->IsOver()) mAttack = Attack::Completed;
  // Doesn't depend on the attack state, so the launcher keeps following the player between
  // attacks.
  TurnToPlayer(dt);
}

void TankRocketTurret::TurnToPlayer(float dt) {
  const engine::Vector3 toPlayer = GameEngine::CarPosition() - engine::PositionOf(*this);
  if (engine::SqrMagnitude(toPlayer) <= .01f) return;  // the player is at the turret, so there is no direction
  const float yaw = std::atan2(toPlayer.x, toPlayer.z) * engine::Rad2Deg;
  const engine::Quaternion targetRotation = engine::Euler(m_Pitch, yaw, 0);
  engine::Transform& transform = *object->Transform();
  // Turns by a share of the remaining angle: 2.5 % in a frame of 1/60 s at a speed of 1.5, so the
  // turn slows towards its end. Clamp01 prevents an overshoot in very long frames.
  transform.SetRotation(engine::Slerp(transform.Rotation(), targetRotation, engine::Clamp01(dt * m_RotationSpeed)));
}

}  // namespace KovraEngine
