/*
 * Lets a timeline's object drive a race car, and lets other objects trail one. In AnimatedCar,
 * BindCar takes the car over from physics and lends its handling this object's own body. EachStep
 * then copies the object's pose to the car, while AfterFrame measures the speed that UnBind hands
 * to the car's own body. Outside that span activeCar is null and both do nothing.
 * TimelineObjectBind works the other way round: Follow searches until it finds a target, keeps it,
 * and copies the parts of its pose that mask selects.
 */
#include "game/race/cinematics/TimelineBinding.h"
#include "engine/animation/Timeline.h"
#include "engine/core/Declaration.h"
#include "engine/core/Log.h"
#include "engine/core/Register.h"
#include "engine/physics/RigidBody.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Ref, engine::Transform, engine::Vector3;

namespace KovraEngine::Timeline {

REGISTER(AnimatedCar);
REGISTER(TimelineObjectBind);

// Must be checked before RivalAt, since an empty list has no valid index and at() would throw.
static bool HasRivals() { return GameEngine::IsInstantiated() && GameEngine::Instance()->CarManager()->HowManyRivalCars() > 0; }
static Ref<DriftCar> RivalAt(int index) {
  const auto& rivals = GameEngine::Instance()->CarManager()->GetRivalCarsNonAlloc();
  // With three rivals, index 5 gives the last one, at 2, and index -1 gives the first.
  return rivals.at(size_t(engine::Clamp(index, 0, int(rivals.size()) - 1)));
}

// ---- AnimatedCar

void AnimatedCar::AnimatorBind::Declare(engine::Declaration& d) {
  FIELD(source);
  FIELD(track);
  FIELD(bindingPath);
}

void AnimatedCar::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(bind);
  FIELD(rivalIndex);
  OPTIONAL(carTransform);
  FIELD(reparentCar);
  OPTIONAL(rebindDirector);
  FIELD(bindings);
  CALL(Bind);
  CALL(UnBind);
}

void AnimatedCar::AtCreation() {
  animator = object->Get<engine::Animator>();
  rb = object->Get<engine::RigidBody>();
  if (!rb) rb = object->Add<engine::RigidBody>();
  // The timeline moves this object, so forces and collisions must not.
  rb->SetKinematic(true);
}

void AnimatedCar::Bind() {
  if (bind == Binding::PlayerCar) return BindCar(GameEngine::PlayerCar());
  // A race without rivals is no error, so it is left without a message; a null entry in the list
  // is logged below.
  if (bind != Binding::RivalCar || !HasRivals()) return;
  const Ref<DriftCar> rival = RivalAt(rivalIndex);
  if (!rival) return engine::LogError("AnimatedCar::Bind::Rival Car is null - Cannot bind");
  BindCar(rival);
}

void AnimatedCar::BindCar(Ref<DriftCar> car) {
  // Binding the same car twice would store the borrowed body as the car's own, and UnBind could no
  // longer give the real one back.
  if (!car || car == activeCar) return;
  // Releases the previous car while activeCar still refers to it.
  UnBind();
  activeCar = car;
  car->SetAnimationControlled();
  activeCarRigidbody = car->Handling()->carRB;
  // Start values, in case the car is released before a frame or step has measured new ones.
  velocity = activeCarRigidbody->Velocity();
  angularVelocity = activeCarRigidbody->AngularVelocity();
  activeCarRigidbody->SetKinematic(true);
  // Until the car is released, its handling uses the body of this object.
  rb->SetMass(activeCarRigidbody->Mass());
  rb->SetDrag(activeCarRigidbody->Drag());
  rb->SetAngularDrag(activeCarRigidbody->AngularDrag());
  rb->SetCenterOfMass(activeCarRigidbody->CenterOfMass());
  car->Handling()->carRB = rb;
  // Starts from this object rather than the car, so that the gap between the two isn't measured as
  // speed.
  previousPosition = object->Transform()->Position();
  if (reparentCar) ReplaceStandIn();
  else if (carTransform) carTransform->object->SetActive(false);
}

void AnimatedCar::EachStep() {
  if (!activeCar) return;
  const Transform& transform = *object->Transform();
  activeCar->object->Transform()->SetPositionAndRotation(transform.Position(), transform.Rotation());
  angularVelocity = rb->AngularVelocity();
}

// Measures the speed per frame, since the timeline moves the object in frames, which can contain several physics steps or none.
void AnimatedCar::AfterFrame() {
  // If no time has passed, the last speed is kept, which also avoids a division by zero. Otherwise
  // 0.5 m in 0.02 s gives 25 m/s.
  if (!activeCar || engine::Clock::delta <= 0) return;
  const Vector3 position = object->Transform()->Position();
  velocity = (position - previousPosition) / engine::Clock::delta;
  previousPosition = position;
}

