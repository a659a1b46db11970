/*
 * Turns an object by axis * speed * delta degrees each frame: 90 degrees/s gives 45 degrees after
 * half a second.
 */
#include "core/motion/Rotate.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"

REGISTER(Rotate);

void Rotate::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(axis);
  FIELD(speed);
}

void Rotate::EachFrame() { object->Transform()->Rotate(axis * (speed * engine::Clock::delta)); }
