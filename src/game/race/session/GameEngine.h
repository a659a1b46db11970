#pragma once
#include <any>
#include <cstdint>
#include <functional>
#include <vector>
#include "core/MonoSingleton.h"
#include "engine/core/Frame.h"
#include "engine/core/Routine.h"
#include "game/data/DData.h"
#include "game/race/session/ColorGradeEnvironment.h"
#include "game/race/session/GameEvents.h"
#include "game/race/session/GameplayLogic.h"
#include "game/race/session/GameplayOverrides.h"
#include "game/race/session/LevelEndDelay.h"
#include "game/race/session/RaceSceneSettings.h"

class CarCamera;
class CarManager;
class CollectableFX;
class DGhost;
class DRace;
class DStatsTracking;
class GenericEventNode;
class LevelController;
class StatsTrackingManager;
class TakedownEventManager;
struct DamageInflictedEvent;
struct TakedownEvent;
enum class SEQUENCE_WAIT_FLAG : int;
namespace Norv::Pooling {
class Pool;
}
namespace KovraEngine {
class CinematicCutscene;
class RaceIntro;
class ScriptedSequence;
class TrackPiece;
struct EndRaceSequences;
struct SequenceSetup;
}  // namespace KovraEngine

enum class PauseSwitch {
  Toggle,  // the player's pause button; works only in a running or paused race, and is reported to analytics
  On,      // the game pauses the race, for example when the player leaves the app; refused by pause guards
  Off,     // ends the pause
};

// Options for starting a camera sequence. A sequence that is already running starts again in any case.
struct SequenceStart {
  bool forceReset = false;  // also announces the end of its first run, and repeats the shake of its start
};

// The race controller: a state machine that runs one race from its set-up to its end. Most states choose the functions that run in
// each frame (SetLoops). The settings that come from the scene are in the base class, RaceSceneSettings.
//   GameEngine.cpp           queries, states, shut-down
//   GameEngineLoops.cpp      what each state does in each frame
//   GameEnginePause.cpp      pause, and the countdown after it
//   GameEngineSetup.cpp      level, traffic, camera; reloading and restarting
//   GameEngineCars.cpp       the cars that take part, and their starting places
//   GameEngineStart.cpp      intro, lighting and weather
//   GameEngineClock.cpp      race time, checkpoints, messages to the HUD
//   GameEngineEnd.cpp        crash and race extender, victory, defeat, end
//   GameEngineSequences.cpp  the running scripted sequence, and small services for objects in the race
class GameEngine : public MonoSingleton<GameEngine>, public RaceSceneSettings {
 public:
  using Car = RaceSceneSettings::Car;
  ENUM_IN_CLASS(RaceSetupState, None, Loading, Complete, Error)
  GameEngine();
  ~GameEngine() override;

  // ---- the current race
  static engine::Static<Row<DRace>> currentRace;  // null outside a race
  static engine::Static<KovraEngine::Gameplay::GameplayOverrides> gameplayOverrides;
  static engine::Static<KovraEngine::LevelEndDelay> LevelEndDelay;
  static engine::Static<int64_t> lastPlayerPosition;  // greatest distance in m that the player has reached
  static engine::Static<bool> HasUsedCheats;          // developers' cheats; the replay isn't uploaded then
  static StatsTrackingManager& StatsTracking();       // statistics of the current race
  static Car PlayerCar() { return _playerCarStaticRef; }
  static engine::Vector3 CarPosition();  // position of the player's car; 0 if there is none

  engine::Ref<::CarManager> CarManager() const { return _carManager; }
  engine::Ref<LevelController> Level() const { return _currentLevel; }
  engine::Ref<CarCamera> Camera() const { return _currentCamera; }
  engine::Ref<::TakedownEventManager> TakedownEventManager() const { return _takedownEventManager; }

  // ---- kind of race
  bool IsDailyDistanceMode() const;  // true in every endless race for distance, not only in the daily challenge
  bool IsEndlessTakedownMode() const;
  bool IsTakedownMode() const;
  bool HasCollidableOpponents() const;  // false if the cars drive through each other

