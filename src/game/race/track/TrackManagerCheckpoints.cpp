// The checkpoints of endless distance races. Two checkpoints are 30 s of driving apart. During the race, each piece of road counts
// for less and less time, so there are more and more pieces between two checkpoints. In the end no checkpoints follow, and the
// player runs out of time.
#include "engine/storage/Resources.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/DistanceCheckPoint.h"
#include "game/race/track/TrackManager.h"

using engine::Ref;

namespace KovraEngine {

// Counts the time that a slow car needs for the piece, plus some extra time that decreases during the race. Places a checkpoint on
// the piece if enough time has been counted since the last checkpoint.
void TrackManager::AddCheckpointIfDue(TrackPiece& piece) {
  constexpr float firstExtraTime = 3;  // s for the first piece
  constexpr float minExtraTime = -5;   // s; below 0: time is deducted
  constexpr float reduction = .01f;    // s of extra time for each second that has been counted so far
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race || !race->IsDailyDistanceMode() || race->IsEndlessTakedownMode()) return;

  const float extraTime = std::max(firstExtraTime - reduction * _checkpointAccumulativeBuffer, minExtraTime);
  const float countedTime = extraTime + piece.ParTimeBadCar();
  _checkpointAccumulativeBuffer += countedTime;
  _checkpointTimerBuffer -= countedTime;
  if (_checkpointTimerBuffer > 0) return;
  _checkpointTimerBuffer += checkpointInterval;
  PlaceCheckpoint(piece);
}

void TrackManager::PlaceCheckpoint(TrackPiece& piece) {
  constexpr int repairInterval = 3;  // every third checkpoint repairs the car
  _cpNum = (_cpNum + 1) % repairInterval;
  const bool repairsCar = _cpNum == 0;
  piece.isDistanceModeCheckpoint = true;
  piece.isHealthRestoreCheckpoint = repairsCar;

  const Ref<DistanceCheckPoint> prefab = engine::Resources::Load<DistanceCheckPoint>("Race/CheckPoint");
  if (!prefab) return;  // without a visible gate, the player still gets the time
  const Ref<DistanceCheckPoint> checkpoint = prefab->object->Copy()->Get<DistanceCheckPoint>();
  checkpoint->SetMode(repairsCar ? DistanceCheckPoint::Mode::TimeRepair : DistanceCheckPoint::Mode::TimeOnly);
  piece.BindCheckpoint(checkpoint);
}

}  // namespace KovraEngine
