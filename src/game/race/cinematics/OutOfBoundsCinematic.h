#pragma once
#include <array>
#include <vector>
#include "engine/animation/VirtualCamera.h"
#include "engine/core/Routine.h"

namespace KovraEngine {

// Briefly shows the player's car from outside when it has left the track. The same object has the ScriptedSequence and the
// TimelineDirector of the shot; when the timeline ends, the car respawns.
class OutOfBoundsCinematic : public engine::Component {
 public:
  // Without overrides, camera position and respawn position are chosen automatically.
  void Play(engine::Ref<engine::Transform> cameraPositionOverride, engine::Ref<engine::Transform> respawnOverride);

  // ---- set in the scene
  engine::Ref<engine::VirtualCamera> killCamera;  // films the car
  float lookDistance = 50;                        // m from the car
  float lookRadius = 10;                  // in spite of its name, the diameter in m of the area of possible camera positions
  float heightBias = .3f;                 // how steeply the camera looks down on a fast car; 0: from the car's height
  int cameraBlockingMask = 0;             // layers of the ground, and of scenery that can hide the car
  std::vector<float> vantagePointAngles;  // directions within this area, in degrees around the line of sight
  void Declare(engine::Declaration& d) override;

 private:
  using CarPositions = std::array<engine::Vector3, 3>;  // of the car, which slides on during the shot
  struct ViewRating {                                   // of a camera position; the greater, the better
    int visiblePositions = 0;                           // number of CarPositions at which the camera sees the car
    bool isOverLand = false;                            // decides between cameras that see the car equally often
    auto operator<=>(const ViewRating&) const = default;
  };

  // ---- choosing the camera position: tries places around the end of an offset from the car, and takes the best one
  engine::Vector3 VantageOffset() const;
  engine::Vector3 GetCameraVantagePoint(engine::Vector3 position, engine::Vector3 offset) const;
  CarPositions PredictedCarPositions(engine::Vector3 position) const;
  engine::Vector3 Deviation(engine::Quaternion towardsCar, size_t angleIndex) const;
  ViewRating RateVantagePoint(engine::Vector3 candidate, const CarPositions& carPositions) const;
  bool IsOverLand(engine::Vector3 position) const;

  // ---- respawn
  void OnStop();
  engine::Routine WaitForRespawn();
  void Respawn();

  bool active = false;  // true during the shot; Play then does nothing, since a sliding car can touch several kill zones
  engine::Vector3 respawnPosition{0};
  engine::Ref<engine::Transform> respawnOverride;
};

}  // namespace KovraEngine
