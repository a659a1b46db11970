/*
 * Lets an object trail a target by covering a share of the remaining distance in each frame;
 * DroneController passes one target to both the movement and the view.
 */
#include "game/race/setpieces/Drones.h"
#include "core/Timers.h"
#include "core/motion/LookTowards.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"

REGISTER(LerpToOffsetPosition);
REGISTER(DroneController);

void LerpToOffsetPosition::Declare(engine::Declaration& d) {
  Component::Declare(d);
  OPTIONAL(target);
  FIELD(offset);
  FIELD(useLocalCoordinates);
  FIELD(lerpAmount);
}

void LerpToOffsetPosition::EachFrame() {
  if (!target) return;
  engine::Transform& transform = *object->Transform();
  const engine::Vector3 targetPosition = target->Position() + (useLocalCoordinates ? target->TransformDirection(offset) : offset);
  // At a lerpAmount of 2, a frame of .02 s covers 4% of the way. The clamp keeps a frame longer
  // than .5 s from overshooting.
  transform.SetPosition(engine::Lerp(transform.Position(), targetPosition, engine::Clamp01(lerpAmount * Timers::GameDT())));
}

void DroneController::SetTarget(engine::Ref<engine::Transform> target) {
  // Either component may be missing; the other still gets the target.
  if (const engine::Ref<LerpToOffsetPosition> follower = object->Get<LerpToOffsetPosition>()) follower->SetTarget(target);
  if (const engine::Ref<LookTowards> lookTowards = object->Get<LookTowards>()) lookTowards->SetTarget(target);
}
