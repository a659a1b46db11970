// The cars that take part in a race, and their starting places.
#include "core/QuonLog.h"
#include "engine/storage/Resources.h"
#include "game/data/sheets/gameplay/Opponent.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/replays/Replay.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/setpieces/TruckBossController.h"
#include "game/race/takedowns/TakedownOpponentData.h"
#include "game/race/track/CollectableFX.h"
#include "game/race/track/GenericEventNode.h"
#include "game/race/track/LevelController.h"
#include "game/race/track/TrackManager.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"
#include "toolkit/assets/ResourceDirectory.h"

using engine::Ref, engine::SceneObject, engine::Vector3, KovraEngine::DriftCar;

// Keeps the car inactive until SetupRaceAsync activates all cars together.
static void HoldUntilStart(DriftCar& car) {
  car.object->SetActive(false);
  car.collectInitialSteeringNodes();
}

void GameEngine::SpawnPlayerAndOpponents() {
  SpawnPlayer();
  _currentLevel->CalculateTrackDistanceValues(CarPosition());
  if (auto* spawner = dynamic_cast<KovraEngine::Gameplay::IGameplayOpponentSpawner*>(_gameplayLogic)) spawner->SpawnOpponents();
  else SpawnOpponents();
  SpawnGhosts();

  if (_currentLevel->trackManager) _currentLevel->trackManager->ProcessCarsForAllTrackPieces();
  _carManager->RefreshAllCarsList();
  _carManager->SetAILateralOffsets();
  SpawnedCars = true;
}

// ---- the player

// Returns the first starting place that no ghost occupies.
static int FreeGridSlot(const std::vector<engine::Shared<DGhost>>& ghosts) {
  int slot = 0;
  const auto isInSlot = [&](const engine::Shared<DGhost>& ghost) { return ghost && ghost->gridPosition == slot; };
  while (std::ranges::any_of(ghosts, isInSlot)) ++slot;
  return slot;
}

void GameEngine::SpawnPlayer() {
  const int slot = FreeGridSlot(overrideGhostsPassedIn);
  const Ref<GenericEventNode> start = _currentLevel->getSpawnPointByIndex(slot, {.removePointFromList = true});
  const Car player = _carManager->SetupPlayer(playerSetupCar(), start, currentPlayerGhostData, _currentLevel, slot);
  _playerCarStaticRef = player;
  // An AI at the wheel of the player's car uses the player's handling, so that it drives as fast as the player could.
  if (useAIPlayer && gameplaySetupCar)
    player->Handling()->tuning = gameplaySetupCar->object->Get<KovraEngine::DriftHandling>()->tuning;
  HoldUntilStart(*player);

  if (!collectionFXTemplate || !player->vehicle) return;
  _collectionFXEmitter = collectionFXTemplate->object->Copy()->Get<CollectableFX>();
  _collectionFXEmitter->AttachTo(*player->vehicle);
}

// ---- opponents

void GameEngine::SpawnOpponents() {
  constexpr NODE_ID truckBossStory = NODE_ID::G;
  const bool hasTruckBoss = (IsTakedownMode() || IsEndlessTakedownMode()) && currentRace->HasStoryID(truckBossStory);
  // The last opponent in the list stands for the truck, which SpawnTruckBoss adds.
  const int count = int(currentRace->raceOpponents.size()) - (hasTruckBoss ? 1 : 0);

  // Targets evade the player for a while: the first one for evasionTime, and each further one a little longer.
  constexpr float minEvasionTime = 12;          // s
  constexpr float evasionTimePerTarget = 7.5f;  // s
  constexpr float evasionStrength = .5f;
  float evasionTime = std::max(currentRace->IdealSessionLength, minEvasionTime);
  for (int i = 0; i < count; ++i) {
    const Car rival = SpawnAIRival(i);
    if (!rival || !rival->isTakedownTarget) continue;
    rival->takedownEvasionTimer = evasionTime;
    rival->takedownEvasionStrength = evasionStrength;
    if (!rival->Handling()->isBigVehicle) rival->Handling()->tuning = KovraEngine::HandlingOfTarget();
    evasionTime += evasionTimePerTarget;
  }
  if (hasTruckBoss) SpawnTruckBoss();
}

template <class T> static T EntryOrDefault(const std::vector<T>& list, int index) {
  return index < int(list.size()) ? list[index] : T();
}

GameEngine::Car GameEngine::SpawnAIRival(int opponentIndex) {
  if (!aiCar) {
    QuonLog::LogError("No rival car prefab is set on this level");
    return nullptr;
  }
  const int headStart = EntryOrDefault(currentRace->aiHeadStart, opponentIndex);  // m
  const int required = currentRace->requiredTakedowns;
  // Takedown targets have starting places of their own. Cars with a head start have none: they begin at a fallback place, from
  // which CarManager moves them ahead.
  Ref<GenericEventNode> start;
  if (required >= 1) start = _currentLevel->getNextTakedownSpawnPoint();
  else if (headStart == 0) start = _currentLevel->getNextSpawnPoint();
  if (!start) start = GetNextFallbackSpawnPoint();

  const bool isTarget = raceState.numTakedownTargetsSpawned < required;
  if (isTarget) ++raceState.numTakedownTargetsSpawned;

  const Car rival = _carManager->CreateAIRaceRival(aiCar, start,
      {.opponent = currentRace->raceOpponents.at(opponentIndex),
          .racePI = currentRace->GetIdealPI(),
          .playerPI = PlayerCar()->PI(),
          .isTakedown = isTarget,
          .headStartProgress = headStart,
          .ghostHeadstart = EntryOrDefault(currentRace->ghostHeadStart, opponentIndex)});
  if (rival) HoldUntilStart(*rival);
  return rival;
}

