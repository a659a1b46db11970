#include "game/race/track/EdgeGuide.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/core/Transform.h"
#include "game/vehicle/physics/CarCollider.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Dot, engine::Ref, engine::Vector3;

namespace KovraEngine {

REGISTER(EdgeGuide);

static constexpr float halfCarWidth = 1.1f, halfCarLength = 2.4f;  // m
static constexpr float halfBollardWidth = .9f;                     // m; half the width of the bollard in front of the edge
static constexpr float minApproachSpeed = 5;                       // m/s; also assumed for slower cars
static constexpr float maxSidewaysSpeed = 15;                      // m/s

void EdgeGuide::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(isRail);
}

void EdgeGuide::AtTriggerEnter(Ref<engine::Collider> other) {
  if (const Ref<DriftCar> car = CarCollider::CarOf(*other)) approachingCars.push_back(car);
}

void EdgeGuide::AtTriggerExit(Ref<engine::Collider> other) {
  if (const auto it = std::ranges::find(approachingCars, CarCollider::CarOf(*other)); it != approachingCars.end())
    approachingCars.erase(it);
}

void EdgeGuide::EachStep() {
  std::erase_if(approachingCars, [](const auto& car) { return !car; });
  for (const Ref<DriftCar>& car : approachingCars)
    if (!car->IsReplayMode() && !car->DidCrash) GuidePast(*car);
}

void EdgeGuide::GuidePast(DriftCar& car) const {
  const engine::Transform& transform = *object->Transform();
  const engine::Transform& carTransform = *car.object->Transform();
  const Vector3 localPosition = transform.InverseTransformPoint(carTransform.Position());
  const Vector3 velocity = car.Handling()->velocity();
  const float forwardSpeed = Dot(velocity, transform.Forward());
  const float lateralSpeed = Dot(velocity, transform.Right());
  if (forwardSpeed < 0) return;

  // A drifting car takes up more of the road's width.
  const float forwardAlignment = std::abs(Dot(carTransform.Forward(), transform.Forward()));
  const float lateralAlignment = std::abs(Dot(carTransform.Forward(), transform.Right()));
  const float requiredDistance = halfBollardWidth + halfCarWidth * forwardAlignment + halfCarLength * lateralAlignment;
  const float carReach = halfCarLength * forwardAlignment + halfCarWidth * lateralAlignment;  // m from its middle, along the road
  // Adds .05 s, since this time is a divisor below and must not be 0.
  const float timeToEdge = std::max(-localPosition.z - carReach, 0.f) / std::max(forwardSpeed, minApproachSpeed) + .05f;
  const float arrivalX = localPosition.x + lateralSpeed * timeToEdge;
  if (std::abs(arrivalX) >= requiredDistance) return;

  // Guides the car past on the side where it would arrive. If the car can't get there in time, it stays on its side, so that it
  // doesn't hit the edge.
  const auto speedToPass = [&](float side) { return (std::copysign(requiredDistance, side) - localPosition.x) / timeToEdge; };
  const float speedToArrivalSide = speedToPass(arrivalX);
  const bool canReachArrivalSide = std::abs(speedToArrivalSide) < maxSidewaysSpeed;
  const float requiredSpeed = canReachArrivalSide ? speedToArrivalSide : speedToPass(localPosition.x);
  const float sidewaysSpeed = engine::Clamp(requiredSpeed, -maxSidewaysSpeed, maxSidewaysSpeed);
  car.Handling()->SetVelocity(velocity + transform.Right() * (sidewaysSpeed - lateralSpeed));
  if (isRail) AlignWithEdge(car, localPosition.x);
}

// Turns the car along the edge. If it were only pushed aside, it would drift and lose speed. side: above 0 right of the edge, below
// 0 left of it.
void EdgeGuide::AlignWithEdge(DriftCar& car, float side) const {
  constexpr float rate = 6;  // how fast the car turns, per second
  const Vector3 forward = car.object->Transform()->Forward();
  const float angle = std::atan2(Dot(forward, object->Transform()->Right()), Dot(forward, object->Transform()->Forward()));
  const bool pointsAwayFromEdge = angle * side >= 0;
  if (pointsAwayFromEdge) return;
  Vector3 angularVelocity = car.Handling()->carRB->AngularVelocity();
  angularVelocity.y = -angle * rate;
  car.Handling()->SetAngularVelocity(angularVelocity);
}

}  // namespace KovraEngine
