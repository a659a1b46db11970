#pragma once
#include "game/race/setpieces/BlackHawkAttackController.h"
#include "game/race/setpieces/TankTurretBase.h"

namespace engine {
class ParticleSystem;
}

namespace KovraEngine {

// The attacks of a tank's rocket launcher: like those of the helicopter, with smoke at each launch.
class TankRocketAttackController : public BlackHawkAttackController {
 public:
  engine::Ref<engine::ParticleSystem> m_SmokeEmitter;
  int m_SmokeParticlesPerLaunch = 3;
  void Declare(engine::Declaration& d) override;

 protected:
  void OnProjectileLaunched(Projectile projectile) override;
};

// The rocket launcher of a tank, which always turns towards the player. Needs a TankRocketAttackController on the same object.
class TankRocketTurret : public TankTurretBase {
 public:
  float m_Pitch = -20;           // degrees; below 0: upwards
  float m_RotationSpeed = 1.5f;  // share of the remaining turn per second
  void StartAttackSequence() override;
  void CancelAttack() override;
  void UpdateState(float dt) override;
  void Declare(engine::Declaration& d) override;

 protected:
  void OnAwake() override;

 private:
  void TurnToPlayer(float dt);
  engine::Ref<TankRocketAttackController> mAttackController;
};

}  // namespace KovraEngine
