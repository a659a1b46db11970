/*
 * Turns an object each frame to face a camera, then adds the offsets; without a camera the
 * rotation stays untouched.
 */
#include "core/motion/LookAtCamera.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/render/Camera.h"

REGISTER(LookAtCamera);

void LookAtCamera::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(cameraTarget);
  FIELD(yOnly);
  FIELD(xoff);
  FIELD(yoff);
  FIELD(zoff);
}

void LookAtCamera::EachFrame() {
  const engine::Ref<engine::Camera> camera = cameraTarget ? cameraTarget : engine::Camera::Main();
  if (!camera) return;
  engine::Transform& transform = *object->Transform();
  // Must be read before LookAt, which replaces the whole rotation; yOnly needs the old x and z to
  // restore the tilt.
  const engine::Vector3 previousAngles = transform.EulerAngles();
  transform.LookAt(camera->object->Transform()->Position());
  if (yOnly) transform.SetEulerAngles({previousAngles.x, transform.EulerAngles().y + yoff, previousAngles.z});
  else transform.Rotate({xoff, yoff, zoff});
}
