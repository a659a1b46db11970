#pragma once
#include <vector>
#include "toolkit/framework/Transition.h"
#include "ui/garage/CameraGesture.h"
#include "ui/garage/GarageCarNode.h"
#include "ui/garage/GarageEnviroBase.h"

// The workshop: one car, and a camera that circles it, or looks at one of its parts. Angles, distance and field of view ease
// towards their targets.
class GarageViewManager : public GarageEnviroBase {
 public:
  using GarageEnviroBase::SetCar;
  void SetCar(engine::Ref<KovraEngine::Vehicles::Vehicle> car) override;
  const std::vector<engine::Ref<GarageCarNode>>& NodePoints() const { return nodePoints; }

  // ---- pointers, passed on by the interface
  void OnDragStart();
  void OnDrag();
  void OnDragStop();

  // ---- what the camera looks at
  void SetFocusPoint(engine::Ref<GarageCarNode> node);            // a part of the car; no-op for null
  void UnsetFocusPoint();                                         // the whole car again
  void SetPivotY(float y);                                        // height in m at which the camera looks at the whole car
  void MoveCarTo(engine::Vector2 offset, Transition transition);  // moves the car in the picture, as SetCarOffset does

  void AtCreation() override;
  void AtEnable() override;
  void AtDisable() override;
  void EachFrame() override;

  // ---- not used by the game yet
  engine::Event<> cameraChangedCallback;  // sent in each frame in which the view moves
  // Sets how much higher the camera starts when the car changes, in m.
  void SetPivotTargetInitialDeltaY(float y) { pivotTargetInitialDeltaY = y; }
  void SetCameraUpgradeMode(bool active);                               // true: from the side, false: the default view
  void SetCameraPivot(engine::Vector3 angle);                           // degrees: pitch, yaw; also zooms in; without animation
  void UnlockCamera(bool unlock) { cameraLockedToRotation = !unlock; }  // unlock: true lets other code move the camera

 private:
  void FindFocusPoints();

  // ---- the camera's targets
  static constexpr float DistanceMin = 7;   // m; default distance in landscape
  static constexpr float DistanceMax = 12;  // m; default distance in portrait
  static float DefaultDistance();
  float DistanceForCar() const;     // the target of cameraDistance
  float MinDistanceForCar() const;  // the distance from which the whole car is visible
  void TriggerResponse(bool /*isPortrait*/) { targetDistance = DefaultDistance(); }
  void EndShortestRotation();  // ends cameraLerpAngle

  // ---- the camera's movement
  void ResetCamera();
  void MoveNormalCamera();  // one step towards the targets
  void TurnCamera(float blend);
  void MoveCarTowardsTarget(float blend);
  void PlaceCamera();

  std::vector<engine::Ref<GarageCarNode>> nodePoints;
  float DefaultCameraHeight = 1;       // m; SetPivotY changes it
  float pivotTargetInitialDeltaY = 1;  // m

  // ---- current values, and the targets that they approach. ResetCamera sets them for each car.
  engine::Vector3 cameraPivotPosition{0};  // m: the point at which the camera looks
  engine::Vector3 cameraPivotPositionTarget{0};
  engine::Vector3 cameraPivotAngle{0};  // degrees: pitch, yaw, roll
  engine::Vector3 cameraPivotAngleTarget{0};
  float cameraDistance = 2;  // m
  float targetDistance = 2;  // distance for a short car; DistanceForCar adds to it for longer cars
  float cameraFOV = 60;      // degrees
  float targetFOV = 60;
  engine::Vector2 carOffsetTarget{0};  // the current value is CarOffset()

  // ---- how they approach them
  static constexpr float defaultSpeedScale = .065f;
  float cameraSpeedScale = defaultSpeedScale;  // fraction of the remaining distance per 1/60 s
  // True while the camera turns to a part, by the shorter way. Otherwise it turns by as many degrees as the player has dragged,
  // even if these are several full turns.
  bool cameraLerpAngle = false;
  bool cameraLockedToRotation = true;  // false while other code moves the camera

  CameraGesture gesture;
  engine::Vector3 dragStartAngle{0};  // degrees; the value of cameraPivotAngleTarget when the drag began
};
