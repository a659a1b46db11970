#include "game/race/track/RunOut.h"
#include "core/DzMath.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"
#include "engine/physics/RigidBody.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/LevelController.h"
#include "game/race/track/TrackManager.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Ref, engine::Vector3, KovraEngine::DriftCar;

REGISTER(RunOut);

// The road behind a finish is straight and runs along z.
static constexpr float firstStopDistance = 84;  // the first car stops this many m behind the finish line
static constexpr float stopSpacing = 9;         // m between cars

// Returns true if the car is at its place and at rest. Before its springs have settled, it would be frozen high on its wheels.
static bool CanPark(const DriftCar& car, float remainingDistance) {
  constexpr float maxDistance = 2;         // m
  constexpr float maxSpeed = 1;            // m/s
  constexpr float maxVerticalSpeed = .1f;  // m/s
  const Vector3 velocity = car.Handling()->velocity();
  const bool isSlow = engine::Magnitude(DzMath::Horizontal(velocity)) < maxSpeed;
  const bool hasSettled = car.Handling()->IsTouchingGround() && std::abs(velocity.y) < maxVerticalSpeed;
  return remainingDistance < maxDistance && isSlow && hasSettled;
}

// Slows the car down if it is too fast to stop at its place. lastSpeed: the result of the last step. Returns the new speed in m/s.
static float SlowDown(DriftCar& car, float lastSpeed, float remainingDistance) {
  constexpr float normalBraking = 34;  // m/s²
  constexpr float maxBraking = 90;     // m/s²; for cars that are already too fast for normal braking
  const Vector3 velocity = car.Handling()->velocity();
  const float speed = engine::Magnitude(DzMath::Horizontal(velocity));
  const float allowedSpeed = std::sqrt(2 * normalBraking * std::max(remainingDistance, 0.f));  // from v² = 2·a·s
  if (speed <= allowedSpeed) return lastSpeed;

  const float speedBefore = std::min(speed, lastSpeed);  // ignores that the driver has accelerated since the last step
  const float newSpeed = std::max(allowedSpeed, speedBefore - maxBraking * engine::Clock::delta);
  const float factor = newSpeed / speed;
  car.Handling()->SetVelocity(velocity * Vector3(factor, 1, factor));
  return newSpeed;
}

// Turns the car across the road while it slows down. place: 0 for the first car at the finish, which turns most
static void TurnSideways(DriftCar& car, int place) {
  constexpr float maxAngle = 62;        // degrees
  constexpr float angleReduction = 22;  // degrees by which each car turns less than the one before
  constexpr float minAngle = 18;        // degrees
  constexpr float turnStartSpeed = 52;  // m/s
  constexpr float turnEndSpeed = 12;    // m/s
  constexpr float turnRate = 6;         // share of the remaining turn per second
  const float speed = std::max(car.Handling()->velocity().z, 0.f);
  const float turnProgress = engine::Clamp01((turnStartSpeed - speed) / (turnStartSpeed - turnEndSpeed));
  const float side = place % 2 ? -1.f : 1.f;  // alternately to the right and left
  const float angle = std::max(maxAngle - angleReduction * float(place), minAngle);
  const float targetYaw = side * angle * engine::SmoothStep(0, 1, turnProgress);
  const float yawDifference = std::remainder(targetYaw - car.object->Transform()->EulerAngles().y, 360.f) * engine::Deg2Rad;
  const Vector3 angularVelocity = car.Handling()->carRB->AngularVelocity();
  car.Handling()->SetAngularVelocity({angularVelocity.x, yawDifference * turnRate, angularVelocity.z});
}

static void KeepAwayFromWalls(DriftCar& car, float roadCenterX) {
  constexpr float maxOffset = 3.5f;  // m from the middle of the road
  constexpr float rate = 2;          // share of the excess distance per second
  const Vector3 velocity = car.Handling()->velocity();
  const float x = engine::PositionOf(car).x;
  const float allowedX = engine::Clamp(x, roadCenterX - maxOffset, roadCenterX + maxOffset);
  car.Handling()->SetVelocity({(allowedX - x) * rate, velocity.y, velocity.z});
}

void RunOut::EachStep() {
  const Ref<LevelController> level = object->Get<LevelController>();
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  const bool hasFixedTrack = level && level->trackManager && !level->IsEndless() && level->trackManager->LastTrackPiece();
  if (!race || !race->CarManager() || !hasFixedTrack) return;

  const Vector3 finish = level->GetFinishLine()->Position();
  const auto hasFinished = [&](const Ref<DriftCar>& car) { return engine::PositionOf(*car).z >= finish.z; };
  // A second chance rewinds all cars by some seconds. Cars that are before the finish line again are removed from the list. They
  // were the last to arrive, so the other cars keep their places.
  std::erase_if(arrivals, [&](const Arrival& arrival) { return arrival.car && !hasFinished(arrival.car); });

  for (const Ref<DriftCar>& car : race->CarManager()->GetAllCarsNonAlloc()) {
    if (!car || car->IsDead() || car->IsReplayMode() || !hasFinished(car)) continue;
    auto arrival = std::ranges::find(arrivals, car, &Arrival::car);
    if (arrival == arrivals.end()) arrival = arrivals.insert(arrivals.end(), {car});
    const int place = int(arrival - arrivals.begin());

    engine::RigidBody& body = *car->object->Get<engine::RigidBody>();
    const float stopZ = finish.z + firstStopDistance - stopSpacing * float(place);
    const float remainingDistance = stopZ - engine::PositionOf(*car).z;
    if (CanPark(*car, remainingDistance)) body.SetKinematic(true);
    if (body.IsKinematic()) continue;  // the car is parked
    arrival->speed = SlowDown(*car, arrival->speed, remainingDistance);
    TurnSideways(*car, place);
    KeepAwayFromWalls(*car, finish.x);
  }
}
