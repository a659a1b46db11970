/*
 * Builds a race, starts it, and clears it away. SetupRaceAsync is a routine that spreads the work
 * over frames: race data, road, level, traffic, game logic, cars, camera and finish line, in an
 * order where later steps read what earlier ones stored. StartRace then goes into a cutscene or
 * the intro, and OnRaceIntroCompleted sets the race running. Reset destroys the objects and runs
 * the setup again with the race, ghosts and seed kept in the members. The current race and the
 * player's car are static, so they are cleared by hand when the controller goes.
 */
#include "audio/AudioManager.h"
#include "boot/DeviceConfigurator.h"
#include "boot/ResourceDirectory.h"
#include "core/RandomNorv.h"
#include "core/Timers.h"
#include "core/pooling/Pool.h"
#include "data/sheets/gameplay/Opponent.h"
#include "engine/physics/PhysicsQueries.h"
#include "engine/render/Material.h"
#include "engine/render/Quality.h"
#include "engine/storage/Resources.h"
#include "meta/events/OpponentData.h"
#include "profile/Storage.h"
#include "profile/UserData.h"
#include "profile/UserProgressData.h"
#include "profile/UserSettingsData.h"
#include "race/cameras/CarCamera.h"
#include "race/cinematics/CinematicCutscene.h"
#include "race/cinematics/RaceCinematics.h"
#include "race/effects/ColorGradeCamera.h"
#include "race/effects/EffectsManager.h"
#include "race/effects/LightManager.h"
#include "race/effects/ShadowProjectionManager.h"
#include "race/opponents/AISteering.h"
#include "race/session/CarManager.h"
#include "race/session/GameEngine.h"
#include "race/session/LevelGoalCheck.h"
#include "race/session/RaceLoader.h"
#include "race/session/RacePreparation.h"
#include "race/session/StatsTrackingManager.h"
#include "race/session/intros/OpponentRevealRaceIntro.h"
#include "race/session/intros/RaceIntro.h"
#include "race/session/intros/TrackShowcaseRaceIntro.h"
#include "race/setpieces/TruckBossController.h"
#include "race/takedowns/CarDamageSystem.h"
#include "race/takedowns/EndlessTakedownLogic.h"
#include "race/takedowns/TakedownEventManager.h"
#include "race/takedowns/TakedownOpponentData.h"
#include "race/track/Collectables.h"
#include "race/track/GenericEventNode.h"
#include "race/track/LevelController.h"
#include "race/track/SmashableObject.h"
#include "race/track/TrackManager.h"
#include "race/traffic/CivilianTrafficManager.h"
#include "services/AdsManager.h"
#include "services/AnalyticsUtilities.h"
#include "ui/framework/UIScreenManager.h"
#include "vehicle/assembly/Vehicle.h"
#include "vehicle/assembly/VehicleBuilder.h"
#include "vehicle/physics/DriftCar.h"
#include "vehicle/physics/DriftHandling.h"

using engine::Ref, engine::SceneObject, engine::Vector3, KovraEngine::DriftCar;
using enum ENGINESTATE;

static constexpr float least_takedown_time = 60;  // s, of a race for takedowns that names none

StatsTrackingManager& GameEngine::StatsTracking() {
  static engine::Static<StatsTrackingManager> statistics;
  return statistics;
}

// ---- the controller itself

void GameEngine::OnAwake() {
  if (DeviceConfigurator::IsInstantiated())
    DeviceConfigurator::Instance->GameStateChange(DeviceConfigurator::GameState::GAME_PLAY, false);
  // Must exist before a race is set up: PrepareRace calls BeginScores on it without a check.
  _takedownEventManager = object->Add<::TakedownEventManager>();
  _takedownEventManager->OnDamageInflicted.Add<&GameEngine::OnDamageInflicted>(this);
  _takedownEventManager->OnTakedown.Add<&GameEngine::OnTakedown>(this);
  SetupCarManager();
  object->Add<UpdatableObjectManager>();
  object->Add<KovraEngine::ShadowProjectionManager>();
  LightManager::Instance();
  ColorGradeManager::EnableGrading();
  // Traffic stays off until StartRace turns it on.
  if (trafficManager) trafficManager->object->SetActive(false);
  DriftCar::PlayerRespawned.Add<&GameEngine::OnPlayerRespawned>(this);
  HasUsedCheats = false;
}
void GameEngine::SetupCarManager() {
  // Called at awakening and again in each setup. The check keeps the manager and its subscriptions
  // from being made twice; only after ClearAllObjects has emptied the member is a new one built.
  if (_carManager) return;
  _carManager = SceneObject::Create("Car Manager", object)->Add<::CarManager>();
  _carManager->OnUpdatedRacePositions.Add<&GameEngine::UpdateRacePositions>(this);
  UserSettingsData::OnControlsChanged.Add<&::CarManager::SetControlSettings>(_carManager.Get());
}
void GameEngine::AtFirstFrame() {
  if (!Timers::IsInstantiated()) object->Add<Timers>();
}
void GameEngine::AtEnable() {
  // An intro still marked as active would otherwise be taken by StartRaceIntro for one that it has
  // just chosen.
  if (_activeRaceIntro) {
    _activeRaceIntro->Reset();
    _activeRaceIntro = nullptr;
  }
}
void GameEngine::OnPlayerRespawned(Vector3) {
  if (EffectsManager::IsInstantiated()) EffectsManager::Instance()->DespawnAll();
}

