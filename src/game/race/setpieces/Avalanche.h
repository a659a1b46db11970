#pragma once
#include "core/RandomNorv.h"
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

// All that comes down together.
class Avalanche : public Triggerer {};

// A rock that bursts when it is triggered, into rubble that stands ready for it.
class BreakableRock : public Triggerable {
 public:
  engine::Ref<engine::SceneObject> m_SolidRock, m_BrokenRock;
  engine::Ref<engine::Animator> m_BrokenRockAnimator;  // states "Idle", "Triggered"; a bool "Triggered"
  engine::Ref<CameraImpulseAsset> m_CameraShake;

  void Trigger() override;
  void Reset() override;
  void Declare(engine::Declaration& d) override;
  void AtCreation() override { Reset(); }

 private:
  bool mTriggered = false;
};

// One that rolls down the spline of its solid part first, and bursts at the end, or when it hits a car.
class AvalancheRock : public BreakableRock {
 public:
  engine::Ref<engine::SceneObject> m_Warning;   // there while it rolls: the computer steers past what it covers
  engine::Ref<engine::ParticleSystem> m_Trail;  // what it throws up meanwhile
  void TriggerTravel();
  void Burst();  // before its way is over
  bool IsTravelling() const { return mTravelling; }
  void Reset() override;
  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void AtEnable() override;
  void EachFrame() override;

 private:
  void Rest();
  void SetTravelling(bool to);
  engine::Ref<Norv::Splines::SplineTraveller> mSpineTraveller;
  bool mTravelling = false;
};

// On the trigger of a rock that rolls: a car that it hits is hurt and shoved, and the rock bursts.
class RollingRock : public engine::Component {
 public:
  engine::Ref<AvalancheRock> m_Rock;
  float m_Damage = 34;  // of 100
  void Declare(engine::Declaration& d) override;
  void AtTriggerEnter(engine::Ref<engine::Collider> other) override;
};

// Sends rocks down one after the other.
class AvalancheRockSequence : public Triggerable {
 public:
  std::vector<engine::Ref<AvalancheRock>> m_Rocks;
  float m_InitialDelay = 0;     // s
  FloatRange m_Interval{2, 2};  // s

  void Trigger() override;
  void Reset() override;
  void Declare(engine::Declaration& d) override;
  void AtCreation() override {
    if (!mTriggered) Reset();
  }
  void EachFrame() override;

 private:
  bool mTriggered = false;
  float mDelayTimer = 0, mIntervalTimer = 0;  // s
  size_t mRockIndex = 0;                      // the next one
};

}  // namespace KovraEngine
