#pragma once
#include "engine/core/Transform.h"

namespace KovraEngine {

class DriftCar;

// Beyond the track: whoever comes here is lost, and is put back. The player sees it happen.
class KillZone : public engine::Component {
 public:
  static constexpr float TAKEDOWN_TIME_THRESHOLD = 3.5f;  // s after a hit in which a target's fall is the player's doing
  engine::Ref<engine::Transform> cameraPositionOverride, respawnOverride;  // none: found by itself
  bool allowAIRespawnOverride = true;

  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void AtTriggerEnter(engine::Ref<engine::Collider> other) override;

 protected:
  void Catch(engine::Ref<DriftCar> car);
};

// The land beside the track, solid: who flies over a wall comes down on it, and is lost there.
class LandBeyond : public KillZone {
 public:
  void AtCreation() override {}
  void AtContactBegin(const engine::Contact& contact) override;
};

}  // namespace KovraEngine