void GameEngine::OnDestroyed() {
  // Shut down while the cars and the level still exist, as ClearAllObjects destroys them further
  // down. The member is already null during the call.
  if (_gameplayLogic) std::exchange(_gameplayLogic, nullptr)->Shutdown();
  DriftCar::PlayerRespawned.Remove<&GameEngine::OnPlayerRespawned>(this);
  ClearAllObjects();
  if (_dynamicObjectPool) _dynamicObjectPool->object->Destroy();
  if (EffectsManager::IsInstantiated()) EffectsManager::Instance()->DespawnAll();
  if (ColorGradeManager::IsInstantiated()) ColorGradeManager::Instance()->Clear();
  if (LightManager::IsInstantiated()) LightManager::Instance()->SetLight(nullptr, false);
  if (DeviceConfigurator::IsInstantiated())
    DeviceConfigurator::Instance->GameStateChange(DeviceConfigurator::GameState::MENU, false);
  engine::Quality().environmentShadows = true;
  StatsTracking() = {};
  // Static references outlive this object, so without these two lines other classes would go on
  // finding a race and a player after the end.
  _playerCarStaticRef = nullptr;
  currentRace = nullptr;
}

void GameEngine::ClearAllObjects() {
  // Destroys the whole scene object that a part sits on, not just the component, and empties the
  // reference. A part that is null is passed over, so clearing twice does no harm.
  auto destroy = [](auto& part) {
    if (part) part->object->Destroy();
    part = nullptr;
  };
  destroy(_truckBossSpawnPoint);  // with its controller and the bombs
  destroy(_carManager);           // with all cars
  destroy(_currentCamera);
  if (trafficManager) {
    trafficManager->Shutdown();
    trafficManager->object->SetActive(false);
  }
  destroy(_currentLevel);
  if (DynamicObjectPool()) DynamicObjectPool()->DespawnAll();  // missiles whose tank is gone
  if (_activeRaceIntro) {
    // Unsubscribed before Reset, so that nothing raised while resetting can reach
    // OnRaceIntroCompleted and set a cleared race running.
    _activeRaceIntro->Completed.Remove<&GameEngine::OnRaceIntroCompleted>(this);
    _activeRaceIntro->Reset();
    _activeRaceIntro->object->SetActive(false);
    _activeRaceIntro = nullptr;
  }
  if (finishMeshParent) finishMeshParent->SetActive(false);
  ResetStats();
}
void GameEngine::ResetStats() {
  // Runs at clearing and once more after the cars are spawned. SpawnAIRival uses the count to
  // decide who is a target, so later spawns start from 0 again.
  _numTakedownTargetsSpawned = 0;
  Storage::User().ProgressData().extendersUsed = 0;
}

// ---- making a race

void GameEngine::PrepareRace(Row<DRace> raceData, engine::Shared<DGhost> playerData, int trackSeed) {
  manualTimeScaleControl = didLoseFocusDuringIntro = false;
  currentRace = raceData;
  currentPlayerGhostData = overrideGhostPlayer = playerData;
  gameplayOverrides = KovraEngine::Gameplay::GameplayOverrides::GetOverridesFromRace(*raceData);
  _trackSeed = trackSeed;
  // Back to the default first, as the last level may have replaced it. SetupRaceAsync puts in the
  // new level's own delay if it has one.
  LevelEndDelay = KovraEngine::LevelEndDelay();
  // Only a limit of exactly 0 counts as none: a race that names 45 s keeps 45.
  if (IsTakedownMode() && raceData->timeLimit == 0) raceData->timeLimit = least_takedown_time;
  KovraEngine::CarDamageSystem::SetTransformsForRace(raceData);
  _takedownEventManager->BeginScores();
  // A static flag, so it has to be written for ordinary races as well; otherwise it would carry
  // over from the race before.
  KovraEngine::DriftHandling::ultraSuperHyperBoostForever = raceData->isMoostMode;
}

