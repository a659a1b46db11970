// The set-up of a race: level, traffic, camera. Reloading, restarting, and clearing up.
#include "core/DzMath.h"
#include "core/QuonLog.h"
#include "core/Timers.h"
#include "engine/render/Quality.h"
#include "engine/storage/Resources.h"
#include "engine/window/Window.h"
#include "game/boot/DeviceConfigurator.h"
#include "game/meta/events/OpponentData.h"
#include "game/profile/Storage.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserSettingsData.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/cinematics/CinematicCutscene.h"
#include "game/race/effects/ColorGradeCamera.h"
#include "game/race/effects/EffectsManager.h"
#include "game/race/effects/LightManager.h"
#include "game/race/effects/ShadowProjectionManager.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/RacePreparation.h"
#include "game/race/session/StatsTrackingManager.h"
#include "game/race/session/intros/RaceIntro.h"
#include "game/race/takedowns/CarDamageSystem.h"
#include "game/race/takedowns/TakedownEventManager.h"
#include "game/race/track/GenericEventNode.h"
#include "game/race/track/LevelController.h"
#include "game/race/track/TrackManager.h"
#include "game/race/track/UpdatableObjectManager.h"
#include "game/race/traffic/CivilianTrafficManager.h"
#include "game/services/AdsManager.h"
#include "game/services/AnalyticsUtilities.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"
#include "toolkit/framework/UIScreenManager.h"

using engine::Ref, engine::SceneObject, engine::Vector3, KovraEngine::DriftCar;

static constexpr float defaultTakedownTime = 60;  // s, for takedown races without a time limit

// The statistics live in one static object that outlasts each GameEngine. A new race therefore has
// to empty them explicitly, as SetupStatsTracking and OnDestroyed do.
StatsTrackingManager& GameEngine::StatsTracking() {
  static engine::Static<StatsTrackingManager> statistics;
  return statistics;
}

// ---- component events

void GameEngine::OnAwake() {
  if (DeviceConfigurator::IsInstantiated()) DeviceConfigurator::Instance->GameStateChange(DeviceConfigurator::GameState::GAME_PLAY);
  _takedownEventManager = object->Add<::TakedownEventManager>();
  _takedownEventManager->OnDamageInflicted.Add<&GameEngine::OnDamageInflicted>(this);
  _takedownEventManager->OnTakedown.Add<&GameEngine::OnTakedown>(this);
  SetupCarManager();
  object->Add<UpdatableObjectManager>();
  object->Add<KovraEngine::ShadowProjectionManager>();
  LightManager::Instance();  // creates the manager
  ColorGradeManager::EnableGrading();
  // Traffic stays switched off during the set-up. StartRace switches it on.
  if (trafficManager) trafficManager->object->SetActive(false);
  DriftCar::PlayerRespawned.Add<&GameEngine::OnPlayerRespawned>(this);
  HasUsedCheats = false;
}
// Called by OnAwake and again by each set-up. The first set-up finds the manager from OnAwake and
// keeps it. After Reset, ClearAllObjects has set _carManager to null, so a new manager is created
// and subscribed here.
void GameEngine::SetupCarManager() {
  if (_carManager) return;
  _carManager = SceneObject::Create("Car Manager", object)->Add<::CarManager>();
  _carManager->OnUpdatedRacePositions.Add<&GameEngine::UpdateRacePositions>(this);
}
void GameEngine::AtFirstFrame() {
  if (!Timers::IsInstantiated()) object->Add<Timers>();
}
void GameEngine::AtEnable() {
  if (_activeRaceIntro) {
    _activeRaceIntro->Reset();
    _activeRaceIntro = nullptr;
  }
}
void GameEngine::OnPlayerRespawned(Vector3) {
  if (EffectsManager::IsInstantiated()) EffectsManager::Instance()->DespawnAll();
}

void GameEngine::OnDestroyed() {
  ShutDownGameplayLogic();
  ClearAllObjects();
  // The pool has to outlive ClearAllObjects, which still uses it to despawn missiles and the like.
  if (_dynamicObjectPool) _dynamicObjectPool->object->Destroy();
  if (EffectsManager::IsInstantiated()) EffectsManager::Instance()->DespawnAll();
  if (ColorGradeManager::IsInstantiated()) ColorGradeManager::Instance()->Clear();
  if (LightManager::IsInstantiated()) LightManager::Instance()->SetLight(nullptr);
  if (DeviceConfigurator::IsInstantiated()) DeviceConfigurator::Instance->GameStateChange(DeviceConfigurator::GameState::MENU);
  engine::Quality().environmentShadows = true;
  StatsTracking() = {};
  _playerCarStaticRef = nullptr;
  currentRace = nullptr;
}

