#pragma once
#include "engine/core/NotBuilt.h"
#include "engine/core/Transform.h"
#include "race/session/EndRaceSequences.h"

namespace KovraEngine {

// A pose at which cars come back.
class RespawnNode : public engine::Component {};

// A stretch of a streamed track, from its entrance to its exit along z.
class TrackPiece : public engine::Component {
 public:
  engine::Ref<engine::Transform> Entrance, Exit, respawnNodes;         // the last: above its respawn nodes, if it has any
  engine::Ref<TrackPiece> nextTrackPiece;
  bool isHealthRestoreCheckpoint = false;
  EndRaceSequences endRaceSequences;                   // for races that end on it
};

// Keeps the pieces ahead of the player coming.
class TrackManager : public engine::Component {
 public:
  const std::vector<engine::Ref<TrackPiece>>& ActiveTrackPieces() const { return activeTrackPieces; }    // in track order
  int MasterSeed() const { return engine::NotBuilt("TrackManager::MasterSeed"); }
  engine::Ref<TrackPiece> GetTrackPieceUnderObject(engine::Ref<engine::SceneObject>) const { return engine::NotBuilt("TrackManager::GetTrackPieceUnderObject"); }
  void ProcessCarsForAllTrackPieces() { engine::NotBuilt("TrackManager::ProcessCarsForAllTrackPieces"); }
  void UpdateTracks(engine::Vector3) { engine::NotBuilt("TrackManager::UpdateTracks"); }
  void ToggleCullingGroupsForActiveTrackPieces(bool) { engine::NotBuilt("TrackManager::ToggleCullingGroupsForActiveTrackPieces"); }

 private:
  std::vector<engine::Ref<TrackPiece>> activeTrackPieces;
};

}  // namespace KovraEngine