// The arguments come by value because the routine outlives the call: after the first co_await a
// reference could point at something gone. setupState goes from Loading to Complete, or to Error
// when the level can't be loaded; in that case no level, cars or camera are made.
engine::Routine GameEngine::SetupRaceAsync(
    Row<DRace> raceData, engine::Shared<DGhost> playerData, std::vector<engine::Shared<DGhost>> overrideGhosts, int trackSeed) {
  setupState = RaceSetupState::Loading;
  lastPlayerPosition = 0;
  Analytics::Utilities::ClearRaceCounts();
  AdsManager::PauseAdBuffering(true);
  co_await engine::NextFrame();
  PrepareRace(raceData, playerData, trackSeed);
  engine::Routine road = RacePreparation::LoadRoad(raceData);
  co_await road;
  const Ref<LevelController> level = engine::Resources::Load<LevelController>(RacePreparation::PathOfLevel(raceData));
  if (!level) {
    engine::LogError("the level " + raceData->LevelName() + " can't be loaded from " + RacePreparation::PathOfLevel(raceData));
    setupState = RaceSetupState::Error;
    co_return;
  }
  Timers::ResetInitialCompensationBuffer();
  _timeElapsed = 0;
  _hasShownMissionPrompt = false;
  // The race works on a copy below the controller. FinishedCinematic can therefore take the
  // cutscene out of the level without touching the loaded resource.
  _currentLevel = level->object->Copy(object)->Get<LevelController>();
  if (_currentLevel->cinematicIntro) _currentLevel->cinematicIntro->object->SetActive(false);
  if (_currentLevel->levelEndDelay.isOverride) LevelEndDelay = _currentLevel->levelEndDelay;
  // A negative override means none. The seed is kept in the member so that ReloadRace can build
  // the same road again.
  if (raceData->IsModeEndlessDistance() && _currentLevel->endlessSeedOverride >= 0) _trackSeed = _currentLevel->endlessSeedOverride;
  co_await engine::NextFrame();

  overrideGhostsPassedIn = std::move(overrideGhosts);
  _currentLevel->Setup(raceData, _trackSeed);
  co_await engine::NextFrame();
  SetupTraffic();
  // The race before may have been a wet one, which leaves .5 here.
  surfaceFrictionMultiplier = 1;
  co_await engine::NextFrame();

  SetupStatsTracking();
  SetupCarManager();
  InitializeGameplayLogic();
  engine::Routine cars = RacePreparation::LoadCars(currentRace, currentPlayerGhostData, overrideGhostsPassedIn, _gameplayLogic);
  if (engine::Clock::isMeasured) co_await cars;  // driven frames would wait for them all the same
  // Needs the level for its places, the car manager, and the game logic, which may bring its own
  // spawner.
  SpawnPlayerAndOpponents();
  ResetStats();
  _engineState = closed;  // so that the next line always counts as a change
  SetEngineState(loading);
  co_await engine::NextFrame();
  // Comes after the cars, since the camera is set up on the player's car.
  SetupCamera();
  co_await engine::NextFrame();
  PlaceFinishLine();
  co_await engine::NextFrame();
  // The cars were spawned inactive and wake together in this one frame, when the camera and the
  // finish line are in place.
  for (Car car : ::CarManager::Cars(_carManager->GetAllCarsNonAlloc()))
    if (car) car->object->SetActive(true);
  co_await engine::NextFrame();
  SetEnabled(true);
  if (preppedAutoRestart) StartRace();
  // Cleared only after StartRace, which still reads it to tell a cutscene that this is a restart.
  preppedAutoRestart = false;
  if (ColorGradeManager::IsInstantiated()) ColorGradeManager::Instance()->RemoveGarageScheme();
  co_await engine::NextFrame();
  setupState = RaceSetupState::Complete;
}

void GameEngine::SetupStatsTracking() {
  // The assignment puts a fresh object in place, so the subscription has to come after it.
  StatsTracking() = {};
  StatsTracking().StatChangeNotified.Add<&GameEngine::UIUpdateStats>(this);
}
void GameEngine::SetupTraffic() {
  if (!trafficManager) return;
  trafficManager->SpawnDensity = currentRace->civilianMax;
  trafficManager->SpawnCountPerSecond = currentRace->civilianFreqMin;
  // A density of 1 still counts as no traffic: 1 shuts the manager down, 2 starts it. The daily
  // distance mode has traffic at any density.
  if (trafficManager->SpawnDensity > 1 || IsDailyDistanceMode()) trafficManager->Initialize();
  else trafficManager->Shutdown();
}
void GameEngine::SetupCamera() {
  Ref<SceneObject> rig = gameplaySetupCamera->object->Copy(object);
  _currentCamera = rig->Get<CarCamera>();
  _currentCamera->Setup(PlayerCar());
  // Off until StartRace, so nothing is shown through it during the setup.
  rig->SetActive(false);
}

