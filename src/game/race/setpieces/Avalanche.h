#pragma once
#include <vector>
#include "core/Ranges.h"
#include "game/race/track/Triggers.h"

class CameraImpulseAsset;
namespace engine {
class Animator;
class ParticleSystem;
}  // namespace engine
namespace Norv::Splines {
class SplineTraveller;
}

namespace KovraEngine {

// Triggers all parts of an avalanche together: a component for the object that contains them.
class Avalanche : public Triggerer {};

// A rock that breaks when it is triggered, and is replaced by prepared rubble.
class BreakableRock : public Triggerable {
 public:
  engine::Ref<engine::SceneObject> m_SolidRock;
  engine::Ref<engine::SceneObject> m_BrokenRock;       // the rubble
  engine::Ref<engine::Animator> m_BrokenRockAnimator;  // waits in the state "Idle" until its bool "Triggered" is set
  engine::Ref<CameraImpulseAsset> m_CameraShake;

  void Trigger() override;
  void Reset() override;
  void Declare(engine::Declaration& d) override;
  void AtCreation() override { Reset(); }

 private:
  void ShowRubble();
  bool mTriggered = false;
};

// A rock that first rolls down the spline of its solid part. It breaks at the end, or when it hits a car.
class AvalancheRock : public BreakableRock {
 public:
  engine::Ref<engine::SceneObject> m_Warning;   // an obstacle while the rock rolls, so that computer-controlled cars avoid it
  engine::Ref<engine::ParticleSystem> m_Trail;  // particles while it rolls
  void TriggerTravel();                         // starts to roll
  void Trigger() override;                      // breaks immediately, wherever it is
  bool IsTravelling() const { return mTravelling; }
  void Reset() override;
  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void AtEnable() override;
  void EachFrame() override;

 private:
  void ResetTravel();  // puts the rock back at the start of its path
  void SetTravelling(bool to);
  engine::Ref<Norv::Splines::SplineTraveller> mSpineTraveller;  // moves the solid part along its spline
  bool mTravelling = false;
};

// For the trigger volume around a rolling rock: damages and pushes a car that the rock hits, and breaks the rock.
class RockImpact : public engine::Component {
 public:
  engine::Ref<AvalancheRock> m_Rock;
  float m_Damage = 34;  // in percent
  void Declare(engine::Declaration& d) override;
  void AtTriggerEnter(engine::Ref<engine::Collider> other) override;
};

// Sends rocks down one after another.
class AvalancheRockSequence : public Triggerable {
 public:
  std::vector<engine::Ref<AvalancheRock>> m_Rocks;
  float m_InitialDelay = 0;     // s
  FloatRange m_Interval{2, 2};  // s

  void Trigger() override;
  void Reset() override;
  void Declare(engine::Declaration& d) override;
  void AtCreation() override {
    if (!mTriggered) Reset();  // another object may have triggered the sequence while it was inactive
  }
  void EachFrame() override;

 private:
  bool mTriggered = false;
  float mDelayTimer = 0;     // s
  float mIntervalTimer = 0;  // s
  size_t mRockIndex = 0;     // next rock
};

}  // namespace KovraEngine
