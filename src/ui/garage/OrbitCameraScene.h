#pragma once
#include "toolkit/framework/Transition.h"
#include "ui/garage/CameraGesture.h"
#include "ui/garage/GarageEnviroBase.h"

// A scene whose camera moves from car to car, and circles the selected one while the player drags. Positions in m, angles in
// degrees.
class OrbitCameraScene : public GarageEnviroBase {
 public:
  // Sets the default position, which the next ResetCamera applies, and the angles, which apply from the next picture on. Both are
  // relative to cameraPivot.
  void SetCameraPositionAndRotation(engine::Vector3 localPosition, engine::Vector3 localAngles);
  void SetCameraFOV(float fov);
  void ResetCamera();        // moves the camera back to its default position, relative to its pivot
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
  void MovePivot();
  void UpdateSpin();
  void Zoom();
  void Turn();
  void CenterWhileTurning(float dragAngle);
  void AttachCameraTo(engine::Ref<engine::SceneObject> pivot) { cam->object->SetParent(pivot); }

  // ---- position
  engine::Vector3 pivotTarget{0};  // the point at which the camera shall look
  engine::Vector3 pivotPoint{0};   // the point at which it looks now
  engine::Vector3 cameraInitialLocalPosition{0};
  float cameraDistanceScale = 1;

  // ---- field of view
  float cameraInitialFOV = 40;
  float cameraCurrentFOV = 40;
  float cameraTargetFOV = 40;

  // ---- how the player has turned the camera
  engine::Ref<engine::SceneObject> cameraPivotSpinCar;  // replaces cameraPivot as the camera's parent once the player turns it
  engine::Vector3 cameraSpinPivotAngle{0};
  engine::Vector3 cameraSpinPivotAngleTarget{0};
  engine::Vector3 dragStartAngle{0};
  CameraGesture gesture;
};
