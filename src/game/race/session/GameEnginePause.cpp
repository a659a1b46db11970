// The pause of a race, and the countdown after it.
#include "core/Timers.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/RaceAnalytics.h"
#include "game/race/track/LevelController.h"
#include "toolkit/framework/UIScreenManager.h"

using State = ENGINESTATE;

// ---- pause

// The subscription owns the guard. Once it is destroyed, _pauseGuards contains a null reference, which CanPause removes.
engine::Subscription GameEngine::RegisterPauseGuard(std::function<bool()> predicate) {
  auto* guard = new PauseGuard;
  guard->allowsPause = std::move(predicate);
  _pauseGuards.push_back(guard);
  return engine::Subscription(guard);
}

bool GameEngine::CanPause() {
  std::erase_if(_pauseGuards, [](auto& guard) { return !guard; });
  return std::ranges::all_of(_pauseGuards, [](auto& guard) { return guard->allowsPause(); });
}

bool GameEngine::togglePause(PauseSwitch target) {
  const bool isPaused = _engineState == State::paused;
  switch (target) {
    case PauseSwitch::Toggle:
      if (!isPaused && (_engineState != State::running || !CanPause())) return false;
      RaceAnalytics::LogPause(isPaused ? "Resume" : "Pause");
      SetEngineState(isPaused ? _prevEngineState : State::paused);
      break;
    case PauseSwitch::On:
      if (CanPause()) SetEngineState(State::paused);
      break;
    case PauseSwitch::Off:
      if (isPaused) SetEngineState(_prevEngineState);
      break;
  }
  return true;
}

void GameEngine::PauseOnFocusLoss() {
  // During the countdown after a pause, a sequence must not be paused again. EachFrame pauses the race when the countdown is over.
  const bool isSequenceInCountdown = _currentScriptedSequence && _updateLoop == &GameEngine::ResumeCountdownLoop;
  if (_engineState == State::running && _currentLevel && !isSequenceInCountdown && UIScreenManager::IsInstantiated())
    togglePause(PauseSwitch::On);
}

// ---- time

static void SetEngineTimeScale(float tScale) {
  if (tScale >= 1) Timers::GameTimeScaleBackToOriginal();
  else Timers::SetGameTimeScale(tScale);
}

// Also sets the clock. Otherwise the cars would roll on for one frame that isn't counted, until EachFrame applies _mainTimescale.
void GameEngine::StopTime() {
  _mainTimescale = 0;
  SetEngineTimeScale(0);
}

// Continues at the speed of the current camera sequence, which may be in slow motion.
void GameEngine::ResumeTime() {
  _mainTimescale = 1;
  SetEngineTimeScale(TimeScaleOfSequence(/*defaultScale=*/1));
}

// ---- countdown

static constexpr float countdownStart = 3;  // number with which it begins
static constexpr float countdownSpeed = 2;  // numbers per second

void GameEngine::BeginResumeCountdown() {
  raceState.returningFromPauseTime = countdownStart;
  StopTime();
  _updateLoop = &GameEngine::ResumeCountdownLoop;
}

void GameEngine::ResumeCountdownLoop() {
  SendHUDEvent({.eventType = HUD_EVENT_TYPE::resumeCountdown, .eventParam = raceState.returningFromPauseTime});
  raceState.returningFromPauseTime -= countdownSpeed * Timers::UIDT();
  if (raceState.returningFromPauseTime >= 0) return SetEngineTimeScale(0);  // a sequence may have changed the time scale

  SendHUDEvent({.eventType = HUD_EVENT_TYPE::resumeCountdownEnd});
  ResumeTime();
  StartGameplayLoops();
}
