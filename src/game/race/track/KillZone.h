#pragma once
#include "engine/core/Transform.h"

namespace KovraEngine {

class DriftCar;

// An area beyond the track. Cars that enter it are put back on the track; the player first sees what happened.
class KillZone : public engine::Component {
 public:
  // Seconds after a hit by the player in which a target's fall counts as a takedown.
  static constexpr float TAKEDOWN_TIME_THRESHOLD = 3.5f;
  engine::Ref<engine::Transform> cameraPositionOverride;  // null: determined automatically
  engine::Ref<engine::Transform> respawnOverride;         // null: determined automatically
  bool allowAIRespawnOverride = true;

  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void AtTriggerEnter(engine::Ref<engine::Collider> other) override;

 protected:
  void RecoverCar(engine::Ref<DriftCar> car);
};

// The solid land beside the track. Cars that fly over a wall land on it, and are put back on the track.
class LandBeyond : public KillZone {
 public:
  void AtCreation() override {}
  void AtContactBegin(const engine::Contact& contact) override;
};

}  // namespace KovraEngine
