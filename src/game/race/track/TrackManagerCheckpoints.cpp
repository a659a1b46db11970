// The checkpoints of endless distance races. Two checkpoints are 30 s of driving apart. During the race, each piece of road counts
// for less and less time, so there are more and more pieces between two checkpoints. In the end no checkpoints follow, and the
// player runs out of time.
#include "engine/storage/Resources.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/DistanceCheckPoint.h"
#include "game/race/track/TrackManager.h"

using engine::Ref;

namespace KovraEngine {

// Places a checkpoint on the piece if the last one is far enough away, measured in driving time. The time for each piece is that of
// a slow car, plus some extra time that decreases during the race.
void TrackManager::AddCheckpointIfDue(TrackPiece& piece) {
  constexpr float firstExtraTime = 3;  // s that are added to each piece at the start of the race
  constexpr float minExtraTime = -5;   // s; below 0: time is deducted
  constexpr float reduction = .01f;    // the extra time drops by this many s for each second of driving from the start
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race || !race->IsDailyDistanceMode() || race->IsEndlessTakedownMode()) return;

  const float extraTime = std::max(firstExtraTime - reduction * _checkpointAccumulativeBuffer, minExtraTime);
  const float time = extraTime + piece.ParTimeBadCar();
  _checkpointAccumulativeBuffer += time;  // driving time from the start to the end of this piece
  _checkpointTimerBuffer -= time;         // driving time left until the next checkpoint
  if (_checkpointTimerBuffer > 0) return;
  _checkpointTimerBuffer += checkpointInterval;
  PlaceCheckpoint(piece);
}

void TrackManager::PlaceCheckpoint(TrackPiece& piece) {
  constexpr int repairInterval = 3;  // every third checkpoint repairs the car
  ++_cpNum;                          // checkpoints since the last one that repaired the car
  const bool repairsCar = _cpNum >= repairInterval;
  if (repairsCar) _cpNum = 0;
  piece.isDistanceModeCheckpoint = true;
  piece.isHealthRestoreCheckpoint = repairsCar;

  const Ref<DistanceCheckPoint> prefab = engine::Resources::Load<DistanceCheckPoint>("Race/CheckPoint");
  if (!prefab) return;  // without a visible gate, the player still gets the time
  const Ref<DistanceCheckPoint> checkpoint = prefab->object->Copy()->Get<DistanceCheckPoint>();
  piece.BindCheckpoint(checkpoint);
  checkpoint->SetMode(repairsCar ? DistanceCheckPoint::Mode::TimeRepair : DistanceCheckPoint::Mode::TimeOnly);
}

}  // namespace KovraEngine
