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
static constexpr float halfNose = .9f;                       // m, of the barrel that stands there
static constexpr float slowest = 5;                          // m/s, that a car is taken to come at
static constexpr float fastestAside = 15;                    // m/s

void EdgeGuide::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(isRail);
}

void EdgeGuide::AtTriggerEnter(Ref<engine::Collider> other) {
  if (const Ref<DriftCar> car = CarCollider::CarOf(*other)) coming.push_back(car);
}
void EdgeGuide::AtTriggerExit(Ref<engine::Collider> other) {
  if (const auto at = std::ranges::find(coming, CarCollider::CarOf(*other)); at != coming.end()) coming.erase(at);
}
void EdgeGuide::EachStep() {
  std::erase_if(coming, [](const auto& car) { return !car; });
  for (const Ref<DriftCar>& car : coming)
    if (!car->IsReplayMode() && !car->DidCrash) LeadPast(*car);
}

void EdgeGuide::LeadPast(DriftCar& car) const {
  const engine::Transform &place = *object->Transform(), &body = *car.object->Transform();
  const Vector3 velocity = car.Handling()->velocity(), at = place.InverseTransformPoint(body.Position());
  const float ahead = Dot(velocity, place.Forward()), aside = Dot(velocity, place.Right());
  if (ahead < 0) return;
  // one that drifts is wider
  const float along = std::abs(Dot(body.Forward(), place.Forward())), across = std::abs(Dot(body.Forward(), place.Right()));
  const float room = halfNose + halfWidth * along + halfLength * across, reach = halfLength * along + halfWidth * across;
  const float time = std::max(-at.z - reach, 0.f) / std::max(ahead, slowest) + .05f;  // until it is there
  const float there = at.x + aside * time;
  if (std::abs(there) >= room) return;
  // To the side where it would arrive; but who comes too late to get across would run straight into the edge.
  const auto past = [&](float side) { return (std::copysign(room, side) - at.x) / time; };
  const float further = past(there);
  const float wanted = engine::Clamp(std::abs(further) < fastestAside ? further : past(at.x), -fastestAside, fastestAside);
  car.Handling()->SetVelocity(velocity + place.Right() * (wanted - aside));
  if (isRail) TurnAlong(car, at.x);
}

// Pushed aside alone, it would drift, and lose its speed. side: right of the edge, or left (below 0)
void EdgeGuide::TurnAlong(DriftCar& car, float side) const {
  constexpr float rate = 6;  // a second
  const Vector3 nose = car.object->Transform()->Forward();
  const float angle = std::atan2(Dot(nose, object->Transform()->Right()), Dot(nose, object->Transform()->Forward()));
  if (angle * side >= 0) return;
  Vector3 spin = car.Handling()->carRB->AngularVelocity();
  spin.y = -angle * rate;
  car.Handling()->SetAngularVelocity(spin);
}

}  // namespace KovraEngine
