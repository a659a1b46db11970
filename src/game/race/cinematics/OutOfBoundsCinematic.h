#pragma once
#include <array>
#include <vector>
#include "engine/animation/VirtualCamera.h"
#include "engine/core/Routine.h"

namespace KovraEngine {

// Briefly shows the player's car from outside when it has left the track, then respawns it. The component stands next to the
// sequence and the timeline of the shot, and ends with them.
class OutOfBoundsCinematic : public engine::Component {
 public:
  // Without overrides, camera position and respawn position are chosen automatically.
  void Play(engine::Ref<engine::Transform> cameraPositionOverride, engine::Ref<engine::Transform> respawnOverride);

  // ---- set in the scene
  engine::Ref<engine::VirtualCamera> killCamera;
  float lookDistance = 50;  // m from the car
  float lookRadius = 10;    // m; twice the largest distance from the chosen place at which positions are tried
  // The faster the car, the more steeply the camera looks down: m of height per m/s, before the offset is scaled to lookDistance.
  float heightBias = .3f;
  int cameraBlockingMask = 0;             // layers of the ground, and of scenery that can hide the car
  std::vector<float> vantagePointAngles;  // degrees around the line of sight
  void Declare(engine::Declaration& d) override;

 private:
  using CarPositions = std::array<engine::Vector3, 3>;  // during the shot
  struct ViewRating {
    int visiblePositions = 0;  // number of CarPositions at which the car is visible
    bool isOverLand = false;   // decides if the car is visible at equally many positions
    auto operator<=>(const ViewRating&) const = default;
  };
  // In the order of their calls:
  engine::Vector3 VantageOffset() const;
  engine::Vector3 GetCameraVantagePoint(engine::Vector3 position, engine::Vector3 offset) const;
  CarPositions PredictedCarPositions(engine::Vector3 position) const;
  engine::Vector3 Deviation(engine::Quaternion towardsCar, size_t angleIndex) const;
  ViewRating RateVantagePoint(engine::Vector3 candidate, const CarPositions& carPositions) const;
  bool IsOverLand(engine::Vector3 position) const;

  void OnStop();
  engine::Routine WaitForRespawn();
  void Respawn();
  bool active = false;  // the car may touch several kill zones while it slides on
  engine::Vector3 respawnPosition{0};
  engine::Ref<engine::Transform> respawnOverride;
};

}  // namespace KovraEngine
