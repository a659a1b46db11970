#pragma once
#include "engine/core/Transform.h"

class CarCamera;

namespace KovraEngine {

class ScriptedSequence;

// Controls the race's rendering camera while a scripted sequence runs: moves and turns it away from the chase view, to positions
// from which nothing hides the filmed car. Belongs to the CarCamera. Meanwhile, the CarCamera's rig continues to follow its car.
//   SequenceCamera.cpp           position, direction and field of view in each frame
//   SequenceCameraShots.cpp      camera positions for each kind of shot
//   SequenceCameraObstacles.cpp  other camera positions, if a car or scenery is in the way
class SequenceCamera {
 public:
  explicit SequenceCamera(CarCamera& chaseCamera) : chaseCamera(chaseCamera) {}

  void RunScriptedSequenceOnCamera(ScriptedSequence& sequence);
  // Corrects the camera if the target is too near or hidden. Call it after walls have moved the camera from its intended position.
  void KeepTargetInSight(const ScriptedSequence& sequence, engine::Vector3 intendedPosition);
  void Reset();  // call it while no sequence runs, so that the next one starts at its intended position

 private:
  struct WreckView {       // camera position for the shot of a wreck
    float orbitAngle = 0;  // degrees around the wreck since the start of the shot
    bool isOverRoad = true;
    float hiddenTime = 0;              // how long the wreck has been hidden from the camera, in s
    engine::Vector3 offsetFromCar{0};  // from the wreck to the camera in the last frame
  };

  engine::Transform& Camera() const;  // the rendering camera
  engine::Transform& Car() const;     // the followed car, usually the player's

  // ---- each frame (SequenceCamera.cpp)
  void ApplyFieldOfView(const ScriptedSequence& sequence);
  void MoveToSequencePosition(const ScriptedSequence& sequence);
  void TurnToSequenceRotation(const ScriptedSequence& sequence);
  void LookAtCar(const ScriptedSequence& sequence);
  void AimBelowDriverNames();
  void RiseAndKeepAim(const ScriptedSequence& sequence, engine::Vector3 intendedPosition);

  // ---- positions for each kind of shot (SequenceCameraShots.cpp)
  engine::Vector3 PositionFor(const ScriptedSequence& sequence);
  engine::Vector3 PositionAheadOfBothCars(const ScriptedSequence& sequence);
  engine::Vector3 PositionBesideTarget(const ScriptedSequence& sequence);
  engine::Vector3 WreckPosition(const ScriptedSequence& sequence);
  engine::Vector3 WreckCameraPosition(const WreckView& view, engine::Vector3 position) const;

  // ---- obstacles (SequenceCameraObstacles.cpp)
  void KeepWreckInSight(const ScriptedSequence& sequence);
  engine::Vector3 FindUnobstructedPosition(
      const ScriptedSequence& sequence, const engine::Transform& car, engine::Vector3 intendedPosition);
  float BestAngleAround(const engine::Transform& car, engine::Vector3 intendedOffset, const ScriptedSequence& sequence) const;

  // ---- not used by any sequence yet
  void MoveBehindCar(const ScriptedSequence& sequence);
  void RestrictToChaseView(const ScriptedSequence& sequence);

  CarCamera& chaseCamera;
  bool isTargetBehind = false;  // whether the target was behind the player's car when a shot of both began
  WreckView wreckView;
  float avoidanceAngle = 0;      // degrees by which a shot has moved around its car to avoid obstacles
  float avoidanceSpeed = 0;      // degrees per second
  float riseOverTarget = 0;      // m by which the camera is raised above the car at which it looks
  float belowNamesProgress = 0;  // 0 to 1: how far the aim has moved to show the car below the drivers' names
};

}  // namespace KovraEngine