void GameEngine::ClearAllObjects() {
  // Destroys the whole scene object that holds the component, not just the component. The
  // reference is then set to null, so a second call does nothing, and SetupCarManager can tell
  // that it must create a new manager.
  auto destroy = [](auto& part) {
    if (part) part->object->Destroy();
    part = nullptr;
  };
  if (_activeRaceIntro) {  // first: otherwise the end of the level's timeline would complete the intro, and start the race
    _activeRaceIntro->Completed.Remove<&GameEngine::OnRaceIntroCompleted>(this);
    _activeRaceIntro->Reset();
    _activeRaceIntro->object->SetActive(false);
    _activeRaceIntro = nullptr;
  }
  destroy(_truckBossSpawnPoint);  // together with its controller and the bombs
  destroy(_carManager);           // together with all cars
  destroy(_currentCamera);
  // The traffic manager is only shut down and hidden, not destroyed, because SetupTraffic uses the
  // same one for the next race.
  if (trafficManager) {
    trafficManager->Shutdown();
    trafficManager->object->SetActive(false);
  }
  destroy(_currentLevel);
  if (DynamicObjectPool()) DynamicObjectPool()->DespawnAll();  // all that the pool has spawned, such as missiles
  if (finishMeshParent) finishMeshParent->SetActive(false);
}

// ---- race set-up

void GameEngine::PrepareRace(Row<DRace> raceData, engine::Shared<DGhost> playerData, int trackSeed) {
  // Also clears the flags for things that happen once per race, such as didSendFinishEvents and
  // hasShownMissionPrompt. Without this, a restarted race would neither report its end nor show
  // its mission text.
  raceState = {};
  lastPlayerPosition = 0;
  Storage::User().ProgressData().extendersUsed = 0;
  manualTimeScaleControl = false;
  currentRace = raceData;
  currentPlayerGhostData = playerData;
  gameplayOverrides = KovraEngine::Gameplay::GameplayOverrides::GetOverridesFromRace(*raceData);
  _trackSeed = trackSeed;
  // Back to the default delays, so that the override of an earlier level doesn't carry over.
  // CreateLevel may replace them afterwards, and so has to run after this method.
  LevelEndDelay = KovraEngine::LevelEndDelay();
  // The default time limit is stored in the race's row, since the HUD and the goal checks read it there.
  if (IsTakedownMode() && raceData->timeLimit == 0) raceData->timeLimit = defaultTakedownTime;
  KovraEngine::CarDamageSystem::SetTransformsForRace(raceData);
  _takedownEventManager->ResetScores();
  KovraEngine::DriftHandling::ultraSuperHyperBoostForever = raceData->isMoostMode;  // endless boost for all cars
}

void GameEngine::CreateLevel(const LevelController& levelTemplate) {
  _currentLevel = levelTemplate.object->Copy(object)->Get<LevelController>();
  if (_currentLevel->cinematicIntro) _currentLevel->cinematicIntro->object->SetActive(false);
  if (_currentLevel->levelEndDelay.isOverride) LevelEndDelay = _currentLevel->levelEndDelay;
  // A seed of 0 is valid, and a negative one means that the level has none. With an override of
  // -1, the seed passed to PrepareRace stays; with 0, the track is built from 0. This must be
  // settled before the level's Setup receives _trackSeed.
  const bool hasOwnSeed = currentRace->IsModeEndlessDistance() && _currentLevel->endlessSeedOverride >= 0;
  if (hasOwnSeed) _trackSeed = _currentLevel->endlessSeedOverride;
}

