#include "game/race/session/GameEngine.h"
#include "core/Timers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/input/Input.h"
#include "engine/render/Camera.h"
#include "engine/render/Material.h"
#include "game/profile/Storage.h"
#include "game/profile/UserData.h"
#include "game/profile/UserTutorialData.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/cinematics/CinematicCutscene.h"
#include "game/race/cinematics/HollywoodTime.h"
#include "game/race/cinematics/OutOfBoundsCinematic.h"
#include "game/race/cinematics/TakedownSequenceSelector.h"
#include "game/race/effects/GlobalShadowModifier.h"
#include "game/race/modes/DGameMode.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/EndRaceSequences.h"
#include "game/race/session/LevelGoalCheck.h"
#include "game/race/session/intros/RaceIntro.h"
#include "game/race/takedowns/TakedownEventManager.h"
#include "game/race/track/CollectableFX.h"
#include "game/race/track/LevelController.h"
#include "game/race/traffic/CivilianTrafficManager.h"
#include "game/vehicle/physics/CarInput.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"
#include "toolkit/framework/UIScreenManager.h"

using engine::Ref;
using State = ENGINESTATE;

REGISTER(GameEngine);

engine::Static<Row<DRace>> GameEngine::currentRace;
engine::Static<KovraEngine::Gameplay::GameplayOverrides> GameEngine::gameplayOverrides;
engine::Static<KovraEngine::LevelEndDelay> GameEngine::LevelEndDelay;
engine::Static<int64_t> GameEngine::lastPlayerPosition;
engine::Static<bool> GameEngine::HasUsedCheats;
engine::Static<GameEngine::Car> GameEngine::_playerCarStaticRef;

// The countdown after a pause.
static constexpr float countdownStart = 3;  // number with which it begins
static constexpr float countdownSpeed = 2;  // numbers per second

GameEngine::GameEngine() = default;
GameEngine::~GameEngine() = default;

void GameEngine::Declare(engine::Declaration& d) {
  Component::Declare(d);
  DeclareSettings(d);
}

// ---- queries

engine::Vector3 GameEngine::CarPosition() {
  return PlayerCar() ? PlayerCar()->object->Transform()->Position() : engine::Vector3Zero;
}
float GameEngine::UnscaledDeltaTime() const { return _engineState == State::paused ? 0 : Timers::UIDT(); }
bool GameEngine::IsCarEngineEnabled() const {
  return _engineState == State::running || _engineState == State::cinematic || _engineState == State::rollingStart ||
      _engineState == State::wonLevel || _engineState == State::lostLevel;
}

static const DRace* RaceWithGameMode() {
  return GameEngine::currentRace.Get() && GameEngine::currentRace->gameMode ? GameEngine::currentRace.Get() : nullptr;
}
static bool IsRace(bool (DRace::*hasMode)() const) {
  const DRace* race = RaceWithGameMode();
  return race && (race->*hasMode)();
}
bool GameEngine::IsDailyDistanceMode() const { return IsRace(&DRace::IsModeEndlessDistance); }
bool GameEngine::IsEndlessTakedownMode() const { return IsRace(&DRace::IsModeEndlessTakedown); }
bool GameEngine::IsTakedownMode() const { return IsRace(&DRace::IsModeTakedown); }
bool GameEngine::HasCollidableOpponents() const {
  if (!RaceWithGameMode()) return true;
  const eGameMode mode = RaceWithGameMode()->gameMode->GameMode();
  return !IsDailyDistanceMode() && mode != eGameMode::Versus && mode != eGameMode::HighStakes;
}
bool GameEngine::HasVictoryLossState() const {
  return !currentRace.Get() || (!currentRace->IsModeEndless() && !currentRace->IsFirstTutorialRace());
}
float GameEngine::GetPlayerProgress() const {
  return _currentLevel && PlayerCar() ? engine::Clamp01(PlayerCar()->TrackProgressP()) : 0;
}
float GameEngine::GlobalCarSpeed() const {
  if (_currentLevel && _currentLevel->cinematicIntro) return _currentLevel->cinematicIntro->GlobalCarSpeed;
  return _currentScriptedSequence ? _currentScriptedSequence->CarSpeedCurrent() : 1;
}
float GameEngine::ViewDistance() const {
  constexpr float defaultDistance = 500;  // m
  return _currentCamera && _currentCamera->Camera() ? _currentCamera->Camera()->farPlane : defaultDistance;
}

// ---- states