void GameEngine::PlaceFinishLine() {
  if (!finishMeshParent) return;
  finishMeshParent->SetActive(!_currentLevel->IsEndless());
  Ref<engine::Transform> line = _currentLevel->IsEndless() ? nullptr : _currentLevel->GetFinishLine();
  if (!line) return;
  // The ray starts 1 m above the marker and is 25 m long, so it finds ground down to 24 m below
  // it. If it hits nothing, the line stands at the marker's own height.
  const engine::RaycastHit ground = engine::Physics::Raycast(line->Position() + engine::Vector3Up, -engine::Vector3Up, 25);
  if (!ground) QuonLog::Log("Finish line raycast failed");
  finishMeshParent->Transform()->SetPositionAndRotation(
      ground ? ground.point : line->Position(), line->Rotation() * engine::Euler(0, -90, 0));
}

void GameEngine::InitializeGameplayLogic() {
  _gameplayLogic = nullptr;
  if (!IsEndlessTakedownMode()) return;
  // The loop doesn't stop at the first match, so with several logics below the controller the last
  // one is used. Outside the endless takedown mode the member stays null.
  for (auto& part : object->All<engine::Component>(engine::Reach::Below, true))
    if (auto* logic = dynamic_cast<KovraEngine::Gameplay::IGameplayLogic*>(part.Get())) _gameplayLogic = logic;
  if (_gameplayLogic) _gameplayLogic->Initialize();
}

// ---- cars

int GameEngine::FreeGridSlot() const {
  std::vector<int> taken;
  for (auto& ghost : overrideGhostsPassedIn) {
    if (ghost) taken.push_back(ghost->gridPosition);
    else QuonLog::LogError("a ghost car failed to load");
  }
  // There is one slot more than there are ghosts, so a free one is always found. With two ghosts
  // on 0 and 2 the player gets 1; without ghosts he gets 0.
  for (int slot = 0; slot <= int(overrideGhostsPassedIn.size()); ++slot)
    if (std::ranges::find(taken, slot) == taken.end()) return slot;
  return 0;
}

void GameEngine::SpawnPlayerAndOpponents() {
  const int slot = FreeGridSlot();
  _playerCarStaticRef = _carManager->SetupPlayer(
      playerSetupCar(), _currentLevel->getSpawnPointByIndex(slot, true), currentPlayerGhostData, _currentLevel, slot);
  PlayerCar()->object->SetActive(false);
  PlayerCar()->collectInitialSteeringNodes();
  if (collectionFXTemplate && PlayerCar()->vehicle) {
    _collectionFXEmitter = collectionFXTemplate->object->Copy()->Get<CollectableFX>();
    _collectionFXEmitter->AttachTo(*PlayerCar()->vehicle);
  }
  _numTakedownTargetsSpawned = _fallbackSpawnPointIndex = 0;
  // Takes the player's position, so the player must have been placed before.
  _currentLevel->CalculateTrackDistanceValues(PlayerCar()->object->Transform()->Position());
  // The cast of a null logic gives null, so races without one take the usual way.
  if (auto* spawner = dynamic_cast<KovraEngine::Gameplay::IGameplayOpponentSpawner*>(_gameplayLogic)) spawner->SpawnOpponents();
  else SpawnOpponents();
  SpawnGhosts();
  if (_currentLevel->trackManager) _currentLevel->trackManager->ProcessCarsForAllTrackPieces();
  _carManager->RefreshAllCarsList();
  _carManager->SetAILateralOffsets();
  SpawnedCars = true;
}

void GameEngine::SpawnOpponents() {
  const bool truckBoss = (IsTakedownMode() || IsEndlessTakedownMode()) && currentRace->HasStoryID(NODE_ID::G);
  // The truck takes the place of the last opponent: of five entries, four are spawned as cars and
  // the truck gets index 4.
  const int count = int(currentRace->raceOpponents.size()) - truckBoss;
  float evasion = std::max(currentRace->IdealSessionLength, 12.f);  // s, one target after the other
  for (int i = 0; i < count; ++i) {
    Car rival = SpawnAIRival(i, false, false);
    if (!rival || !rival->isTakedownTarget) continue;
    // Targets become easy to catch one by one. An ideal length of 20 s gives 20, 27.5 and 35;
    // rivals that are no targets, or that couldn't be made, don't use up a step.
    rival->takedownEvasionTimer = evasion;
    rival->takedownEvasionStrength = .5f;
    evasion += 7.5f;
  }
  if (truckBoss) SpawnTruckBoss(count);
}

