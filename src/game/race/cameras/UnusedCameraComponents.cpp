#include "game/race/cameras/UnusedCameraComponents.h"
#include "core/Timers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Noise.h"
#include "engine/core/Register.h"
#include "game/race/cameras/CarCamera.h"

REGISTER(LookAtEngineCamera);

void LookAtEngineCamera::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(rotationOffset);
}

void LookAtEngineCamera::EachFrame() {
  const engine::Ref<CarCamera> camera = CarCamera::OfRace();
  if (!camera) return;
  object->Transform()->LookAt(engine::PositionOf(*camera));
  object->Transform()->Rotate(rotationOffset);
}

namespace KovraEngine {

REGISTER(CameraShake);
REGISTER(CarVictoryCameraShake);   // defined in the header
REGISTER(BackgroundFOVTranslate);  // defined in the header

void CameraShake::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(m_Frequency);
  FIELD(m_Amplitude);
  FIELD(m_AxisScale);
  FIELD(m_Scale);
}

void CameraShake::AfterFrame() {
  // Removes the shake of the last frame first, since the object's rotation still contains it.
  engine::Transform& transform = *object->Transform();
  const engine::Quaternion unshaken = transform.Rotation() * engine::Inverse(mShakeRotation);
  const float time = Timers::GameTime() * m_Frequency;
  // The noise is never negative, so the object always leans to the same side.
  const engine::Vector3 noise(engine::PerlinNoise(time, 0), engine::PerlinNoise(0, time), engine::PerlinNoise(time, time));
  mShakeRotation = engine::Euler(noise * m_AxisScale * (m_Amplitude * m_Scale));
  transform.SetRotation(unshaken * mShakeRotation);
}

}  // namespace KovraEngine
