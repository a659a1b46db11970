#pragma once
#include "engine/core/Scene.h"

namespace KovraEngine {

// Creates an enemy in the first frame of a level. The only enemy so far is a BlackHawkOld, whose settings are passed on.
class EnemySpawner : public engine::Component {
 public:
  engine::Ref<engine::SceneObject> template_;
  float hoverDistanceFromPlayer = 220;  // m ahead of the player
  void Declare(engine::Declaration& d) override;
  void AtFirstFrame() override;

  // ---- not used by levels yet
  bool blackHawkBehindPlayer = false;       // hoverDistanceFromPlayer is the distance behind the player
  bool blackHawkAutofire = true;            // false: it doesn't fire
  float missileForwardTargetDistance = 67;  // distance in m ahead of the player at which the helicopter's missiles aim
  float missileSeekStrength = 1;            // how fast they follow the movement of this point
};

}  // namespace KovraEngine
