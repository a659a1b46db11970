/*
 * Shows on the car how well the player is doing in the wake of another car, in timing a boost and
 * in leaving a slide. Each frame, EachFrame turns the state of the car and its handling into
 * strengths from which ShowWake, ShowMoment and ShowPush set lines, flames and rushing air. A
 * crash brings these strengths to 0. Flames and slide lines are copied from templates when they
 * are first needed, and then kept and switched on and off.
 */
#include "game/race/effects/EarnedEffects.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/render/Lines.h"
#include "game/race/effects/FxExhaust.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Clamp01, engine::Ref, engine::Vector3;

REGISTER(EarnedEffects);

static constexpr float least = .05f;  // of anything that is shown

void EarnedEffects::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(air);
  FIELD(wakeLines);
  FIELD(pilotFlame);
  FIELD(slideLine);
}

// Acts only on a change, since calling Play each frame could restart the effect over and over.
static void Switch(engine::ParticleSystem& effect, bool on) {
  if (on == effect.IsPlaying()) return;
  if (on) effect.Play();
  else effect.Stop();
}

void EarnedEffects::EachFrame() {
  const Ref<KovraEngine::DriftCar> car = object->Get<KovraEngine::DriftCar>();
  if (!car || !car->vehicle || !car->Handling()) return;
  const KovraEngine::DriftHandling& handling = *car->Handling();
  constexpr float much = .5f;  // of the hardest push
  const bool drives = !car->DidCrash;
  ShowWake(*car, drives ? car->Wake().Strength() : 0);
  const bool isHeld = handling.IsBoosting() && !handling.IsBoostShown();  // lit in the air, until the wheels touch
  // Flames are out after a crash, at full size while a boost is held in the air, and otherwise
  // follow BoostMoment as long as a boost can be triggered and none is burning.
  ShowMoment(*car, !drives ? 0 : isHeld ? 1 : handling.CanTriggerBoost() && !handling.IsBoosting() ? handling.BoostMoment() : 0);
  const float timed = drives && handling.IsBoostShown() ? handling.WellTimed() : 0;
  constexpr float goes = .12f;  // s: a car that flies is seen from near its lines, which would fill the picture
  // Fades over several frames instead of jumping: at 60 frames per second, each step is about .14,
  // so the lines are gone after 8 frames in the air.
  onRoad = engine::MoveTowards(onRoad, float(handling.IsTouchingGround()), engine::Clock::delta / goes);
  // The stronger of the two causes counts. A slide push of .25 gives half strength, and .5 or more
  // gives full strength.
  ShowPush(*car, drives ? onRoad * std::max(timed, Clamp01(handling.SlidePush() / much)) : 0);
  // Compares with the last frame, so the exhausts backfire once when the strength rises above the
  // threshold, not in each frame of the boost.
  if (timed > least && lastTimed <= least)
    for (const Ref<FxExhaust>& exhaust : car->vehicle->ExhaustFx) exhaust->Backfire(timed);
  lastTimed = timed;
}

// Two threads of air show where to sit; the longer one does, the brighter they are, and the more rushes past.
void EarnedEffects::ShowWake(const KovraEngine::DriftCar& car, float strength) {
  constexpr float halfWidth = .85f, height = .7f, tail = 2.2f;  // m from whoever is ahead
  constexpr float offered = .4f;                                // of their full light
  const Ref<KovraEngine::DriftCar> next = car.Wake().Leader();
  for (size_t i = 0; i < wakeLines.size(); ++i) {
    engine::TrailRenderer& line = *wakeLines[i];
    // The line would otherwise stretch across the road from the previous leader to the new one.
    if (next && next != followed) line.Clear();
    line.grows = bool(next);
    // Even at strength 0, the lines keep .4 of their light to show where the wake is; a strength
    // of .5 gives .7.
    line.startColour.a = line.endColour.a = offered + (1 - offered) * strength;
    if (next)
      line.object->Transform()->SetPosition(next->object->Transform()->TransformPoint({i ? halfWidth : -halfWidth, height, -tail}));
  }
  // Updated only after the loop, so that every line notices a change of leader and is cleared.
  if (next) followed = next;
  air->strength = strength;
  Switch(*air, strength > 0);
}

void EarnedEffects::ShowMoment(const KovraEngine::DriftCar& car, float strength) {
  const bool isLit = strength > 0;
  if (isLit && pilotFlames.empty())
    for (const Ref<FxExhaust>& exhaust : car.vehicle->ExhaustFx)
      pilotFlames.push_back(pilotFlame->Copy(exhaust->object)->Get<engine::ParticleSystem>(engine::Reach::Below));
  for (const Ref<engine::ParticleSystem>& flame : pilotFlames) {
    if (!flame) continue;
    // A lit flame has at least half its size: strength .2 gives a scale of .6.
    flame->object->Transform()->SetLocalScale(Vector3(.5f + .5f * strength));
    Switch(*flame, isLit);
  }
}

void EarnedEffects::ShowPush(const KovraEngine::DriftCar& car, float strength) {
  const bool isSeen = strength > least;
  // The lines are children of the car's body, placed at its brake lights, so they follow it
  // without being moved here.
  if (isSeen && slideLines.empty())
    for (const Vector3& place : car.vehicle->BrakeLightPositions) {
      slideLines.push_back(slideLine->object->Copy(car.vehicle->TransformBody->object)->Get<engine::TrailRenderer>());
      slideLines.back()->object->Transform()->SetLocalPosition(place);
    }
  for (const Ref<engine::TrailRenderer>& line : slideLines) {
    if (!line) continue;
    line->grows = isSeen;
    line->startColour.a = line->endColour.a = Clamp01(strength);
  }
}