// Returns a starting place for a car that has none: in rows of four ahead of the player.
static Vector3 PlaceInRows(int index) {
  constexpr int carsPerRow = 4;
  constexpr float carSpacing = 3.8f;  // m
  constexpr float rowSpacing = 7.5f;  // m
  constexpr float leftmostCar = -5;   // m to the right of the player
  const int column = index % carsPerRow;
  const int row = index / carsPerRow + 1;
  return GameEngine::CarPosition() + Vector3(float(column) * carSpacing + leftmostCar, 0, float(row) * rowSpacing);
}

Ref<GenericEventNode> GameEngine::GetNextFallbackSpawnPoint() {
  if (!_fallbackSpawnPoint) _fallbackSpawnPoint = SceneObject::Create("fallback_spawn_point", object)->Add<GenericEventNode>();
  const int index = raceState.fallbackSpawnPointIndex;
  ++raceState.fallbackSpawnPointIndex;
  Vector3 position = PlaceInRows(index);

  // In endless takedown races, the targets start far ahead, on alternating sides of the driving line.
  constexpr float distanceAhead = 300;  // m
  constexpr float distanceAside = 5;    // m
  KovraEngine::AISteering::AheadPointData ahead;
  if (IsEndlessTakedownMode() && PlayerCar()->Navigator()->TryFindPointAheadOnSteeringPath(distanceAhead, ahead)) {
    const Vector3 left = engine::Cross(ahead.Forward, engine::Vector3Up);
    position = ahead.Position + left * (index % 2 ? distanceAside : -distanceAside);
  }
  _fallbackSpawnPoint->object->Transform()->SetPosition(position);
  return _fallbackSpawnPoint;
}

// Spawns the last target. Its controller places the truck and makes it throw bombs.
void GameEngine::SpawnTruckBoss() {
  const auto opponent = RaceOpponent::BuildRaceOpponent(Data_Gameplay::Opponent().LA_TDBrakmor_Truck(),
      {.index = -1, .racePI = 0, .seed = _currentLevel->trackManager->MasterSeed()});  // -1: a random choice, fixed by the seed
  _truckBossSpawnPoint = SceneObject::Create("truckboss_spawn", object)->Add<GenericEventNode>();
  const Car truck = _carManager->CreateAIRaceRival(aiCar, _truckBossSpawnPoint,
      {.opponent = opponent, .racePI = currentRace->GetIdealPI(), .playerPI = PlayerCar()->PI(), .isTakedown = true});
  if (!truck) return;
  HoldUntilStart(*truck);
  if (auto targetData = truck->object->Get<KovraEngine::TakedownOpponentData>()) targetData->TargetType = TakedownTargetType::Boss;
  const Ref<TruckBossController> controllerTemplate =
      engine::Resources::Load<TruckBossController>(ResourceDirectory::engineExtras + "TruckBossController");
  controllerTemplate->object->Copy(_truckBossSpawnPoint->object)->Get<TruckBossController>()->Bind(truck);
}

// ---- ghosts

// Drops a ghost's recording if the road has changed since: the ghost would drive through houses. The AI drives the car instead.
static void DropReplayOfOtherRoad(DGhost& ghost, const LevelController& level) {
  if (!ghost.Replay() || ghost.Replay()->MatchesRoad(level)) return;
  ghost.SetReplay(nullptr);
}

void GameEngine::SpawnGhosts() {
  for (size_t i = 0; i < overrideGhostsPassedIn.size(); ++i) {
    const engine::Shared<DGhost>& ghost = overrideGhostsPassedIn[i];
    if (!ghost) {
      QuonLog::LogError("a ghost car failed to load");
      continue;
    }
    DropReplayOfOtherRoad(*ghost, *_currentLevel);
    if (!ghost->Replay()) ghost->lapTime = 0;  // the AI drives the car, and needs another time than the recorded driver

    const Ref<GenericEventNode> start = _currentLevel->getNextSpawnPoint();
    Vector3 position = start ? engine::PositionOf(*start) : engine::Vector3Zero;
    float groundHeight = 0;
    if (_currentLevel->TryGetGroundHeightAt(position, groundHeight, {.heightOffset = 2})) position.y = groundHeight;

    const float headStart = EntryOrDefault(currentRace->ghostHeadStart, int(i));  // s
    const Car car = _carManager->CreateGhostDriver(
        aiCar, {.ghost = ghost, .startPosition = position, .headstart = headStart, .allowCollisions = HasCollidableOpponents()});
    if (car) HoldUntilStart(*car);
  }
}
