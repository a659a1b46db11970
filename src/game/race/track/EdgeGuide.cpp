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

namespace {

// How a car approaches the edge, as seen from above: the edge is at x 0, and x points to the right.
struct EdgeApproach {
  float x;            // m
  float speedX;       // m/s
  float timeToEdge;   // s
  float requiredGap;  // m that the car's middle needs between itself and x 0

  float ArrivalX() const { return x + speedX * timeToEdge; }
  // Returns the speed in m/s at which the car reaches the required gap in time. side: below 0: on the left; otherwise on the right
  float SpeedToPass(float side) const { return (std::copysign(requiredGap, side) - x) / timeToEdge; }
};

}  // namespace

static EdgeApproach ApproachOf(const DriftCar& car, const engine::Transform& edge) {
  constexpr float halfCarWidth = 1.1f, halfCarLength = 2.4f;  // m
  constexpr float halfEdgeWidth = .9f;                        // m; half the width of the bollard at the front of a traffic island
  constexpr float minApproachSpeed = 5;                       // m/s; also assumed for slower cars
  constexpr float extraTime = .05f;                           // s; keeps the time above 0, since SpeedToPass divides by it
  const engine::Transform& transform = *car.object->Transform();
  const Vector3 position = edge.InverseTransformPoint(transform.Position());
  const Vector3 velocity = car.Handling()->velocity();

  // A drifting car takes up more of the road's width.
  const float forwardAlignment = std::abs(Dot(transform.Forward(), edge.Forward()));
  const float lateralAlignment = std::abs(Dot(transform.Forward(), edge.Right()));
  const float requiredGap = halfEdgeWidth + halfCarWidth * forwardAlignment + halfCarLength * lateralAlignment;
  const float middleToFront = halfCarLength * forwardAlignment + halfCarWidth * lateralAlignment;  // m along the road

  const float distance = std::max(-position.z - middleToFront, 0.f);  // m; z is below 0 before the edge
  const float timeToEdge = distance / std::max(Dot(velocity, edge.Forward()), minApproachSpeed) + extraTime;
  return {.x = position.x, .speedX = Dot(velocity, edge.Right()), .timeToEdge = timeToEdge, .requiredGap = requiredGap};
}

// Pushes the car aside if it would hit the edge.
void EdgeGuide::GuidePast(DriftCar& car) const {
  constexpr float maxSpeed = 15;  // m/s to the side
  const engine::Transform& edge = *object->Transform();
  const Vector3 velocity = car.Handling()->velocity();
  const bool drivesBack = Dot(velocity, edge.Forward()) < 0;
  if (drivesBack) return;
  const EdgeApproach approach = ApproachOf(car, edge);
  if (std::abs(approach.ArrivalX()) >= approach.requiredGap) return;

  // Prefers the side on which the car would arrive. If the car can't get there in time, it stays on the side where it is now.
  const float speedToArrivalSide = approach.SpeedToPass(approach.ArrivalX());
  const bool canReachArrivalSide = std::abs(speedToArrivalSide) < maxSpeed;
  const float requiredSpeed = canReachArrivalSide ? speedToArrivalSide : approach.SpeedToPass(approach.x);
  const float newSpeed = engine::Clamp(requiredSpeed, -maxSpeed, maxSpeed);
  car.Handling()->SetVelocity(velocity + edge.Right() * (newSpeed - approach.speedX));
  if (isRail) TurnAlongEdge(car, approach.x);
}

// Turns the car parallel to the edge. If it were only pushed aside, it would drift and lose speed. x: m to the right of the edge
void EdgeGuide::TurnAlongEdge(DriftCar& car, float x) const {
  constexpr float rate = 6;  // share of the angle by which the car turns, per second
  const Vector3 forward = car.object->Transform()->Forward();
  const engine::Transform& edge = *object->Transform();
  const float angle = std::atan2(Dot(forward, edge.Right()), Dot(forward, edge.Forward()));  // radians to the right
  const bool pointsAwayFromEdge = angle * x >= 0;
  if (pointsAwayFromEdge) return;
  Vector3 angularVelocity = car.Handling()->carRB->AngularVelocity();
  angularVelocity.y = -angle * rate;
  car.Handling()->SetAngularVelocity(angularVelocity);
}

}  // namespace KovraEngine
