#include "game/race/session/tutorials/TutorialSystem.h"
#include "core/Timers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/profile/UserSettingsData.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/race/opponents/TakedownOpponentLogic.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/tutorials/TutorialInGameHints.h"
#include "game/race/track/Triggers.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"
#include "game/vehicle/physics/PlayerCarInput.h"

using engine::Ref, KovraEngine::PlayerCarInput, KovraEngine::eSteeringType;

REGISTER(TutorialSystem);
REGISTER(TutorialSystemTakedownOnly);
REGISTER(LessonMark);

static constexpr float firstStepDelay = .5f;  // time in s before the first step of a lesson begins
static constexpr float minStepTime = .5f;     // time in s before the player can pass a step; only for steering, it is real time

// Time in s for which rivals evade the player, and can't be taken down.
static constexpr float evasionTimeAfterTakedown = 5;
static constexpr float lessonEvasionTime = 5;  // renewed in each frame of a lesson that isn't about takedowns

static Ref<GameEngine> RunningRace() {
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  const bool isRunning = race && race->Level() && race->EngineState() == ENGINESTATE::running && GameEngine::PlayerCar();
  return isRunning ? race : nullptr;
}

// ---- common base

void RaceLesson::AtFirstFrame() {
  GameEvents::EngineHUDEventTriggered.Add<&RaceLesson::OnHudEvent>(this);
  KovraEngine::DriftCar::TakenDownEvent.Add<&RaceLesson::OnTakedown>(this);
}

void RaceLesson::EachFrame() {
  const Ref<GameEngine> race = RunningRace();
  if (!race) return;
  _substateTimer += Timers::GameDT();
  _substateTimerUnscaled += Timers::UIDT();
  if (_currentTutorialMode == TUTORIAL_MODE::init)  // the HUD ignores repetitions
    race->SendHUDEvent({.eventType = HUD_EVENT_TYPE::cacheTutorialPopups});
  Update(*race);
}

void RaceLesson::SetTutorialMode(TUTORIAL_MODE mode) {
  _currentTutorialMode = mode;
  _substateTimer = _substateTimerUnscaled = 0;
}

void RaceLesson::SetEvasionTimeOfRivals(GameEngine& race, float time) {
  for (auto& rival : race.CarManager()->GetRivalCarsNonAlloc())
    if (rival) rival->takedownEvasionTimer = time;
}

// Delays the next takedown.
void RaceLesson::OnTakedown() {
  if (const Ref<GameEngine> race = RunningRace()) SetEvasionTimeOfRivals(*race, evasionTimeAfterTakedown);
}

// ---- driving lessons

void TutorialSystem::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(ss_steerHint);
  FIELD(ss_boostHint);
  FIELD(ss_brakeHint);
  FIELD(ss_jumpHint);
  FIELD(hints);
}

void TutorialSystem::OnHudEvent(const EngineHUDEvent& event) {
  switch (event.eventType) {
    case HUD_EVENT_TYPE::tutorial_brake: SetTutorialMode(TUTORIAL_MODE::brakeHint); break;
    case HUD_EVENT_TYPE::prep_tutorialBoost: SetTutorialMode(TUTORIAL_MODE::boostHint); break;
    case HUD_EVENT_TYPE::tutorial_jump:  // only a hint: the current step continues
      GameEngine::PlayerCar()->Handling()->DisengageBoost();
      GameEngine::Instance()->SetScriptedSequence(ss_jumpHint);
      break;
    default: break;
  }
}

void TutorialSystem::HideHints() {
  hints->object->SetActive(false);
  hints->thumbInner->object->SetActive(false);
}

void TutorialSystem::SetTutorialMode(TUTORIAL_MODE mode) {
  HideHints();
  RaceLesson::SetTutorialMode(mode);
  GameEngine& race = *GameEngine::Instance();
  KovraEngine::DriftCar& player = *GameEngine::PlayerCar();
  if (mode == TUTORIAL_MODE::steerHint) AskForSteering(race, player);
  if (mode == TUTORIAL_MODE::boostHint) AskForBoost(race, player);
  if (mode == TUTORIAL_MODE::brakeHint) AskForBraking(race, player);
}

