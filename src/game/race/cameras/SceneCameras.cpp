#include "game/race/cameras/SceneCameras.h"
#include "core/Timers.h"
#include "engine/core/Curve.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"
#include "engine/render/Camera.h"
#include "toolkit/framework/DeviceScreen.h"

namespace KovraEngine {

REGISTER(CameraLook);
REGISTER(LeastWidth);

void CameraLook::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(lookTarget);
  FIELD(aside);
  FIELD(lookEase);
}

void CameraLook::EachFrame() {
  if (!lookTarget) return;
  EaseSide();
  engine::Transform& transform = *object->Transform();
  const engine::Quaternion target = engine::LookRotation(lookTarget->Position() - transform.Position()) * OffCenterRotation();
  if (lookEase < 1) return TurnGradually(target);  // not used by the game yet
  transform.SetRotation(target);
}

void CameraLook::EaseSide() {
  constexpr float sideSpeed = 1.5f;  // per second
  const float maxChange = sideSpeed * float(engine::Clock::realDelta);
  easedSide += engine::Clamp(side - easedSide, -maxChange, maxChange);
}

engine::Quaternion CameraLook::OffCenterRotation() const {
  const engine::Ref<engine::Camera> camera = object->Get<engine::Camera>();
  if (!aside || !camera) return engine::Euler({0, 0, 0});
  // In an upright picture, the list of drivers covers the upper half. So the target appears a little below the centre.
  constexpr engine::Vector3 portraitOffset{0, -.19f, 0};  // -1 is the lower edge of the picture
  const engine::Vector3 offset = camera->Aspect() < 1 ? portraitOffset : aside->LocalPosition();
  const float halfHeight = std::tan(camera->fieldOfView / 2 * engine::Deg2Rad);  // m that the picture shows at a distance of 1 m
  // The camera looks past the target: down to move it up, and left to move it right.
  const float pitch = std::atan(offset.y * halfHeight);
  const float yaw = -std::atan(easedSide * offset.x * halfHeight * camera->Aspect());
  return engine::Euler(engine::Vector3(pitch, yaw, 0) * engine::Rad2Deg);
}

// Not used by the game yet.
void CameraLook::TurnGradually(engine::Quaternion target) {
  engine::Transform& transform = *object->Transform();
  const float share = 1 - std::pow(1 - lookEase, Timers::GameDP());
  const float remainingAngle = engine::Angle(transform.Rotation(), target);
  transform.SetRotation(engine::RotateTowards(transform.Rotation(), target, remainingAngle * share));
}

float NarrowScreenFieldOfView(float fieldOfView, float aspect, float referenceAspect) {
  const float halfHeight = std::tan(fieldOfView / 2 * engine::Deg2Rad) * std::max(1.f, referenceAspect / aspect);
  return 2 * std::atan(halfHeight) * engine::Rad2Deg;
}
float RollingStartFieldOfView(float fieldOfView) {
  constexpr float referenceAspect = .8f;  // chosen so that an upright picture shows the whole car
  const Kovra::ScreenDimensions screen = Kovra::ScreenDimensions::Current();
  return screen.IsPortrait() ? NarrowScreenFieldOfView(fieldOfView, screen.AspectRatio(), referenceAspect) : fieldOfView;
}

void LeastWidth::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(angle);
}
void LeastWidth::AtCreation() { wideFieldOfView = object->Get<engine::Camera>()->fieldOfView; }
void LeastWidth::EachFrame() {
  engine::Camera& camera = *object->Get<engine::Camera>();
  // The vertical field of view that corresponds to the horizontal field of view "angle".
  const float halfHeight = std::tan(angle / 2 * engine::Deg2Rad) / camera.Aspect();
  const float minFieldOfView = 2 * std::atan(halfHeight) * engine::Rad2Deg;
  camera.fieldOfView = std::max(wideFieldOfView, minFieldOfView);
}

}  // namespace KovraEngine
