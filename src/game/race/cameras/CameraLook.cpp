#include "game/race/cameras/CameraLook.h"
#include "core/Timers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"
#include "engine/render/Camera.h"

namespace KovraEngine {

REGISTER(CameraLook);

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
  constexpr float speed = 1.5f;  // per second: the target needs 1.3 s from one side to the other
  const float maxChange = speed * float(engine::Clock::realDelta);
  easedSide += engine::Clamp(side - easedSide, -maxChange, maxChange);
}

engine::Quaternion CameraLook::OffCenterRotation() const {
  const engine::Ref<engine::Camera> camera = object->Get<engine::Camera>();
  if (!aside || !camera) return {1, 0, 0, 0};
  // In an upright picture, the list of drivers covers the upper half. So the target appears a little below the centre.
  constexpr engine::Vector3 portraitPlace{0, -.19f, 0};
  const engine::Vector3 place = camera->Aspect() < 1 ? portraitPlace : aside->LocalPosition();

  // The camera looks past the target: down to move it up, and left to move it right.
  const float halfHeight = std::tan(camera->fieldOfView / 2 * engine::Deg2Rad);  // m that the picture shows at a distance of 1 m
  const float pitch = std::atan(place.y * halfHeight);
  const float yaw = -std::atan(easedSide * place.x * halfHeight * camera->Aspect());
  return engine::Euler(engine::Vector3(pitch, yaw, 0) * engine::Rad2Deg);
}

// ---- not used by the game yet

void CameraLook::TurnGradually(engine::Quaternion target) {
  engine::Transform& transform = *object->Transform();
  const float share = 1 - std::pow(1 - lookEase, Timers::GameDP());
  const float remainingAngle = engine::Angle(transform.Rotation(), target);
  transform.SetRotation(engine::RotateTowards(transform.Rotation(), target, remainingAngle * share));
}

}  // namespace KovraEngine