void GameEngine::SetEngineState(ENGINESTATE inState) {
  // Resets the fog, which a cinematic shot may have moved.
  static const engine::PropertyId fogId = "_FogDistModification";
  engine::ShaderGlobals().SetFloat(fogId, 0);
  if (inState == _engineState) return;

  _prevEngineState = std::exchange(_engineState, inState);
  _mainTimescale = 1;
  _lateUpdateLoop = _fixedUpdateLoop = nullptr;
  if (const auto shadows = object->Get<KovraEngine::GlobalShadowModifier>())
    shadows->SetEnabled(inState == State::raceIntro || inState == State::rollingStart);

  if (!EnterState()) return;
  _stateTimer = 0;
  // EnterState may already have switched to a further state, for example to the race if the intro ends at once. The fields then
  // contain this second change, which is broadcast twice.
  GameEvents::BroadcastStateChanged({_prevEngineState, _engineState});
}

// Performs the actions that belong to the start of the new state. These can switch to another state at once, for example if the
// race has no intro. Returns false if the race restarts instead of entering the state; the change isn't broadcast then.
bool GameEngine::EnterState() {
  switch (_engineState) {
    case State::loading:
    case State::starting:
    case State::outOfBounds:
    case State::reload: _updateLoop = nullptr; break;
    case State::raceIntro: StartRaceIntro(); break;
    case State::running: EnterRunning(); break;
    case State::cinematic:
    case State::rollingStart: break;  // the update loop of the previous state continues
    case State::playerDied:
      SetCrashDeathSequence();
      if (_activeRaceIntro) _activeRaceIntro->Reset();
      LogPlayerCrash();
      _updateLoop = &GameEngine::PlayerCrashedLoop;
      break;
    case State::wonLevel: EnterWon(); break;
    case State::lostLevel: return EnterLost();
    case State::paused:
      ++raceState.pausedCount;
      _updateLoop = nullptr;
      StopTime();
      if (PlayerCar()) PlayerCar()->CInput()->InputEnabled = false;
      if (_currentLevel) _currentLevel->PauseLevelTimeline();
      break;
    case State::closed: InternalShutdown(); break;
    case State::suspended:
      _updateLoop = &GameEngine::SuspendedLoop;
      EndRace();
      break;
  }
  return true;
}

void GameEngine::EnterRunning() {
  if (_prevEngineState != State::paused && _takedownEventManager) _takedownEventManager->Reset(PlayerCar());
  // After a pause, a countdown gives the player time to get ready. Lessons and hints continue at once.
  const auto& sequence = _currentScriptedSequence;
  const bool isLessonOrHint = sequence && !sequence->isHollywoodSequence && !sequence->isIntroSequence;
  const bool hasMenus = UIScreenManager::IsInstantiated();  // false in tests, which continue without a countdown
  if (_prevEngineState == State::paused && !isLessonOrHint && hasMenus) {
    BeginResumeCountdown();
    _updateLoop = &GameEngine::ResumeCountdownLoop;
    return;
  }
  if (_prevEngineState == State::paused) ResumeTime();
  else SetEngineTimeScale(1);
  StartGameplayLoops();
  SendHUDEvent({.eventType = HUD_EVENT_TYPE::raceGameplayStart});
}
void GameEngine::StartGameplayLoops() {
  SetLoops(&GameEngine::MainGameplayLoop, &GameEngine::MainGameplayLoopLate, &GameEngine::MainGameplayLoopFixed);
  if (_carManager) _carManager->UpdateRacePositions();
  if (PlayerCar()) PlayerCar()->CInput()->InputEnabled = true;
  if (_currentLevel) _currentLevel->PlayLevelTimeline();
}

// ---- each frame

// Updates the camera sequence, and starts its follow-on sequence when it ends. Returns the time scale, which a sequence with a time
// curve changes.
float GameEngine::AdvanceSequence(float scale) {
  if (!_currentScriptedSequence || _engineState == State::paused) return scale;
  // Sequences in slow motion stand still during the countdown after a pause.
  if (!_currentScriptedSequence->isHollywoodSequence || raceState.returningFromPauseTime <= 0)
    _currentScriptedSequence->UpdateSequence();
  if (!_currentScriptedSequence->IsPlaying()) {
    Ref<KovraEngine::ScriptedSequence> next = _currentScriptedSequence->followOnSequence;
    RemoveCurrentScriptedSequence();
    if (next) SetScriptedSequence(next);
  }
  return TimeScaleOfSequence(scale);
}
float GameEngine::TimeScaleOfSequence(float defaultScale) const {
  const auto& current = _currentScriptedSequence;
  return current && current->IsPlaying() && current->timeCurve ? current->TimeScaleCurrent() : defaultScale;
}

