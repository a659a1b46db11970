#pragma once
#include "engine/core/Transform.h"

namespace KovraEngine {

class DriftCar;

// An area beyond the track. Cars that enter it respawn on the track: the player's car after a short film of the fall, other cars
// after a while. Targets that the player has pushed off the track count as taken down.
class KillZone : public engine::Component {
 public:
  // A target was pushed off if it leaves the track within this many s after a hit by the player.
  static constexpr float TAKEDOWN_TIME_THRESHOLD = 3.5f;

  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void AtTriggerEnter(engine::Ref<engine::Collider> other) override;

  // ---- not used by levels yet
  engine::Ref<engine::Transform> cameraPositionOverride;  // null: OutOfBoundsCinematic chooses it
  engine::Ref<engine::Transform> respawnOverride;         // null: the car's own respawn position
  bool allowAIRespawnOverride = true;                     // respawnOverride is also for opponents

 protected:
  void RecoverCar(DriftCar& car);
};

// The solid land beside the track, where cars land that fly over a wall. Other kill zones are triggers, through which cars fall.
class LandBeyond : public KillZone {
 public:
  void AtCreation() override {}  // unlike KillZone::AtCreation, doesn't turn the collider into a trigger
  void AtContactBegin(const engine::Contact& contact) override;
};

}  // namespace KovraEngine
