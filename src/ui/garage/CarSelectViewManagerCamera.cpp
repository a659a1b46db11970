/*
 * Moves the showroom's camera and the signs and buttons that go with it. The drag handlers store
 * target values, and EachFrame blends the present angles, field of view and pivot towards them,
 * calling ForceCameraChanged when a step changes the picture. After ResetCamera the camera hangs
 * on cameraPivot; once the player turns the car, it hangs on cameraPivotSpinCar. While the
 * workshop is open, drags go to customizeGarageView and the blending here rests. OnDragStart has
 * to come before OnDrag, as it records the angle from which Turn counts.
 */
#include "engine/core/Frame.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"
#include "toolkit/widgets/KovraButton.h"
#include "ui/garage/CarSelectViewManager.h"
#include "ui/garage/GarageViewManager.h"

using namespace engine;

static constexpr float minFovPortrait = 32, minFovLandscape = 24, maxFov = 61;  // fields of view, in degrees
static constexpr float maxPitch = 35;                                           // degrees by which the player can raise the camera

void CarSelectViewManager::SetRenderTextureTarget(Ref<RenderTexture> texture) {
  renderTextureTarget = texture;
  cam->target = texture;
  if (inCustomizationMode) customizeGarageView->Camera()->target = texture;
  ForceCameraChanged();
  if (customizeGarageView) customizeGarageView->ForceCameraChanged();
}

// The sign comes last because it copies the camera's rotation, which UpdateSpin may just have
// changed. At alpha 0 its object is inactive and can be left alone.
void CarSelectViewManager::EachFrame() {
  if (!autoUpdate || !setupComplete || inCustomizationMode) return;
  UpdateSpin();
  MovePivot();
  if (indicatorAlpha > 0)  // the sign always faces the camera
    carNotDriveableIndicator->Transform()->SetRotation(cam->object->Transform()->Rotation());
}

// ---- camera position

void CarSelectViewManager::SetCarPositioning(Vector3 spacing, Vector3 angles) {
  carSpacing = spacing;
  carRotation = angles;
}

// Only stores the values. The position takes effect in ResetCamera.
void CarSelectViewManager::SetCameraPositionAndRotation(Vector3 localPosition, Vector3 localAngles) {
  cameraInitialLocalPosition = localPosition;
  cameraAngle = localAngles;
}

// Changes the camera at once but leaves cameraCurrentFOV and cameraTargetFOV alone. ResetCamera or
// the next OnDragStart brings them into line.
void CarSelectViewManager::SetCameraFOV(float fov) {
  cameraInitialFOV = fov;
  cam->fieldOfView = fov;
  ForceCameraChanged();
}

void CarSelectViewManager::AttachCameraTo(Ref<SceneObject> pivot) { cam->object->SetParent(pivot); }

void CarSelectViewManager::ResetCamera() {
  AttachCameraTo(cameraPivot);
  // Has to follow the change of parent, since a local position counts from the parent. Only the
  // distance is scaled: z = -5 with a scale of 1.2 becomes -6.
  cam->object->Transform()->SetLocalPosition(cameraInitialLocalPosition * Vector3(1, 1, cameraDistanceScale));
  cameraTargetFOV = cameraInitialFOV;
  cameraCurrentFOV = cameraInitialFOV;
  cam->fieldOfView = cameraInitialFOV;
  cam->nearPlane = nearPlane;
  // Value and target are cleared together, otherwise UpdateSpin would turn the camera back towards
  // the old target.
  cameraSpinPivotAngle = cameraSpinPivotAngleTarget = Vector3Zero;
  cameraPivotSpinCar->Transform()->SetLocalEulerAngles(Vector3Zero);
  gesture.Cancel();
  ForceCameraChanged();
}

// Compares with the intermediate target that MovePivot advances, not with the final pivotTarget.
bool CarSelectViewManager::IsScrolling() const {
  return Differ(cameraPivot->Transform()->LocalPosition(), pivotTargetCurrent, .1f);
}

