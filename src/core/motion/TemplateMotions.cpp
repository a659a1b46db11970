/*
 * Implements small motion and layer components for level templates. Each declares its fields, so
 * that templates can set them, and most then do their work in EachFrame from the frame's duration
 * and their own state. LayerWeightBehaviour instead waits for its animator's events. The
 * components share no state with each other, but the two Kovra spinners have a common base and
 * RotateBy.
 */
#include "core/motion/TemplateMotions.h"
#include "core/Layers.h"
#include "core/NonGameplayRandom.h"
#include "core/Timers.h"
#include "core/extensions/SceneExtensions.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/render/Camera.h"

using engine::Animator, engine::Clock, engine::Ref, engine::Vector3;

REGISTER(Rotator);
REGISTER(Mover);
REGISTER(MoveTowards);
REGISTER(LookAtCamera);
REGISTER(LatentLayerSwitcher);
REGISTER(LayerWeightBehaviour);

// ---- rotation

void Rotator::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(speed);
  FIELD(speedVariance);
  FIELD(rotationAmount);
  FIELD(adhearToTimeScale);
}
// Runs once and changes the field itself, so the object keeps its random speed. With the defaults,
// the result lies between 10 and 20.
void Rotator::AtFirstFrame() { speed += speedVariance * NonGameplayRandom().Value(); }
void Rotator::EachFrame() {
  const float delta = adhearToTimeScale ? Timers::GameDT() : Clock::delta;
  // At a speed of 20, a frame of 0.02 s turns the object by 0.4 degrees for each factor of 1.
  object->Transform()->Rotate(rotationAmount * (speed * delta));
}

namespace Kovra {

REGISTER(SpinObject);
REGISTER(SineWaveSpinObject);

// For the world's axes, the new rotation must be the left factor of the product; on the right, it
// would act about the object's own axes.
static void RotateBy(engine::Transform& transform, Vector3 angles, Space space) {
  if (space == Space::Self) transform.Rotate(angles);
  else transform.SetRotation(engine::Euler(angles) * transform.Rotation());
}

// Spinner isn't registered itself. Both subclasses call this first, so that templates can set the
// shared fields on them, too.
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
  engine::Transform& transform = *object->Transform();
  // Overwrites the y set through SetAxisSpeeds, while x and z stay in effect. For an object turned
  // only about y, 90 degrees reads the curve at about 0.71 and 180 degrees at 1.
  m_AxisSpeeds.y = curve.Evaluate(transform.Rotation().y);  // the y component of the quaternion, from -1 to 1
  RotateBy(transform, m_AxisSpeeds * (DeltaTime() * m_Speed), m_Space);
}

void SineWaveSpinObject::Declare(engine::Declaration& d) {
  Spinner::Declare(d);
  FIELD(m_RemapZeroToOne);
}
void SineWaveSpinObject::EachFrame() {
  // m_UseUnscaledTime affects both the phase of the sine and the angle per frame, as both use
  // DeltaTime.
  mTime += DeltaTime();
  const float sine = std::sin(mTime);
  // With m_Speed 10, a sine of -1 gives -10, or 0 if remapped; a sine of 0 gives 0, or 5 if
  // remapped.
  const float speed = m_Speed * (m_RemapZeroToOne ? (sine + 1) * .5f : sine);
  RotateBy(*object->Transform(), m_AxisSpeeds * (DeltaTime() * speed), m_Space);
}

}  // namespace Kovra

void LookAtCamera::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(cameraTarget);
  FIELD(yOnly);
  FIELD(xoff);
  FIELD(yoff);
  FIELD(zoff);
}
void LookAtCamera::EachFrame() {
  Ref<engine::Camera> camera = cameraTarget ? cameraTarget : engine::Camera::Main();
  if (!camera) return;
  engine::Transform& transform = *object->Transform();
  // LookAt replaces all three angles, so x and z must be saved first for yOnly.
  const Vector3 previousAngles = transform.EulerAngles();
  transform.LookAt(camera->object->Transform()->Position());
  if (yOnly) transform.SetEulerAngles({previousAngles.x, transform.EulerAngles().y + yoff, previousAngles.z});
  else transform.Rotate({xoff, yoff, zoff});
}

// ---- movement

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
  // useForward wins over useLocal, and ignores movementAmount altogether.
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
  constexpr const char* tag = "DoNotCull";  // the same as TrackPieceCulling::TAG, which belongs to the race
  if (!target1) engine::LogInfo("### MoveTowards component has a null target and will not work - this.name: " + object->name);
  if (object->tag == tag) return;  // the descendants of an object with this tag have it, too
  SceneObjectExtensions::Traverse(object, [](Ref<engine::SceneObject> descendant) { descendant->tag = tag; });
}
void MoveTowards::EachFrame() {
  // Tested in each frame, since the first frame only logs a missing target and the component stays
  // active.
  if (!target1) return;
  engine::Transform& transform = *object->Transform();
  transform.SetPosition(engine::MoveTowards(transform.Position(), target1->Position(), speed * Clock::delta));
}

// ---- layers

void LatentLayerSwitcher::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(switchAfterSeconds);
  FIELD(switchToLayer);
}
void LatentLayerSwitcher::EachFrame() {
  if (_didSwitch) return;
  _switchTime += Timers::GameDT();
  // The delay must be exceeded, not just reached: with 2 s and frames of 0.5 s, the fourth frame
  // still waits and the fifth switches.
  if (_switchTime <= switchAfterSeconds) return;
  // Set before the name is looked up, so an unknown layer is reported once and not tried again.
  _didSwitch = true;
  if (const int layer = Layers::NumberOf(switchToLayer); layer >= 0) object->layer = layer;
  else engine::LogWarning("unknown layer \"" + switchToLayer + "\"", this);
}

void LayerWeightBehaviour::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(m_State);
  FIELD(m_Event);
  FIELD(m_LayerIndex);
  FIELD(m_Weight);
}
void LayerWeightBehaviour::AtCreation() {
  // Without an animator at creation, the component never reacts, since it subscribes only here.
  if (Ref<Animator> animator = object->Get<Animator>()) animator->StateChanged.Add<&LayerWeightBehaviour::OnStateChanged>(this);
}
void LayerWeightBehaviour::OnStateChanged(const std::string& state, Animator::StateChange change) {
  const auto expected = m_Event == Event::StateEnter ? Animator::StateChange::Entered : Animator::StateChange::Left;
  // The weight isn't restored when the state changes again. To undo it, another component must
  // react to the opposite event.
  if (state == m_State && change == expected) object->Get<Animator>()->SetWeight(m_Weight);
}
