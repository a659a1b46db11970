#include "ui/garage/GarageViewManager.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"
#include "engine/input/Input.h"
#include "engine/physics/PhysicsQueries.h"
#include "engine/window/Screen.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"

using namespace engine;

REGISTER(GarageCarNode);
REGISTER(GarageViewManager);

static constexpr float speedScale = .065f, lateralOffset = -.2f;  // lateralOffset: m from the camera's pivot
static constexpr float defaultPitch = 5, defaultYaw = 150, initialYaw = 110, minPitch = 5, maxPitch = 28;  // degrees
static constexpr float minFov = 20, maxFov = 45, defaultFov = 30, margin = 1.08f;

void GarageCarNode::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(partType);
  FIELD(alphaDirection);
  FIELD(touchFocusDirection);
  FIELD(targetOnFocus);
  FIELD(zoomOnFocus);
  FIELD(handleIsUp);
}

void GarageCarNode::GoToSide(bool right) {
  if (std::exchange(isOnRight, right) == right) return;
  const Transform& carTransform = *object->Parent()->Transform();
  const Vector3 mirror(-1, 1, 1);
  focusPoint = carTransform.TransformPoint(carTransform.InverseTransformPoint(focusPoint) * mirror);
  alphaDirection *= mirror;
  touchFocusDirection *= mirror;
}

float GarageViewManager::DefaultDistance() {
  return ResponsiveOrientationTrigger::currentOrientIsPortrait() ? DistanceMax : DistanceMin;
}

void GarageViewManager::AtCreation() {
  GarageEnviroBase::AtCreation();
  nodePoints = object->All<GarageCarNode>(Reach::Below, true);
  cam->nearPlane = 1.74f;
}
void GarageViewManager::AtEnable() { ResponsiveOrientationTrigger::OnChanged.Add<&GarageViewManager::TriggerResponse>(this); }
void GarageViewManager::AtDisable() { ResponsiveOrientationTrigger::OnChanged.Remove<&GarageViewManager::TriggerResponse>(this); }

void GarageViewManager::SetCar(Ref<KovraEngine::Vehicles::Vehicle> car) {
  GarageEnviroBase::SetCar(car);
  if (!vehicle || vehicle != car) return;
  FindFocusPoints();
  ResetCamera();
}

// ---- the camera

// The camera starts from the side, higher and a little further away, and swings into place.
void GarageViewManager::ResetCamera() {
  UnsetFocusPoint(false);
  cameraPivotAngleTarget = {defaultPitch, defaultYaw, 0};
  cameraPivotAngle = {0, initialYaw, 0};
  cameraDistance = targetDistance + carSizeScale + 1;
  cameraPivotPosition = cameraPivotPositionTarget + Vector3(0, pivotTargetInitialDeltaY, 0);
  cameraFOV = minFov;
  targetFOV = defaultFov;
  MoveNormalCamera(true);
}

static bool Differ(Vector3 a, Vector3 b) { return glm::any(glm::greaterThan(glm::abs(a - b), Vector3(.01f))); }

// Returns the distance from which all corners of the car are within the picture, seen from the camera's target angle.
float GarageViewManager::DistanceToFitCar() const {
  if (!vehicle) return 0;
  const auto& corners = vehicle->Data.collisionCorners;
  const Quaternion toCamera = Inverse(Euler(0, cameraPivotAngleTarget.y, 0));
  const float halfWidth = std::tan(glm::radians(defaultFov) / 2) * cam->Aspect() * (1 - std::abs(carOffsetTarget.x)) / margin;
  float distance = 0;
  for (const Vector3& corner : corners) {
    const Vector3 cornerInView = toCamera * (corner - (corners[0] + corners[2]) / 2.f);
    distance = std::max(distance, std::abs(cornerInView.x) / halfWidth - cornerInView.z);
  }
  return distance;
}

void GarageViewManager::MoveNormalCamera(bool force) {
  const float defaultDistance = targetDistance + carSizeScale * (ResponsiveOrientationTrigger::currentOrientIsPortrait() ? 2 : 1);
  const float blend = Clamp01(cameraSpeedScale * 60 * Clock::delta), distance = std::max(defaultDistance, DistanceToFitCar());
  bool hasMoved = force;
  if (force || Differ(cameraPivotPosition, cameraPivotPositionTarget)) {
    cameraPivotPosition = Lerp(cameraPivotPosition, cameraPivotPositionTarget, blend);
    hasMoved = true;
    cameraPivot->Transform()->SetLocalPosition(cameraPivotPosition);
  }
  if (force || std::abs(cameraDistance - distance) > .001f) {
    cameraDistance = Lerp(cameraDistance, distance, blend);
    hasMoved = true;
    if (cameraLockedToRotation) cam->object->Transform()->SetLocalPosition({lateralOffset, 0, -cameraDistance});
  }
  if (force || Differ(cameraPivotAngle, cameraPivotAngleTarget)) {
    Vector3 &angle = cameraPivotAngle, &target = cameraPivotAngleTarget;
    angle = cameraLerpAngle ? Vector3(LerpAngle(angle.x, target.x, blend), LerpAngle(angle.y, target.y, blend), angle.z)
                            : Lerp(angle, target, blend);
    hasMoved = true;
    cameraPivot->Transform()->SetLocalEulerAngles(angle);
  }
  if (force || std::abs(cameraFOV - targetFOV) > .001f) {
    cameraFOV = Lerp(cameraFOV, targetFOV, blend);
    cam->fieldOfView = cameraFOV;
    hasMoved = true;
  }
  if (CarOffset() != carOffsetTarget) {
    const Vector2 remaining = carOffsetTarget - CarOffset();
    SetCarOffset(glm::length(remaining) < .0005f ? carOffsetTarget : CarOffset() + remaining * blend);
    hasMoved = true;
  }
  if (hasMoved) ForceCameraChanged();
  if (CameraChangedThisFrame()) cameraChangedCallback();
}

