/*
 * Turns parts of the interface in three ways: by one endless tween, by a chain of tweens in which
 * the end of each starts the next, and by adding to the angles in every frame. The first two leave
 * the movement to Tween, while Rotate computes its angles from the real time that has passed.
 */
#include "toolkit/widgets/TurningParts.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"

using namespace engine;

REGISTER(PerpetualRotation);
REGISTER(AnimateClockNeedle);

void PerpetualRotation::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(rectTransformToRotate);
}

void PerpetualRotation::AtCreation() {
  constexpr float turnDuration = 5;  // s
  // With the linear ease, one turn runs into the next without a change of speed.
  constexpr int endless = -1;
  Tween::LocalRotate(rectTransformToRotate, {0, 0, -360}, turnDuration, RotateMode::LocalAxisAdd)
      ->SetEase(Ease::Linear)
      ->SetLoops(endless);
}

void AnimateClockNeedle::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(needleAnimation);
}

void AnimateClockNeedle::Tick() {
  Tween::LocalRotate(&rect, {0, 0, newAngle}, needleAnimation.duration)
      ->SetDelay(needleAnimation.delay)
      ->SetEase(needleAnimation.curve)
      ->OnComplete(To<&AnimateClockNeedle::AtTickEnd>(this));
}

void AnimateClockNeedle::AtTickEnd() {
  constexpr float quarterTurn = -90;  // clockwise
  // The targets after 0 are -90, -180, -270 and -360. The last looks the same as 0, so -90 follows
  // it and the number stays bounded.
  newAngle = newAngle <= -360 ? quarterTurn : newAngle + quarterTurn;
  Tick();
}

namespace UI::Animations {

// The component that rotates objects in a race is already registered as "Rotate".
static const ComponentRegistration rotate(
    "UIRotate", typeid(Rotate), [](SceneObject& o) -> Component* { return o.Add<Rotate>().Get(); });

void Rotate::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_DegreesPerSecond);
  FIELD(m_AxisScale);
}

void Rotate::AtEnable() { mEulerAngles = object->Transform()->LocalEulerAngles(); }

void Rotate::EachFrame() {
  mEulerAngles += m_AxisScale * (m_DegreesPerSecond * Clock::realDelta);
  // Rounding down also covers negative angles: -10 becomes 350, as 370 becomes 10.
  mEulerAngles -= 360.f * glm::floor(mEulerAngles / 360.f);  // keeps the angles between 0 and 360, so that they stay precise
  object->Transform()->SetLocalEulerAngles(mEulerAngles);
}

}  // namespace UI::Animations
