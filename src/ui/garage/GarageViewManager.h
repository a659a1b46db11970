#pragma once
#include "ui/garage/GarageCarNode.h"
#include "ui/garage/GarageEnviroBase.h"

// The workshop: one car, and a camera that circles it, or looks at one of its parts. Angles, distance and lens ease towards where
// they are to be.
class GarageViewManager : public GarageEnviroBase {
 public:
  static constexpr float DistanceMin = 7, DistanceMax = 12;  // m, in landscape and in portrait

  using GarageEnviroBase::SetCar;
  void SetCar(engine::Ref<KovraEngine::Vehicles::Vehicle> car) override;
  const std::vector<engine::Ref<GarageCarNode>>& NodePoints() const { return nodePoints; }
  engine::Event<> cameraChangedCallback;  // in each frame in which the view moves

  // ---- pointers, passed on by the interface
  void OnDragStart();
  void OnDrag();
  void OnDragStop();

  // ---- where the camera looks
  void SetFocusPoint(engine::Ref<GarageCarNode> node);                         // none changes nothing
  void UnsetFocusPoint(bool animated);                                         // at the whole car again
  void SetPivotY(float y);                                                     // m, the height at which it looks at the whole car
  void SetPivotTargetInitialDeltaY(float y) { pivotTargetInitialDeltaY = y; }  // m that it comes down from at first
  void SetCameraUpgradeMode(bool active);                                      // from the side, or as usual
  void SetCameraPivot(engine::Vector3 angle);                                  // at once
  void UnlockCamera(bool unlock) { cameraLockedToRotation = !unlock; }         // moved by someone else meanwhile
  void PlaceCar(engine::Vector2 middle, bool glides);                          // as SetMiddle does, at once or by and by

  void AtCreation() override;
  void AtEnable() override;
  void AtDisable() override;
  void EachFrame() override;

 private:
  static float UsualDistance();
  void ResetCamera();
  void FindFocusPoints();
  float FittingDistance() const;
  void MoveNormalCamera(bool force);
  void TriggerResponse(bool) { targetDistance = UsualDistance(); }

  std::vector<engine::Ref<GarageCarNode>> nodePoints;
  float DefaultCameraHeight = 1, pivotTargetInitialDeltaY = 1;  // m
  engine::Vector3 cameraPivotPosition{0}, cameraPivotPositionTarget{0};
  engine::Vector3 cameraPivotAngle{0}, cameraPivotAngleTarget{0};  // degrees: pitch, yaw, roll
  engine::Vector2 middleTarget{0};                                 // where the car is to stand in the picture
  bool cameraLerpAngle = false;                                    // turns the shorter way round
  float cameraSpeedScale = .065f;                                  // share of the way in a sixtieth of a second
  float cameraDistance = 2, targetDistance = 2;                    // m
  float cameraFOV = 60, targetFOV = 60;                            // degrees
  bool cameraLockedToRotation = true;
  bool dragging = false, pinching = false;
  engine::Vector2 dragStart{0};  // pixels
  engine::Vector3 dragStartAngle{0};
  float lastPinchDiff = 0;
};
