#pragma once
#include <optional>
#include "core/Ranges.h"
#include "game/race/setpieces/TankTurretBase.h"

namespace engine {
class ParticleSystem;
}

namespace KovraEngine {

class BlackHawkMissile;
class BlackHawkMissileLaunchEffect;

// Counts down, then fires one fast missile at the position where the player will be.
class TankCannonTurret : public TankTurretBase {
 public:
  // ---- the attack
  float m_FireCooldown = 3;         // s from the start of an attack to the shot
  float m_AimBufferDuration = .1f;  // for this many s before the shot, the target position no longer changes
  float m_MinAttackDistance = 10;   // m; the cannon doesn't fire at players who are closer

  // ---- the barrel
  engine::Ref<engine::Transform> m_BarrelPivot;
  FloatRange m_BarrelArcRange{-20, 40};     // degrees; above 0: downwards
  float m_BarrelRotationSpeed = 6;          // of the barrel and the turret, in degrees per second
  engine::Ref<engine::Transform> m_Muzzle;  // where missiles start

  // ---- the missile
  engine::Ref<BlackHawkMissile> m_MissileProjectile;  // template
  float m_ProjectileSpeed = 120;                      // m/s
  float m_ProjectileLeadDistance = 50;  // m by which the cannon aims ahead of a moving target, for each second of flight
  float m_MissileDamage = 300;          // percent
  float m_MissileDamageRadius = 10;     // m

  // ---- effects of the shot
  engine::Ref<BlackHawkMissileLaunchEffect> m_LaunchEffect;
  engine::Ref<engine::ParticleSystem> m_SmokeEmitter;
  int m_SmokeParticleCount = 3;

  bool IsInAttackSequence() const { return mAttack == Attack::Running; }
  float TimeRemainingUntilFire() const { return mFireTimer; }  // s; only valid during an attack

  void StartAttackSequence() override;
  void CancelAttack() override { mAttack = Attack::None; }
  void UpdateState(float dt) override;
  void Declare(engine::Declaration& d) override;

 protected:
  void OnInitializing() override;

 private:
  void CountDown(float dt);
  std::optional<engine::Vector3> FindTarget() const;
  void Aim(engine::Vector3 target, float dt);
  bool IsPlayerInReach() const;
  void Fire(engine::Vector3 target);
  engine::Ref<BlackHawkMissile> SpawnMissile() const;

  std::optional<engine::Vector3> mTargetPosition;  // on the road; empty if there is no road
  float mFireTimer = 0;                            // s until the shot
  float mBehindPlayerTimer = 0;                    // how long the tank has been behind the player, in s
  float mTurretYaw = 0;                            // degrees, relative to the tank
  float mTurretPitch = 0;                          // degrees, relative to the tank
};

}  // namespace KovraEngine