// Waits for a frame after each step, so that the loading screen keeps moving.
engine::Routine GameEngine::SetupRaceAsync(
    Row<DRace> raceData, engine::Shared<DGhost> playerData, std::vector<engine::Shared<DGhost>> overrideGhosts, int trackSeed) {
  setupState = RaceSetupState::Loading;
  Analytics::Utilities::ClearRaceCounts();
  AdsManager::PauseAdBuffering(true);
  engine::Window::KeepAwake(true);
  co_await engine::NextFrame();
  PrepareRace(raceData, playerData, trackSeed);
  engine::Routine road = RacePreparation::LoadRoad(raceData);  // needs a line of its own, see docs/engine.md
  co_await road;
  const Ref<LevelController> level = engine::Resources::Load<LevelController>(RacePreparation::LevelPath(raceData));
  // On failure the set-up stops before it creates a level, traffic, cars or a camera, and the
  // engine state never changes to loading.
  if (!level) {
    engine::LogError("the level " + raceData->LevelName() + " can't be loaded from " + RacePreparation::LevelPath(raceData));
    setupState = RaceSetupState::Error;
    co_return;
  }
  Timers::ResetInitialCompensationBuffer();  // shortens the long frames after loading
  CreateLevel(*level);
  co_await engine::NextFrame();

  // Kept in a member because ReloadRace passes the same ghosts in again when the race is
  // restarted.
  overrideGhostsPassedIn = std::move(overrideGhosts);
  _currentLevel->Setup(raceData, _trackSeed);
  co_await engine::NextFrame();
  SetupTraffic();
  // Dry road for now. SetupRain lowers the value when StartRace applies the weather.
  surfaceFrictionMultiplier = 1;
  co_await engine::NextFrame();

  SetupStatsTracking();
  SetupCarManager();
  // Has to come before the cars are loaded, since LoadCars receives _gameplayLogic.
  InitializeGameplayLogic();
  if (engine::Clock::isRealTime) {  // simulated races load the cars when they are created
    engine::Routine cars = RacePreparation::LoadCars(currentRace, currentPlayerGhostData, overrideGhostsPassedIn, _gameplayLogic);
    co_await cars;
  }
  SpawnPlayerAndOpponents();
  _engineState = ENGINESTATE::closed;  // so that the next line always counts as a change
  SetEngineState(ENGINESTATE::loading);
  co_await engine::NextFrame();
  // Needs the player's car, which SpawnPlayerAndOpponents has created above.
  SetupCamera();
  co_await engine::NextFrame();
  PlaceFinishLine();
  co_await engine::NextFrame();
  for (Car car : ::CarManager::Cars(_carManager->GetAllCarsNonAlloc()))  // a copy, since the list can change meanwhile
    if (car) car->object->SetActive(true);
  co_await engine::NextFrame();
  SetEnabled(true);
  // Only a restart through Reset begins to drive from here. After a first set-up, the race stays
  // in the loading state until StartRace is called from elsewhere.
  if (preppedAutoRestart) StartRace();
  // Cleared only after StartRace, which reads the flag through IsRepeatedRace to shorten the intro
  // or leave out the rivals' presentation.
  preppedAutoRestart = false;
  if (ColorGradeManager::IsInstantiated()) ColorGradeManager::Instance()->RemoveGarageScheme();
  co_await engine::NextFrame();
  setupState = RaceSetupState::Complete;
}

void GameEngine::SetupStatsTracking() {
  // Empties the statistics before subscribing, because the assignment replaces the whole object.
  StatsTracking() = {};
  StatsTracking().StatChangeNotified.Add<&GameEngine::UIUpdateStats>(this);
}
void GameEngine::SetupTraffic() {
  if (!trafficManager) return;
  trafficManager->SpawnDensity = currentRace->civilianMax;
  trafficManager->SpawnCountPerSecond = currentRace->civilianFreqMin;
  const bool hasTraffic = trafficManager->SpawnDensity > 1;  // civilianMax 1 also means no traffic
  // The daily distance mode initializes the manager whatever the density. In other modes, a
  // civilianMax of 1 fails the test 1 > 1 and leads to Shutdown, while 2 brings traffic.
  if (hasTraffic || IsDailyDistanceMode()) trafficManager->Initialize();
  else trafficManager->Shutdown();
}
void GameEngine::SetupCamera() {
  Ref<SceneObject> rig = gameplaySetupCamera->object->Copy(object);
  _currentCamera = rig->Get<CarCamera>();
  _currentCamera->Setup(PlayerCar());
  rig->SetActive(false);  // the rig stays inactive until the race starts
}

