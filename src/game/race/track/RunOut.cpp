#include "game/race/track/RunOut.h"
#include "core/DzMath.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"
#include "engine/physics/RigidBody.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/GenericEventNode.h"
#include "game/race/track/LevelController.h"
#include "game/race/track/TrackManager.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Ref, engine::Vector3;

REGISTER(RunOut);

// The road behind a finish is straight and runs along z.
static constexpr float firstStopDistance = 84;               // the first car stops this many m behind the finish line
static constexpr float stopSpacing = 9;                      // m between cars
static constexpr float normalBraking = 34, maxBraking = 90;  // m/s²

void RunOut::EachStep() {
  const Ref<LevelController> level = object->Get<LevelController>();
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  const bool hasFixedTrack = level && level->trackManager && !level->IsEndless() && level->trackManager->LastTrackPiece();
  if (!race || !race->CarManager() || !hasFixedTrack) return;

  const Vector3 finish = level->GetFinishLine()->Position();
  // A second chance rewinds all cars by some seconds. Cars that are before the finish line again are removed from the list. They
  // were the last to arrive, so the other cars keep their places.
  std::erase_if(arrivals, [&](const Arrival& arrival) { return arrival.car && engine::PositionOf(*arrival.car).z < finish.z; });

  for (const Ref<KovraEngine::DriftCar>& car : race->CarManager()->GetAllCarsNonAlloc()) {
    if (!car || car->IsDead() || car->IsReplayMode() || engine::PositionOf(*car).z < finish.z) continue;

    auto arrival = std::ranges::find(arrivals, car, &Arrival::car);
    if (arrival == arrivals.end()) arrival = arrivals.insert(arrivals.end(), {car});
    const int arrivalIndex = int(arrival - arrivals.begin());
    const float stopZ = finish.z + firstStopDistance - stopSpacing * float(arrivalIndex);
    SlowDown(*arrival, stopZ - engine::PositionOf(*car).z);
    const bool isParked = car->object->Get<engine::RigidBody>()->IsKinematic();
    if (!isParked) Slide(*car, arrivalIndex, finish.x);
  }
}

void RunOut::SlowDown(Arrival& arrival, float remainingDistance) const {
  constexpr float settledSpeed = .1f, parkingSpeed = 1;  // m/s
  constexpr float parkingDistance = 2;                   // m
  KovraEngine::DriftCar& car = *arrival.car;
  const Vector3 velocity = car.Handling()->velocity();
  const float speed = engine::Magnitude(DzMath::Horizontal(velocity));
  // Wait until the car is on the ground and its springs have settled. Otherwise, it would be frozen high on its wheels, or in the
  // air.
  const bool hasSettled = car.Handling()->IsTouchingGround() && std::abs(velocity.y) < settledSpeed;
  const bool canPark = remainingDistance < parkingDistance && speed < parkingSpeed && hasSettled;
  if (canPark) return car.object->Get<engine::RigidBody>()->SetKinematic(true);

  // The speed from which normal braking stops the car at its place: v² = 2·a·s.
  const float allowedSpeed = std::sqrt(2 * normalBraking * std::max(remainingDistance, 0.f));
  if (speed <= allowedSpeed) return;
  // Slows down to the allowed speed, but by no more than maxBraking.
  const float lastSpeed = std::min(speed, arrival.speed);  // the engine may have accelerated the car since the last step
  arrival.speed = std::max(allowedSpeed, lastSpeed - maxBraking * engine::Clock::delta);
  const float factor = arrival.speed / speed;
  car.Handling()->SetVelocity(velocity * Vector3(factor, 1, factor));
}

// Turns the car sideways, alternately to the right and left, while it slows down. The first car turns most.
void RunOut::Slide(KovraEngine::DriftCar& car, int arrivalIndex, float roadCenterX) const {
  constexpr float maxAngle = 62;        // degrees
  constexpr float angleReduction = 22;  // degrees by which each car turns less than the one before
  constexpr float minAngle = 18;        // degrees
  constexpr float turnStartSpeed = 52;  // m/s
  constexpr float turnEndSpeed = 12;    // m/s
  constexpr float turnRate = 6;         // share of the remaining turn per second
  constexpr float maxOffset = 3.5f;     // m from the middle of the road
  constexpr float centringRate = 2;     // share of the distance per second
  const Vector3 velocity = car.Handling()->velocity();
  const float speed = std::max(velocity.z, 0.f);
  const float turnProgress = engine::Clamp01((turnStartSpeed - speed) / (turnStartSpeed - turnEndSpeed));
  const float side = arrivalIndex % 2 ? -1.f : 1.f;
  const float angle = std::max(maxAngle - angleReduction * float(arrivalIndex), minAngle);
  const float targetYaw = side * angle * engine::SmoothStep(0, 1, turnProgress);
  const float yawDifference = std::remainder(targetYaw - car.object->Transform()->EulerAngles().y, 360.f) * engine::Deg2Rad;
  const Vector3 angularVelocity = car.Handling()->carRB->AngularVelocity();
  car.Handling()->SetAngularVelocity({angularVelocity.x, yawDifference * turnRate, angularVelocity.z});

  const float x = engine::PositionOf(car).x;
  const float sidewaysDistance = engine::Clamp(x, roadCenterX - maxOffset, roadCenterX + maxOffset) - x;
  car.Handling()->SetVelocity({sidewaysDistance * centringRate, velocity.y, velocity.z});
}
