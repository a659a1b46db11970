#pragma once
#include "engine/core/Transform.h"

namespace engine {
class TrailRenderer;
}

namespace KovraEngine {

class DriftCar;

// The harmless missile of BlackHawkOld, a helicopter just for show. Follows a point ahead of the player, dives towards the road,
// and disappears there with a shake of the camera. All other attackers fire a BlackHawkMissile.
class BlackHawkMissileOld : public engine::Component {
 public:
  engine::Vector3 targetPoint{0};  // where the missile flies now; approaches a point ahead of the player
  float leadDistance = 67;         // distance in m ahead of the player at which the missile aims
  float seekerStrength = 1;        // how fast targetPoint approaches this point; 1: the normal rate
  engine::Ref<engine::TrailRenderer> missileTrail;
  void SetSpeed(float to) { _speed = to; }  // m/s
  void Explode();
  void Declare(engine::Declaration& d) override;
  void EachFrame() override;

  // ---- not used by levels yet
  bool IsHeatSeeking = true;  // false: the target point doesn't move with the player
  bool AutoExplodeWhenNearTargetPoint = false;
  float shakemultiplier = 1;

 private:
  void Seek(const DriftCar& player);
  void ShowTrail();
  bool IsInGround() const;
  bool IsNearTarget() const;
  float _speed = 62;                               // m/s
  float _armedTimer = 0;                           // s
  float _trailTimer = 0;                           // s
  engine::Vector3 _latentPlayerVelocityNormal{0};  // the player's driving direction, eased
};

}  // namespace KovraEngine
