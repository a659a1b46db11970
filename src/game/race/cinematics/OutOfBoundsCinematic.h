#pragma once
#include <array>
#include <utility>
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
  float lookRadius = 10;       // in spite of its name, the diameter in m of the area in which the camera position is chosen
  float heightBias = .3f;      // how steeply the camera looks down on a fast car; 0: from the car's height
  int cameraBlockingMask = 0;  // layers of the ground, and of scenery that can hide the car
  std::vector<float> vantagePointAngles;  // directions from the middle of this area, in degrees around the line of sight

  void Declare(engine::Declaration& d) override;
  void AtCreation() override;

 private:
  // Where the car will be at the beginning, in the middle and at the end of the shot.
  static constexpr int carPositionCount = 3;
  using CarPositions = std::array<engine::Vector3, carPositionCount>;

  // An area of possible camera positions. Its middle is found by shortening the offset and turning it about the car.
  struct Area {
    engine::Vector3 car;     // position of the car
    engine::Vector3 offset;  // from the car, in m
    float distanceFactor;    // how far the offset is shortened: 1 keeps its length
    float yaw;               // degrees by which the offset is turned
  };

  // A possible camera position, and how well it shows the car.
  struct VantagePoint {
    engine::Vector3 position{0};
    int visibleCount = 0;     // number of CarPositions that are in sight
    bool isOverLand = false;  // matters if the visibleCount is the same
    bool IsPerfect() const { return visibleCount == carPositionCount && isOverLand; }
    bool IsBetterThan(const VantagePoint& other) const {
      return std::pair(visibleCount, isOverLand) > std::pair(other.visibleCount, other.isOverLand);
    }
  };

  // ---- choosing the camera position
  engine::Vector3 VantageOffset() const;
  CarPositions PredictCarPositions() const;
  engine::Vector3 GetCameraVantagePoint(engine::Vector3 position, engine::Vector3 offset) const;
  VantagePoint FindBestIn(const Area& area, const CarPositions& carPositions) const;
  engine::Vector3 RandomDeviation(float angle) const;
  VantagePoint Rate(engine::Vector3 position, const CarPositions& carPositions) const;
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
