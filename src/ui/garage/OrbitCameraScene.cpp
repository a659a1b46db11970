#include "ui/garage/OrbitCameraScene.h"
#include "engine/core/Frame.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"

using namespace engine;

static constexpr float minFovPortrait = 32, minFovLandscape = 24, maxFov = 61;  // fields of view, in degrees
static constexpr float maxPitch = 35;  // how far the player can raise the camera, in degrees

void OrbitCameraScene::AtCreation() {
  GarageEnviroBase::AtCreation();
  cameraPivotSpinCar = object->Child("CameraPivotSpinCar");
}

void OrbitCameraScene::SetCameraPositionAndRotation(Vector3 localPosition, Vector3 localAngles) {
  cameraInitialLocalPosition = localPosition;
  cameraAngle = localAngles;
}

void OrbitCameraScene::SetCameraFOV(float fov) {
  cameraInitialFOV = fov;
  cam->fieldOfView = fov;
  ForceCameraChanged();
}

void OrbitCameraScene::ResetCamera() {
  AttachCameraTo(cameraPivot);
  cam->object->Transform()->SetLocalPosition(cameraInitialLocalPosition * Vector3(1, 1, cameraDistanceScale));
  cameraTargetFOV = cameraInitialFOV;
  cameraCurrentFOV = cameraInitialFOV;
  cam->fieldOfView = cameraInitialFOV;
  cam->nearPlane = nearPlane;
  cameraSpinPivotAngle = cameraSpinPivotAngleTarget = Vector3Zero;
  cameraPivotSpinCar->Transform()->SetLocalEulerAngles(Vector3Zero);
  gesture.Cancel();
  ForceCameraChanged();
}

void OrbitCameraScene::ZoomInFrom(float fov) {
  ResetCamera();
  cameraCurrentFOV = fov;
  cam->fieldOfView = fov;
}

// ---- from car to car

void OrbitCameraScene::LookAt(Vector3 point, float distanceScale, Transition transition) {
  pivotTarget = point;
  cameraDistanceScale = distanceScale;
  ResetCamera();
  if (transition == Transition::Animated) return;
  pivotPoint = pivotTarget;
  MovePivot();
}

bool OrbitCameraScene::IsScrolling() const {
  constexpr float tolerance = .1f;  // m; the player needn't wait for the slow end of the movement
  return Differ(cameraPivot->Transform()->LocalPosition(), pivotTarget, tolerance);
}

void OrbitCameraScene::StepCamera() {
  UpdateSpin();
  MovePivot();
}

void OrbitCameraScene::MovePivot() {
  if (pivotPoint != pivotTarget) {
    constexpr float speed = 5;          // fraction of the remaining distance per s
    constexpr float tolerance = .005f;  // m
    pivotPoint = Lerp(pivotPoint, pivotTarget, Clamp01(Clock::delta * speed));
    if (!Differ(pivotPoint, pivotTarget, tolerance)) pivotPoint = pivotTarget;
    ForceCameraChanged();
  }
  cameraPivot->Transform()->SetLocalPosition(pivotPoint);
}

// ---- around the selected car

// Moves angles and field of view towards the values that the player has set.
void OrbitCameraScene::UpdateSpin() {
  const float blend = Clamp01(Clock::delta * 3.9f);
  if (Differ(cameraSpinPivotAngle, cameraSpinPivotAngleTarget, .005f)) {
    cameraSpinPivotAngle = Lerp(cameraSpinPivotAngle, cameraSpinPivotAngleTarget, blend);
    cameraPivotSpinCar->Transform()->SetLocalEulerAngles(cameraSpinPivotAngle);
    ForceCameraChanged();
  }
  if (Differ(cameraCurrentFOV, cameraTargetFOV, .001f)) {
    cameraCurrentFOV = Lerp(cameraCurrentFOV, cameraTargetFOV, blend);
    cam->fieldOfView = cameraCurrentFOV;
    ForceCameraChanged();
  }
}

void OrbitCameraScene::StartDrag(Ref<KovraEngine::Vehicles::Vehicle> car) {
  gesture.Start();
  dragStartAngle = cameraSpinPivotAngleTarget;
  cameraCurrentFOV = cam->fieldOfView;
  cameraTargetFOV = cam->fieldOfView;

  // The camera will circle the car's roof. A pivot that is in use already mustn't move.
  const bool isPivotInUse = cam->object->Parent() == cameraPivotSpinCar;
  if (gesture.IsTurning() && car && !isPivotInUse)
    cameraPivotSpinCar->Transform()->SetPosition(car->object->Transform()->TransformPoint(car->Data.collisionRoof));
}

void OrbitCameraScene::Drag() {
  if (gesture.IsZooming()) Zoom();
  if (gesture.IsTurning()) Turn();
}

void OrbitCameraScene::Zoom() {
  const float minFov = IsPortrait() ? minFovPortrait : minFovLandscape;
  cameraTargetFOV = Clamp(cameraTargetFOV + gesture.ConsumeZoom(), std::min(minFov, cameraInitialFOV), maxFov);
}

void OrbitCameraScene::Turn() {
  if (cam->object->Parent() != cameraPivotSpinCar) AttachCameraTo(cameraPivotSpinCar);
  const Vector2 dragAngles = gesture.Angles();
  cameraSpinPivotAngleTarget.y = dragStartAngle.y + dragAngles.x;
  cameraSpinPivotAngleTarget.x = Clamp(dragStartAngle.x + dragAngles.y, -maxPitch, 0);
  CenterWhileTurning(dragAngles.x);
}

// Moves the camera sideways until it stands in front of the car's centre: the further the finger, the faster.
void OrbitCameraScene::CenterWhileTurning(float dragAngle) {
  constexpr float degreesForFullSpeed = 15;  // drag angle at which the camera is fast enough to arrive within 1 s
  const float speed = std::abs(dragAngle / degreesForFullSpeed);
  const Ref<Transform> cameraTransform = cam->object->Transform();
  Vector3 position = cameraTransform->LocalPosition();
  position.x = Lerp(position.x, 0.f, Clamp01(speed * Clock::delta));
  if (!Differ(position, cameraTransform->LocalPosition(), .01f)) return;
  cameraTransform->SetLocalPosition(position);
  ForceCameraChanged();
}