// Moves the point at which the camera looks towards the selected car.
void CarSelectViewManager::MovePivot() {
  // Two blends in a row give a soft start: the intermediate target follows pivotTarget, and the
  // pivot follows the intermediate target five times as fast. On the way from 0 to 4.5, a first
  // frame of .02 s moves the target to .09 and the pivot to .009. Clamp01 keeps a long frame from
  // overshooting.
  pivotTargetCurrent = Lerp(pivotTargetCurrent, pivotTarget, Clamp01(Clock::delta));
  if (pivotPoint != pivotTargetCurrent) {
    pivotPoint = Lerp(pivotPoint, pivotTargetCurrent, Clamp01(Clock::delta * 5));
    // Blending alone would only creep closer, so the last bit is skipped and the camera can come
    // to rest.
    if (!Differ(pivotPoint, pivotTargetCurrent, .005f)) pivotPoint = pivotTargetCurrent;
    ForceCameraChanged();
  }
  cameraPivot->Transform()->SetLocalPosition(pivotPoint);
}

// Moves angles and field of view towards the values that the player has set.
void CarSelectViewManager::UpdateSpin() {
  // A frame of .02 s closes 7.8% of the gap, so 10 degrees shrink to 9.22.
  const float blend = Clamp01(Clock::delta * 3.9f);
  if (Differ(cameraSpinPivotAngle, cameraSpinPivotAngleTarget, .005f)) {
    cameraSpinPivotAngle = Lerp(cameraSpinPivotAngle, cameraSpinPivotAngleTarget, blend);
    cameraPivotSpinCar->Transform()->SetLocalEulerAngles(cameraSpinPivotAngle);
    ForceCameraChanged();
  }
  if (std::abs(cameraCurrentFOV - cameraTargetFOV) > .001f) {
    cameraCurrentFOV = Lerp(cameraCurrentFOV, cameraTargetFOV, blend);
    cam->fieldOfView = cameraCurrentFOV;
    ForceCameraChanged();
  }
}

// Without a loaded car the result is the zero vector, which a caller can't tell from a real
// position.
Vector3 CarSelectViewManager::GetCurrentVehicleScreenPosition(Vector3 worldOffset) const {
  const auto car = GetCurrentVehicle();
  return car ? cam->WorldToScreen(car->CenterWorld() + worldOffset) : Vector3Zero;
}

// ---- pointers

void CarSelectViewManager::OnDragStart() {
  if (!object->IsActive() || !respondToInput) return;
  if (inCustomizationMode) return customizeGarageView->OnDragStart();
  // Only the first finger saves the sign's state. A second one would find the sign hidden already
  // and save that, and it wouldn't return after the drag.
  if (!gesture.IsActive()) {
    indicatorWasVisible = indicatorVisible;
    if (indicatorWasVisible) SetCarNotDriveableIndicatorVisible(false, Transition::Animated);
  }
  gesture.Start();
  // Starts from the target rather than the present angle, so a turn that is still blending isn't
  // cut short.
  dragStartAngle = cameraSpinPivotAngleTarget;
  // Unlike the turn, a zoom that is still blending stops where it is.
  cameraCurrentFOV = cam->fieldOfView;
  cameraTargetFOV = cam->fieldOfView;

  // The camera will circle the car's roof. A pivot that is in use already mustn't move.
  const auto car = GetCurrentVehicle();
  // True from the first Turn until ResetCamera attaches the camera to cameraPivot again.
  const bool isPivotInUse = cam->object->Parent() == cameraPivotSpinCar;
  if (gesture.IsTurning() && car && !isPivotInUse)
    cameraPivotSpinCar->Transform()->SetPosition(car->object->Transform()->TransformPoint(car->Data.collisionRoof));
}

void CarSelectViewManager::OnDrag() {
  if (!object->IsActive() || !respondToInput) return;
  if (inCustomizationMode) return customizeGarageView->OnDrag();
  if (gesture.IsZooming()) Zoom();
  if (gesture.IsTurning()) Turn();
}

