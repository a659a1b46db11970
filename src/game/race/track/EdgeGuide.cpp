#include "game/race/track/EdgeGuide.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/core/Transform.h"
#include "game/vehicle/physics/CarCollisionResolver.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Dot, engine::Ref, engine::Vector3;

namespace KovraEngine {

REGISTER(EdgeGuide);

static constexpr float halfWidth = 1.1f, halfLength = 2.4f;  // m, of a car
static constexpr float halfNose = .9f;                       // m, of the barrel that marks the edge
static constexpr float minApproachSpeed = 5;                 // m/s, assumed at least
static constexpr float maxSidewaysSpeed = 15;                // m/s

void EdgeGuide::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(isRail);
}

void EdgeGuide::AtTriggerEnter(Ref<engine::Collider> other) {
  if (const Ref<DriftCar> car = CarCollider::CarOf(*other)) approachingCars.push_back(car);
}
void EdgeGuide::AtTriggerExit(Ref<engine::Collider> other) {
  if (const auto at = std::ranges::find(approachingCars, CarCollider::CarOf(*other)); at != approachingCars.end())
    approachingCars.erase(at);
}
void EdgeGuide::EachStep() {
  std::erase_if(approachingCars, [](const auto& car) { return !car; });
  for (const Ref<DriftCar>& car : approachingCars)
    if (!car->IsReplayMode() && !car->DidCrash) LeadPast(*car);
}

void EdgeGuide::LeadPast(DriftCar& car) const {
  const engine::Transform &place = *object->Transform(), &body = *car.object->Transform();
  const Vector3 velocity = car.Handling()->velocity(), at = place.InverseTransformPoint(body.Position());
  const float ahead = Dot(velocity, place.Forward()), aside = Dot(velocity, place.Right());
  if (ahead < 0) return;
  // A drifting car is wider.
  const float along = std::abs(Dot(body.Forward(), place.Forward())), across = std::abs(Dot(body.Forward(), place.Right()));
  const float room = halfNose + halfWidth * along + halfLength * across, reach = halfLength * along + halfWidth * across;
  const float time = std::max(-at.z - reach, 0.f) / std::max(ahead, minApproachSpeed) + .05f;  // until the car reaches the edge
  const float arrivalX = at.x + aside * time;
  if (std::abs(arrivalX) >= room) return;
  // Guide the car past on the side where it would arrive. If it can't get across in time, keep it on its side instead of letting it
  // hit the edge.
  const auto past = [&](float side) { return (std::copysign(room, side) - at.x) / time; };
  const float further = past(arrivalX);
  const float sidewaysSpeed =
      engine::Clamp(std::abs(further) < maxSidewaysSpeed ? further : past(at.x), -maxSidewaysSpeed, maxSidewaysSpeed);
  car.Handling()->SetVelocity(velocity + place.Right() * (sidewaysSpeed - aside));
  if (isRail) TurnAlong(car, at.x);
}

// If the car were only pushed aside, it would drift and lose speed. side: above 0 right of the edge, below 0 left of it.
void EdgeGuide::TurnAlong(DriftCar& car, float side) const {
  constexpr float rate = 6;  // per second
  const Vector3 nose = car.object->Transform()->Forward();
  const float angle = std::atan2(Dot(nose, object->Transform()->Right()), Dot(nose, object->Transform()->Forward()));
  if (angle * side >= 0) return;
  Vector3 spin = car.Handling()->carRB->AngularVelocity();
  spin.y = -angle * rate;
  car.Handling()->SetAngularVelocity(spin);
}

}  // namespace KovraEngine
