#pragma once
#include "engine/core/Transform.h"

namespace engine {
class TrailRenderer;
}

namespace KovraEngine {

class DriftCar;

// Follows a point ahead of the player, dives towards the road, and disappears there with a shake of the camera.
class BlackHawkMissileOld : public engine::Component {
 public:
  engine::Vector3 targetPoint{0};
  bool IsHeatSeeking = true;  // the target point moves with the player
  bool AutoExplodeWhenNearTargetPoint = false;
  float leadDistance = 67;   // m ahead of the player at which it aims
  float seekerStrength = 1;  // how fast it follows the movement of this point
  float shakemultiplier = 1;
  engine::Ref<engine::TrailRenderer> missileTrail;
  void SetSpeed(float to) { _speed = to; }  // m/s
  void Explode();
  void Declare(engine::Declaration& d) override;
  void EachFrame() override;

 private:
  void Seek(const DriftCar& player);
  void ShowTrail();
  bool IsInGround() const;
  float _speed = 62;                               // m/s
  float _armedTimer = 0;                           // s
  float _trailTimer = 0;                           // s
  engine::Vector3 _latentPlayerVelocityNormal{0};  // the player's driving direction, eased
};

}  // namespace KovraEngine