// The last of the targets. Its controller places it, and has it throw bombs.
void GameEngine::SpawnTruckBoss(int opponentIndex) {
  const auto opponent = RaceOpponent::BuildRaceOpponent(
      Data_Gameplay::Opponent().LA_TDBrakmor_Truck(), -1, 0, _currentLevel->trackManager->MasterSeed());
  // The controller is copied below this object, so ClearAllObjects removes both by destroying the
  // one. If no truck could be made, it stays behind empty until then.
  _truckBossSpawnPoint = SceneObject::Create("truckboss_spawn", object)->Add<GenericEventNode>();
  Car truck = _carManager->CreateAIRaceRival(
      aiCar, _truckBossSpawnPoint, opponentIndex, opponent, currentRace->GetIdealPI(), PlayerCar()->PI(), true, 0, 20, 0);
  if (!truck) return;
  truck->object->SetActive(false);
  truck->collectInitialSteeringNodes();
  if (auto worth = truck->object->Get<KovraEngine::TakedownOpponentData>()) worth->TargetType = TakedownTargetType::Boss;
  const Ref<TruckBossController> made =
      engine::Resources::Load<TruckBossController>(ResourceDirectory::engineExtras + "TruckBossController");
  made->object->Copy(_truckBossSpawnPoint->object)->Get<TruckBossController>()->Bind(truck);
}

// The lists of a race may be shorter than its opponents: past the end the value is T's default, so
// a missing head start is 0. The index must not be negative.
template <class T> static T Entry(const std::vector<T>& list, int index) { return index < int(list.size()) ? list[index] : T(); }

GameEngine::Car GameEngine::SpawnAIRival(int opponentIndex, bool overrideAllTakedownTargets, bool setActive) {
  if (!aiCar) {
    QuonLog::LogError("No rival car prefab is set on this level");
    return nullptr;
  }
  const int headStart = Entry(currentRace->aiHeadStart, opponentIndex), required = currentRace->requiredTakedowns;
  // A race with required takedowns uses the takedown places and ignores the head start in this
  // choice. Otherwise only a rival without a head start gets a usual place. Whoever has none by
  // then gets a fallback place.
  Ref<GenericEventNode> start = required >= 1 ? _currentLevel->getNextTakedownSpawnPoint()
      : headStart == 0                        ? _currentLevel->getNextSpawnPoint()
                                              : nullptr;
  if (!start) start = GetNextFallbackSpawnPoint();
  const bool isTarget = overrideAllTakedownTargets || _numTakedownTargetsSpawned < required;
  // Reads the count before it is raised: with three required takedowns the targets get 44, 32 and
  // 20 s.
  const float targetSeconds = float(required - _numTakedownTargetsSpawned) * 12 + 8;
  // Raised before the car is made, so a target that fails to spawn still uses up its number.
  _numTakedownTargetsSpawned += isTarget;
  // Unlike Entry, at() throws when the index lies past the opponents, so the caller must keep
  // within the list.
  Car rival = _carManager->CreateAIRaceRival(aiCar, start, opponentIndex, currentRace->raceOpponents.at(opponentIndex),
      currentRace->GetIdealPI(), PlayerCar()->PI(), isTarget, headStart, targetSeconds,
      Entry(currentRace->ghostHeadStart, opponentIndex));
  if (!rival) return nullptr;
  rival->object->SetActive(setActive);
  rival->collectInitialSteeringNodes();
  return rival;
}

void GameEngine::SpawnGhosts() {
  for (size_t i = 0; i < overrideGhostsPassedIn.size(); ++i) {
    // Skipped without renumbering, so the index still matches the head starts, and no spawn point
    // is used up.
    if (!overrideGhostsPassedIn[i]) continue;  // said already
    Ref<GenericEventNode> start = _currentLevel->getNextSpawnPoint();
    Vector3 place = start ? start->object->Transform()->Position() : engine::Vector3Zero;
    // Corrects only the height; where no ground is found, the spawn point's own height stays.
    if (float ground = 0; _currentLevel->TryGetGroundHeightAt(place, ground, 2)) place.y = ground;
    Car car = _carManager->CreateGhostDriver(
        aiCar, overrideGhostsPassedIn[i], place, Entry(currentRace->ghostHeadStart, int(i)), HasCollidableOpponents());
    if (car) {
      car->object->SetActive(false);
      car->collectInitialSteeringNodes();
    }
  }
}

