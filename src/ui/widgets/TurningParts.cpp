/*
 * Rotates interface elements with tweens: one in an endless loop, the other in steps, where the
 * end of each tween starts the next.
 */
#include "ui/widgets/TurningParts.h"
#include "engine/core/Register.h"

using namespace engine;

REGISTER(PerpetualRotation);
REGISTER(AnimateClockNeedle);

void PerpetualRotation::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(rectTransformToRotate);
}
void PerpetualRotation::AtCreation() {
  Tween::LocalRotate(rectTransformToRotate, {0, 0, -360}, 5, RotateMode::LocalAxisAdd)->SetEase(Ease::Linear)->SetLoops(-1);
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
  // The remainder keeps the angle from growing without end: 0, -90, -180, -270, -360, then -90
  // again.
  newAngle = std::fmod(newAngle, 360.f) - 90;
  Tick();
}
