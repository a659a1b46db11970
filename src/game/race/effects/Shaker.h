#pragma once
#include "game/race/track/Triggers.h"

// Shakes something at random, less and less. That must rest at the place and turn of the object above it.
class Shaker : public Triggerable {
 public:
  engine::Ref<engine::Transform> m_ShakeTarget;                  // none: its own object
  engine::Vector3 m_PositionStrength{1}, m_RotationStrength{1};  // m and degrees, at strength 1
  float m_MaxStrength = 1, m_StrengthScale = 1;
  float m_DecayRate = 2;    // strength lost in a second
  float m_EaseFactor = 12;  // how fast it follows; a second
  float m_TriggerStrength = 1;

  void Shake(float strength);  // a weaker one changes nothing
  void Trigger() override { Shake(m_TriggerStrength); }
  void Reset() override { mShakeStrength = 0; }
  void Declare(engine::Declaration& d) override;
  void EachFrame() override;

 private:
  float mShakeStrength = 0;  // 0: it comes to rest
  engine::Vector3 mPositionCurrent{0}, mPositionTarget{0}, mRotationCurrent{0}, mRotationTarget{0};
};
