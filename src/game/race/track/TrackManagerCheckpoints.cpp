// The checkpoints of endless distance races. The time between them stays the same, but it is measured more and more strictly, so
// that the distances increase.
#include "engine/storage/Resources.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/DistanceCheckPoint.h"
#include "game/race/track/TrackManager.h"

using engine::Ref;

namespace KovraEngine {

// Counts the time until the next checkpoint down, and returns true if the piece has to get one.
bool TrackManager::CountDownToCheckpoint(const Placement& placement) {
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race || !race->IsDailyDistanceMode() || race->IsEndlessTakedownMode()) return false;
  // Each piece costs the time of a slow car, with an allowance that shrinks during the race.
  constexpr float firstAllowance = 3, minAllowance = -5;  // s
  constexpr float shrinkingRate = .01f;                   // s per s of the race
  const float allowance = std::max(firstAllowance - shrinkingRate * _checkpointAccumulativeBuffer, minAllowance);
  const float timeCost = allowance + placement.piece->ParTimeBadCar();
  _checkpointAccumulativeBuffer += timeCost;
  _checkpointTimerBuffer -= timeCost;
  return _checkpointTimerBuffer <= 0;
}

void TrackManager::PlaceCheckpoint(const Placement& placement) {
  placement.piece->isDistanceModeCheckpoint = true;
  _checkpointTimerBuffer += checkpointInterval;

  constexpr int repairInterval = 3;  // checkpoints
  ++_cpNum;
  const bool repairsCar = _cpNum >= repairInterval;
  if (repairsCar) _cpNum = 0;
  placement.piece->isHealthRestoreCheckpoint = repairsCar;

  const Ref<DistanceCheckPoint> prefab = engine::Resources::Load<DistanceCheckPoint>("Race/CheckPoint");
  if (!prefab) return;
  const Ref<DistanceCheckPoint> checkpoint = prefab->object->Copy()->Get<DistanceCheckPoint>();
  placement.piece->BindCheckpoint(checkpoint);
  checkpoint->SetMode(repairsCar ? DistanceCheckPoint::Mode::TimeRepair : DistanceCheckPoint::Mode::TimeOnly);
}

}  // namespace KovraEngine
