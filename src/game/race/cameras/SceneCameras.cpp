#include "game/race/cameras/SceneCameras.h"
#include "core/Timers.h"
#include "engine/core/Curve.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"
#include "engine/render/Camera.h"
#include "toolkit/framework/DeviceScreen.h"

namespace KovraEngine {

REGISTER(CameraShake);
REGISTER(CameraLook);
REGISTER(LeastWidth);
REGISTER(CarVictoryCameraShake);
REGISTER(BackgroundFOVTranslate);

void CameraShake::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(m_Frequency);
  FIELD(m_Amplitude);
  FIELD(m_AxisScale);
  FIELD(m_Scale);
}
void CameraShake::AfterFrame() {
  engine::Transform& place = *object->Transform();
  const engine::Quaternion still = place.Rotation() * engine::Inverse(mShakeRotation);
  const float at = Timers::GameTime() * m_Frequency;
  const engine::Vector3 noise(engine::PerlinNoise(at, 0), engine::PerlinNoise(0, at), engine::PerlinNoise(at, at));
  mShakeRotation = engine::Euler(noise * m_AxisScale * (m_Amplitude * m_Scale));
  place.SetRotation(still * mShakeRotation);
}

void CameraLook::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(lookTarget);
  FIELD(aside);
  FIELD(lookEase);
}
void CameraLook::EachFrame() {
  if (!lookTarget) return;
  engine::Transform& place = *object->Transform();
  const engine::Quaternion now = place.Rotation(),
                           there = engine::LookRotation(lookTarget->Position() - place.Position()) * OffCentreRotation();
  place.SetRotation(lookEase >= 1 ? there : engine::RotateTowards(now, there, engine::Angle(now, there) * lookEase));
}

engine::Quaternion CameraLook::OffCentreRotation() {
  const engine::Ref<engine::Camera> camera = object->Get<engine::Camera>();
  if (!aside || !camera) return engine::Euler({0, 0, 0});
  // In an upright picture there are texts above and below the target; with four drivers they reach to the middle.
  constexpr engine::Vector3 portraitPlace{0, -.19f, 0};
  const float top = std::tan(camera->fieldOfView / 2 * engine::Deg2Rad);
  const engine::Vector3 share = camera->Aspect() < 1 ? portraitPlace : aside->LocalPosition();
  const float most = 1.5f * float(engine::Clock::realDelta);
  turned += engine::Clamp(side - turned, -most, most);
  return engine::Euler(
      engine::Vector3(std::atan(share.y * top), -std::atan(turned * share.x * top * camera->Aspect()), 0) * engine::Rad2Deg);
}

float FieldOfViewInNarrow(float fieldOfView, float aspect, float wide) {
  const float high = std::tan(fieldOfView / 2 * engine::Deg2Rad) * std::max(1.f, wide / aspect);
  return 2 * std::atan(high) * engine::Rad2Deg;
}
float FieldOfViewAtStart(float fieldOfView) {
  const Kovra::ScreenDimensions screen = Kovra::ScreenDimensions::Current();
  return screen.IsPortrait() ? FieldOfViewInNarrow(fieldOfView, screen.AspectRatio(), .8f) : fieldOfView;
}

void LeastWidth::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(angle);
}
void LeastWidth::AtCreation() { fieldOfView = object->Get<engine::Camera>()->fieldOfView; }
void LeastWidth::EachFrame() {
  engine::Camera& camera = *object->Get<engine::Camera>();
  const float high = std::tan(angle / 2 * engine::Deg2Rad) / camera.Aspect();
  camera.fieldOfView = std::max(fieldOfView, 2 * std::atan(high) * engine::Rad2Deg);
}

}  // namespace KovraEngine