// Returns true if the race is over, and the player's car points backwards near the start. EachFrame then almost stops the time;
// otherwise the car would drive off the beginning of the road.
bool GameEngine::IsPlayerBackwardsAtEnd() const {
  constexpr float maxProgress = 150;  // m
  const Car player = PlayerCar();
  const bool isOver = _engineState == State::suspended || (_engineState == State::lostLevel && _currentScriptedSequence);
  if (!isOver || !player || player->DidCrash) return false;
  return player->TrackProgressVal() < maxProgress && player->object->Transform()->Forward().z < 0;
}

void GameEngine::ApplyTimeScale(float timeScale) {
  if (!manualTimeScaleControl) return Timers::SetGameTimeScale(timeScale);
  // A timeline has set the time scale; only the length of the physics steps has to follow.
  Timers::ScalePhysicsStep();
  engine::Clock::maxDelta = Timers::DefaultMaximumDeltaTime;
}

void GameEngine::EachFrame() {
  // Also pauses a race whose player left while it was loading or during its intro.
  if (engine::Input::HasLostFocus()) PauseOnFocusLoss();

  const float timeScale = AdvanceSequence(_mainTimescale);
  constexpr float nearStandstill = .01f;  // time scale
  if (_engineState != State::closed) ApplyTimeScale(IsPlayerBackwardsAtEnd() ? nearStandstill : timeScale);

  if (_updateLoop) (this->*_updateLoop)();
}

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
  // Checks in each physics step whether a ghost has crashed or reached the end of its recording. The ghosts themselves move only
  // once per frame.
  if (_carManager) _carManager->UpdateGhosts();
}
void GameEngine::MainGameplayLoopLate() {
  if (_carManager) _carManager->RecordPlayerReplayKeyframe();
}

// Runs after a victory as well as after a defeat, until the race is suspended.
void GameEngine::FinishLoop() {
  _stateTimer += UnscaledDeltaTime();
  raceState.timeElapsed += Timers::GameDT();
  if (!raceState.didSendFinishEvents) {
    raceState.didSendFinishEvents = true;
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

void GameEngine::PlayerCrashedLoop() {
  _stateTimer += UnscaledDeltaTime();
  if (!Storage::User().TutorialData().IsInRestrictedTutorial()) return ShowExtenderPopup();  // asks once, after a delay
  // During the first lessons, a wreck is repaired at once.
  PlayerCar()->ResetHealth();
  PlayerCar()->Respawn({.enableCameraSequence = true});
  SetEngineState(State::running);
}

void GameEngine::BeginResumeCountdown() {
  raceState.returningFromPauseTime = countdownStart;
  StopTime();
}
void GameEngine::ResumeCountdownLoop() {
  SendHUDEvent({.eventType = HUD_EVENT_TYPE::resumeCountdown, .eventParam = raceState.returningFromPauseTime});
  raceState.returningFromPauseTime -= countdownSpeed * Timers::UIDT();
  if (raceState.returningFromPauseTime >= 0) return SetEngineTimeScale(0);  // a sequence may have changed the time scale

  SendHUDEvent({.eventType = HUD_EVENT_TYPE::resumeCountdownEnd});
  ResumeTime();
  StartGameplayLoops();
}

// Slows the world down to a standstill behind the results.
void GameEngine::SuspendedLoop() {
  if (!PlayerCar() || PlayerCar()->DidCrash) return;
  constexpr float slowdownRate = .25f;  // share of the speed that is lost each second
  constexpr float standstill = .01f;
  _mainTimescale = engine::Lerp(Timers::GameTimeScale(), 0.f, Timers::UIDT() * slowdownRate);
  if (_mainTimescale < standstill) _mainTimescale = 0;
}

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
      LogPause(isPaused ? "Resume" : "Pause");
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

void GameEngine::SetEngineTimeScale(float tScale) {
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

void GameEngine::PauseOnFocusLoss() {
  // During the countdown after a pause, a sequence must not be paused again. EachFrame pauses the race when the countdown is over.
  const bool isSequenceInCountdown = _currentScriptedSequence && _updateLoop == &GameEngine::ResumeCountdownLoop;
  if (_engineState == State::running && _currentLevel && !isSequenceInCountdown && UIScreenManager::IsInstantiated())
    togglePause(PauseSwitch::On);
}

// ---- shut-down

void GameEngine::Shutdown() {
  if (_engineState == State::closed) InternalShutdown();
  else SetEngineState(State::closed);
  SetEnabled(false);
  Timers::GameTimeScaleBackToOriginal();
}
void GameEngine::InternalShutdown() {
  SetLoops(nullptr, nullptr, nullptr);
  ClearAllObjects();
  EndRace();
  ShutDownGameplayLogic();
}

void GameEngine::ShutDownGameplayLogic() {
  auto* logic = std::exchange(_gameplayLogic, nullptr);
  if (logic) logic->Shutdown();
}
