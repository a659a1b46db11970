#include "game/race/session/tutorials/TutorialTankerTakedown.h"
#include "core/Timers.h"
#include "engine/core/Register.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/physics/RigidBody.h"
#include "game/data/cars/CarUpgradeData.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/race/effects/FxDamage.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/opponents/TakedownOpponentLogic.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/EndRaceSequences.h"
#include "game/race/session/GameEngine.h"
#include "game/race/setpieces/Debris.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/physics/CarCollisionResolver.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Ref, engine::Vector3;

namespace KovraEngine::Tutorials {

REGISTER(TutorialTankerTakedown);
REGISTER(TutorialTankerTakedownTrigger);

void TutorialTankerTakedownTrigger::Declare(engine::Declaration& d) {
  Triggerable::Declare(d);
  FIELD(m_Event);
}
void TutorialTankerTakedownTrigger::Trigger() {
  if (const Ref<TutorialTankerTakedown> lesson = TutorialTankerTakedown::InstanceOrDefault()) lesson->TriggerEvent(m_Event);
  else engine::LogError("TutorialTankerTakeDownTrigger::Trigger TutorialTankerTakedown is not instantiated");
}

void TankerRegulation::Declare(engine::Declaration& d) {
  FIELD(Difficulty);
  FIELD(MinDistance);
  FIELD(MaxDistance);
  FIELD(Duration);
  FIELD(SpeedRange);
}

void OutroSequence::Declare(engine::Declaration& d) {
  FIELD(Sequence);
  FIELD(CameraDistance);
  FIELD(LateralPan);
  FIELD(VerticalPan);
}

void TutorialTankerTakedown::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(m_KeepAheadMode);
  FIELD(m_TakedownMode);
  FIELD(m_OutroSequence);
  FIELD(m_TankerTakedownHits);
  FIELD(m_TakedownHintSequence);
  FIELD(m_TankerTakedownObject);
  FIELD(m_TankerTakedownExplosion);
  OPTIONAL(m_Debris);
}

void TutorialTankerTakedown::OnAwake() {
  GameEvents::EngineStateChanged.Add<&TutorialTankerTakedown::OnStateChanged>(this);
  if (m_TankerTakedownObject) m_TankerTakedownObject->SetActive(false);
}

void TutorialTankerTakedown::OnStateChanged(const EngineStateEvent& event) {
  if (event.newState == ENGINESTATE::starting)
    GameEngine::Instance()->SendHUDEvent({.eventType = HUD_EVENT_TYPE::cacheTutorialPopups});
  if (event.newState == ENGINESTATE::running && event.oldState != ENGINESTATE::paused) BeginLesson();
}

// Also called when the race continues after a wreck of the player's car.
void TutorialTankerTakedown::BeginLesson() {
  GameEngine& race = *GameEngine::Instance();
  mPlayerCar = GameEngine::PlayerCar();
  mTankerCar = race.CarManager()->GetRivalCarNonAlloc(0);
  if (!mTankerCar) return;
  mTankerCar->SetupAsTakedownTarget();
  mTankerCar->collisionResolver->AllowFlipOnTakedown = false;
  mTankerCar->Crashed.Remove<&TutorialTankerTakedown::OnTankerCrashed>(this);  // so that the listener isn't added twice
  mTankerCar->Crashed.Add<&TutorialTankerTakedown::OnTankerCrashed>(this);
  SetTankerToKeepAhead();

  if (!m_OutroSequence.Sequence) return;
  m_OutroSequence.Sequence->customLookTarget = mTankerCar->object->Transform();
  EndRaceSequences endSequences = race.EndSequences();
  endSequences.outroSequenceTakedownA = {.m_Sequence = m_OutroSequence.Sequence};
  endSequences.outroSequenceTakedownB = {};  // after the last takedown, only the lesson's own sequence is shown
  race.SetEndSequences(endSequences);
}

void TutorialTankerTakedown::TriggerEvent(TutorialTankerTakedownEvent ev) {
  using enum TutorialTankerTakedownEvent;
  switch (ev) {
    case None: return;
    case KeepAheadOfPlayer: return SetTankerToKeepAhead();
    case ActivateTakedownMode: return SetTankerToTakedownMode();
    case HudTakedownPrompt: return TriggerHUDTakedownPrompt();
  }
}

// ---- the tanker's handling

