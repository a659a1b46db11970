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

static constexpr float behindLine = 84, apart = 9;  // m: where the first comes to rest; for each car that has arrived before
static constexpr float usual = 34, hardest = 90;    // m/s², of brakes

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
    SlowDown(*at, finish.z + behindLine - apart * float(place) - engine::PlaceOf(*car).z);
    if (!car->object->Get<engine::RigidBody>()->IsKinematic()) Slide(*car, place, finish.x);
  }
}

void RunOut::SlowDown(Arrival& arrival, float way) const {
  KovraEngine::DriftCar& car = *arrival.car;
  const Vector3 velocity = car.Handling()->velocity();
  const float speed = engine::Magnitude(velocity * Vector3(1, 0, 1));
  // On the ground and on its springs, or it would stand high on its wheels for good, or hang in the air
  const bool hasSettled = car.Handling()->IsTouchingGround() && std::abs(velocity.y) < .1f;
  if (way < 2 && speed < 1 && hasSettled) return car.object->Get<engine::RigidBody>()->SetKinematic(true);  // parked
  const float allowed = std::sqrt(2 * usual * std::max(way, 0.f));
  if (speed <= allowed) return;
  arrival.speed = std::max(allowed, std::min(speed, arrival.speed) - hardest * engine::Clock::delta);
  const float share = arrival.speed / speed;
  car.Handling()->SetVelocity(velocity * Vector3(share, 1, share));
}

// Across the road, the first one farthest, and not into its walls.
void RunOut::Slide(KovraEngine::DriftCar& car, int place, float middle) const {
  constexpr float widest = 62, least = 18, reach = 3.5f, fastest = 52, slowest = 12;  // degrees; m aside; m/s
  const Vector3 velocity = car.Handling()->velocity(), at = engine::PlaceOf(car);
  const float speed = std::max(velocity.z, 0.f), share = engine::Clamp01((fastest - speed) / (fastest - slowest));
  const float side = place % 2 ? -1.f : 1.f,
              turn = side * std::max(widest - 22 * float(place), least) * engine::SmoothStep(0, 1, share);
  const float off = std::remainder(turn - car.object->Transform()->EulerAngles().y, 360.f) * engine::Deg2Rad;
  constexpr float quickness = 6, gather = 2;  // a second
  const Vector3 spin = car.Handling()->carRB->AngularVelocity();
  car.Handling()->SetAngularVelocity({spin.x, off * quickness, spin.z});
  const float aside = engine::Clamp(at.x, middle - reach, middle + reach) - at.x;
  car.Handling()->SetVelocity({aside * gather, velocity.y, velocity.z});
}
