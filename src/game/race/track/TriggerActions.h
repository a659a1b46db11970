#pragma once
#include "game/race/effects/Explosion.h"
#include "game/race/setpieces/PyrotechnicsManager.h"
#include "game/race/track/Triggers.h"

namespace engine {
class Animator;
class RigidBody;
}  // namespace engine
namespace KovraEngine {
class BlackHawk;
class BlackHawkMissile;
namespace Gameplay {
class FormationAttackTargetMarker;
}
}  // namespace KovraEngine

// What triggers do that one can see. Whatever is missing on one of them, it leaves out.

// ---- animators

class AnimatorAction : public Triggerable {
 public:
  engine::Ref<engine::Animator> m_Animator;  // none: the one on its own object
  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
};
class TriggerAnimatorBool : public AnimatorAction {
 public:
  std::string m_ParamName;
  bool m_ParamValue = true;  // the opposite until it goes off
  void Trigger() override;
  void Reset() override;
  void Declare(engine::Declaration& d) override;
};
class TriggerAnimatorPlay : public AnimatorAction {
 public:
  std::string m_StateName;
  int m_Layer = 0;
  float m_CrossfadeDuration = .25f;  // s
  float m_NormalizedTimeOffset = 0;  // share of the state's length from which it plays
  void Trigger() override;
  void Reset() override {}
  void Declare(engine::Declaration& d) override;
};
// The animator gets its trigger at creation and at every reset too.
class TriggerAnimatorTrigger : public AnimatorAction {
 public:
  std::string m_ParamName;
  void Trigger() override;
  void Reset() override { Trigger(); }
  void Declare(engine::Declaration& d) override;
};

// ---- the camera, explosions, missiles

class TriggerCameraShake : public Triggerable {
 public:
  ENUM_IN_CLASS(ShakeMode, Independent, CarCamera)  // from its place, or of the whole picture
  ShakeMode m_ShakeMode = ShakeMode::Independent;
  float Strength = 1;  // of the first
  engine::Ref<CameraImpulseAsset> impulse;
  float AmplitudeBroad = 4, AmplitudeFine = 4;  // of the second
  void Trigger() override;
  void Reset() override {}
  void Declare(engine::Declaration& d) override;
};

class TriggerExplosion : public Triggerable {
 public:
  engine::Ref<engine::Transform> m_OriginProxy;  // none: where it stands
  float m_ExplosionScale = 1;
  ExplosionOverride explosionOverride;                       // off: it is only seen
  std::vector<engine::Ref<Explosion>> m_ExplosionTemplates;  // one is drawn
  void Trigger() override;
  void Reset() override;  // ends those that still burn
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<Explosion> SpawnExplosion(engine::Ref<Explosion> made, engine::Vector3 position, engine::Quaternion rotation) const;
  std::vector<engine::Ref<Explosion>> mActiveExplosions;
  std::vector<engine::Vector3> mScales;  // of the templates: one that stands in the level is itself scaled
};

// Fires a missile at a place, or at the road ahead of the player; its list goes off when that explodes.
class TriggerMissile : public Triggerer {
 public:
  engine::Ref<engine::Transform> m_Origin, m_Destination;  // none: from behind the camera; ahead of the player
  bool m_AllowSpawnFromChopper = false;                    // the level's helicopter fires it, if there is one and no origin
  engine::Ref<KovraEngine::BlackHawkMissile> m_MissileTemplate;
  engine::Ref<KovraEngine::Gameplay::FormationAttackTargetMarker> m_MarkerTemplate;  // shows on the road where it will hit
  float m_LeadDistance = 50;                                                         // m ahead
  float m_TravelDuration = 2;  // s; 0: as long as the player takes to get there
  bool m_SpawnExplosion = true;
  float m_Damage = 10, m_DamageRadius = 10;  // of 100; m
  void Trigger() override;
  void Reset() override;
  void Declare(engine::Declaration& d) override;

 private:
  using Missile = engine::Ref<KovraEngine::BlackHawkMissile>;
  struct Shot {
    Missile missile;
    engine::Ref<KovraEngine::Gameplay::FormationAttackTargetMarker> marker;
  };
  bool TryGetDestination(engine::Vector3& target) const;
  bool TryGetOrigin(engine::Vector3& origin, engine::Vector3& forward) const;
  Missile LaunchFrom(KovraEngine::BlackHawk& chopper, engine::Vector3 target) const;
  Missile LaunchOwn(engine::Vector3 target) const;
  void OnMissileExploded(Missile missile, engine::Vector3 position);
  std::vector<Shot> mShots;  // in flight
};

// ---- things

class TriggerSceneObjectActivation : public Triggerable {
 public:
  struct Item {
    engine::Ref<engine::SceneObject> Target;
    bool ActivatedOnTrigger = true, ActivatedOnStart = false;
    void Declare(engine::Declaration& d);
  };
  std::vector<Item> m_Items;
  void Trigger() override;
  void Reset() override;
  void Declare(engine::Declaration& d) override;
  void AtCreation() override {
    if (!mTriggered) Reset();
  }

 private:
  bool mTriggered = false;
};

class TriggerParticles : public Triggerable {
 public:
  struct ParticleEvent {
    engine::Ref<engine::ParticleSystem> ParticleSystem;
    bool PlayOnCreation = false, PlayOnTrigger = true;
    int EmitCount = 0;  // at once
    void Declare(engine::Declaration& d);
  };
  bool m_ClearAllOnReset = false;
  std::vector<ParticleEvent> m_ParticleEvents;
  void Trigger() override;
  void Reset() override;
  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
};

// Holds a body where it stands until it lets it go, with a push.
class PhysicsActivatable : public Triggerable {
 public:
  engine::Vector3 initialForce{0}, initialTorque{0};  // m/s and rad/s that it gets
  void Trigger() override;
  void Reset() override;
  void Declare(engine::Declaration& d) override;
  void AtCreation() override;

 private:
  engine::Ref<engine::RigidBody> _rb;
  engine::Vector3 _initialPosition{0};
  engine::Quaternion _initialRotation{1, 0, 0, 0};
};