  // ---- set-up and start
  engine::Routine SetupRaceAsync(
      Row<DRace> raceData, engine::Shared<DGhost> playerData, std::vector<engine::Shared<DGhost>> overrideGhosts, int trackSeed);
  RaceSetupState raceSetupState() const { return setupState; }
  bool SpawnedCars = false;         // set once the player's car and its opponents exist
  bool preppedAutoRestart = false;  // the set-up starts the race when it is done
  void StartRace();
  void Reset();  // sets up and starts the same race again
  void Shutdown();

  // ---- states and pause
  ENGINESTATE EngineState() const { return _engineState; }
  void SetEngineState(ENGINESTATE inState);
  bool IsCarEngineEnabled() const;                             // true while cars drive: running, cinematic, rolling start, finish
  bool togglePause(PauseSwitch target = PauseSwitch::Toggle);  // returns false if Toggle has had no effect
  engine::Subscription RegisterPauseGuard(std::function<bool()> predicate);  // the race can pause only while all guards return true

  // ---- clock and progress
  float TimeElapsed() const { return raceState.timeElapsed; }  // s of the race
  float TimeLeft() const;                                      // s; negative once the time has run out
  void AddTime(float inAmount);                                // s
  void AddTakedownTime();
  // TimeElapsed only changes once per frame. In a physics step, this returns the exact time, secondsAgo before the step's end.
  float TimeOfStep(float secondsAgo = 0) const;
  float UnscaledDeltaTime() const;      // s of this frame; 0 while paused
  bool manualTimeScaleControl = false;  // a timeline controls the time scale
  float GetPlayerProgress() const;      // 0 to 1
  void TriggerCheckpoint(KovraEngine::TrackPiece& trackPiece);
  void AddObjectivePickup() { ++raceState.objectivePickupsCollected; }

  // ---- crash and end. After a crash, the game offers the race extender: it repairs the player's car, and the race continues.
  void PlayerDied();
  // Not a getter: counts an answer to the offer, and returns its number, from 1.
  int GetExtenderCount() { return ++raceState.extenderCount; }
  void RaceExtenderAccept(float health);                    // health of the repaired car, 0 to 1
  void RaceExtenderReject();                                // the race is lost
  void RaceExtenderUnavailable() { RaceExtenderReject(); }  // the offer came too late for the server to count the race
  void QuitRace();
  bool DidQuitRace() const;
  bool DidPlayerCrashAndLose() const { return raceState.didPlayerCrashAndLose; }
  bool DoVictorySequenceOnLevelWin = true;  // a trigger at the end of the track can leave out the cinematic

  // ---- scripted sequences
  engine::Ref<KovraEngine::ScriptedSequence> CurrentScriptedSequence() const { return _currentScriptedSequence; }
  bool CurrentScriptedSequenceHasAIControl() const;
  bool CurrentScriptedSequenceHasInvinciblePlayer() const;
  void SetScriptedSequence(engine::Ref<KovraEngine::ScriptedSequence> inSequence, SequenceStart options = {});
  void RemoveCurrentScriptedSequence();
  bool CheckSequenceWaitFlag(SEQUENCE_WAIT_FLAG inFlag);  // true once the event has happened for which a sequence waits
  float GlobalCarSpeed() const;                           // in spite of its name, factor of the cars' steering during the intro

  // ---- lighting and weather
  COLORGRADE_ENVIRONMENT GetColorGradeEnvironment() const;                // colour scheme of the race, or else of the level
  COLORGRADE_ENVIRONMENT CGEnvironment() const { return cgEnvironment; }  // the applied colour scheme; None before the start
  void SetCGEnvironment(COLORGRADE_ENVIRONMENT to) { cgEnvironment = to; }
  // Returns true in rain, which also leaves the road wet.
  bool IsWet() const { return cgEnvironment == COLORGRADE_ENVIRONMENT::cgScheme_LAOvercast; }

  // ---- services for objects in the race
  void SendHUDEvent(const EngineHUDEvent& inEvent) { GameEvents::BroadcastHUDEvent(inEvent); }
  void ReachedSteerHintWaypoint();  // tells the HUD that the player has driven through a waypoint of the steering lesson
  // Returns true if the point is in front of the race camera, even outside of its picture, or if there is no camera.
  static bool IsWorldPointVisible(engine::Vector3 worldPt);
  float ViewDistance() const;  // m
  static engine::Ref<Norv::Pooling::Pool> DynamicObjectPool();
  void PlayCollectEffect(engine::Color color);  // shows the effect on the player's car

