/*
 * Stops both smoke systems at creation so that they wait for StartSmoke, which plays them. Either
 * system may be null and is then skipped.
 */
#include "game/race/effects/carLossStartSmoke.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/particles/ParticleSystem.h"

REGISTER(carLossStartSmoke);

void carLossStartSmoke::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(wheelSmokeLeft);
  FIELD(wheelSmokeRight);
  CALL(StartSmoke);
}
void carLossStartSmoke::AtCreation() {
  for (auto& smoke : {wheelSmokeLeft, wheelSmokeRight})
    if (smoke) smoke->Stop();
}
void carLossStartSmoke::StartSmoke() {
  for (auto& smoke : {wheelSmokeLeft, wheelSmokeRight})
    if (smoke) smoke->Play();
}