// Sets the tanker's behaviour. It has the player's stats, except that it steers and boosts only a tenth as well.
void TutorialTankerTakedown::SetRegulation(const TankerRegulation& to, float evasion, float speedRatio) {
  mRegulation = &to;
  mTankerCar->takedownEvasionStrength = evasion;
  mTankerCar->takedownEvasionTimer = 0;
  const bool canBeCaught = mRegulation == &m_TakedownMode;
  if (mTankerCar->TDLogic) mTankerCar->TDLogic->AllowSlowdownForPlayer = canBeCaught;

  constexpr float truckFactor = .1f;
  const auto stats = engine::MakeShared<CarUpgradeData>(*mPlayerCar->carUpgradeData);
  stats->Handling *= truckFactor;
  stats->BoostSpeed *= truckFactor;
  // The first argument is the tanker's lead over the player's PI. The whole PI as a lead makes it as fast as an opponent can be.
  mTankerCar->SetOpponentStats(mPlayerCar->PI(), m_TankerTakedownHits, stats, float(to.Difficulty));
  mTankerCar->Handling()->SetSpeedPlanar(speedRatio);
}

// Keeps the tanker ahead of the player. Both modes begin with a tanker that is faster than the player, so that it gets away at
// first.
void TutorialTankerTakedown::SetTankerToKeepAhead() {
  if (!mTankerCar) return;
  constexpr float evasion = .5f, initialSpeedFactor = 1.4f;
  const float playerSpeedRatio = mPlayerCar->Handling()->CurrentSpeedRatio();
  SetRegulation(m_KeepAheadMode, evasion, std::max(playerSpeedRatio * initialSpeedFactor, m_KeepAheadMode.SpeedRange.x));
}

void TutorialTankerTakedown::SetTankerToTakedownMode() {
  if (!mTankerCar) return;
  constexpr float evasion = .25f, initialSpeedFactor = 1.2f;
  const float playerSpeedRatio = mPlayerCar->Handling()->CurrentSpeedRatio();
  const float tankerSpeedRatio = mTankerCar->Handling()->CurrentSpeedRatio();
  SetRegulation(m_TakedownMode, evasion, std::max(playerSpeedRatio * initialSpeedFactor, tankerSpeedRatio));
  // At first, the tanker's speed isn't regulated. The regulation sets in gradually, and slows the tanker down until it can be
  // caught.
  mSpeedRegulationBlend = 0;
  mSpeedRegulationBlendDuration = 4;  // s
}

void TutorialTankerTakedown::TriggerHUDTakedownPrompt() {
  if (!mTankerCar) return;
  m_TakedownHintSequence->customLookTarget = mTankerCar->object->Transform();
  GameEngine::Instance()->SetScriptedSequence(m_TakedownHintSequence);
  GameEngine::Instance()->SendHUDEvent(
      {.eventType = HUD_EVENT_TYPE::tutorial_takedown, .eventObject = m_TakedownHintSequence->customLookTarget});
}

// ---- the tanker's speed

void TutorialTankerTakedown::EachFrame() {
  mSpeedRegulationBlend = engine::Clamp01(mSpeedRegulationBlend + Timers::GameDT() / mSpeedRegulationBlendDuration);
  if (IsOutroPlaying()) MoveOutroCamera();
}

void TutorialTankerTakedown::EachStep() {
  if (mTankerCar && IsOutroPlaying()) return SlideToRest(engine::Clock::step);
  if (!mPlayerCar || !mTankerCar || mTankerCar->IsDead() || mTankerCar->Handling()->NumContactWheels() == 0) return;
  if (mTankerCar->TrackProgress() > mPlayerCar->TrackProgress()) KeepDistance();
  else CatchUp(engine::Clock::step);
}

// Returns the share of its top speed at which the car drives now. Unlike CurrentSpeedRatio(), which is the value of the car's last
// update, it includes the changes by SetSpeedPlanar since then.
static float SpeedRatio(const DriftHandling& car) {
  const Vector3 velocity = car.velocity();
  return engine::Clamp01(std::hypot(velocity.x, velocity.z) / car.TopSpeed());
}

// Speeds the tanker up if the player is too near, and slows it down if the player is too far away. At the beginning of the takedown
// mode, this has little effect: see mSpeedRegulationBlend.
void TutorialTankerTakedown::KeepDistance() {
  DriftHandling& tanker = *mTankerCar->Handling();
  Vector3 toTanker = mTankerCar->object->Transform()->Position() - mPlayerCar->object->Transform()->Position();
  toTanker.y = 0;
  const float distance = engine::Magnitude(toTanker);
  const float ratio = SpeedRatio(tanker);
  const float maxChange = engine::Clock::step / mRegulation->Duration;
  float targetRatio = ratio;
  if (distance < mRegulation->MinDistance) targetRatio += maxChange;
  else if (distance > mRegulation->MaxDistance) targetRatio -= maxChange;
  targetRatio = engine::Clamp(targetRatio, mRegulation->SpeedRange.x, mRegulation->SpeedRange.y);
  const float next = engine::Lerp(ratio, targetRatio, mSpeedRegulationBlend);
  if (std::abs(next - ratio) > 1e-4f) tanker.SetSpeedPlanar(next);
}

