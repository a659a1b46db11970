/*
 * Rotates objects by an angle worked out anew each frame from a speed and the frame's duration.
 * Rotator fixes its speed at the first frame; the two Kovra spinners derive theirs from the
 * current rotation or from elapsed time, then share Spin.
 */
#include "core/motion/Spinners.h"
#include "core/NonGameplayRandom.h"
#include "core/Timers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"

REGISTER(Rotator);

void Rotator::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(speed);
  FIELD(speedVariance);
  FIELD(rotationAmount);
  FIELD(adhearToTimeScale);
}

// Changes the field itself, once: the defaults give a speed from 10 to 20.
void Rotator::AtFirstFrame() { speed += speedVariance * NonGameplayRandom().Value(); }

void Rotator::EachFrame() {
  const float delta = adhearToTimeScale ? Timers::GameDT() : engine::Clock::delta;
  object->Transform()->Rotate(rotationAmount * (speed * delta));
}

namespace Kovra {

REGISTER(SpinObject);
REGISTER(SineWaveSpinObject);

void Spinner::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(m_Space);
  FIELD(m_AxisSpeeds);
  FIELD(m_Speed);
  FIELD(m_UseUnscaledTime);
}

float Spinner::DeltaTime() const { return m_UseUnscaledTime ? engine::Clock::realDelta : engine::Clock::delta; }

void Spinner::Spin(float speed) {
  const engine::Vector3 angles = m_AxisSpeeds * (DeltaTime() * speed);
  engine::Transform& transform = *object->Transform();
  // The order of the product matters: with the new rotation on the left, it acts about the world's
  // axes.
  if (m_Space == ::Space::Self) transform.Rotate(angles);
  else transform.SetRotation(engine::Euler(angles) * transform.Rotation());
}

void SpinObject::Declare(engine::Declaration& d) {
  Spinner::Declare(d);
  FIELD(curve);
}

void SpinObject::EachFrame() {
  // Replaces any y set through SetAxisSpeeds, but leaves x and z.
  m_AxisSpeeds.y = curve.Evaluate(object->Transform()->Rotation().y);
  Spin(m_Speed);
}

void SineWaveSpinObject::Declare(engine::Declaration& d) {
  Spinner::Declare(d);
  FIELD(m_RemapZeroToOne);
}

void SineWaveSpinObject::EachFrame() {
  mTime += DeltaTime();
  const float sine = std::sin(mTime);
  Spin(m_Speed * (m_RemapZeroToOne ? (sine + 1) * .5f : sine));
}

}  // namespace Kovra
