#pragma once
#include <string>
#include <vector>
#include "game/race/effects/Explosion.h"
#include "game/race/setpieces/PyrotechnicsManager.h"
#include "game/race/track/Triggers.h"

namespace engine {
class Animator;
class RigidBody;
}  // namespace engine

// What a trigger can do, see Triggers.h. Missing references are ignored.

// ---- animators

// Base of actions that control an animator.
class AnimatorAction : public Triggerable {
 public:
  engine::Ref<engine::Animator> m_Animator;  // null: the animator on this object
  void Declare(engine::Declaration& d) override;
  void AtCreation() override;  // also puts the animator into the state before the trigger
};

// Sets a bool of the animator.
class TriggerAnimatorBool : public AnimatorAction {
 public:
  std::string m_ParamName;
  bool m_ParamValue = true;  // the opposite value until it is triggered
  void Trigger() override;
  void Reset() override;
  void Declare(engine::Declaration& d) override;
};

// Plays a state of the animator.
class TriggerAnimatorPlay : public AnimatorAction {
 public:
  std::string m_StateName;
  float m_CrossfadeDuration = .25f;  // s
  void Trigger() override;
  void Reset() override {}
  void Declare(engine::Declaration& d) override;

  // ---- not used by levels yet
  int m_Layer = 0;                   // has no effect, since animators have one layer
  float m_NormalizedTimeOffset = 0;  // fraction of the state at which playback starts
};

// ---- the camera

// Shakes the race's camera.
class TriggerCameraShake : public Triggerable {
 public:
  ENUM_IN_CLASS(ShakeMode, Independent,
      CarCamera)  // Independent: the shake comes from this object, see `impulse`; CarCamera: the camera itself shakes
  ShakeMode m_ShakeMode = ShakeMode::Independent;
  // For the mode CarCamera:
  float AmplitudeBroad = 4;  // strength of slow movements
  float AmplitudeFine = 4;   // strength of fast movements
  // For the mode Independent:
  float Strength = 1;
  engine::Ref<CameraImpulseAsset> impulse;  // kind of shake; null: a short one, equally strong at any distance
  void Trigger() override;
  void Reset() override {}
  void Declare(engine::Declaration& d) override;
};

// ---- objects

// Activates or deactivates objects.
class TriggerSceneObjectActivation : public Triggerable {
 public:
  struct Item {
    engine::Ref<engine::SceneObject> Target;
    bool ActivatedOnTrigger = true;  // whether the target is active after the trigger
    bool ActivatedOnStart = false;   // whether the target is active before the trigger
    void Declare(engine::Declaration& d);
  };
  std::vector<Item> m_Items;
  void Trigger() override;
  void Reset() override;
  void Declare(engine::Declaration& d) override;
  void AtCreation() override {
    if (!mTriggered) Reset();  // an inactive object may be triggered before it is created
  }

 private:
  bool mTriggered = false;
};

// Starts particle effects.
class TriggerParticles : public Triggerable {
 public:
  struct ParticleEvent {
    engine::Ref<engine::ParticleSystem> ParticleSystem;
    bool PlayOnCreation = false;
    bool PlayOnTrigger = true;
    int EmitCount = 0;  // number of particles that are emitted at once when triggered
    void Declare(engine::Declaration& d);
  };
  bool m_ClearAllOnReset = false;
  std::vector<ParticleEvent> m_ParticleEvents;
  void Trigger() override;
  void Reset() override;
  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
};

// Holds a body in place until it is triggered, then releases it with an impulse.
class PhysicsActivatable : public Triggerable {
 public:
  engine::Vector3 initialForce{0};   // change of velocity in m/s
  engine::Vector3 initialTorque{0};  // change of angular velocity in rad/s
  void Trigger() override;
  void Reset() override;
  void Declare(engine::Declaration& d) override;
  void AtCreation() override;

 private:
  engine::Ref<engine::RigidBody> _rb;
  engine::Vector3 _initialPosition{0};
  engine::Quaternion _initialRotation{1, 0, 0, 0};
};

// ---- not used by levels yet

// Sets a trigger of the animator, also at creation and at every reset. The animator uses the same trigger in both directions.
class TriggerAnimatorTrigger : public AnimatorAction {
 public:
  std::string m_ParamName;
  void Trigger() override;
  void Reset() override { Trigger(); }
  void Declare(engine::Declaration& d) override;
};

// Lets an explosion of TriggerExplosion cause damage; otherwise it is only a visual effect.
struct ExplosionOverride {
  bool enabled = false;
  ExplosionData data;
  explicit operator bool() const { return enabled; }
};

// Creates an explosion.
class TriggerExplosion : public Triggerable {
 public:
  engine::Ref<engine::Transform> m_OriginProxy;  // null: this object's position
  float m_ExplosionScale = 1;
  ExplosionOverride explosionOverride;                       // off: only a visual effect
  std::vector<engine::Ref<Explosion>> m_ExplosionTemplates;  // one is chosen at random
  void Trigger() override;
  void Reset() override;  // ends explosions that are still burning
  void Declare(engine::Declaration& d) override;

 private:
  void RememberScales();
  engine::Ref<Explosion> SpawnExplosion(engine::Ref<Explosion> prefab, engine::Vector3 position, engine::Quaternion rotation) const;
  std::vector<engine::Ref<Explosion>> mActiveExplosions;
  std::vector<engine::Vector3> mScales;  // original scales of the templates, which m_ExplosionScale multiplies
};
