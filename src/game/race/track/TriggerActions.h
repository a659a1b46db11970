#pragma once
#include <string>
#include <vector>
#include "engine/particles/ParticleSystem.h"
#include "game/race/cameras/CameraImpulseAsset.h"
#include "game/race/track/Triggers.h"

namespace engine {
class Animator;
class RigidBody;
}  // namespace engine

// What a trigger can do: see Triggers.h. Missing references are ignored. TriggerExplosion and TriggerMissile have files of their
// own.

// ---- animators

// Base of actions that control an animator. Their creation resets the animator to the state before the trigger.
class AnimatorAction : public Triggerable {
 public:
  engine::Ref<engine::Animator> m_Animator;  // null: the animator on this object
  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
};

// Sets a bool of the animator. Until it is triggered, and after a reset, the bool has the opposite value.
class TriggerAnimatorBool : public AnimatorAction {
 public:
  std::string m_ParamName;
  bool m_ParamValue = true;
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
  ENUM_IN_CLASS(ShakeMode, Independent, CarCamera)
  ShakeMode m_ShakeMode = ShakeMode::Independent;

  // ---- Independent: the shake comes from this object
  float Strength = 1;
  engine::Ref<CameraImpulseAsset> impulse;  // kind of shake; null: a short one, equally strong at any distance

  // ---- CarCamera: the camera itself shakes
  float AmplitudeBroad = 4;  // strength of slow movements
  float AmplitudeFine = 4;   // strength of fast movements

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
    if (!mTriggered) Reset();  // keeps the effect if the object was triggered while inactive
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