void TutorialSystem::AskForSteering(GameEngine& race, KovraEngine::DriftCar& player) {
  player.Handling()->DisableBadDriverHint();
  hints->object->SetActive(true);
  hints->thumb->object->SetActive(false);  // the thumb isn't shown yet, only the steering angle
  race.SendHUDEvent({.eventType = HUD_EVENT_TYPE::tutorial_steer});
  race.SetScriptedSequence(ss_steerHint);
  hints->Init();
  player.allowBoost = player.allowBrake = false;
}
void TutorialSystem::AskForBoost(GameEngine& race, KovraEngine::DriftCar& player) {
  race.SendHUDEvent({.eventType = HUD_EVENT_TYPE::tutorial_boost, .eventMessage = "prompt"});
  player.allowBoost = true;
  player.Handling()->RefillBoost(1);
  race.SetScriptedSequence(ss_boostHint);
}
void TutorialSystem::AskForBraking(GameEngine& race, KovraEngine::DriftCar& player) {
  player.Handling()->DisengageBoost();
  player.allowBoost = false;
  player.allowBrake = true;
  race.SetScriptedSequence(ss_brakeHint);
  player.Handling()->EnableBadDriverHint();
}

void TutorialSystem::Update(GameEngine& race) {
  KovraEngine::DriftCar& player = *GameEngine::PlayerCar();
  switch (_currentTutorialMode) {
    case TUTORIAL_MODE::init:
      player.allowBoost = false;
      player.CInput()->SetEnabled(false);
      if (_substateTimerUnscaled > firstStepDelay) SetTutorialMode(TUTORIAL_MODE::steerHint);
      break;
    case TUTORIAL_MODE::steerHint: CheckSteering(race); break;
    case TUTORIAL_MODE::boostHint: CheckBoost(race); break;
    case TUTORIAL_MODE::didBoost: SetEvasionTimeOfRivals(race, 0); break;  // rivals may be taken down now
    case TUTORIAL_MODE::brakeHint:
      if (player.Handling()->IsBraking()) {
        player.allowBoost = true;
        SetTutorialMode(TUTORIAL_MODE::outro);
      }
      break;
    default: break;
  }
}

// Gives the player control after half a second. The step is passed when the player steers clearly. Its sequence then runs to its
// end, but is cut off 4 s after the step began.
void TutorialSystem::CheckSteering(GameEngine& race) {
  constexpr float maxHintDuration = 4;  // s of real time
  const Ref<KovraEngine::CarInput> input = GameEngine::PlayerCar()->CInput();
  if (!_didEngageSteering && _substateTimerUnscaled > minStepTime) {
    input->SetEnabled(true);
    _didEngageSteering = input->HasInput();
  }
  HideHintsOnceUnderstood(race, input->HasInput());

  if (IsSteeringClearly(*input)) _didPassFirstSteerTest = true;
  if (_didPassFirstSteerTest) {
    ss_steerHint->waitFlag = SEQUENCE_WAIT_FLAG::NONE;  // lets the sequence end
    const bool isHintShown = race.CurrentScriptedSequence() == ss_steerHint;
    if (isHintShown && _substateTimerUnscaled > maxHintDuration) race.RemoveCurrentScriptedSequence();
  }
  SetEvasionTimeOfRivals(race, lessonEvasionTime);
}

void TutorialSystem::HideHintsOnceUnderstood(GameEngine& race, bool isSteering) {
  constexpr float timeToUnderstand = 1;  // s of steering
  if (race.CurrentScriptedSequence() && _steeringTime >= timeToUnderstand) HideHints();
  if (isSteering) _steeringTime += Timers::UIDT();
}

