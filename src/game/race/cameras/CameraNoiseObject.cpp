#include "game/race/cameras/CameraNoiseObject.h"
#include "engine/animation/VirtualCamera.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"

namespace KovraEngine {

REGISTER(CameraNoiseObject);

void CameraNoiseObject::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(additivePosition);
  FIELD(additiveRotation);
}

void CameraNoiseObject::EachFrame() {
  engine::Transform& transform = *object->Transform();
  // Removes the noise of the last frame, then adds new noise. The additive settings skip the removal.
  if (!additivePosition) transform.SetPosition(transform.Position() - noisePosition);
  if (!additiveRotation) transform.SetRotation(transform.Rotation() * engine::Inverse(noiseRotation));
  time += engine::Clock::delta;
  noisePosition = transform.Rotation() * engine::NoiseProfile::Handheld().PositionAt(time);
  noiseRotation = engine::Euler(engine::NoiseProfile::Handheld().RotationAt(time));
  transform.SetPositionAndRotation(transform.Position() + noisePosition, transform.Rotation() * noiseRotation);
}

}  // namespace KovraEngine
