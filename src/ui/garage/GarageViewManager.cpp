#include "ui/garage/GarageViewManager.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"
#include "engine/physics/PhysicsQueries.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"

using namespace engine;

REGISTER(GarageViewManager);

// The camera's angles around the car, in degrees. Pitch: 0 is level, positive angles look down. Yaw: 0 shows the car's rear, 90 its
// left side, 180 its front.
static constexpr float defaultPitch = 5;
static constexpr float minPitch = 5;
static constexpr float maxPitch = 28;
static constexpr float defaultYaw = 150;
static constexpr float initialYaw = 110;  // for a new car

// Vertical fields of view, in degrees
static constexpr float defaultFov = 30;
static constexpr float minFov = 20;
static constexpr float maxFov = 45;

void GarageViewManager::AtCreation() {
  GarageEnviroBase::AtCreation();
  nodePoints = object->All<GarageCarNode>(Scope::Descendants, Inactive::Include);
  cam->nearPlane = nearPlane;
}

void GarageViewManager::AtEnable() { ResponsiveOrientationTrigger::OnChanged.Add<&GarageViewManager::TriggerResponse>(this); }
void GarageViewManager::AtDisable() { ResponsiveOrientationTrigger::OnChanged.Remove<&GarageViewManager::TriggerResponse>(this); }

void GarageViewManager::SetCar(Ref<KovraEngine::Vehicles::Vehicle> car) {
  GarageEnviroBase::SetCar(car);
  if (!vehicle || vehicle != car) return;
  FindFocusPoints();
  ResetCamera();
}

// Returns where a ray from outside to the node, which lies within the car, hits the car's surface.
static Vector3 SurfaceAt(const Transform& node, const MeshCollider& car) {
  constexpr float rayLength = 3;  // m; starts outside of any car
  const Vector3 outwards = node.Forward();
  const RaycastHit hit = car.Raycast(node.Position() + outwards * rayLength, -outwards, rayLength);
  return hit ? hit.point : node.Position();
}

void GarageViewManager::FindFocusPoints() {
  const Ref<MeshCollider> collider = vehicle->MeshCollider;  // null for a car without a body
  for (const Ref<GarageCarNode>& node : nodePoints)
    node->SetFocusPoint(collider ? SurfaceAt(*node->object->Transform(), *collider) : object->Transform()->Position());
}

// ---- the camera's targets

float GarageViewManager::DefaultDistance() { return IsPortrait() ? DistanceMax : DistanceMin; }

// Returns a larger distance for long cars, and at least so large that the car isn't cut off.
float GarageViewManager::DistanceForCar() const {
  const float sizeFactor = IsPortrait() ? 2 : 1;  // in portrait, long cars need more room
  return std::max(targetDistance + carSizeScale * sizeFactor, MinDistanceForCar());
}

// Returns the distance from which all corners of the car are within the picture, seen from the camera's target angle.
// The picture gets wider with the distance. From the distance d, a corner that lies x to the right of the car's centre, and z
// beyond it, is visible if |x| <= (d + z) * halfWidth. So the distance has to be at least |x| / halfWidth - z.
float GarageViewManager::MinDistanceForCar() const {
  if (!vehicle) return 0;
  constexpr float carMargin = 1.08f;  // leaves some space beside the car
  const auto& corners = vehicle->Data.collisionCorners;
  const Quaternion toCamera = Inverse(Euler(0, cameraPivotAngleTarget.y, 0));
  const float pictureHalfWidth = std::tan(glm::radians(defaultFov) / 2) * cam->Aspect();  // m, at a distance of 1 m
  // Width between the car's centre and the nearer edge of the picture, also at a distance of 1 m
  const float halfWidth = pictureHalfWidth * (1 - std::abs(carOffsetTarget.x)) / carMargin;
  const Vector3 center = (corners[0] + corners[2]) / 2.f;
  float distance = 0;
  for (const Vector3& corner : corners) {
    const Vector3 cornerInView = toCamera * (corner - center);
    distance = std::max(distance, std::abs(cornerInView.x) / halfWidth - cornerInView.z);
  }
  return distance;
}

// ---- the camera's movement

// The camera starts from the side, higher and a little further away, and swings into place.
void GarageViewManager::ResetCamera() {
  constexpr float extraDistance = 1;  // m
  UnsetFocusPoint();
  cameraPivotAngleTarget = {defaultPitch, defaultYaw, 0};
  cameraPivotAngle = {0, initialYaw, 0};
  cameraDistance = targetDistance + carSizeScale + extraDistance;
  cameraPivotPosition = cameraPivotPositionTarget + Vector3(0, pivotTargetInitialDeltaY, 0);
  cameraFOV = minFov;
  targetFOV = defaultFov;
  MoveNormalCamera();
}

void GarageViewManager::MoveNormalCamera() {
  const float blend = Clamp01(cameraSpeedScale * 60 * Clock::delta);
  const auto approach = [&](auto& value, const auto& target, float tolerance) {
    if (!Differ(value, target, tolerance)) return;
    value = Lerp(value, target, blend);
    ForceCameraChanged();
  };
  approach(cameraPivotPosition, cameraPivotPositionTarget, /*tolerance=*/.01f);
  approach(cameraDistance, DistanceForCar(), /*tolerance=*/.001f);
  approach(cameraFOV, targetFOV, /*tolerance=*/.001f);
  TurnCamera(blend);
  if (CarOffset() != carOffsetTarget) MoveCarTowardsTarget(blend);
  PlaceCamera();
  if (CameraChangedThisFrame()) cameraChangedCallback();
}

