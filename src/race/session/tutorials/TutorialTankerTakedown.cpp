/*
 * Runs a lesson in which the first rival car is held in front of the player and later offered as a
 * takedown target. Entering the running state picks both cars and starts the keep-ahead mode;
 * triggers then send events that switch the mode or show the prompt. Each mode stores a
 * regulation, and every physics step reads it to adjust the tanker's speed while it leads. A
 * tanker that is level or behind catches up by other rules. The frame update only advances the
 * blend that softens those adjustments.
 */
#include "race/session/tutorials/TutorialTankerTakedown.h"
#include "core/Timers.h"
#include "data/cars/CarUpgradeData.h"
#include "engine/core/Register.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/physics/RigidBody.h"
#include "race/cinematics/ScriptedSequence.h"
#include "race/opponents/TakedownOpponentLogic.h"
#include "race/session/CarManager.h"
#include "race/session/GameEngine.h"
#include "vehicle/physics/CarCollisionResolver.h"
#include "vehicle/physics/DriftCar.h"
#include "vehicle/physics/DriftHandling.h"

using engine::Ref, engine::Vector3;

namespace KovraEngine::Tutorials {

REGISTER(TutorialTankerTakedown);
REGISTER(TutorialTankerTakedownTrigger);

void TutorialTankerTakedownTrigger::Declare(engine::Declaration& d) { Triggerable::Declare(d); FIELD(m_Event); }
void TutorialTankerTakedownTrigger::Trigger() {
  if (const Ref<TutorialTankerTakedown> lesson = TutorialTankerTakedown::InstanceOrDefault()) lesson->TriggerEvent(m_Event);
  else engine::LogError("TutorialTankerTakeDownTrigger::Trigger TutorialTankerTakedown is not instantiated");
}

void TutorialTankerTakedown::Declare(engine::Declaration& d) { Component::Declare(d); FIELD(m_TankerTakedownHits); FIELD(m_TakedownHintSequence); FIELD(m_TankerTakedownExplosion); }

void TutorialTankerTakedown::OnAwake() { GameEvents::EngineStateChanged.Add<&TutorialTankerTakedown::OnStateChanged>(this); }

void TutorialTankerTakedown::OnStateChanged(const EngineStateEvent& event) {
  GameEngine& race = *GameEngine::Instance();
  if (event.newState == ENGINESTATE::starting) race.SendHUDEvent({.eventType = HUD_EVENT_TYPE::cacheTutorialPopups});
  // Resuming from a pause is no new start: without this test it would put the tanker back into
  // keep-ahead mode in the middle of the lesson.
  if (event.newState != ENGINESTATE::running || event.oldState == ENGINESTATE::paused) return;
  mPlayerCar = GameEngine::PlayerCar(), mTankerCar = race.CarManager()->GetRivalCarNonAlloc(0);
  if (!mTankerCar) return;
  mTankerCar->SetupAsTakedownTarget();
  mTankerCar->collisionResolver->AllowFlipOnTakedown = false;
  // Removed before it is added, so entering the running state again with the same car leaves one
  // subscription, not two.
  mTankerCar->Crashed.Remove<&TutorialTankerTakedown::OnTankerCrashed>(this);
  mTankerCar->Crashed.Add<&TutorialTankerTakedown::OnTankerCrashed>(this);
  SetTankerToKeepAhead();
}

void TutorialTankerTakedown::TriggerEvent(TutorialTankerTakedownEvent ev) {
  using enum TutorialTankerTakedownEvent;
  if (ev == KeepAheadOfPlayer) SetTankerToKeepAhead();
  else if (ev == ActivateTakedownMode) SetTankerToTakedownMode();
  else if (ev == HudTakedownPrompt) TriggerHUDTakedownPrompt();
}

// ---- what it may do

// It corners and boosts like a truck, with all else as good as the player's car.
void TutorialTankerTakedown::SetRegulation(const TankerRegulation& to, float evasion, float speedRatio) {
  // Keeps the address, not a copy, so the argument must outlive the lesson's use of it. The
  // address also tells the modes apart two lines down, where a copy of m_TakedownMode would not
  // count as takedown mode.
  regulation = &to;
  mTankerCar->takedownEvasionStrength = evasion, mTankerCar->takedownEvasionTimer = 0;
  if (mTankerCar->TDLogic) mTankerCar->TDLogic->AllowSlowdownForPlayer = &to == &m_TakedownMode;
  // The scaling below works on a copy; the player's own upgrade data must stay as it is.
  const auto stats = engine::MakeShared<CarUpgradeData>(*mPlayerCar->carUpgradeData);
  stats->Handling *= .1f, stats->BoostSpeed *= .1f;
  mTankerCar->SetOpponentStats(mPlayerCar->PI(), m_TankerTakedownHits, stats, float(to.Difficulty));
  mTankerCar->Handling()->SetSpeedPlanar(speedRatio);
}

void TutorialTankerTakedown::SetTankerToKeepAhead() {
  if (!mTankerCar) return;
  // Starts at 1.4 times the player's speed ratio, but no lower than the range allows: a player at
  // 0.5 gives 0.7. The upper limit is applied later, in KeepDistance.
  SetRegulation(m_KeepAheadMode, .5f, std::max(mPlayerCar->Handling()->CurrentSpeedRatio() * 1.4f, m_KeepAheadMode.SpeedRange.x));
}
void TutorialTankerTakedown::SetTankerToTakedownMode() {
  if (!mTankerCar) return;
  // Takes the larger ratio so that the switch itself does not slow the tanker: with the player at
  // 0.5 and the tanker at 0.7, 0.6 loses and 0.7 stays.
  SetRegulation(m_TakedownMode, .25f, std::max(mPlayerCar->Handling()->CurrentSpeedRatio() * 1.2f, mTankerCar->Handling()->CurrentSpeedRatio()));
  // From here the regulation fades in over four seconds of game time, so the gap is hardly
  // corrected just after the switch.
  mSpeedRegulationBlend = 0, mSpeedRegulationBlendDuration = 4;
}

void TutorialTankerTakedown::TriggerHUDTakedownPrompt() {
  if (!mTankerCar) return;
  m_TakedownHintSequence->customLookTarget = mTankerCar->object->Transform();
  GameEngine::Instance()->SetScriptedSequence(m_TakedownHintSequence, false);
  GameEngine::Instance()->SendHUDEvent({.eventType = HUD_EVENT_TYPE::tutorial_takedown, .eventObject = m_TakedownHintSequence->customLookTarget});
}

// ---- how fast it drives

void TutorialTankerTakedown::EachFrame() {
  mSpeedRegulationBlend = engine::Clamp01(mSpeedRegulationBlend + Timers::GameDT() / mSpeedRegulationBlendDuration);
}

void TutorialTankerTakedown::EachStep() {
  // Speed is left alone while no wheel touches the ground. The regulation needs no null check,
  // since the handler that finds the tanker also sets it.
  if (!mPlayerCar || !mTankerCar || mTankerCar->IsDead() || mTankerCar->Handling()->NumContactWheels() == 0) return;
  if (mTankerCar->TrackProgress() > mPlayerCar->TrackProgress()) KeepDistance();
  else CatchUp(engine::Clock::step);
}

void TutorialTankerTakedown::KeepDistance() {
  DriftHandling& tanker = *mTankerCar->Handling();
  Vector3 way = mTankerCar->object->Transform()->Position() - mPlayerCar->object->Transform()->Position();
  way.y = 0;
  // Duration is the time in which the ratio may change by a whole 1: a step of 0.02 s and a
  // Duration of 2 s give 0.01 per step.
  const float distance = engine::Magnitude(way), ratio = tanker.CurrentSpeedRatio(), change = engine::Clock::step / regulation->Duration;
  float wanted = ratio;
  if (distance < regulation->MinDistance) wanted += change;
  else if (distance > regulation->MaxDistance) wanted -= change;
  wanted = engine::Clamp(wanted, regulation->SpeedRange.x, regulation->SpeedRange.y);
  // Clamping comes before blending, so a ratio outside the range is drawn in gradually: 0.9 with a
  // limit of 0.8 and a blend of 0.5 becomes 0.85.
  const float next = engine::Lerp(ratio, wanted, mSpeedRegulationBlend);
  if (std::abs(next - ratio) > 1e-4f) tanker.SetSpeedPlanar(next);
}

void TutorialTankerTakedown::CatchUp(float delta) {
  DriftHandling& tanker = *mTankerCar->Handling();
  // Against a player who is not boosting, the ratio climbs by 2 per second and the tanker boosts.
  // Against a boosting one, it is drawn towards the player's actual speed instead.
  if (!mPlayerCar->Handling()->IsBoosting()) {
    tanker.SetSpeedPlanar(tanker.CurrentSpeedRatio() + 2 * delta);
    tanker.RefillBoost(.5f), tanker.TriggerBoost();
    return;
  }
  const Vector3 own = tanker.velocity(), flat(own.x, 0, own.z);
  const float speed = std::max(mPlayerCar->Handling()->VelocityMagnitude(), engine::Magnitude(flat));
  // Only the flat part is changed; the vertical speed is passed through so that falls and jumps go
  // on undisturbed.
  tanker.LerpVelocity(engine::Normalized(flat) * speed + Vector3(0, own.y, 0), 2 * delta);
}

void TutorialTankerTakedown::OnTankerCrashed(Ref<DriftCar> tanker) {
  // The effect is moved before it is played, so that it starts where the tanker crashed.
  m_TankerTakedownExplosion->object->Transform()->SetPosition(tanker->object->Transform()->Position());
  for (auto& fire : m_TankerTakedownExplosion->object->All<engine::ParticleSystem>(engine::Reach::Below)) fire->Play();
}

}  // namespace KovraEngine::Tutorials
