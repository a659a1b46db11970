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
  FIELD(rise);
}
void Hovering::AtFirstFrame() {
  startingPosition = object->Transform()->LocalPosition();
  startingRotation = object->Transform()->LocalRotation();
  t = float(LooksRandom().Range(0, 10));
}
void Hovering::EachFrame() {
  constexpr float pace = 2.5f;  // s
  t += Timers::GameDT();
  risen += (rise - risen) * std::min(Timers::GameDT() / pace, 1.f);
  const float sway = t * hoverWobbleSpeed;
  object->Transform()->SetLocalPosition(
      startingPosition + engine::Vector3Up * (risen + hoverHeight * (std::sin(t * hoverBobSpeed) + 1) / 2));
  object->Transform()->SetLocalRotation(startingRotation * engine::AngleAxis(std::sin(sway) * hoverWobble, -engine::Vector3Right) *
      engine::AngleAxis(std::cos(sway) * hoverWobble * .5f, engine::Vector3Forward));
}
