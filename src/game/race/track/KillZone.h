#pragma once
#include "engine/core/Transform.h"

namespace KovraEngine {

class DriftCar;

// An area beyond the track. Cars that enter it are put back on the track; the player first sees what happened.
class KillZone : public engine::Component {
 public:
  // If a target falls within this many s after a hit by the player, it counts as a takedown.
  static constexpr float TAKEDOWN_TIME_THRESHOLD = 3.5f;

  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void AtTriggerEnter(engine::Ref<engine::Collider> other) override;

  // ---- not used by levels yet
  engine::Ref<engine::Transform> cameraPositionOverride;  // null: determined automatically
  engine::Ref<engine::Transform> respawnOverride;         // null: determined automatically
  bool allowAIRespawnOverride = true;                     // respawnOverride is also for opponents

 protected:
  void RecoverCar(engine::Ref<DriftCar> car);
};

// The solid land beside the track. Cars that fly over a wall land on it, and are put back on the track.
class LandBeyond : public KillZone {
 public:
  void AtCreation() override {}  // its collider stays solid, unlike that of other zones
  void AtContactBegin(const engine::Contact& contact) override;
};

}  // namespace KovraEngine