// Where a level has no more places: in rows ahead of the player, or along the road.
Ref<GenericEventNode> GameEngine::GetNextFallbackSpawnPoint() {
  // One object serves all calls and is moved each time, so its position must be used before the
  // next call.
  if (!_fallbackSpawnPoint) _fallbackSpawnPoint = SceneObject::Create("fallback_spawn_point", object)->Add<GenericEventNode>();
  const int i = _fallbackSpawnPointIndex++;
  // Four to a row along the world's axes: index 0 stands at x -5, z 7.5 from the player, index 5
  // at x -1.2, z 15. In the endless takedown mode a point 300 ahead on the steering path replaces
  // this, 5 to alternate sides; if none is found, the row is kept.
  Vector3 place = CarPosition() + Vector3(float(i % 4) * 3.8f - 5, 0, float(i / 4 + 1) * 7.5f);
  if (KovraEngine::AISteering::AheadPointData ahead;
      IsEndlessTakedownMode() && PlayerCar()->Navigator()->TryFindPointAheadOnSteeringPath(300, ahead))
    place = ahead.Position + engine::Cross(ahead.Forward, engine::Vector3Up) * (i % 2 ? 5.f : -5.f);
  _fallbackSpawnPoint->object->Transform()->SetPosition(place);
  return _fallbackSpawnPoint;
}

// ---- start

void GameEngine::StartRace() {
  if (!currentRace.Get()) return;
  lastPlayerPosition = 0;
  _timeAdded = _returningFromPauseTime = 0;
  _checkpointTriggerCount = 0;
  engine::Quality().environmentShadows = UserSettingsData::Quality()->environmentShadows;
  if (const auto shadows = object->Get<KovraEngine::ShadowProjectionManager>()) shadows->SetCoreObject(nullptr);
  SetupEnvironmentAndColorGrading(GetColorGradeEnvironment());
  static const engine::PropertyId depth = "__ZUnfightGlobal";
  engine::ShaderGlobals().SetFloat(depth, 1);
  LevelGoalCheck::SetGoalParams(currentRace);
  LevelGoalCheck::SetLastRaceResult(ENUM_RaceResultType::NA);
  SetEngineState(starting);
  _didSendFinishEvents = _didPlayerCrashAndLose = _didQuitRace = _hasShownExtenderPrompt = false;
  if (trafficManager) trafficManager->object->SetActive(true);
  Timers::GameTimeScaleBackToOriginal();
  if (_currentCamera) _currentCamera->object->SetActive(true);
  // before the intro, which may be over at once
  if (!KovraAudio::AudioManager::initialized()) KovraAudio::AudioManager::Initialize();
  KovraAudio::AudioManager::StartRaceIntro(PlayerCar() && PlayerCar()->vehicle ? PlayerCar()->vehicle->CarData->engineSound : "");
  KovraAudio::AudioManager::PlayGameMusic();
  if (const Ref<KovraEngine::CinematicCutscene> scene = _currentLevel && !skipsIntro ? _currentLevel->cinematicIntro : nullptr) {
    // Subscribed and switched to the cinematic state before Play, so that a scene that ends at
    // once still leads on in the right order.
    scene->CinematicDone.Add<&GameEngine::FinishedCinematic>(this);
    SetEngineState(cinematic);
    ShowForCutscene(*scene, false);
    scene->object->SetActive(true);
    const Ref<RaceLoader> loader = RaceLoader::InstanceOrDefault();
    scene->Play(preppedAutoRestart || (loader && loader->IsRetry()));
  } else SetEngineState(raceIntro);
  TrackStart();
}

void GameEngine::ShowForCutscene(const KovraEngine::CinematicCutscene& scene, bool show) {
  if (scene.hideMainCameraDuringPlayback && _currentCamera) _currentCamera->object->SetActive(show);
  if (!scene.disableLevelAndCarsWhileActive || show) return;  // the scene itself brings them back
  if (_currentLevel->trackManager) _currentLevel->trackManager->object->SetActive(false);
  if (_carManager) _carManager->object->SetActive(false);
}
void GameEngine::FinishedCinematic(ENGINESTATE followonState) {
  // Taken out of the level so that it plays only once; the local reference keeps it at hand for
  // the steps below. There must be a scene, as it is used without a check.
  const Ref<KovraEngine::CinematicCutscene> scene = std::exchange(_currentLevel->cinematicIntro, nullptr);
  Timers::GameTimeScaleBackToOriginal();
  ShowForCutscene(*scene, true);
  SetEngineState(followonState);
  if (_currentLevel->destroyCinematicIntroOnComplete) scene->object->Destroy();
  else scene->object->SetActive(false);
  if (_currentCamera) _currentCamera->ResetCameraNearClip();
}

