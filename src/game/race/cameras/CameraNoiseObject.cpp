/*
 * Remembers the noise it last added to the object's pose, so that the next frame can take out that
 * same amount before adding new noise.
 */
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

void CameraNoiseObject::AtEnable() {
  noisePosition = engine::Vector3Zero;
  noiseRotation = {1, 0, 0, 0};
}

void CameraNoiseObject::EachFrame() {
  engine::Transform& transform = *object->Transform();
  if (!additivePosition) transform.SetPosition(transform.Position() - noisePosition);
  // EachFrame multiplies the noise on the right, so its inverse must stand there, too.
  if (!additiveRotation) transform.SetRotation(transform.Rotation() * engine::Inverse(noiseRotation));

  time += engine::Clock::delta;
  const engine::NoiseProfile& noise = engine::NoiseProfile::Handheld();
  // Turns the offset from the object's axes into those of its position, after the old rotation
  // noise has been removed above.
  noisePosition = transform.Rotation() * noise.PositionAt(time);
  noiseRotation = engine::Euler(noise.RotationAt(time));
  transform.SetPositionAndRotation(transform.Position() + noisePosition, transform.Rotation() * noiseRotation);
}

}  // namespace KovraEngine