void GarageViewManager::TurnCamera(float blend) {
  Vector3& angle = cameraPivotAngle;
  const Vector3& target = cameraPivotAngleTarget;
  constexpr float tolerance = .01f;  // degrees
  if (!Differ(angle, target, tolerance)) return;
  if (cameraLerpAngle) angle = {LerpAngle(angle.x, target.x, blend), LerpAngle(angle.y, target.y, blend), angle.z};
  else angle = Lerp(angle, target, blend);
  ForceCameraChanged();
}

void GarageViewManager::MoveCarTowardsTarget(float blend) {
  const Vector2 remaining = carOffsetTarget - CarOffset();
  const bool hasArrived = glm::length(remaining) < .0005f;
  SetCarOffset(hasArrived ? carOffsetTarget : CarOffset() + remaining * blend);
}

// Applies the current values to the camera, and to the pivot on which it turns.
void GarageViewManager::PlaceCamera() {
  constexpr float lateralOffset = -.2f;  // m by which the camera stands to the left of its pivot
  cameraPivot->Transform()->SetLocalPosition(cameraPivotPosition);
  cameraPivot->Transform()->SetLocalEulerAngles(cameraPivotAngle);
  if (cameraLockedToRotation) cam->object->Transform()->SetLocalPosition({lateralOffset, 0, -cameraDistance});
  cam->fieldOfView = cameraFOV;
}

void GarageViewManager::EachFrame() {
  MoveNormalCamera();
  GarageEnviroBase::EachFrame();
}

// ---- pointers

void GarageViewManager::OnDragStart() {
  gesture.Start();
  if (!gesture.IsTurning()) return;
  if (cameraLerpAngle) EndShortestRotation();
  dragStartAngle = cameraPivotAngleTarget;
}

void GarageViewManager::OnDrag() {
  if (gesture.IsTurning()) {
    const Vector2 dragAngles = gesture.Angles();
    cameraPivotAngleTarget.y = dragStartAngle.y + dragAngles.x;
    cameraPivotAngleTarget.x = Clamp(dragStartAngle.x - dragAngles.y, minPitch, maxPitch);
  } else if (gesture.IsZooming()) {
    targetFOV = Clamp(targetFOV + gesture.ConsumeZoom(), minFov, maxFov);
  }
}

void GarageViewManager::OnDragStop() {
  if (gesture.Stop()) OnDragStart();  // the drag continues with the other finger
}

// ---- what the camera looks at

void GarageViewManager::SetFocusPoint(Ref<GarageCarNode> node) {
  if (!node) return;
  cameraLerpAngle = true;
  cameraPivotAngleTarget = ToEuler(LookRotation(-node->touchFocusDirection));
  if (node->targetOnFocus) {
    constexpr float wayToPart = .75f;  // the camera looks at a point this far along the way from the car's centre to the part
    cameraPivotPositionTarget = object->Transform()->InverseTransformPoint(node->FocusPoint()) * wayToPart;
    cameraPivotPositionTarget.y = DefaultCameraHeight;
  }
  if (node->zoomOnFocus) targetDistance = DefaultDistance();
}

// Keeps the camera's current yaw, normalised to -180 to 180 degrees. Afterwards, the yaw no longer takes the shortest way round, so
// that the player can turn the car more than once.
void GarageViewManager::EndShortestRotation() {
  cameraPivotAngle.y = DeltaAngle(0, cameraPivotAngle.y);
  cameraPivotAngleTarget.y = cameraPivotAngle.y;
  cameraLerpAngle = false;
}

void GarageViewManager::UnsetFocusPoint() {
  EndShortestRotation();
  targetDistance = DefaultDistance();
  cameraPivotPositionTarget = {0, DefaultCameraHeight, 0};
}

void GarageViewManager::MoveCarTo(Vector2 offset, Transition transition) {
  carOffsetTarget = offset;
  if (transition == Transition::Instant) SetCarOffset(offset);
}

void GarageViewManager::SetPivotY(float y) {
  DefaultCameraHeight = y;
  cameraPivotPositionTarget.y = y;
}

// ---- not called by the game yet

void GarageViewManager::SetCameraUpgradeMode(bool active) {
  if (active) {
    cameraLerpAngle = true;
    cameraSpeedScale = .075f;
    cameraPivotPositionTarget = {0, /*height=*/2.65f, 0};
    cameraPivotAngleTarget = {0, /*yaw=*/90, 0};
    targetDistance = 8.71f;
    targetFOV = 56;
  } else {
    UnsetFocusPoint();
    cameraSpeedScale = defaultSpeedScale;
    cameraPivotAngleTarget = {defaultPitch, defaultYaw, 0};
    targetDistance = DistanceMax;  // further away than usual in landscape
    targetFOV = defaultFov;
  }
}

void GarageViewManager::SetCameraPivot(Vector3 angle) {
  cameraPivotAngle = {angle.x, angle.y, 0};
  cameraPivotAngleTarget = cameraPivotAngle;
  cameraFOV = minFov;
  targetFOV = minFov;
  PlaceCamera();
}