// The track's own, the one that the race names, or what is usual for its kind.
Ref<KovraEngine::RaceIntro> GameEngine::ChooseIntro() const {
  Ref<KovraEngine::RaceIntro> ofTrack = raceIntroFallbacks ? raceIntroFallbacks->OfTrack() : nullptr;
  if (ofTrack) return ofTrack;
  // The fallback is an intro itself and serves when the race names no type. The result may be
  // null, and StartRaceIntro then adds nothing to its queue.
  if (currentRace->introType.empty()) return raceIntroFallbacks;
  return raceIntroSet ? raceIntroSet->Get(currentRace->introType) : nullptr;
}

void GameEngine::StartRaceIntro() {
  RemoveCurrentScriptedSequence();
  if (skipsIntro) {
    // Sent here because OnRaceIntroCompleted turns the HUD on only when an intro was active, and
    // on this path there is none.
    SendHUDEvent({.eventType = HUD_EVENT_TYPE::hudActivate});
    return OnRaceIntroCompleted();
  }
  if (_currentLevel && _currentLevel->overrideIntroSequence) {
    SetScriptedSequence(_currentLevel->overrideIntroSequence, false);
    // The race counts as running at once, while the level's own sequence has only just been set.
    return OnRaceIntroCompleted();
  }
  if (raceIntroSequence) {
    // Empties the queue first, or the intros of the last start would play again.
    raceIntroSequence->Clear();
    const Ref<KovraEngine::RaceCinematics> cinematics = KovraEngine::RaceCinematics::InstanceOrDefault();
    if (cinematics && cinematics->TrackShowcaseIntro() && !KovraEngine::TrackShowcaseRaceIntro::IsHidden())
      raceIntroSequence->Enqueue(cinematics->TrackShowcaseIntro());
    const bool showsRow =
        _currentLevel && _currentLevel->object->Get<KovraEngine::Cinematics::OpponentReveal::OpponentRevealOverride>();
    const Ref<KovraEngine::RaceIntro> reveal = showsRow && raceIntroSet ? raceIntroSet->Get("reveal") : nullptr,
                                      intro = ChooseIntro();
    // The reveal may also be the intro chosen for the race; the comparison keeps it from playing
    // twice. The order is showcase, reveal, then the race's own.
    if (reveal && reveal != intro) raceIntroSequence->Enqueue(reveal);
    if (intro) raceIntroSequence->Enqueue(intro);
    if (raceIntroSequence->Count()) _activeRaceIntro = raceIntroSequence;
  }
  if (!_activeRaceIntro) return OnRaceIntroCompleted();
  // A local reference, since Play may complete at once and OnRaceIntroCompleted then empties the
  // member.
  Ref<KovraEngine::RaceIntro> intro = _activeRaceIntro;
  intro->object->SetActive(true);
  intro->Completed.Add<&GameEngine::OnRaceIntroCompleted>(this);
  intro->Reset();
  intro->Play();
}

void GameEngine::OnRaceIntroCompleted() {
  if (_activeRaceIntro) {
    // Reached both from the event and by direct calls. Leaving the event here keeps a later start
    // from being answered twice.
    _activeRaceIntro->Completed.Remove<&GameEngine::OnRaceIntroCompleted>(this);
    _activeRaceIntro = nullptr;
    SendHUDEvent({.eventType = HUD_EVENT_TYPE::hudActivate});
  }
  SendHUDEvent({.eventType = HUD_EVENT_TYPE::sequenceEnded, .eventMessage = "introDone"});
  SendHUDEvent({.eventType = HUD_EVENT_TYPE::startCarAudio});
  SetEngineState(ENGINESTATE::running);
  // The exchange comes first in the condition, so the flag is set even in the tutorial race, where
  // no brief is shown. SetupRaceAsync clears it, which makes it one brief for each setup.
  if (!std::exchange(_hasShownMissionPrompt, true) && !currentRace->IsFirstTutorialRace())
    SendHUDEvent({.eventType = HUD_EVENT_TYPE::showMissionBrief, .eventParam = currentRace->introType == "tacho" ? 2.f : 1.f});
  // Only after running has been set, so the start is complete and the race then waits in the
  // paused state.
  if (didLoseFocusDuringIntro) SetEngineState(paused);
  if (_currentCamera) _currentCamera->ResetCameraNearClip();
}

// ---- light and road

