#include "core/motion/Rotate.h"
#include "core/Timers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/interface/Graphics.h"

REGISTER(Rotate);
REGISTER(SpinningRings);

void Rotate::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(axis);
  FIELD(speed);
}
void Rotate::EachFrame() { object->Transform()->Rotate(axis * (speed * engine::Clock::delta)); }

void SpinningRings::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(spinningGradient);
}
void SpinningRings::EachFrame() {
  constexpr float speed = -300;  // degrees/s
  if (spinningGradient) spinningGradient->object->Transform()->Rotate({0, 0, Timers::UIDT() * speed});
}
