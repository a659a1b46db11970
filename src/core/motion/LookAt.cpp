/*
 * Turns objects anew in each frame: towards a camera, towards a target, or steadily around the z
 * axis.
 */
#include "core/motion/LookAt.h"
#include "core/Timers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/interface/Graphics.h"
#include "engine/render/Camera.h"

using engine::Ref, engine::Transform, engine::Vector3;

REGISTER(LookAtCamera);
REGISTER(LookTowards);
REGISTER(SpinningRings);

void LookAtCamera::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(cameraTarget);
  FIELD(yOnly);
  FIELD(xoff);
  FIELD(yoff);
  FIELD(zoff);
}
void LookAtCamera::EachFrame() {
  Ref<engine::Camera> camera = cameraTarget ? cameraTarget : engine::Camera::Main();
  if (!camera) return;
  Transform& transform = *object->Transform();
  const Vector3 previousAngles = transform.EulerAngles();
  transform.LookAt(camera->object->Transform()->Position());
  // LookAt changes the other angles too, so x and z are put back. The offset doesn't add up over
  // the frames, since LookAt sets the direction afresh before it is applied.
  if (yOnly) transform.SetEulerAngles({previousAngles.x, transform.EulerAngles().y + yoff, previousAngles.z});
  else transform.Rotate({xoff, yoff, zoff});
}

void LookTowards::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(target);
}
void LookTowards::EachFrame() {
  if (target) object->Transform()->LookAt(target->Position());
}

void SpinningRings::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(spinningGradient);
}
void SpinningRings::EachFrame() {
  // Multiplying by the time step keeps the speed independent of the frame rate: a step of 0.02 s
  // turns the object by -6 degrees.
  if (spinningGradient) spinningGradient->object->Transform()->Rotate({0, 0, Timers::UIDT() * -300});  // 300 degrees/s
}
