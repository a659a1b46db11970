#pragma once
#include "engine/core/Scene.h"

namespace KovraEngine {

// Creates an enemy in the first frame of a level.
class EnemySpawner : public engine::Component {
 public:
  engine::Ref<engine::SceneObject> template_;
  bool blackHawkBehindPlayer = false;
  bool blackHawkAutofire = true;

  // For a BlackHawkOld: its distance to the player, and the aim of its missiles.
  float hoverDistanceFromPlayer = 220;
  float missileForwardTargetDistance = 67;
  float missileSeekStrength = 1;

  void Declare(engine::Declaration& d) override;
  void AtFirstFrame() override;
};

}  // namespace KovraEngine
