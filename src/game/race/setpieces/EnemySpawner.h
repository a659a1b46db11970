#pragma once
#include "engine/core/Scene.h"

namespace KovraEngine {

// Creates an enemy in its own first frame. So far this is always a BlackHawkOld, a helicopter just for show. The fields below set
// it up.
class EnemySpawner : public engine::Component {
 public:
  engine::Ref<engine::SceneObject> template_;  // the enemy; null: none
  float hoverDistanceFromPlayer = 220;         // m ahead of the player
  void Declare(engine::Declaration& d) override;
  void AtFirstFrame() override;

  // ---- not used by levels yet
  bool blackHawkBehindPlayer = false;       // hoverDistanceFromPlayer is the distance behind the player
  bool blackHawkAutofire = true;            // false: it doesn't fire
  float missileForwardTargetDistance = 67;  // distance in m ahead of the player at which the helicopter's missiles aim
  float missileSeekStrength = 1;            // how fast missiles turn towards the point at which they aim; 1: the normal rate
};

}  // namespace KovraEngine