void GarageViewManager::EachFrame() {
  MoveNormalCamera(false);
  GarageEnviroBase::EachFrame();
}

// ---- pointers

static float ToSignedAngle(float angle) { return DeltaAngle(0, angle); }

void GarageViewManager::OnDragStart() {
  const int touches = ActiveTouches();
  if (touches == 2) {
    pinching = true;
    dragging = false;
    lastPinchDiff = PinchValue();
  }
  if (touches != 1) return;
  if (std::exchange(cameraLerpAngle, false)) cameraPivotAngle.y = cameraPivotAngleTarget.y = ToSignedAngle(cameraPivotAngle.y);
  dragging = true;
  pinching = false;
  dragStart = FingerPosition();
  dragStartAngle = cameraPivotAngleTarget;
}
void GarageViewManager::OnDrag() {
  if (dragging) {
    const Vector2 dragAngles = DragAngles(dragStart);
    cameraPivotAngleTarget.y = dragStartAngle.y + dragAngles.x;
    cameraPivotAngleTarget.x = Clamp(dragStartAngle.x - dragAngles.y, minPitch, maxPitch);
  } else if (pinching) {
    const float pinch = PinchValue();
    targetFOV = Clamp(targetFOV + (pinch - lastPinchDiff) / float(Screen::Height()) * pinchScale, minFov, maxFov);
    lastPinchDiff = pinch;
  }
}
void GarageViewManager::OnDragStop() {
  const int touches = ActiveTouches();
  if (touches == 0) dragging = pinching = false;
  else if (touches == 1 && std::exchange(pinching, false)) OnDragStart();  // the drag continues with the other finger
}

// ---- the camera's focus

void GarageViewManager::SetFocusPoint(Ref<GarageCarNode> node) {
  if (!node) return;
  cameraLerpAngle = true;
  cameraPivotAngleTarget = ToEuler(LookRotation(-node->touchFocusDirection));
  if (node->targetOnFocus) {
    cameraPivotPositionTarget = object->Transform()->InverseTransformPoint(node->focusPoint) * .75f;
    cameraPivotPositionTarget.y = DefaultCameraHeight;
  }
  if (node->zoomOnFocus) targetDistance = DefaultDistance();
}
void GarageViewManager::UnsetFocusPoint(bool animated) {
  cameraPivotAngle.y = cameraPivotAngleTarget.y = ToSignedAngle(cameraPivotAngle.y);
  cameraLerpAngle = false;
  targetDistance = DefaultDistance();
  cameraPivotPositionTarget = {0, DefaultCameraHeight, 0};
  if (!animated) cameraPivot->Transform()->SetLocalPosition(cameraPivotPosition = cameraPivotPositionTarget);
}
void GarageViewManager::MoveCarTo(Vector2 offset, bool animated) {
  carOffsetTarget = offset;
  if (!animated) SetCarOffset(offset);
}
void GarageViewManager::SetPivotY(float y) { DefaultCameraHeight = cameraPivotPositionTarget.y = y; }

void GarageViewManager::SetCameraUpgradeMode(bool active) {
  if (!active) UnsetFocusPoint(true);
  cameraLerpAngle = active;
  cameraSpeedScale = active ? .075f : speedScale;
  cameraPivotAngleTarget = active ? Vector3(0, 90, 0) : Vector3(defaultPitch, defaultYaw, 0);
  targetFOV = active ? 56 : defaultFov;
  targetDistance = active ? 8.71f : DistanceMax;
  if (active) cameraPivotPositionTarget = {0, 2.65f, 0};
}
void GarageViewManager::SetCameraPivot(Vector3 angle) {
  cameraPivotAngle = cameraPivotAngleTarget = {angle.x, angle.y, 0};
  cameraFOV = targetFOV = minFov;
  cameraPivot->Transform()->SetLocalEulerAngles(cameraPivotAngle);
  cam->fieldOfView = cameraFOV;
}

// Finds the focus point of each part: where a ray that comes from outside hits the car's surface.
void GarageViewManager::FindFocusPoints() {
  const Ref<MeshCollider> collider = vehicle->MeshCollider;
  for (const Ref<GarageCarNode>& node : nodePoints) {
    node->GoToSide(false);
    const Transform& nodeTransform = *node->object->Transform();
    const RaycastHit hit = collider
        ? collider->Raycast(nodeTransform.Position() + nodeTransform.Forward() * 3.f, -nodeTransform.Forward(), 3)
        : RaycastHit();
    node->focusPoint = hit ? hit.point : collider ? nodeTransform.Position() : object->Transform()->Position();
  }
}