void GameEngine::PlaceFinishLine() {
  if (!finishMeshParent) return;
  finishMeshParent->SetActive(!_currentLevel->IsEndless());
  Ref<engine::Transform> finishLine = _currentLevel->IsEndless() ? nullptr : _currentLevel->GetFinishLine();
  if (!finishLine) return;
  constexpr float maxDepth = 25;  // m
  // The ray starts one unit above the node, so that it also finds a road surface at the node's
  // height or slightly over it. For a node at height 10, it runs from 11 down to -14. If it hits
  // nothing, the mesh is placed at the node itself.
  const engine::RaycastHit groundHit = engine::Physics::RaycastDown(finishLine->Position() + engine::Vector3Up, maxDepth);
  if (!groundHit) QuonLog::Log("Finish line raycast failed");
  const Vector3 position = groundHit ? groundHit.point : finishLine->Position();
  // The road runs along the z axis of the mesh, but along the x axis of the level's end node.
  const engine::Quaternion meshRotation = engine::Euler(0, -90, 0);
  // The quarter turn is the right-hand factor, so it is made about the node's own y axis and also
  // fits a sloping road. With the factors swapped, it would turn about the world's y axis.
  finishMeshParent->Transform()->SetPositionAndRotation(position, finishLine->Rotation() * meshRotation);
}

void GameEngine::InitializeGameplayLogic() {
  _gameplayLogic = nullptr;
  if (!IsEndlessTakedownMode()) return;
  // Searches inactive children too. The cast is needed because the logic is found by its
  // interface, not by a component type. If several components implement it, the last one found is
  // used.
  for (auto& component : object->All<engine::Component>(engine::Scope::Descendants, engine::Inactive::Include))
    if (auto* logic = dynamic_cast<KovraEngine::Gameplay::IGameplayLogic*>(component.Get())) _gameplayLogic = logic;
  if (_gameplayLogic) _gameplayLogic->Initialize();
}

// ---- restarting

static engine::Routine BehindLoadingScreen(engine::Routine setup) {
  UIScreenManager::ShowLoadingScreen(true, Transition::Instant);
  // The wait ends whether the set-up completes or stops with an error, so the loading screen is
  // taken away in both cases.
  co_await setup;
  UIScreenManager::ShowLoadingScreen(false, Transition::Animated);
}
void GameEngine::SetUpAgain(
    Row<DRace> raceData, engine::Shared<DGhost> playerData, std::vector<engine::Shared<DGhost>> opponents, int trackSeed) {
  SetEngineState(ENGINESTATE::reload);
  StartRoutine(BehindLoadingScreen(SetupRaceAsync(raceData, playerData, std::move(opponents), trackSeed)));
}
void GameEngine::ReloadRace() {
  if (!currentPlayerGhostData) currentPlayerGhostData = OpponentData::GetPlayerGhost(currentRace);
  // Passes _trackSeed as it stands, so the restarted race gets the same track. SetUpAgain takes
  // the ghosts by value, which leaves the member intact when they are moved on.
  SetUpAgain(currentRace, currentPlayerGhostData, overrideGhostsPassedIn, _trackSeed);
}
void GameEngine::Reset() {
  _pauseGuards.clear();
  // Must be set before ReloadRace, whose routine reads it at the end of the set-up to start the
  // race without waiting.
  preppedAutoRestart = true;
  // Leaves currentRace, the ghosts and the seed alone, since ReloadRace builds the new race from
  // them.
  ClearAllObjects();
  ReloadRace();
}

// ---- world origin

void GameEngine::MoveToOffset(Vector3 offset) {
  engine::Transform& transform = *object->Transform();
  // Shifts the root against the offset, and its children with it, but keeps its height. With the
  // root at the origin and an offset of (300, 5, 1200), it moves to (-300, 0, -1200), which brings
  // a car at that offset back above the origin.
  transform.SetPosition(transform.Position() - DzMath::Horizontal(offset));
  // The track manager gets the full offset, including the height that was left out above.
  if (_currentLevel && _currentLevel->trackManager) _currentLevel->trackManager->UpdateTracks(offset);
}
void GameEngine::MoveToPlayerOffset() {
  if (PlayerCar()) MoveToOffset(CarPosition());
}
void GameEngine::ToggleCullingGroup(bool toggleOn) {
  if (_currentLevel && _currentLevel->trackManager) _currentLevel->trackManager->ToggleCullingGroupsForActiveTrackPieces(toggleOn);
}
