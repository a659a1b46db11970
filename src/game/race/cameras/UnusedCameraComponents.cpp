#include "game/race/cameras/UnusedCameraComponents.h"
#include "core/Timers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Noise.h"
#include "engine/core/Register.h"
#include "game/race/cameras/CarCamera.h"

namespace KovraEngine {

REGISTER(LookAtEngineCamera);
REGISTER(CameraShake);
REGISTER(CarVictoryCameraShake);
REGISTER(BackgroundFOVTranslate);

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

void CameraShake::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(m_Frequency);
  FIELD(m_Amplitude);
  FIELD(m_AxisScale);
  FIELD(m_Scale);
}

void CameraShake::AfterFrame() {
  // The object's rotation still contains the shake of the last frame.
  engine::Transform& transform = *object->Transform();
  const engine::Quaternion unshaken = transform.Rotation() * engine::Inverse(mShakeRotation);

  // The noise is between 0 and 1: the object swings from its own rotation to one side and back.
  const float time = Timers::GameTime() * m_Frequency;
  const engine::Vector3 noise(engine::PerlinNoise(time, 0), engine::PerlinNoise(0, time), engine::PerlinNoise(time, time));
  mShakeRotation = engine::Euler(noise * m_AxisScale * (m_Amplitude * m_Scale));
  transform.SetRotation(unshaken * mShakeRotation);
}

}  // namespace KovraEngine
