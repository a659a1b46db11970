#pragma once
#include <vector>
#include "engine/particles/ParticleSystem.h"
#include "engine/render/Lines.h"
#include "game/race/cameras/CameraImpulseAsset.h"
#include "game/race/effects/Explosion.h"
#include "game/race/setpieces/FormationAttackProjectile.h"

namespace KovraEngine {

// A missile of the helicopter, of turrets and of triggers. It flies along a curve, reaches its target when its flight time is over,
// and explodes. Only the explosion causes damage.
class BlackHawkMissile : public Gameplay::FormationAttackProjectile {
 public:
  engine::Event<engine::Ref<BlackHawkMissile>, engine::Vector3> Exploded;
  bool SpawnExplosion = true;  // false: the missile disappears without an explosion; reset when the missile is reused
  engine::Ref<engine::TrailRenderer> m_Trail;
  float m_CurveStrength = .1f;                             // how far the path bends; 0: a straight line; see SetTrajectory
  std::vector<engine::Ref<Explosion>> m_ExplosionEffects;  // templates; one is chosen at random
  float m_ShakeMultiplier = 1;
  engine::Ref<CameraImpulseAsset> m_CameraShakeImpulse;  // camera shake at the position of the explosion; null: a simple shake

  void SetTrajectory(engine::Vector3 origin, engine::Vector3 destination, engine::Vector3 forward) override;
  void Launch() override;

  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void EachFrame() override;

  // ---- not used by templates yet: changes of the curve's control point
  float m_CurveControlForwardDistance = 1;       // factor on its distance from the start
  engine::Vector3 m_CurveControlPointOffset{0};  // m, in world space

 protected:
  static constexpr float shakeAmplitude = .75f;
  // Plays the sound, and shakes the camera if the explosion is visible.
  virtual void PlayExplosionEffects(engine::Ref<Explosion> explosion, engine::Vector3 point);
  void OnDespawned() override;

 private:
  engine::Vector3 PositionAt(float progress) const;
  void Explode(engine::Vector3 point);

  engine::Vector3 mStart{0};
  engine::Vector3 mControlPoint{0};
  engine::Vector3 mTarget{0};
  engine::Vector3 mPreviousPosition{0};
  engine::Vector3 mTrailPosition{0};  // local position of the trail, which is detached at the explosion
  engine::Quaternion mTrailRotation{1, 0, 0, 0};
  bool mFirstUpdate = false;  // launched, but still shown at the launcher: the flight time begins in the next frame
};

}  // namespace KovraEngine