// Brings a tanker that is behind the player back to the front. While the player doesn't boost, the tanker boosts past. While the
// player boosts, it only keeps up: its velocity approaches the player's.
void TutorialTankerTakedown::CatchUp(float delta) {
  constexpr float speedGain = 2;     // share of the top speed per second
  constexpr float approachRate = 2;  // share of the difference to the target velocity per second
  DriftHandling& tanker = *mTankerCar->Handling();
  if (!mPlayerCar->Handling()->IsBoosting()) {
    tanker.SetSpeedPlanar(SpeedRatio(tanker) + speedGain * delta);
    tanker.RefillBoost(.5f);
    tanker.TriggerBoost();
    return;
  }
  const Vector3 velocity = tanker.velocity(), planarVelocity(velocity.x, 0, velocity.z);
  const float speed = std::max(mPlayerCar->Handling()->VelocityMagnitude(), engine::Magnitude(planarVelocity));
  tanker.LerpVelocity(engine::Normalized(planarVelocity) * speed + Vector3(0, velocity.y, 0), approachRate * delta);
}

// ---- the tanker's wreck

static void HideTruck(Vehicles::Vehicle& truck) {
  for (auto& part : truck.TransformCollider->object->Children()) part->SetActive(false);
  for (auto& burst : truck.object->All<FxBurst>(engine::Scope::Descendants)) burst->Clear();  // the lesson has its own explosion
  for (auto* wheels : {&truck.WheelTransforms, &truck.CosmeticWheels})
    for (auto& wheel : *wheels) wheel->object->SetActive(false);
}

void TutorialTankerTakedown::OnTankerCrashed(Ref<DriftCar> tanker) {
  if (!tanker->DidGetTakenDown || !m_TankerTakedownObject) return;  // after a mere crash the tanker respawns by itself
  tanker->Handling()->SetEnabled(false);
  tanker->CInput()->SetEnabled(false);
  tanker->SetEnabled(false);

  HideTruck(*tanker->vehicle);
  m_TankerTakedownObject->SetParent(tanker->vehicle->TransformCollider->object, engine::KeptPose::Local);
  engine::Transform& wreck = *m_TankerTakedownObject->Transform();
  wreck.SetLocalPosition(engine::Vector3Zero);
  wreck.SetLocalRotation({1, 0, 0, 0});
  wreck.SetLocalScale(tanker->object->Transform()->LocalScale());
  m_TankerTakedownObject->SetActive(true);
  for (auto& fire : m_TankerTakedownObject->All<engine::ParticleSystem>(engine::Scope::Descendants)) fire->Play();
  if (m_Debris) m_Debris->Scatter(object, wreck, tanker->Handling()->velocity());
  CarCamera::Explosion(.8f);
  StartRoutine(LeaveExplosionBehind());
}

engine::Routine TutorialTankerTakedown::LeaveExplosionBehind() {
  co_await engine::Seconds(1);
  if (m_TankerTakedownExplosion && mTankerCar) m_TankerTakedownExplosion->SetParent(mTankerCar->object->Parent());
}

// ---- the outro

bool TutorialTankerTakedown::IsOutroPlaying() const {
  const Ref<ScriptedSequence> outro = m_OutroSequence.Sequence;
  return outro && GameEngine::Instance()->CurrentScriptedSequence() == outro && outro->IsPlaying();
}

void TutorialTankerTakedown::MoveOutroCamera() {
  const OutroSequence& outro = m_OutroSequence;
  const float progress = outro.Sequence->SequenceP();
  // Returns the value between the range's start and end that belongs to this moment of the sequence.
  const auto valueNow = [progress](engine::Vector2 range) { return engine::SmoothStep(range.x, range.y, progress); };

  if (!mTankerCar || !mTankerCar->Navigator()) return;
  AISteering::AheadPointData ahead;
  if (!mTankerCar->Navigator()->TryFindPointAheadOnSteeringPath(valueNow(outro.CameraDistance), ahead)) return;
  const engine::Quaternion rotation = engine::LookRotation(mTankerCar->object->Transform()->Position() - ahead.Position);
  outro.Sequence->object->Transform()->SetPosition(
      ahead.Position + Vector3(0, valueNow(outro.VerticalPan), 0) + rotation * Vector3(valueNow(outro.LateralPan), 0, 0));
}

void TutorialTankerTakedown::SlideToRest(float delta) {
  engine::RigidBody& body = *mTankerCar->Handling()->carRB;
  const Vector3 velocity = body.Velocity();
  constexpr float slowdownRate = 1;  // share of the speed per second
  const float remainingShare = 1 - slowdownRate * delta;
  body.SetVelocity({velocity.x * remainingShare, std::min(velocity.y, 0.f), velocity.z * remainingShare});
  body.SetAngularVelocity(engine::Vector3Zero);
}

}  // namespace KovraEngine::Tutorials
