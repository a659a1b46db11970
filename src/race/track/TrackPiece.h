#pragma once
#include "engine/core/Transform.h"

namespace KovraEngine {

// A pose at which cars come back.
class RespawnNode : public engine::Component {};

// A stretch of a streamed track, from its entrance to its exit along z.
class TrackPiece : public engine::Component {
 public:
  engine::Ref<engine::Transform> Entrance, Exit, respawnNodes;         // the last: above its respawn nodes, if it has any
  engine::Ref<TrackPiece> nextTrackPiece;
};

// Keeps the pieces ahead of the player coming.
class TrackManager : public engine::Component {
 public:
  const std::vector<engine::Ref<TrackPiece>>& ActiveTrackPieces() const { return activeTrackPieces; }    // in track order

 private:
  std::vector<engine::Ref<TrackPiece>> activeTrackPieces;
};

}  // namespace KovraEngine
