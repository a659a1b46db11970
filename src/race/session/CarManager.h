#pragma once
#include "engine/core/NotBuilt.h"
#include "engine/core/Scene.h"

namespace KovraEngine { class DriftCar; }

// The cars of a race: makes them, ranks them, records the player.
class CarManager : public engine::Component {
 public:
  void RecordPlayerReplayKeyframe(bool) { engine::NotBuilt("CarManager::RecordPlayerReplayKeyframe"); }
  void RemoveRival(engine::Ref<KovraEngine::DriftCar>) { engine::NotBuilt("CarManager::RemoveRival"); }
  void UpdateRacePositions(bool) { engine::NotBuilt("CarManager::UpdateRacePositions"); }
};
