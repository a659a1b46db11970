#pragma once
#include "game/race/track/Triggers.h"

// Shakes an object at random, with decreasing strength. At rest, the object must have its parent's position and rotation.
class Shaker : public Triggerable {
 public:
  engine::Ref<engine::Transform> m_ShakeTarget;  // null: its own object
  engine::Vector3 m_PositionStrength{1};         // m, at strength 1
  engine::Vector3 m_RotationStrength{1};         // degrees, at strength 1
  float m_StrengthScale = 1;                     // factor of both amplitudes above
  float m_MaxStrength = 1;                       // limit of any shake
  float m_DecayRate = 2;                         // strength lost per second
  float m_EaseFactor = 12;                       // how fast the object follows its random target: share of the way per second
  float m_TriggerStrength = 1;                   // strength of the shake that Trigger starts

  void Shake(float strength);  // no effect if weaker than the current shake
  void Trigger() override { Shake(m_TriggerStrength); }
  void Reset() override;
  void Declare(engine::Declaration& d) override;
  void EachFrame() override;

 private:
  float mShakeStrength = 0;  // 0 at rest
  engine::Vector3 mPositionCurrent{0};
  engine::Vector3 mPositionTarget{0};
  engine::Vector3 mRotationCurrent{0};
  engine::Vector3 mRotationTarget{0};
};