void AnimatedCar::UnBind() {
  if (!activeCar) return;
  activeCar->Handling()->carRB = activeCarRigidbody;
  activeCar->object->Transform()->SetPositionAndRotation(object->Transform()->Position(), object->Transform()->Rotation());
  activeCarRigidbody->SetKinematic(false);
  activeCarRigidbody->SetVelocity(velocity);
  activeCarRigidbody->SetAngularVelocity(angularVelocity);
  activeCar->SetPhysicsControlled();
  if (reparentCar) ReleaseVehicle();
  else if (carTransform) carTransform->object->SetActive(true);
  // Cleared only now, because ReleaseVehicle still reaches the vehicle through it.
  activeCar = nullptr;
  activeCarRigidbody = nullptr;
}

// Gives the vehicle the stand-in's name and place, by which the animation finds it.
void AnimatedCar::ReplaceStandIn() {
  engine::SceneObject& vehicle = *activeCar->vehicle->object;
  RebindParts(vehicle);
  if (!carTransform) return vehicle.SetActive(false);
  if (carTransformName.empty()) carTransformName = carTransform->object->name;
  carTransform->object->name = TEMP_CAR_NAME;
  carTransform->object->SetActive(false);
  vehicle.SetParent(object, engine::KeptPose::Local);
  vehicle.name = carTransformName;
  Transform& transform = *vehicle.Transform();
  transform.SetLocalPosition(carTransform->LocalPosition());
  transform.SetLocalRotation(carTransform->LocalRotation());
  transform.SetLocalScale(carTransform->LocalScale());
  // Comes last, so that the animator looks up its objects when the vehicle already has its new
  // parent and name.
  if (animator) animator->Rebind();
}

void AnimatedCar::RebindParts(engine::SceneObject& vehicle) {
  if (!rebindDirector) return;
  for (AnimatorBind& bind : bindings) {
    // Inside this loop, bind is the list entry, not the component's setting of the same name.
    // Entries without a source or a matching child are skipped.
    const Ref<engine::SceneObject> part = bind.source ? vehicle.Child(bind.bindingPath) : nullptr;
    if (!part) continue;
    bind.boundAnimator = part->Get<engine::Animator>();
    if (!bind.boundAnimator) {
      bind.boundAnimator = part->Add<engine::Animator>();
      bind.boundAnimator->SetController(bind.source->Controller());
    }
    bind.boundAnimator->SetEnabled(true);
    rebindDirector->SetBinding(bind.track, bind.boundAnimator);
  }
}

void AnimatedCar::ReleaseVehicle() {
  engine::SceneObject& vehicle = *activeCar->vehicle->object;
  for (AnimatorBind& bind : bindings)
    if (bind.boundAnimator) bind.boundAnimator->SetEnabled(false);
  if (!carTransform) return vehicle.SetActive(true);
  vehicle.SetParent(activeCar->object);
  carTransform->object->name = carTransformName;
  carTransform->object->SetActive(true);
}

// ---- TimelineObjectBind

void TimelineObjectBind::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(bind);
  FIELD(mask);
  FIELD(update);
  FIELD(rivalIndex);
  OPTIONAL(customTarget);
  FIELD(customTag);
  FIELD(childPath);
  FIELD(disableObjects);
}

void TimelineObjectBind::AtEnable() {
  // Has to run first, since it sets the target that the next line checks. With a target, the
  // object's own animator would compete for the pose.
  Follow();
  if (Ref<engine::Animator> animator = object->Get<engine::Animator>(); animator && target) animator->SetEnabled(false);
  for (auto& standIn : disableObjects)
    if (standIn) standIn->SetActive(false);
}

Ref<Transform> TimelineObjectBind::GetBindTarget() const {
  Ref<engine::SceneObject> found;
  if (bind == Binding::PlayerCar) found = GameEngine::PlayerCar() ? GameEngine::PlayerCar()->object : nullptr;
  else if (bind == Binding::RivalCar) found = HasRivals() && RivalAt(rivalIndex) ? RivalAt(rivalIndex)->object : nullptr;
  else if (bind == Binding::Custom) found = customTarget ? customTarget->object : nullptr;
  else if (bind == Binding::Tag && !customTag.empty()) found = engine::SceneObject::FindWithTag(customTag);
  if (!found) return nullptr;
  // A path that leads to no child falls back to the found object itself.
  const Ref<engine::SceneObject> child = childPath.empty() ? nullptr : found->Child(childPath);
  return child ? child->Transform() : found->Transform();
}

void TimelineObjectBind::Follow() {
  Ref<Transform> to;
  if (!TryGetTarget(to)) return;
  Transform& transform = *object->Transform();
  // The default mask, 1 | 2 = 3, leaves the scale alone. Position and rotation are taken in world
  // space, the scale relative to the parent.
  if (mask & Position) transform.SetPosition(to->Position());
  if (mask & Rotation) transform.SetRotation(to->Rotation());
  if (mask & Scale) transform.SetLocalScale(to->LocalScale());
}

}  // namespace KovraEngine::Timeline
