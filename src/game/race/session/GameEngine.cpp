// Queries, states and shut-down.
#include "game/race/session/GameEngine.h"
#include "core/Timers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/render/Camera.h"
#include "engine/render/Material.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/cinematics/CinematicCutscene.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/race/effects/GlobalShadowModifier.h"
#include "game/race/modes/DGameMode.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/RaceAnalytics.h"
#include "game/race/session/intros/RaceIntro.h"
#include "game/race/takedowns/TakedownEventManager.h"
#include "game/race/track/CollectableFX.h"
#include "game/race/track/LevelController.h"
#include "game/vehicle/physics/CarInput.h"
#include "game/vehicle/physics/DriftCar.h"
#include "toolkit/framework/UIScreenManager.h"

using State = ENGINESTATE;

REGISTER(GameEngine);

engine::Static<Row<DRace>> GameEngine::currentRace;
engine::Static<KovraEngine::Gameplay::GameplayOverrides> GameEngine::gameplayOverrides;
engine::Static<KovraEngine::LevelEndDelay> GameEngine::LevelEndDelay;
engine::Static<int64_t> GameEngine::lastPlayerPosition;
engine::Static<bool> GameEngine::HasUsedCheats;
engine::Static<GameEngine::Car> GameEngine::_playerCarStaticRef;

GameEngine::GameEngine() = default;
GameEngine::~GameEngine() = default;

void GameEngine::Declare(engine::Declaration& d) {
  Component::Declare(d);
  DeclareSettings(d);
}

// ---- queries

engine::Vector3 GameEngine::CarPosition() { return PlayerCar() ? engine::PositionOf(*PlayerCar()) : engine::Vector3Zero; }

float GameEngine::UnscaledDeltaTime() const { return _engineState == State::paused ? 0 : Timers::UIDT(); }

bool GameEngine::IsCarEngineEnabled() const {
  return _engineState == State::running || _engineState == State::cinematic || _engineState == State::rollingStart ||
      _engineState == State::wonLevel || _engineState == State::lostLevel;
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

// ---- kind of race

// Returns the current race; null if it has no game mode, as in tests.
static const DRace* RaceWithGameMode() {
  const DRace* race = GameEngine::currentRace.Get();
  return race && race->gameMode ? race : nullptr;
}

bool GameEngine::IsDailyDistanceMode() const {
  const DRace* race = RaceWithGameMode();
  return race && race->IsModeEndlessDistance();
}

bool GameEngine::IsEndlessTakedownMode() const {
  const DRace* race = RaceWithGameMode();
  return race && race->IsModeEndlessTakedown();
}

bool GameEngine::IsTakedownMode() const {
  const DRace* race = RaceWithGameMode();
  return race && race->IsModeTakedown();
}

bool GameEngine::HasCollidableOpponents() const {
  const DRace* race = RaceWithGameMode();
  if (!race) return true;
  const eGameMode mode = race->gameMode->GameMode();
  return !IsDailyDistanceMode() && mode != eGameMode::Versus && mode != eGameMode::HighStakes;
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
    case State::cinematic:
    case State::rollingStart: break;  // the update loop of the previous state continues
    case State::raceIntro: StartRaceIntro(); break;
    case State::running: EnterRunning(); break;
    case State::paused: EnterPaused(); break;
    case State::playerDied: EnterPlayerDied(); break;
    case State::wonLevel: EnterWon(); break;
    case State::lostLevel: return EnterLost();
    case State::suspended:
      _updateLoop = &GameEngine::SuspendedLoop;
      EndRace();
      break;
    case State::closed: InternalShutdown(); break;
  }
  return true;
}

void GameEngine::EnterRunning() {
  const bool wasPaused = _prevEngineState == State::paused;
  if (!wasPaused && _takedownEventManager) _takedownEventManager->Reset(PlayerCar());

  // After a pause, a countdown gives the player time to get ready. Lessons and hints continue at once.
  const auto& sequence = _currentScriptedSequence;
  const bool isLessonOrHint = sequence && !sequence->isHollywoodSequence && !sequence->isIntroSequence;
  const bool hasMenus = UIScreenManager::IsInstantiated();  // false in tests, which continue without a countdown
  if (wasPaused && !isLessonOrHint && hasMenus) return BeginResumeCountdown();

  if (wasPaused) ResumeTime();
  else Timers::GameTimeScaleBackToOriginal();
  StartGameplayLoops();
  SendHUDEvent({.eventType = HUD_EVENT_TYPE::raceGameplayStart});
}

void GameEngine::StartGameplayLoops() {
  SetLoops(&GameEngine::MainGameplayLoop, &GameEngine::MainGameplayLoopLate, &GameEngine::MainGameplayLoopFixed);
  if (_carManager) _carManager->UpdateRacePositions();
  if (PlayerCar()) PlayerCar()->CInput()->InputEnabled = true;
  if (_currentLevel) _currentLevel->PlayLevelTimeline();
}

void GameEngine::EnterPaused() {
  ++raceState.pausedCount;
  _updateLoop = nullptr;
  StopTime();
  if (PlayerCar()) PlayerCar()->CInput()->InputEnabled = false;
  if (_currentLevel) _currentLevel->PauseLevelTimeline();
}

void GameEngine::EnterPlayerDied() {
  SetCrashDeathSequence();
  if (_activeRaceIntro) _activeRaceIntro->Reset();
  RaceAnalytics::LogPlayerCrash();
  _updateLoop = &GameEngine::PlayerCrashedLoop;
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

// ---- not called by the game yet

bool GameEngine::HasVictoryLossState() const {
  return !currentRace.Get() || (!currentRace->IsModeEndless() && !currentRace->IsFirstTutorialRace());
}
