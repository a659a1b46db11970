/*
 * Nudges the player's car sideways when it is about to run into the nose of an island. The trigger
 * methods keep the list of cars inside the zone, and EachStep goes through it and lets LeadPast
 * correct the velocity. A car that its navigator controls is left alone.
 */
#include "race/track/IslandNose.h"
#include "engine/core/Register.h"
#include "engine/core/Transform.h"
#include "race/opponents/AISteering.h"
#include "vehicle/physics/CarCollisionResolver.h"
#include "vehicle/physics/DriftCar.h"
#include "vehicle/physics/DriftHandling.h"

using engine::Dot, engine::Ref, engine::Vector3;

namespace KovraEngine {

REGISTER(IslandNose);

static constexpr float halfCar = 1.5f;  // m that have to stay free
static constexpr float slowest = 8;     // m/s, from where on cars are led

void IslandNose::AtTriggerEnter(Ref<engine::Collider> other) {
  // A car is listed once for each of its colliders that enters, and each exit removes one entry,
  // so it stays listed until the last has left.
  if (const Ref<DriftCar> car = CarCollider::CarOf(*other)) coming.push_back(car);
}
void IslandNose::AtTriggerExit(Ref<engine::Collider> other) {
  if (const auto at = std::ranges::find(coming, CarCollider::CarOf(*other)); at != coming.end()) coming.erase(at);
}
void IslandNose::EachStep() {
  // Cars can be destroyed inside the zone without an exit, so empty references go before the loop
  // reads them.
  std::erase_if(coming, [](const auto& car) { return !car; });
  for (const Ref<DriftCar>& car : coming)
    if (car->IsPlayer && !car->Navigator()->HasControl()) LeadPast(*car);
}

void IslandNose::LeadPast(DriftCar& car) const {
  const engine::Transform& place = *object->Transform();
  // the nose is at its z 0
  const Vector3 velocity = car.Handling()->velocity(), at = place.InverseTransformPoint(engine::PlaceOf(car));
  // The car is before the nose while at.z is negative, which makes time positive. The lower bound
  // on the speed keeps the division valid even for a car that stands still or reverses; such cars
  // are turned away below.
  const float ahead = Dot(velocity, place.Forward()), aside = Dot(velocity, place.Right()), time = -at.z / std::max(ahead, slowest);
  const float there = at.x + aside * time;  // where it would pass
  if (ahead < slowest || time <= 0 || std::abs(there) >= halfCar) return;
  // Example: 20 m before the nose at 40 m/s leaves .5 s. At x .2 and drifting 1 m/s it would pass
  // at .7, so it needs (1.5 - .2) / .5 = 2.6 m/s and gets 1.6 more. The bound of .05 s limits the
  // push close to the nose.
  const float wanted = (std::copysign(halfCar, there) - at.x) / std::max(time, .05f);
  car.Handling()->SetVelocity(velocity + place.Right() * (wanted - aside));
}

}  // namespace KovraEngine