void CarSelectViewManager::Zoom() {
  const float minFov = ResponsiveOrientationTrigger::currentOrientIsPortrait() ? minFovPortrait : minFovLandscape;
  // The lower limit gives way to a smaller initial value: in portrait, an initial 28 may be
  // reached again, whereas with 40 the limit is 32. Otherwise the first zoom from 28 would jump to
  // 32.
  cameraTargetFOV = Clamp(cameraTargetFOV + gesture.ConsumeZoom(), std::min(minFov, cameraInitialFOV), maxFov);
}

void CarSelectViewManager::Turn() {
  if (cam->object->Parent() != cameraPivotSpinCar) AttachCameraTo(cameraPivotSpinCar);
  const Vector2 dragAngles = gesture.Angles();
  // A sideways drag turns around the vertical axis, an upright one tilts. Both count from the
  // start of the drag: from a pitch of -30, a drag of -10 is held at -35, and the camera tilts
  // back only once the drag is less than -5.
  cameraSpinPivotAngleTarget.y = dragStartAngle.y + dragAngles.x;
  cameraSpinPivotAngleTarget.x = Clamp(dragStartAngle.x + dragAngles.y, -maxPitch, 0);

  // While the car is turned, the camera moves sideways until it stands in front of the centre: the further the finger, the faster.
  const Ref<Transform> cameraTransform = cam->object->Transform();
  // A drag of 30 degrees gives a speed of 2, which takes 4% off the sideways offset in a frame of
  // .02 s. The direction of the drag doesn't matter.
  const float speed = std::abs(dragAngles.x / 15);  // fraction of the distance per s
  Vector3 position = cameraTransform->LocalPosition();
  position.x = Lerp(position.x, 0.f, Clamp01(speed * Clock::delta));
  if (Differ(position, cameraTransform->LocalPosition(), .01f)) {
    cameraTransform->SetLocalPosition(position);
    ForceCameraChanged();
  }
}

void CarSelectViewManager::OnDragStop() {
  if (!object->IsActive() || !respondToInput) return;
  if (inCustomizationMode) return customizeGarageView->OnDragStop();
  if (indicatorWasVisible) SetCarNotDriveableIndicatorVisible(true, Transition::Animated);
  indicatorWasVisible = false;
  if (gesture.Stop()) OnDragStart();  // the drag continues with the other finger
}

// ---- overlays

void CarSelectViewManager::SetScrollButtons(Ref<KovraButton> left, Ref<KovraButton> right) {
  arrowLeft = left;
  arrowRight = right;
  SetScrollButtonVisibleStates(true);
}

void CarSelectViewManager::SetScrollButtonVisibleStates(bool visible) {
  // Stands for both buttons, so they have to be set together.
  if (!arrowLeft) return;
  arrowLeft->object->SetActive(visible && currentIndex > 0);
  // The cast matters for an empty list: the unsigned size minus 1 would wrap to a huge number and
  // show the button, while -1 hides it.
  arrowRight->object->SetActive(visible && currentIndex < int(vehicleDescriptorList.size()) - 1);
}

void CarSelectViewManager::SetCarNotDriveableIndicatorVisible(bool visible, Transition transition) {
  // Recorded even without a sign object, because OnDragStart reads it.
  indicatorVisible = visible;
  if (!carNotDriveableIndicator) return;
  // Two fades at once would both write the alpha. The new one starts from the present value, so a
  // fade stopped at .4 goes on from .4 without a jump.
  Kill(indicatorFade);
  const float targetAlpha = visible ? 1 : 0;
  if (transition == Transition::Instant) return SetIndicatorAlpha(targetAlpha);
  indicatorFade = Tween::Value<float>(
      this, [this] { return indicatorAlpha; }, [this](float alpha) { SetIndicatorAlpha(alpha); }, targetAlpha, .15f)
                      ->SetEase(Ease::Linear)
                      ->SetUnscaled();
}

void CarSelectViewManager::SetIndicatorAlpha(float alpha) {
  indicatorAlpha = alpha;
  const Color red(.96f, .02f, .27f, alpha);
  indicatorMaterial->SetColor("_Color", red);
  carNotDriveableIndicator->SetActive(alpha > 0);
  ForceCameraChanged();
}
