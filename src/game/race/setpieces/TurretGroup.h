#pragma once
#include <vector>
#include "game/race/setpieces/BlackHawkMissile.h"
#include "game/race/setpieces/BlackHawkMissileLaunchEffect.h"
#include "game/race/setpieces/FormationAttackController.h"

// Guns beside the road, which fire when the player's car drives into a trigger volume:
//   TurretGroupController   on the trigger volume; starts and ends the attack, and turns the guns
//   TurretAttackController  on the same object; decides when and where the guns fire
//   TurretUnit              a gun
//   TurretMissile           a shot

namespace KovraEngine {

// Turns slowly towards its target.
class TurretUnit : public engine::Component {
 public:
  engine::Ref<engine::Transform> m_GunTransform;
  engine::Ref<engine::Transform> m_MuzzleTransform;  // where missiles start
  engine::Ref<BlackHawkMissileLaunchEffect> m_LaunchEffect;

  void LookAt(engine::Vector3 point);
  void PlayLaunchEffect();

  void Declare(engine::Declaration& d) override;
  void AtEnable() override { mRotateCurrent = mRotateTarget = m_GunTransform->Rotation(); }
  void EachFrame() override;

 private:
  engine::Quaternion mRotateCurrent{1, 0, 0, 0};  // approaches mRotateTarget
  engine::Quaternion mRotateTarget{1, 0, 0, 0};
};

// Flies in a straight line. Its explosion is heard and shakes the camera at any distance.
class TurretMissile : public BlackHawkMissile {
 public:
  TurretMissile() { m_CurveStrength = 0; }

 protected:
  void PlayExplosionEffects(engine::Ref<Explosion> explosion, engine::Vector3 point) override;
};

// Fires from the guns of its group in turn.
class TurretAttackController : public Gameplay::FormationAttackController {
 protected:
  engine::Ref<engine::Transform> GetProjectileLaunchOrigin() override { return CurrentUnit().m_MuzzleTransform; }
  void OnProjectileLaunched(Projectile projectile) override;

 private:
  TurretUnit& CurrentUnit() const;
  size_t mCurrentFiringUnitIndex = 0;  // number of shots so far
};

// Needs a TurretAttackController on the same object.
class TurretGroupController : public engine::Component {
 public:
  std::vector<engine::Ref<TurretUnit>> m_Units;

  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void EachFrame() override;
  void AtTriggerEnter(engine::Ref<engine::Collider> other) override;

 private:
  void OnEngineStateChanged(const EngineStateEvent& event);
  engine::Ref<TurretAttackController> mAttackController;
};

}  // namespace KovraEngine
