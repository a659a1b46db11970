#include "ui/garage/OrbitCameraScene.h"
#include "engine/core/Frame.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"

using namespace engine;

void OrbitCameraScene::AtCreation() {
  GarageEnviroBase::AtCreation();
  cameraPivotSpinCar = object->Child("CameraPivotSpinCar");
}

void OrbitCameraScene::SetCameraPositionAndRotation(Vector3 localPosition, Vector3 localAngles) {
  cameraInitialLocalPosition = localPosition;
  cameraAngle = localAngles;
}

void OrbitCameraScene::ResetCamera() {
  AttachCameraTo(cameraPivot);
  const Vector3 scale(1, 1, cameraDistanceScale);  // changes only the distance, not the height
  cam->object->Transform()->SetLocalPosition(cameraInitialLocalPosition * scale);
  cam->nearPlane = nearPlane;
  SetCurrentFOV(cameraInitialFOV);
  cameraTargetFOV = cameraInitialFOV;

  cameraSpinPivotAngle = Vector3Zero;
  cameraSpinPivotAngleTarget = Vector3Zero;
  cameraPivotSpinCar->Transform()->SetLocalEulerAngles(Vector3Zero);
  gesture.Cancel();
  ForceCameraChanged();
}

void OrbitCameraScene::SetCurrentFOV(float fov) {
  cameraCurrentFOV = fov;
  cam->fieldOfView = fov;
}

void OrbitCameraScene::ZoomInFrom(float fov) {
  ResetCamera();
  SetCurrentFOV(fov);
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
  constexpr float speed = 3.9f;                                  // fraction of the remaining way per s
  constexpr float angleTolerance = .005f, fovTolerance = .001f;  // degrees
  const float blend = Clamp01(Clock::delta * speed);
  if (Differ(cameraSpinPivotAngle, cameraSpinPivotAngleTarget, angleTolerance)) {
    cameraSpinPivotAngle = Lerp(cameraSpinPivotAngle, cameraSpinPivotAngleTarget, blend);
    cameraPivotSpinCar->Transform()->SetLocalEulerAngles(cameraSpinPivotAngle);
    ForceCameraChanged();
  }
  if (Differ(cameraCurrentFOV, cameraTargetFOV, fovTolerance)) {
    SetCurrentFOV(Lerp(cameraCurrentFOV, cameraTargetFOV, blend));
    ForceCameraChanged();
  }
}

void OrbitCameraScene::StartDrag(Ref<KovraEngine::Vehicles::Vehicle> car) {
  gesture.Start();
  dragStartAngle = cameraSpinPivotAngleTarget;
  cameraTargetFOV = cameraCurrentFOV;  // stops a zoom that is still easing
  if (gesture.IsTurning() && car) PlaceSpinPivot(*car);
}

// Places the pivot on the car's roof, unless the camera hangs on it already: the picture would jump.
void OrbitCameraScene::PlaceSpinPivot(const KovraEngine::Vehicles::Vehicle& car) {
  if (IsOnSpinPivot()) return;
  cameraPivotSpinCar->Transform()->SetPosition(car.object->Transform()->TransformPoint(car.Data.collisionRoof));
}

void OrbitCameraScene::Drag() {
  if (gesture.IsZooming()) Zoom();
  if (gesture.IsTurning()) Turn();
}

void OrbitCameraScene::Zoom() {
  constexpr float maxFov = 61;  // fields of view in degrees
  const float usualMinFov = IsPortrait() ? 32 : 24;
  const float minFov = std::min(usualMinFov, cameraInitialFOV);  // a scene may start closer to the car than players can zoom
  cameraTargetFOV = Clamp(cameraTargetFOV + gesture.ConsumeZoom(), minFov, maxFov);
}

void OrbitCameraScene::Turn() {
  constexpr float maxPitch = 35;  // how far the player can raise the camera, in degrees
  if (!IsOnSpinPivot()) AttachCameraTo(cameraPivotSpinCar);
  const Vector2 dragAngles = gesture.Angles();
  cameraSpinPivotAngleTarget.y = dragStartAngle.y + dragAngles.x;
  cameraSpinPivotAngleTarget.x = Clamp(dragStartAngle.x + dragAngles.y, -maxPitch, 0);
  CenterWhileTurning(dragAngles.x);
}

// While the player turns the camera, it also moves sideways until the car is in the middle. The further the finger has moved, the
// faster.
void OrbitCameraScene::CenterWhileTurning(float dragAngle) {
  const float speed = std::abs(dragAngle / 15);  // fraction of the remaining distance per s: 1 after a drag of 15 degrees
  const Ref<Transform> cameraTransform = cam->object->Transform();
  Vector3 position = cameraTransform->LocalPosition();
  position.x = Lerp(position.x, 0.f, Clamp01(speed * Clock::delta));
  constexpr float minMovement = .01f;  // m
  if (!Differ(position, cameraTransform->LocalPosition(), minMovement)) return;
  cameraTransform->SetLocalPosition(position);
  ForceCameraChanged();
}
