#pragma once
#include "engine/particles/ParticleSystem.h"
#include "engine/render/Lines.h"
#include "game/race/cameras/CameraImpulseAsset.h"
#include "game/race/effects/Explosion.h"
#include "game/race/setpieces/FormationAttackProjectile.h"

namespace KovraEngine {

// The helicopter's missile, and that of others too. It flies a curve to its target, is there when its time has passed, and
// explodes; only the explosion hurts.
class BlackHawkMissile : public Gameplay::FormationAttackProjectile {
 public:
  engine::Event<engine::Ref<BlackHawkMissile>, engine::Vector3> Exploded;
  bool SpawnExplosion = true;  // until it is used again
  engine::Ref<engine::TrailRenderer> m_Trail;
  float m_CurveStrength = .1f;                             // 0: straight
  float m_CurveControlForwardDistance = 1;                 // how far it goes straight on before it bends
  engine::Vector3 m_CurveControlPointOffset{0};            // m, in the world
  std::vector<engine::Ref<Explosion>> m_ExplosionEffects;  // templates, one is drawn
  float m_ShakeMultiplier = 1;
  engine::Ref<CameraImpulseAsset> m_CameraShakeImpulse;  // of the place where it explodes; none: a knock

  void SetTrajectory(engine::Vector3 origin, engine::Vector3 destination, engine::Vector3 forward) override;
  void Launch() override;

  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void EachFrame() override;

 protected:
  static constexpr float shakeAmplitude = .75f;
  virtual void TellOfExplosion(engine::Ref<Explosion> explosion, engine::Vector3 point);  // by sound, and a knock where it is seen
  void OnDespawned() override;

 private:
  engine::Vector3 PlaceAt(float share) const;
  void Explode(engine::Vector3 point);

  engine::Vector3 mStart{0}, mControl{0}, mTarget{0}, mPrevious{0};
  engine::Vector3 mTrailPosition{0};  // where the trail belongs, on the missile
  engine::Quaternion mTrailRotation{1, 0, 0, 0};
  bool mFirstUpdate = false;
};

// A flash at the place from which a missile starts.
class BlackHawkMissileLaunchEffect : public engine::Component {
 public:
  engine::Ref<engine::Transform> m_Flare;
  float m_FlareDuration = .5f;  // s
  void Play();
  void Clear() { m_Flare->object->SetActive(false); }
  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void EachFrame() override;

 private:
  float mPlayStartTime = 0;  // s
  engine::Vector3 mDefaultFlareScale{1};
};

}  // namespace KovraEngine
