// What the race controller does in each frame, depending on its state.
#include "core/Timers.h"
#include "engine/input/Input.h"
#include "game/profile/Storage.h"
#include "game/profile/UserData.h"
#include "game/profile/UserTutorialData.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/LevelGoalCheck.h"
#include "game/vehicle/physics/DriftCar.h"

using State = ENGINESTATE;

// ---- in all states

// Updates the camera sequence, and starts its follow-on sequence when it ends.
void GameEngine::AdvanceSequence() {
  if (!_currentScriptedSequence) return;
  // Sequences in slow motion stand still during the countdown after a pause.
  const bool isInCountdown = raceState.returningFromPauseTime > 0;
  if (!_currentScriptedSequence->isHollywoodSequence || !isInCountdown) _currentScriptedSequence->UpdateSequence();
  if (_currentScriptedSequence->IsPlaying()) return;

  const engine::Ref<KovraEngine::ScriptedSequence> next = _currentScriptedSequence->followOnSequence;
  RemoveCurrentScriptedSequence();
  if (next) SetScriptedSequence(next);
}

float GameEngine::TimeScaleOfSequence(float defaultScale) const {
  const auto& current = _currentScriptedSequence;
  return current && current->IsPlaying() && current->timeCurve ? current->TimeScaleCurrent() : defaultScale;
}

// Returns true if the race is over, and the player's car points backwards near the start. EachFrame then almost stops the time;
// otherwise the car would drive off the beginning of the road.
static bool IsPlayerBackwardsAtEnd(const GameEngine& race) {
  constexpr float maxProgress = 150;  // m
  const GameEngine::Car player = GameEngine::PlayerCar();
  const bool isFilmedDefeat = race.EngineState() == State::lostLevel && race.CurrentScriptedSequence();
  const bool isOver = race.EngineState() == State::suspended || isFilmedDefeat;
  if (!isOver || !player || player->DidCrash) return false;
  return player->TrackProgressVal() < maxProgress && player->object->Transform()->Forward().z < 0;
}

// Adapts the length of the physics steps to a time scale that a timeline has set.
static void FollowManualTimeScale() {
  Timers::ScalePhysicsStep();
  engine::Clock::maxDelta = Timers::DefaultMaximumDeltaTime;
}

void GameEngine::EachFrame() {
  // Also pauses a race whose player left while it was loading or during its intro.
  if (engine::Input::HasLostFocus()) PauseOnFocusLoss();

  float timeScale = _mainTimescale;
  if (_engineState != State::paused) {
    AdvanceSequence();
    timeScale = TimeScaleOfSequence(timeScale);
  }
  constexpr float nearStandstill = .01f;  // time scale
  if (IsPlayerBackwardsAtEnd(*this)) timeScale = nearStandstill;
  if (_engineState != State::closed) {
    if (manualTimeScaleControl) FollowManualTimeScale();
    else Timers::SetGameTimeScale(timeScale);
  }

  if (_updateLoop) (this->*_updateLoop)();
}

// ---- running

void GameEngine::MainGameplayLoop() {
  raceState.timeElapsed += Timers::GameDT();
  ShowRaceTimer();
  ShowDistance();
  if (_gameplayLogic) _gameplayLogic->UpdateLogic();
  if (_carManager) {
    _carManager->UpdateRacePositions();
    _carManager->UpdateGhosts();
  }
  if (!currentRace.Get()) return;
  if (LevelGoalCheck::IsLevelFailed()) SetEngineState(State::lostLevel);
  else if (LevelGoalCheck::IsLevelPassed()) SetEngineState(State::wonLevel);
}

void GameEngine::MainGameplayLoopFixed() {
  raceState.stepTime += engine::Clock::delta;
  // Checks whether a ghost has crashed or reached the end of its recording. The ghosts themselves move only once per frame.
  if (_carManager) _carManager->UpdateGhosts();
}

void GameEngine::MainGameplayLoopLate() {
  raceState.stepTime = -engine::Clock::accumulator;
  if (_carManager) _carManager->RecordPlayerReplayKeyframe();
}

// ---- after a crash

void GameEngine::PlayerCrashedLoop() {
  _stateTimer += UnscaledDeltaTime();
  const bool isInFirstLessons = Storage::User().TutorialData().IsInRestrictedTutorial();
  if (!isInFirstLessons) return ShowExtenderPopup();  // asks once, after a delay
  // During the first lessons, a wreck is repaired at once.
  PlayerCar()->ResetHealth();
  PlayerCar()->Respawn({.enableCameraSequence = true});
  SetEngineState(State::running);
}

// ---- after the end

// Runs after a victory as well as after a defeat, until the race is suspended.
void GameEngine::FinishLoop() {
  _stateTimer += UnscaledDeltaTime();
  raceState.timeElapsed += Timers::GameDT();
  const bool isFirstFrame = !std::exchange(raceState.didSendFinishEvents, true);
  if (isFirstFrame) {
    if (_carManager) _carManager->SavePlayerReplay();
    if (LevelGoalCheck::WonLastRace())
      SendHUDEvent({.eventType = HUD_EVENT_TYPE::wonLevel, .eventParam = PlayerCar() ? PlayerCar()->Laptime() : 0});
    else SendHUDEvent({.eventType = HUD_EVENT_TYPE::lostLevel});
  }

  const float animationDelay = DidQuitRace() ? 0 : LevelEndDelay.victoryAnimation;
  if (_stateTimer <= LevelEndDelay.cinematicOutro + animationDelay) return;
  if (!restartsAtEnd) return SetEngineState(State::suspended);
  ShutDownGameplayLogic();
  Reset();
}

// Slows the world down to a standstill behind the results.
void GameEngine::SuspendedLoop() {
  if (!PlayerCar() || PlayerCar()->DidCrash) return;
  constexpr float slowdownRate = .25f;  // share of the speed that is lost each second
  constexpr float standstill = .01f;    // time scale that counts as 0
  _mainTimescale = engine::Lerp(Timers::GameTimeScale(), 0.f, Timers::UIDT() * slowdownRate);
  if (_mainTimescale < standstill) _mainTimescale = 0;
}