  // ---- for developers
  void SwitchPlayerView();  // the camera follows the next car
  // Moves the world horizontally, so that this position, or that of the player, comes to lie above its origin.
  void MoveToOffset(engine::Vector3 offset);
  void MoveToPlayerOffset();

  // ---- called by the engine
  void Declare(engine::Declaration& d) override;
  void AtEnable() override;
  void AtFirstFrame() override;
  void EachFrame() override;
  void AfterFrame() override {
    if (_lateUpdateLoop) (this->*_lateUpdateLoop)();
  }
  void EachStep() override {
    if (_fixedUpdateLoop) (this->*_fixedUpdateLoop)();
  }
  void AtFocus(bool) override { PauseOnFocusLoss(); }

  // ---- not called by the game yet
  bool IsReturningFromPauseState() const { return raceState.returningFromPauseTime > 0; }
  void ToggleCullingGroup(bool toggleOn);  // whether track pieces hide what the camera can't see
  bool HasVictoryLossState() const;        // false for endless races, and for a player's first race
  template <class T> T* GetGameplayLogic() const { return dynamic_cast<T*>(_gameplayLogic); }
  void OverrideTimeElapsed(float value) { raceState.timeElapsed = value; }
  bool CurrentScriptedSequenceHasReverseCam() const;
  void SendUIShakeEvent(float strength) { SendHUDEvent({.eventType = HUD_EVENT_TYPE::uiShake, .eventParam = strength}); }

 protected:
  void OnAwake() override;
  void OnDestroyed() override;

 private:
  friend struct RaceBench;  // tests assemble a race by hand
  using Loop = void (GameEngine::*)();

  // GameEngine.cpp
  bool EnterState();  // false: no state change is broadcast
  void EnterRunning();
  void EnterPaused();
  void EnterPlayerDied();
  void StartGameplayLoops();
  void SetLoops(Loop update, Loop lateUpdate, Loop fixedUpdate) {
    _updateLoop = update;
    _lateUpdateLoop = lateUpdate;
    _fixedUpdateLoop = fixedUpdate;
  }
  void InternalShutdown();
  void ShutDownGameplayLogic();

  // GameEngineLoops.cpp
  void AdvanceSequence();
  float TimeScaleOfSequence(float defaultScale) const;  // defaultScale: returned unless a running sequence has its own
  void MainGameplayLoop();
  void MainGameplayLoopLate();
  void MainGameplayLoopFixed();
  void FinishLoop();
  void PlayerCrashedLoop();
  void SuspendedLoop();

  // GameEnginePause.cpp
  bool CanPause();
  void PauseOnFocusLoss();
  void StopTime();
  void ResumeTime();
  void BeginResumeCountdown();
  void ResumeCountdownLoop();

  // GameEngineSetup.cpp
  void PrepareRace(Row<DRace> raceData, engine::Shared<DGhost> playerData, int trackSeed);
  void SetupCarManager();
  // Copies the level into the scene. Its end delay and its road's seed replace those of the race, if the level has its own.
  void CreateLevel(const LevelController& levelTemplate);
  void SetupStatsTracking();
  void SetupTraffic();
  void SetupCamera();
  void PlaceFinishLine();
  void ClearAllObjects();
  void InitializeGameplayLogic();
  void OnPlayerRespawned(engine::Vector3);
  void ReloadRace();  // sets up the same race again; starts it only if preppedAutoRestart is set
  void SetUpAgain(
      Row<DRace> raceData, engine::Shared<DGhost> playerData, std::vector<engine::Shared<DGhost>> opponents, int trackSeed);

  // GameEngineCars.cpp
  void SpawnPlayerAndOpponents();
  void SpawnPlayer();
  void SpawnOpponents();
  Car SpawnAIRival(int opponentIndex);
  void SpawnTruckBoss();
  void SpawnGhosts();
  // Starting place for a car without a spawn point. Valid until the next call, which moves the same object.
  engine::Ref<GenericEventNode> GetNextFallbackSpawnPoint();

  // GameEngineStart.cpp
  engine::Ref<KovraEngine::RaceIntro> ChooseIntro() const;  // null if the race names an intro that doesn't exist
  void QueueIntros();
  void StartRaceIntro();
  void PlayCinematic(KovraEngine::CinematicCutscene& cutscene);
  void HideGameplay(const KovraEngine::CinematicCutscene& cutscene);
  void FinishedCinematic(ENGINESTATE followonState);
  void OnRaceIntroCompleted();
  void SetupEnvironmentAndColorGrading(COLORGRADE_ENVIRONMENT environment);
  void SetupRain();

