// The checkpoints of endless distance races. The time between them stays the same, but it is measured more and more strictly, so
// that the distances increase.
#include "engine/storage/Resources.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/DistanceCheckPoint.h"
#include "game/race/track/TrackManager.h"

using engine::Ref;

namespace KovraEngine {

// Places a checkpoint on the piece if the last one is far enough away, measured in driving time. The time for each piece is that of
// a slow car, plus some extra time that decreases during the race and finally becomes negative.
void TrackManager::AddCheckpointIfDue(TrackPiece& piece) {
  // Extra time in s for each piece: its value at the start of the race, and its minimum
  constexpr float firstExtraTime = 3, minExtraTime = -5;
  constexpr float reduction = .01f;  // the extra time drops by this many s for each second of the race
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race || !race->IsDailyDistanceMode() || race->IsEndlessTakedownMode()) return;

  const float extraTime = std::max(firstExtraTime - reduction * _checkpointAccumulativeBuffer, minExtraTime);
  const float time = extraTime + piece.ParTimeBadCar();
  _checkpointAccumulativeBuffer += time;
  _checkpointTimerBuffer -= time;
  if (_checkpointTimerBuffer > 0) return;
  _checkpointTimerBuffer += checkpointInterval;
  PlaceCheckpoint(piece);
}

void TrackManager::PlaceCheckpoint(TrackPiece& piece) {
  constexpr int repairInterval = 3;  // checkpoints
  ++_cpNum;
  const bool repairsCar = _cpNum >= repairInterval;
  if (repairsCar) _cpNum = 0;
  piece.isDistanceModeCheckpoint = true;
  piece.isHealthRestoreCheckpoint = repairsCar;

  const Ref<DistanceCheckPoint> prefab = engine::Resources::Load<DistanceCheckPoint>("Race/CheckPoint");
  if (!prefab) return;
  const Ref<DistanceCheckPoint> checkpoint = prefab->object->Copy()->Get<DistanceCheckPoint>();
  piece.BindCheckpoint(checkpoint);
  checkpoint->SetMode(repairsCar ? DistanceCheckPoint::Mode::TimeRepair : DistanceCheckPoint::Mode::TimeOnly);
}

}  // namespace KovraEngine
