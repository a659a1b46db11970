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

static constexpr float margin = 85, apart = 9;  // m that stay free before the road's end, and for each car that has arrived before
static constexpr float gentle = 11, hard = 40;  // m/s²

void RunOut::EachStep() {
  const Ref<LevelController> level = object->Get<LevelController>();
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race || !race->CarManager() || !level || level->IsEndless() || !level->trackManager->LastTrackPiece()) return;
  const float finish = level->GetFinishLine()->Position().z, end = level->trackManager->LastTrackPiece()->Exit->Position().z;
  for (const Car& car : race->CarManager()->GetAllCarsNonAlloc()) {
    if (!car || car->IsDead() || car->IsReplayMode() || engine::PlaceOf(*car).z < finish) continue;
    auto at = std::ranges::find(arrived, car);
    if (at == arrived.end()) at = arrived.insert(at, car);
    SlowDown(*car, end - margin - apart * float(at - arrived.begin()) - engine::PlaceOf(*car).z);
  }
}

void RunOut::SlowDown(KovraEngine::DriftCar& car, float way) const {
  const Vector3 velocity = car.Handling()->velocity();
  const float speed = engine::Magnitude(velocity * Vector3(1, 0, 1));
  const bool hasSettled = std::abs(velocity.y) < .1f;  // on its springs, or it would stand high on its wheels for good
  if (way < 2 && speed < 1 && hasSettled) return car.object->Get<engine::RigidBody>()->SetKinematic(true);  // parked
  const float allowed = std::sqrt(2 * gentle * std::max(way, 0.f));
  if (speed <= allowed) return;
  const float share = std::max(allowed, speed - hard * engine::Clock::delta) / speed;
  car.Handling()->SetVelocity(velocity * Vector3(share, 1, share));
}
