#pragma once
#include "toolkit/framework/Transition.h"
#include "ui/garage/CameraGesture.h"
#include "ui/garage/GarageEnviroBase.h"

// A scene whose camera moves from car to car, and circles the selected one while the player drags. Positions in m, angles in
// degrees. The camera hangs on one of two pivots:
//   cameraPivot          moves from car to car
//   cameraPivotSpinCar   stands on the roof of the selected car, and turns the camera once the player has dragged
class OrbitCameraScene : public GarageEnviroBase {
 public:
  // ---- the default view; call ResetCamera after changing it
  void SetCameraPositionAndRotation(engine::Vector3 localPosition, engine::Vector3 localAngles);  // relative to cameraPivot
  void SetCameraFOV(float fov) { cameraInitialFOV = fov; }
  void ResetCamera();

  bool IsScrolling() const;  // true while the camera moves to another car
  void AtCreation() override;

 protected:
  // Moves the camera to a car. distanceScale: factor of its distance, for a car that would exceed the picture.
  void LookAt(engine::Vector3 point, float distanceScale, Transition transition);
  void ZoomInFrom(float fov);  // jumps to this field of view, and eases back to the default one
  void StepCamera();           // moves the camera on towards its target; to be called in each frame

  // ---- the player's fingers
  bool IsDragged() const { return gesture.IsActive(); }
  void StartDrag(engine::Ref<KovraEngine::Vehicles::Vehicle> car);  // null if no car is loaded
  void Drag();
  bool StopDrag() { return gesture.Stop(); }  // true if a finger remains, with which StartDrag has to be called again

 private:
  void AttachCameraTo(engine::Ref<engine::SceneObject> pivot) { cam->object->SetParent(pivot); }

  // ---- from car to car
  void MovePivot();
  engine::Vector3 pivotPoint{0};   // position of cameraPivot
  engine::Vector3 pivotTarget{0};  // the position to which it moves
  engine::Vector3 cameraInitialLocalPosition{0};
  float cameraDistanceScale = 1;

  // ---- around the selected car
  bool IsOnSpinPivot() const { return cam->object->Parent() == cameraPivotSpinCar; }
  void UpdateSpin();
  void PlaceSpinPivot(const KovraEngine::Vehicles::Vehicle& car);
  void Turn();
  void CenterWhileTurning(float dragAngle);
  engine::Ref<engine::SceneObject> cameraPivotSpinCar;
  engine::Vector3 cameraSpinPivotAngle{0};
  engine::Vector3 cameraSpinPivotAngleTarget{0};
  CameraGesture gesture;
  engine::Vector3 dragStartAngle{0};  // the value of cameraSpinPivotAngleTarget when the drag began

  // ---- field of view
  void Zoom();
  void SetCurrentFOV(float fov);
  float cameraInitialFOV = 40;
  float cameraCurrentFOV = 40;
  float cameraTargetFOV = 40;
};
