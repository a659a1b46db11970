#pragma once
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
  engine::Vector3 GetCameraVantagePoint(engine::Vector3 position, engine::Vector3 offset) const;

  void OnStop();
  engine::Routine WaitForRespawn();
  void Respawn();

  bool active = false;  // true during the shot; Play then does nothing, since a sliding car can touch several kill zones
  engine::Vector3 respawnPosition{0};
  engine::Ref<engine::Transform> respawnOverride;
};

}  // namespace KovraEngine
