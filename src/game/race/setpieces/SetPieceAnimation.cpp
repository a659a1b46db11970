/*
 * Plays an animation when the set piece is triggered, and sets off particles and explosions along
 * with it. The trigger starts a clock at 0 and creates the explosions that have no delay; the
 * updates then advance the clock and create each delayed explosion as its time passes. A reset
 * returns the animator to its still first frame. Apart from this, the animation can start by
 * itself when the player comes near.
 */
#include "game/race/setpieces/SetPieceAnimation.h"
#include "core/RandomNorv.h"
#include "core/Timers.h"
#include "engine/animation/Animator.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/race/session/GameEngine.h"
#include "game/race/setpieces/PyrotechnicsManager.h"

namespace KovraEngine {

REGISTER(SetPieceAnimation);

void SetPieceAnimation::ParticleEvent::Declare(engine::Declaration& d) {
  FIELD(particleSystem);
  FIELD(numToEmit);
}

void SetPieceAnimation::PyrotechnicsExplosionTrigger::Declare(engine::Declaration& d) {
  FIELD(origin);
  FIELD(delay);
  FIELD(disableShockwave);
  FIELD(disableShake);
}

void SetPieceAnimation::Declare(engine::Declaration& d) {
  TriggerableSetPiece::Declare(d);
  FIELD(animator);
  FIELD(triggeredAnimBoolID);
  FIELD(triggeredSpeed);
  FIELD(autoTriggerByDistance);
  FIELD(particleEvents);
  FIELD(explosionTemplate);
  FIELD(explosionTriggers);
}

void SetPieceAnimation::AtFirstFrame() {
  constexpr float minDistance = 250, maxDistance = 400;  // m
  // Draws this random number for every set piece, even if it isn't used: skipping it would change all later random numbers.
  _autoDistanceTriggerThreshold = RandomNorv::Range(minDistance, maxDistance);
  // If the set piece has been triggered before its first frame, OnTrigger has already set the
  // speed, and 0 would freeze the running animation.
  if (!IsTriggered()) animator->SetSpeed(0);
}

void SetPieceAnimation::OnTrigger() {
  animator->Play("Triggered");
  animator->SetSpeed(triggeredSpeed);
  if (!triggeredAnimBoolID.empty()) animator->SetBool(triggeredAnimBoolID, true);
  for (const ParticleEvent& event : particleEvents)
    if (event.particleSystem) event.particleSystem->Emit(event.numToEmit);

  // Restarts the clock, so that the delayed explosions are created again if the set piece is
  // triggered again after a reset.
  _timeSinceTrigger = 0;
  for (const PyrotechnicsExplosionTrigger& trigger : explosionTriggers)
    if (trigger.delay <= 0) Explode(trigger);
}

void SetPieceAnimation::OnReset() {
  if (!triggeredAnimBoolID.empty()) animator->SetBool(triggeredAnimBoolID, false);
  animator->Play("Hold");
  animator->Update(0);  // shows the first frame at once
  animator->SetSpeed(0);
}

void SetPieceAnimation::OnUpdate() {
  if (IsTriggered()) UpdateExplosions();
  if (autoTriggerByDistance && !_didPlay && GameEngine::PlayerCar()) PlayWhenNear();
}

// Creates the delayed explosions. OnTrigger has created those without a delay.
void SetPieceAnimation::UpdateExplosions() {
  const float previousTime = _timeSinceTrigger;
  _timeSinceTrigger += Timers::GameDT();
  for (const PyrotechnicsExplosionTrigger& trigger : explosionTriggers) {
    // The start of the interval counts and its end doesn't, so a delay on the border of two frames
    // is due only once. A delay of 0.5 s is due in the frame from 0.5 to 0.52 s, not in the one
    // from 0.48 to 0.5 s. While the game time stands still, the interval is empty.
    const bool isDue = trigger.delay >= previousTime && trigger.delay < _timeSinceTrigger;
    // A delay of 0 lies in the first interval too, and would otherwise explode a second time.
    if (isDue && trigger.delay > 0) Explode(trigger);
  }
}

void SetPieceAnimation::Explode(const PyrotechnicsExplosionTrigger& trigger) {
  if (!PyrotechnicsManager::IsInstantiated()) return;
  // The lifespan isn't given, so it keeps the default of ExplosionData.
  PyrotechnicsManager::Instance()->CreateExplosion(explosionTemplate, trigger.origin->Position(),
      {.Damage = 0, .DamageRadius = 0, .Shockwave = !trigger.disableShockwave, .Shake = !trigger.disableShake});
}

// ---- not used by the game yet

void SetPieceAnimation::PlayWhenNear() {
  if (engine::Distance(GameEngine::CarPosition(), engine::PositionOf(*this)) >= _autoDistanceTriggerThreshold) return;
  _didPlay = true;
  // Changes only the speed of the animation: neither particles nor explosions start here.
  animator->SetSpeed(triggeredSpeed);
}

}  // namespace KovraEngine
