#include "game/race/track/RunOut.h"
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

static constexpr float firstStopDistance = 84, stopSpacing = 9;  // m behind the line at which the first car stops; m between cars
static constexpr float normalBraking = 34, maxBraking = 90;      // m/s²

void RunOut::EachStep() {
  const Ref<LevelController> level = object->Get<LevelController>();
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race || !race->CarManager() || !level || level->IsEndless() || !level->trackManager->LastTrackPiece()) return;
  const Vector3 finish = level->GetFinishLine()->Position();
  for (const Ref<KovraEngine::DriftCar>& car : race->CarManager()->GetAllCarsNonAlloc()) {
    if (!car || car->IsDead() || car->IsReplayMode() || engine::PlaceOf(*car).z < finish.z) continue;
    auto at = std::ranges::find(arrived, car, &Arrival::car);
    if (at == arrived.end()) at = arrived.insert(at, {car});
    const int place = int(at - arrived.begin());
    SlowDown(*at, finish.z + firstStopDistance - stopSpacing * float(place) - engine::PlaceOf(*car).z);
    if (!car->object->Get<engine::RigidBody>()->IsKinematic()) Slide(*car, place, finish.x);
  }
}

void RunOut::SlowDown(Arrival& arrival, float way) const {
  KovraEngine::DriftCar& car = *arrival.car;
  const Vector3 velocity = car.Handling()->velocity();
  const float speed = engine::Magnitude(velocity * Vector3(1, 0, 1));
  // Wait until the car is on the ground and its springs have settled. Otherwise, it would be frozen high on its wheels, or in the
  // air.
  const bool hasSettled = car.Handling()->IsTouchingGround() && std::abs(velocity.y) < .1f;
  if (way < 2 && speed < 1 && hasSettled) return car.object->Get<engine::RigidBody>()->SetKinematic(true);  // parked
  const float allowed = std::sqrt(2 * normalBraking * std::max(way, 0.f));
  if (speed <= allowed) return;
  arrival.speed = std::max(allowed, std::min(speed, arrival.speed) - maxBraking * engine::Clock::delta);
  const float share = arrival.speed / speed;
  car.Handling()->SetVelocity(velocity * Vector3(share, 1, share));
}

// Turns the car across the road, the first one most, and keeps it away from the walls.
void RunOut::Slide(KovraEngine::DriftCar& car, int place, float middle) const {
  constexpr float maxAngle = 62, minAngle = 18, maxOffset = 3.5f, turnStartSpeed = 52, turnEndSpeed = 12;  // degrees; m; m/s
  const Vector3 velocity = car.Handling()->velocity(), at = engine::PlaceOf(car);
  const float speed = std::max(velocity.z, 0.f),
              share = engine::Clamp01((turnStartSpeed - speed) / (turnStartSpeed - turnEndSpeed));
  const float side = place % 2 ? -1.f : 1.f,
              turn = side * std::max(maxAngle - 22 * float(place), minAngle) * engine::SmoothStep(0, 1, share);
  const float off = std::remainder(turn - car.object->Transform()->EulerAngles().y, 360.f) * engine::Deg2Rad;
  constexpr float turnRate = 6, centringRate = 2;  // per second
  const Vector3 spin = car.Handling()->carRB->AngularVelocity();
  car.Handling()->SetAngularVelocity({spin.x, off * turnRate, spin.z});
  const float sidewaysDistance = engine::Clamp(at.x, middle - maxOffset, middle + maxOffset) - at.x;
  car.Handling()->SetVelocity({sidewaysDistance * centringRate, velocity.y, velocity.z});
}
