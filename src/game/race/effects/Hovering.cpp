#include "game/race/effects/Hovering.h"
#include "core/NonGameplayRandom.h"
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
  time = float(NonGameplayRandom().Range(0, 10));  // s, so that objects side by side don't move in step
}
void Hovering::EachFrame() {
  constexpr float riseTime = 2.5f;  // time in s in which the object covers two thirds of its way up
  time += Timers::GameDT();
  currentRise += (rise - currentRise) * std::min(Timers::GameDT() / riseTime, 1.f);

  const float bob = hoverHeight * (std::sin(time * hoverBobSpeed) + 1) / 2;  // 0 to hoverHeight
  object->Transform()->SetLocalPosition(startingPosition + engine::Vector3Up * (currentRise + bob));

  const float wobblePhase = time * hoverWobbleSpeed;
  object->Transform()->SetLocalRotation(startingRotation *
      engine::AngleAxis(std::sin(wobblePhase) * hoverWobble, -engine::Vector3Right) *
      engine::AngleAxis(std::cos(wobblePhase) * hoverWobble * .5f, engine::Vector3Forward));
}
