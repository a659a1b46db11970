#pragma once
#include <array>
#include "engine/animation/VirtualCamera.h"
#include "engine/core/Routine.h"

namespace KovraEngine {

// The player's car has left the track: a short look at it from beyond, and it is back. Stands beside the sequence and the
// timeline of the shot; their end ends it.
class OutOfBoundsCinematic : public engine::Component {
 public:
  // none: found by itself
  void Play(engine::Ref<engine::Transform> cameraPositionOverride, engine::Ref<engine::Transform> respawnOverride);

  // ---- set in the scene
  engine::Ref<engine::VirtualCamera> killCamera;
  float lookDistance = 50;  // m from the car
  float lookRadius = 10;    // m: places are tried within half of it
  float heightBias = .3f;   // m up for each m/s
  int cameraBlockingMask = 0;
  std::vector<float> vantagePointAngles;  // degrees round the line of sight
  void Declare(engine::Declaration& d) override;

 private:
  engine::Vector3 VantageOffset() const;
  bool IsOverLand(engine::Vector3 place) const;
  engine::Vector3 GetCameraVantagePoint(engine::Vector3 position, engine::Vector3 offset) const;
  std::array<engine::Vector3, 3> WayOfCar(engine::Vector3 position) const;
  void OnStop();
  engine::Routine WaitForRespawn();
  void Respawn();
  bool active = false;
  engine::Vector3 respawnPosition{0};
  engine::Ref<engine::Transform> respawnOverride;
};

}  // namespace KovraEngine
