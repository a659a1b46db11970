#include "core/motion/Spinners.h"
#include "core/NonGameplayRandom.h"
#include "core/Timers.h"
#include "core/extensions/SceneExtensions.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"

using engine::Clock, engine::Vector3;

REGISTER(Rotate);
REGISTER(Rotator);
REGISTER(Mover);
REGISTER(MoveTowards);

static void RotateBy(engine::Component& component, Vector3 angles, Space space = Space::Self) {
  engine::Transform& transform = *component.object->Transform();
  if (space == Space::Self) transform.Rotate(angles);
  else transform.SetRotation(engine::Euler(angles) * transform.Rotation());
}

void Rotate::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(axis);
  FIELD(speed);
}
void Rotate::EachFrame() { RotateBy(*this, axis * (speed * Clock::delta)); }

void Rotator::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(speed);
  FIELD(speedVariance);
  FIELD(rotationAmount);
  FIELD(adhearToTimeScale);
}
void Rotator::AtFirstFrame() { speed += speedVariance * NonGameplayRandom().Value(); }
void Rotator::EachFrame() { RotateBy(*this, rotationAmount * (speed * (adhearToTimeScale ? Timers::GameDT() : Clock::delta))); }

void Mover::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(speed);
  FIELD(useForward);
  FIELD(movementAmount);
  FIELD(useLocal);
}
void Mover::EachFrame() {
  engine::Transform& transform = *object->Transform();
  const float distance = speed * Timers::GameDT();
  if (useForward) transform.SetPosition(transform.Position() + transform.Forward() * distance);
  else if (useLocal) transform.SetLocalPosition(transform.LocalPosition() + movementAmount * distance);
  else transform.SetPosition(transform.Position() + movementAmount * distance);
}

void MoveTowards::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(target1);
  FIELD(speed);
}
void MoveTowards::AtFirstFrame() {
  if (!target1) engine::LogInfo("### MoveTowards component has a null target and will not work - this.name: " + object->name);
  if (object->tag != "DoNotCull")
    SceneObjectExtensions::Traverse(object, [](engine::Ref<engine::SceneObject> descendant) { descendant->tag = "DoNotCull"; });
}
void MoveTowards::EachFrame() {
  if (!target1) return;
  engine::Transform& transform = *object->Transform();
  transform.SetPosition(engine::MoveTowards(transform.Position(), target1->Position(), speed * Clock::delta));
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
float Spinner::DeltaTime() const { return m_UseUnscaledTime ? Clock::realDelta : Clock::delta; }

void SpinObject::Declare(engine::Declaration& d) {
  Spinner::Declare(d);
  FIELD(curve);
}
void SpinObject::EachFrame() {
  m_AxisSpeeds.y = curve.Evaluate(object->Transform()->Rotation().y);
  RotateBy(*this, m_AxisSpeeds * (DeltaTime() * m_Speed), m_Space);
}

void SineWaveSpinObject::Declare(engine::Declaration& d) {
  Spinner::Declare(d);
  FIELD(m_RemapZeroToOne);
}
void SineWaveSpinObject::EachFrame() {
  mTime += DeltaTime();
  const float sine = std::sin(mTime);
  RotateBy(*this, m_AxisSpeeds * (DeltaTime() * (m_RemapZeroToOne ? (sine + 1) * .5f : sine) * m_Speed), m_Space);
}

}  // namespace Kovra