  // GameEngineClock.cpp
  void AddCheckpointTime(float inAmount, float minAmount);  // s; half of the time left is deducted from inAmount
  void ShowRaceTimer();
  void ShowDistance();
  void UIUpdateStats(Row<DStatsTracking> stat, float value);
  void UpdateRacePositions(const std::vector<Car>& cars);
  void OnTakedown(const TakedownEvent& ev);
  void OnDamageInflicted(const DamageInflictedEvent& ev);
  void AwardCash(int cash);
  void RewindTime(float seconds);

  // GameEngineEnd.cpp
  void SetCrashDeathSequence();
  bool ShouldShowExtender() const;
  void ShowExtenderPopup();  // called in each frame after a crash
  void EnterWon();
  bool EnterLost();  // false: the race restarts instead
  void PlayFailSequence();
  engine::Routine VictorySequence();
  engine::Routine TakedownVictorySequence();
  engine::Routine ClearTrafficBehindFinish();
  engine::Ref<KovraEngine::ScriptedSequence> SelectEndRaceSequence(
      KovraEngine::SequenceSetup KovraEngine::EndRaceSequences::*kind) const;
  void EndRace();

  static engine::Static<Car> _playerCarStaticRef;
  static engine::Static<engine::Ref<Norv::Pooling::Pool>> _dynamicObjectPool;

  // state
  ENGINESTATE _engineState = ENGINESTATE::loading;
  ENGINESTATE _prevEngineState = ENGINESTATE::loading;
  RaceSetupState setupState = RaceSetupState::None;
  Loop _updateLoop = nullptr;
  Loop _lateUpdateLoop = nullptr;
  Loop _fixedUpdateLoop = nullptr;
  float _stateTimer = 0;     // time in s since the current state began; counted only by the loops that need it
  float _mainTimescale = 1;  // time scale that the state asks for; a running sequence can replace it
  struct PauseGuard : engine::Object {
    std::function<bool()> allowsPause;
  };
  std::vector<engine::Ref<PauseGuard>> _pauseGuards;

  // The course of the race so far. Cleared when a set-up begins, also for a restart of the same race. Progress towards the goals,
  // and all that the results screen reads later, is in LevelGoalCheck.
  struct RaceState {
    float timeElapsed = 0;             // s
    float stepTime = 0;                // s by which physics is ahead of timeElapsed
    float timeAdded = 0;               // s, by checkpoints and takedowns
    float returningFromPauseTime = 0;  // number that the countdown after a pause shows; 0 or less: no countdown
    int pausedCount = 0;
    int extenderCount = 0;
    int objectivePickupsCollected = 0;
    int numTakedownTargetsSpawned = 0;
    int fallbackSpawnPointIndex = 0;
    bool didPlayerCrashAndLose = false;
    bool didSendFinishEvents = false;
    bool hasShownMissionPrompt = false;
    bool hasShownExtenderPrompt = false;
  };
  RaceState raceState;

  // race
  int _trackSeed = -1;          // below 0: none
  int _cameraSubjectIndex = 0;  // 0: the player's car; others: the rivals
  engine::Shared<DGhost> currentPlayerGhostData;
  std::vector<engine::Shared<DGhost>> overrideGhostsPassedIn;
  engine::Ref<GenericEventNode> _fallbackSpawnPoint;
  engine::Ref<GenericEventNode> _truckBossSpawnPoint;
  engine::Ref<::CarManager> _carManager;
  engine::Ref<CarCamera> _currentCamera;
  engine::Ref<LevelController> _currentLevel;
  engine::Ref<KovraEngine::ScriptedSequence> _currentScriptedSequence;
  engine::Ref<KovraEngine::RaceIntro> _activeRaceIntro;
  engine::Ref<::TakedownEventManager> _takedownEventManager;
  engine::Ref<CollectableFX> _collectionFXEmitter;
  KovraEngine::Gameplay::IGameplayLogic* _gameplayLogic = nullptr;  // a component of this object or its children
  COLORGRADE_ENVIRONMENT cgEnvironment = COLORGRADE_ENVIRONMENT::None;
};