COLORGRADE_ENVIRONMENT GameEngine::GetColorGradeEnvironment() const {
  // The race's own choice goes before the level's. A name that the enum doesn't know falls through
  // to the level.
  if (const auto named = engine::EnumNames<COLORGRADE_ENVIRONMENT>::Find(currentRace->colorGradeOverride)) return *named;
  return _currentLevel ? _currentLevel->colorGradeEnvironment : COLORGRADE_ENVIRONMENT::None;
}
static void ShowScheme(COLORGRADE_ENVIRONMENT environment) {
  ColorGradeManager::Instance()->ApplyScheme(environment, true);
  const Ref<ColorGradeScheme> scheme = ColorGradeManager::Instance()->ActiveScheme();
  // Without a light direction the scheme's colours are already applied, but the light keeps its
  // former rotation.
  if (!scheme || !scheme->lightDirection)
    return engine::LogError("GameEngine::SetupEnvironmentAndColorGrading cgScheme.lightDirection is null");
  LightManager::Instance()->UpdateLight();
  LightManager::Instance()->SetLightRotation(scheme->lightDirection->Rotation());
}
void GameEngine::SetupEnvironmentAndColorGrading(COLORGRADE_ENVIRONMENT environment) {
  cgEnvironment = environment;
  if (ColorGradeManager::IsInstantiated()) ShowScheme(environment);
  if (Ref<KovraEngine::TrackManager> track = _currentLevel ? _currentLevel->trackManager : nullptr) {
    track->ApplyColorGrading();
    // Where the grading blends along the road, it starts from the beginning of the first active
    // piece.
    if (track->IsColorGradingLerping() && !track->ActiveTrackPieces().empty())
      track->ApplyTrackPieceGrading(track->ActiveTrackPieces().front(), 0);
  }
  surfaceFrictionMultiplier = IsWet() ? .5f : 1;
  if (!IsWet() || !_currentLevel) return;
  const Ref<ColorGradeCamera> eye =
      _currentCamera ? _currentCamera->object->Get<ColorGradeCamera>(engine::Reach::Below, true) : nullptr;
  // The particles hang below the camera, so SetupCamera must have run. Without a camera or its
  // grading component the level gets null. A dry race returns above and leaves the field alone.
  _currentLevel->airParticles = eye ? eye->WeatherParticles() : nullptr;
}

// ---- again

static engine::Routine BehindLoadingScreen(engine::Routine setup) {
  UIScreenManager::ShowLoadingScreen(true, true);
  // Waits for the routine to end in either way, so the loading screen also goes when the level
  // couldn't be loaded.
  co_await setup;
  UIScreenManager::ShowLoadingScreen(false, false);
}
void GameEngine::ReloadRace(
    Row<DRace> raceData, engine::Shared<DGhost> playerData, std::vector<engine::Shared<DGhost>> opponents, int trackSeed) {
  // The call returns while the setup still runs as a routine; setupState tells when it is done.
  SetEngineState(reload);
  StartRoutine(BehindLoadingScreen(SetupRaceAsync(raceData, playerData, std::move(opponents), trackSeed)));
}
void GameEngine::ReloadRace() {
  Analytics::Utilities::ClearRaceCounts();
  if (!overrideGhostPlayer) overrideGhostPlayer = OpponentData::GetPlayerGhost(currentRace, 0);
  // The ghosts go in as a copy, which matters because SetupRaceAsync moves its argument back into
  // this same member. The stored seed gives the same road again.
  ReloadRace(currentRace, overrideGhostPlayer, overrideGhostsPassedIn, _trackSeed);
}
void GameEngine::Reset() {
  _timeAdded = 0;
  _pauseGuards.clear();
  didLoseFocusDuringIntro = false;
  preppedAutoRestart = true;
  // Has to come before the reload: SetupCarManager keeps a manager that still exists, and the old
  // cars would stay with it.
  ClearAllObjects();
  ReloadRace();
}

// ---- the world's middle

void GameEngine::MoveToOffset(Vector3 offset) {
  engine::Transform& place = *object->Transform();
  // Level, cars and camera hang below the controller, so moving it moves them all. Height is left
  // alone: an offset of (120, 3, -40) shifts the world by (-120, 0, 40). Coordinates stay small
  // this way, and floats keep their precision on a long road.
  place.SetPosition(place.Position() - Vector3(offset.x, 0, offset.z));
  if (_currentLevel && _currentLevel->trackManager) _currentLevel->trackManager->UpdateTracks(offset);
}
void GameEngine::MoveToPlayerOffset() {
  // Brings the player to the middle in x and z; without a player nothing moves.
  if (PlayerCar()) MoveToOffset(CarPosition());
}
void GameEngine::ToggleCullingGroup(bool toggleOn) {
  if (_currentLevel && _currentLevel->trackManager) _currentLevel->trackManager->ToggleCullingGroupsForActiveTrackPieces(toggleOn);
}
