/*
 * Sets the speed of a car that escorts the player. Each frame it turns the distance from its place
 * into a sum of pushes and brakes, eases towards that and passes it to the car's handling. The
 * eased value is the only state kept between frames.
 */
#include "race/opponents/AIEscort.h"
#include "core/Timers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "race/opponents/AISteering.h"
#include "race/session/GameEngine.h"
#include "vehicle/physics/DriftCar.h"
#include "vehicle/physics/DriftHandling.h"

using engine::Clamp, engine::Clamp01;

namespace KovraEngine {

REGISTER(AIEscort);

void AIEscort::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(Car);
  FIELD(Navigator);
  FIELD(targetRelativeDist);
}

void AIEscort::EachFrame() {
  engine::Ref<DriftCar> player = GameEngine::PlayerCar();
  if (!Car || !player || Car->DidCrash || !Car->Handling() || !player->Handling()) return;
  const float off = Car->TrackProgressVal() - player->TrackProgressVal() - targetRelativeDist;           // m before its place
  const float least = targetRelativeDist - 25, most = targetRelativeDist + 25;
  const float playerSpeed = player->Handling()->VelocityMagnitude();
  // With a target of 25, least is 0 and most is 50. At off = 30, far is .4 and the sum -.1 + .75 =
  // .65; at off = 60, far is .8 and the sum -.2 - 1.2 + .75 = -.65. Both take the player to be
  // less than 1.5 times as fast. Around off = 50 the sign flips, which is where the car settles.
  float sum = 0, far = 1;
  if (off > least) far = Clamp01((off - least) / 75), sum -= .25f * far;
  if (off > most) sum -= .75f * far * 2;
  if (off > -120) {
    if (off < least + 275 && playerSpeed > 1.5f * Car->Handling()->VelocityMagnitude()) sum += playerSpeed * .35f * .75f;
    else if (off < least + 75) sum += .75f;
  }
  if (off < -least) sum += Clamp01((std::abs(off) - least) / 75) * .33f;
  if (off < -most) sum += Clamp01((std::abs(off) - most) / 75) * .75f * 2;
  _easedSpeedAdjust += (Clamp(sum, -1, 1) - _easedSpeedAdjust) * Timers::Frac5();
  Car->Handling()->ApplySpeedModifiers(_easedSpeedAdjust, 1, 0);
}

}  // namespace KovraEngine
