#include "game/race/effects/Hovering.h"
#include "core/LooksRandom.h"
#include "core/Timers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"

REGISTER(Hovering);

void Hovering::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(hoverBobSpeed);
  FIELD(hoverHeight);
  FIELD(hoverWobbleSpeed);
  FIELD(hoverWobble);
}
void Hovering::AtFirstFrame() {
  startingPosition = object->Transform()->LocalPosition();
  startingRotation = object->Transform()->LocalRotation();
  t = float(LooksRandom().Range(0, 10));
}
void Hovering::EachFrame() {
  t += Timers::GameDT();
  const float sway = t * hoverWobbleSpeed;
  object->Transform()->SetLocalPosition(
      startingPosition + engine::Vector3Up * (hoverHeight * (std::sin(t * hoverBobSpeed) + 1) / 2));
  object->Transform()->SetLocalRotation(startingRotation * engine::AngleAxis(std::sin(sway) * hoverWobble, -engine::Vector3Right) *
      engine::AngleAxis(std::cos(sway) * hoverWobble * .5f, engine::Vector3Forward));
}