// Returns true if the player steers on purpose.
bool TutorialSystem::IsSteeringClearly(KovraEngine::CarInput& input) {
  constexpr float minTapSteer = .01f;   // any tap counts
  constexpr float minDragSteer = .35f;  // a resting thumb moves a little, too
  const auto* playerInput = dynamic_cast<PlayerCarInput*>(&input);
  const bool isTapping = playerInput && playerInput->SteeringDriver() && playerInput->SteeringControl() == eSteeringType::Tap;
  return std::abs(input.CurrentSteer()) > (isTapping ? minTapSteer : minDragSteer);
}

void TutorialSystem::CheckBoost(GameEngine& race) {
  for (auto& rival : race.CarManager()->GetRivalCarsNonAlloc())
    if (rival && rival->TDLogic) rival->TDLogic->overshootStrength = 1;  // overtaken rivals return more slowly than usual
  SetEvasionTimeOfRivals(race, lessonEvasionTime);
  const bool hasBoosted = GameEngine::PlayerCar()->Handling()->IsBoosting() && _substateTimer > minStepTime;
  if (!hasBoosted) return;
  _didPassBoostTest = true;
  if (race.CurrentScriptedSequence() == ss_boostHint) race.RemoveCurrentScriptedSequence();
  race.SendHUDEvent({.eventType = HUD_EVENT_TYPE::tutorial_boost, .eventMessage = "complete"});
  SetTutorialMode(TUTORIAL_MODE::didBoost);
}

// ---- takedown lesson

void TutorialSystemTakedownOnly::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(ss_tdHint);
}

static Ref<engine::Transform> NearestRival(GameEngine& race, engine::Vector3 position) {
  Ref<engine::Transform> nearest;
  float minDistance = engine::Infinity;
  for (auto& rival : race.CarManager()->GetRivalCarsNonAlloc()) {
    if (!rival) continue;
    const float distance = engine::Distance(rival->object->Transform()->Position(), position);
    if (distance >= minDistance) continue;
    nearest = rival->object->Transform();
    minDistance = distance;
  }
  return nearest;
}

// Returns true if the rival is near and less than 60 degrees off the player's direction, so that the hint can show it.
static bool IsCloseAhead(const engine::Transform& rival, const engine::Transform& player) {
  constexpr float maxDistance = 60;  // m
  constexpr float minCosine = .5f;   // cosine of 60 degrees
  const engine::Vector3 toRival = rival.Position() - player.Position();
  return engine::Magnitude(toRival) < maxDistance && engine::Dot(player.Forward(), engine::Normalized(toRival)) > minCosine;
}

void TutorialSystemTakedownOnly::Update(GameEngine& race) {
  constexpr float startDelay = 5;     // s before rivals can be taken down
  constexpr float minSearchTime = 3;  // s after that before the hint, since the player may find a rival without it
  const bool isHintShown = _currentTutorialMode != TUTORIAL_MODE::init;
  if (isHintShown || _substateTimer <= startDelay) return;
  SetEvasionTimeOfRivals(race, 0);  // rivals may be taken down now
  _takedownHintTimer += Timers::GameDT();

  const engine::Transform& player = *GameEngine::PlayerCar()->object->Transform();
  const Ref<engine::Transform> nearest = NearestRival(race, player.Position());
  if (!nearest || _takedownHintTimer <= minSearchTime || !IsCloseAhead(*nearest, player)) return;
  ss_tdHint->customLookTarget = nearest;
  SetTutorialMode(TUTORIAL_MODE::takedownHint);
  race.SendHUDEvent({.eventType = HUD_EVENT_TYPE::tutorial_takedown, .eventObject = nearest});
  race.SetScriptedSequence(ss_tdHint);
}

// ---- lesson marks

void LessonMark::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(distance);
  FIELD(event);
  OPTIONAL(target);
}

void LessonMark::EachFrame() {
  const Ref<GameEngine> race = RunningRace();
  if (!race || race->CurrentScriptedSequence() || GameEngine::PlayerCar()->TrackProgress() < distance) return;
  object->SetActive(false);
  if (target) target->Trigger();
  if (event != HUD_EVENT_TYPE::NA) race->SendHUDEvent({.eventType = event});
}
