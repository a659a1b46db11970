/*
 * Eases an object towards a random target that is redrawn each frame while the shake has strength
 * left. Shake only raises the strength; EachFrame first moves towards the target of the frame
 * before, then picks the next one and lets the strength decay.
 */
#include "game/race/effects/Shaker.h"
#include "core/NonGameplayRandom.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"

using engine::Vector3;

REGISTER(Shaker);

void Shaker::Declare(engine::Declaration& d) {
  Triggerable::Declare(d);
  OPTIONAL(m_ShakeTarget);
  FIELD(m_PositionStrength);
  FIELD(m_RotationStrength);
  FIELD(m_MaxStrength);
  FIELD(m_StrengthScale);
  FIELD(m_DecayRate);
  FIELD(m_EaseFactor);
  FIELD(m_TriggerStrength);
}

// Shakes don't add up, the stronger one wins: 0.3 during a shake of 0.8 leaves 0.8.
void Shaker::Shake(float strength) { mShakeStrength = std::max(mShakeStrength, engine::Clamp(strength, 0, m_MaxStrength)); }

// Flips the sign of each axis with even chance and keeps its size, so (1, 2, 3) can become (-1, 2,
// -3).
static Vector3 RandomSigns(Vector3 strength) {
  for (int axis = 0; axis < 3; ++axis)
    if (NonGameplayRandom().Value() < .5f) strength[axis] = -strength[axis];
  return strength;
}

// Lets the object return to its place in the next frames.
void Shaker::Reset() {
  mShakeStrength = 0;
  mPositionTarget = mRotationTarget = engine::Vector3Zero;
}

void Shaker::EachFrame() {
  // At 60 frames per second and a factor of 12, this is 0.2 of the way. The clamp keeps a long
  // frame from overshooting.
  const float easing = engine::Clamp01(engine::Clock::delta * m_EaseFactor);
  mPositionCurrent = engine::Lerp(mPositionCurrent, mPositionTarget, easing);
  mRotationCurrent = engine::Lerp(mRotationCurrent, mRotationTarget, easing);
  engine::Transform& target = *(m_ShakeTarget ? m_ShakeTarget : object->Transform());
  target.SetLocalPosition(mPositionCurrent);
  target.SetLocalEulerAngles(mRotationCurrent);
  if (mShakeStrength <= 0) return;  // the last displacement stays: the shake has faded, so it is too small to be seen
  mPositionTarget = RandomSigns(m_PositionStrength * m_StrengthScale * mShakeStrength);
  mRotationTarget = RandomSigns(m_RotationStrength * m_StrengthScale * mShakeStrength);
  mShakeStrength = std::max(0.f, mShakeStrength - engine::Clock::delta * m_DecayRate);
}
