#include "ui/garage/GarageViewManager.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"
#include "engine/physics/PhysicsQueries.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"

using namespace engine;

REGISTER(GarageViewManager);

static constexpr float lateralOffset = -.2f;                           // m by which the camera stands to the left of its pivot
static constexpr float defaultPitch = 5, minPitch = 5, maxPitch = 28;  // degrees
static constexpr float defaultYaw = 150, initialYaw = 110;             // degrees
static constexpr float defaultFov = 30, minFov = 20, maxFov = 45;      // fields of view, in degrees
static constexpr float carMargin = 1.08f;                              // leaves some space beside the car
static constexpr float initialExtraDistance = 1;                       // m; the camera approaches each new car

float GarageViewManager::DefaultDistance() { return IsPortrait() ? DistanceMax : DistanceMin; }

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

// Finds the focus point of each part: where a ray from outside hits the car's surface.
void GarageViewManager::FindFocusPoints() {
  const Ref<MeshCollider> collider = vehicle->MeshCollider;
  for (const Ref<GarageCarNode>& node : nodePoints) {
    if (!collider) {
      node->SetFocusPoint(object->Transform()->Position());
      continue;
    }
    constexpr float rayLength = 3;  // m, from outside of any car to the node within it
    const Vector3 position = node->object->Transform()->Position();
    const Vector3 outwards = node->object->Transform()->Forward();
    const RaycastHit hit = collider->Raycast(position + outwards * rayLength, -outwards, rayLength);
    node->SetFocusPoint(hit ? hit.point : position);
  }
}

// ---- the camera

// The camera starts from the side, higher and a little further away, and swings into place.
void GarageViewManager::ResetCamera() {
  UnsetFocusPoint(Transition::Instant);
  cameraPivotAngleTarget = {defaultPitch, defaultYaw, 0};
  cameraPivotAngle = {0, initialYaw, 0};
  cameraDistance = targetDistance + carSizeScale + initialExtraDistance;
  cameraPivotPosition = cameraPivotPositionTarget + Vector3(0, pivotTargetInitialDeltaY, 0);
  cameraFOV = minFov;
  targetFOV = defaultFov;
  MoveNormalCamera(/*force=*/true);
}

// Returns the distance from which all corners of the car are within the picture, seen from the camera's target angle.
// The picture gets wider with the distance. From the distance d, a corner that lies x beside the car's centre, and z behind it, is
// visible if |x| <= (d + z) * halfWidth. So the distance has to be at least |x| / halfWidth - z.
float GarageViewManager::DistanceToFitCar() const {
  if (!vehicle) return 0;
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

// Returns the distance that the camera approaches: larger for long cars, and at least so large that the car isn't cut off.
float GarageViewManager::TargetDistance() const {
  const float sizeFactor = IsPortrait() ? 2 : 1;  // in portrait, long cars need more room
  return std::max(targetDistance + carSizeScale * sizeFactor, DistanceToFitCar());
}

void GarageViewManager::MoveNormalCamera(bool force) {
  const float blend = Clamp01(cameraSpeedScale * 60 * Clock::delta);
  const auto approach = [&](auto& value, const auto& target, float tolerance) {  // returns true if the value has changed
    if (!force && !Differ(value, target, tolerance)) return false;
    value = Lerp(value, target, blend);
    ForceCameraChanged();
    return true;
  };
  const bool hasPivotMoved = approach(cameraPivotPosition, cameraPivotPositionTarget, .01f);
  const bool hasDistanceChanged = approach(cameraDistance, TargetDistance(), .001f);
  const bool hasFovChanged = approach(cameraFOV, targetFOV, .001f);
  if (hasPivotMoved) cameraPivot->Transform()->SetLocalPosition(cameraPivotPosition);
  if (hasDistanceChanged && cameraLockedToRotation) cam->object->Transform()->SetLocalPosition({lateralOffset, 0, -cameraDistance});
  if (hasFovChanged) cam->fieldOfView = cameraFOV;

  if (force || Differ(cameraPivotAngle, cameraPivotAngleTarget, .01f)) RotateCamera(blend);
  if (CarOffset() != carOffsetTarget) MoveCarTowardsTarget(blend);
  if (CameraChangedThisFrame()) cameraChangedCallback();
}

void GarageViewManager::RotateCamera(float blend) {
  Vector3& angle = cameraPivotAngle;
  const Vector3& target = cameraPivotAngleTarget;
  if (cameraLerpAngle) angle = {LerpAngle(angle.x, target.x, blend), LerpAngle(angle.y, target.y, blend), angle.z};
  else angle = Lerp(angle, target, blend);
  cameraPivot->Transform()->SetLocalEulerAngles(angle);
  ForceCameraChanged();
}

void GarageViewManager::MoveCarTowardsTarget(float blend) {
  const Vector2 remaining = carOffsetTarget - CarOffset();
  const bool hasArrived = glm::length(remaining) < .0005f;
  SetCarOffset(hasArrived ? carOffsetTarget : CarOffset() + remaining * blend);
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

// ---- the camera's focus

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

void GarageViewManager::UnsetFocusPoint(Transition transition) {
  EndShortestRotation();
  targetDistance = DefaultDistance();
  cameraPivotPositionTarget = {0, DefaultCameraHeight, 0};
  if (transition == Transition::Animated) return;
  cameraPivotPosition = cameraPivotPositionTarget;
  cameraPivot->Transform()->SetLocalPosition(cameraPivotPosition);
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

// The view of an upgrade, from the side
static constexpr float upgradeHeight = 2.65f, upgradeDistance = 8.71f;  // m
static constexpr float upgradeYaw = 90, upgradeFov = 56;                // degrees
static constexpr float upgradeSpeedScale = .075f;                       // see cameraSpeedScale

void GarageViewManager::SetCameraUpgradeMode(bool active) {
  if (active) {
    cameraLerpAngle = true;
    cameraSpeedScale = upgradeSpeedScale;
    cameraPivotPositionTarget = {0, upgradeHeight, 0};
    cameraPivotAngleTarget = {0, upgradeYaw, 0};
    targetDistance = upgradeDistance;
    targetFOV = upgradeFov;
  } else {
    UnsetFocusPoint(Transition::Animated);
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
  cameraPivot->Transform()->SetLocalEulerAngles(cameraPivotAngle);
  cam->fieldOfView = cameraFOV;
}
