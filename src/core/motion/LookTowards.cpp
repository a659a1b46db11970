/*
 * Turns an object towards the target's current position each frame; without a target, it keeps its
 * rotation.
 */
#include "core/motion/LookTowards.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"

REGISTER(LookTowards);

void LookTowards::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(target);
}

void LookTowards::EachFrame() {
  if (target) object->Transform()->LookAt(target->Position());
}
