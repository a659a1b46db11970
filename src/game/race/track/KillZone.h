#pragma once
#include "engine/core/Transform.h"

namespace KovraEngine {

class DriftCar;

// An area beyond the track. Cars that enter it respawn on the track: the player's car after a short film of the fall, other cars
// after a while. Targets that the player has pushed off the track count as taken down.
class KillZone : public engine::Component {
 public:
  // If a takedown target enters the zone within this many s after a hit by the player, the player has taken it down.
  static constexpr float TAKEDOWN_TIME_THRESHOLD = 3.5f;

  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void AtTriggerEnter(engine::Ref<engine::Collider> other) override;

  // ---- not used by levels yet
  engine::Ref<engine::Transform> cameraPositionOverride;  // null: OutOfBoundsCinematic chooses it
  engine::Ref<engine::Transform> respawnOverride;         // null: the car's own respawn position
  bool allowAIRespawnOverride = true;                     // respawnOverride is also for opponents

 protected:
  void RecoverCar(engine::Ref<DriftCar> car);
};

// The solid land beside the track. Cars that land on it after flying over a wall respawn on the track.
class LandBeyond : public KillZone {
 public:
  void AtCreation() override {}  // its collider stays solid, unlike that of other zones
  void AtContactBegin(const engine::Contact& contact) override;
};

}  // namespace KovraEngine
