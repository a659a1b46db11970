#include "game/race/cinematics/AnimatedCar.h"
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
  CALL(Bind);
  CALL(UnBind);

  // ---- not used by the game yet
  OPTIONAL(rebindDirector);
  FIELD(bindings);
}

void AnimatedCar::AtCreation() {
  animator = object->Get<engine::Animator>();
  rb = object->Get<engine::RigidBody>();
  if (!rb) rb = object->Add<engine::RigidBody>();
  rb->SetKinematic(true);
}

Ref<DriftCar> AnimatedCar::RivalAt(int index) {
  if (!GameEngine::IsInstantiated()) return nullptr;
  const CarManager& cars = *GameEngine::Instance()->CarManager();
  const int last = cars.HowManyRivalCars() - 1;
  return cars.GetRivalCarNonAlloc(engine::Clamp(index, 0, last));
}

static bool HasRivals() { return GameEngine::IsInstantiated() && GameEngine::Instance()->CarManager()->HowManyRivalCars() > 0; }

void AnimatedCar::Bind() {
  if (bind == Binding::PlayerCar) BindCar(GameEngine::PlayerCar());
  if (bind != Binding::RivalCar || !HasRivals()) return;
  const Ref<DriftCar> rival = RivalAt(rivalIndex);
  if (rival) BindCar(rival);
  else engine::LogError("AnimatedCar::Bind::Rival Car is null - Cannot bind");
}

void AnimatedCar::BindCar(Ref<DriftCar> car) {
  if (!car || car == activeCar) return;
  UnBind();
  activeCar = car;
  car->SetAnimationControlled();
  ReplaceBody(*car->Handling());
  previousPosition = object->Transform()->Position();

  if (reparentCar) ReplaceStandIn();
  else if (carTransform) carTransform->object->SetActive(false);
}

void AnimatedCar::UnBind() {
  if (!activeCar) return;
  FollowObject();  // the object may have moved since the last physics step
  RestoreBody(*activeCar->Handling());
  activeCar->SetPhysicsControlled();

  if (reparentCar) ReleaseVehicle();
  else if (carTransform) carTransform->object->SetActive(true);
  activeCar = nullptr;
}

void AnimatedCar::FollowObject() {
  const Transform& transform = *object->Transform();
  activeCar->object->Transform()->SetPositionAndRotation(transform.Position(), transform.Rotation());
}

// ---- the body: with the body of this object, the car's speed, sounds and effects follow the animation

void AnimatedCar::ReplaceBody(DriftHandling& handling) {
  activeCarRigidbody = handling.carRB;
  velocity = activeCarRigidbody->Velocity();  // kept if the car is released before the object moves
  angularVelocity = activeCarRigidbody->AngularVelocity();
  activeCarRigidbody->SetKinematic(true);

  rb->SetMass(activeCarRigidbody->Mass());
  rb->SetDrag(activeCarRigidbody->Drag());
  rb->SetAngularDrag(activeCarRigidbody->AngularDrag());
  rb->SetCenterOfMass(activeCarRigidbody->CenterOfMass());
  handling.carRB = rb;
}

void AnimatedCar::RestoreBody(DriftHandling& handling) {
  handling.carRB = activeCarRigidbody;
  activeCarRigidbody->SetKinematic(false);
  activeCarRigidbody->SetVelocity(velocity);
  activeCarRigidbody->SetAngularVelocity(angularVelocity);
  activeCarRigidbody = nullptr;
}

void AnimatedCar::EachStep() {
  if (!activeCar) return;
  FollowObject();
  angularVelocity = rb->AngularVelocity();
}

// Measures the speed per frame, since the timeline moves the object in frames, which can contain several physics steps or none.
void AnimatedCar::AfterFrame() {
  if (!activeCar || engine::Clock::delta <= 0) return;
  const Vector3 position = object->Transform()->Position();
  velocity = (position - previousPosition) / engine::Clock::delta;
  previousPosition = position;
}

// ---- the vehicle, the visible part of the car, in place of the stand-in (reparentCar)

void AnimatedCar::ReplaceStandIn() {
  const Ref<engine::SceneObject> vehicle = activeCar->vehicle->object;
  RebindParts(*vehicle);                                // not used by the game yet
  if (!carTransform) return vehicle->SetActive(false);  // the animation has no place for the vehicle
  standInReplacement.Begin(carTransform->object, vehicle, *object);
  if (animator) animator->Rebind();  // finds the parts of the vehicle by their names
}

void AnimatedCar::ReleaseVehicle() {
  engine::SceneObject& vehicle = *activeCar->vehicle->object;
  DisablePartAnimators();  // not used by the game yet
  if (!carTransform) return vehicle.SetActive(true);
  vehicle.SetParent(activeCar->object);
  standInReplacement.End();
}

// ---- not used by the game yet

void AnimatedCar::RebindParts(engine::SceneObject& vehicle) {
  if (!rebindDirector) return;
  for (AnimatorBind& binding : bindings) {
    const Ref<engine::SceneObject> part = binding.source ? vehicle.Child(binding.bindingPath) : nullptr;
    if (!part) continue;
    binding.boundAnimator = part->Get<engine::Animator>();
    if (!binding.boundAnimator) {
      binding.boundAnimator = part->Add<engine::Animator>();
      binding.boundAnimator->SetController(binding.source->Controller());
    }
    binding.boundAnimator->SetEnabled(true);
    rebindDirector->SetBinding(binding.track, binding.boundAnimator);
  }
}

void AnimatedCar::DisablePartAnimators() {
  for (AnimatorBind& binding : bindings)
    if (binding.boundAnimator) binding.boundAnimator->SetEnabled(false);
}

}  // namespace KovraEngine::Timeline
