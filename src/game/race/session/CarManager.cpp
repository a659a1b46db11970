// Creating and removing the cars of a race.
#include "game/race/session/CarManager.h"
#include "core/DzMath.h"
#include "core/QuonLog.h"
#include "engine/core/Register.h"
#include "game/data/sheets/cars/car.h"
#include "game/race/cameras/RSCameraRig.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/GenericEventNode.h"
#include "game/race/track/LevelController.h"
#include "game/race/track/TrackManager.h"
#include "game/race/track/TrackPiece.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Ref, engine::Transform, engine::Vector3, KovraEngine::DriftCar;

REGISTER(CarManager);

// ---- starting places

static void MoveCarTo(DriftCar& car, const Transform& location) {
  car.object->Transform()->SetPositionAndRotation(location.Position(), location.Rotation());
}

void CarManager::StoreSpawnPose(DriftCar& car) {
  car.InitialSpawnPosition = car.object->Transform()->Position();
  car.InitialSpawnRotation = car.object->Transform()->Rotation();
}

static void SnapToGroundIfWanted(DriftCar& car) {
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (race && race->Level() && race->Level()->SnapSpawnsToGround) car.Handling()->SnapToGround();
}

// Returns the player's progress along the road. TrackProgressVal is 0 until the race runs, so the nearest road node is used, too.
static float ProgressOnRoad(const DriftCar& player) {
  const Ref<AISteeringNode> node = player.Navigator() ? player.Navigator()->NearestNode() : nullptr;
  if (!node) return std::max(player.TrackProgressVal(), 0.f);
  const float distanceBeyondNode = engine::Dot(PositionOf(player) - node->Position(), node->segmentNormalForward);
  return std::max(player.TrackProgressVal(), node->trackProgressValue + distanceBeyondNode);
}

void CarManager::PlaceAhead(DriftCar& car, float distance, const Transform* fallback) const {
  const int progress = int(distance) + (_playerCar ? int(ProgressOnRoad(*_playerCar)) : 0);
  const Transform& fallbackPose = fallback ? *fallback : *car.object->Transform();
  car.SetCarHeadstart(progress, fallbackPose.Position(), fallbackPose.Rotation());
}

// ---- the player

// Places the player's car at the beginning of the road, for levels without a starting position. place: from 1; higher numbers are
// further along the road
static void PlaceAtRoadEntrance(DriftCar& car, const LevelController& level, int place) {
  constexpr float spacing = 4.5f;  // m
  constexpr float height = 1;      // m
  const auto pieces = level.trackManager ? level.trackManager->ActiveTrackPieces() : std::vector<Ref<KovraEngine::TrackPiece>>();
  // These texts are fixed.
  QuonLog::LogError("### SetupPlayer() startingNode is null");
  QuonLog::Log("############ using fallback spawnpoint > GameEngine.Instance.Level.trackManager.ActiveTrackPieces.Count: " +
      std::to_string(pieces.size()));

  const Vector3 entrance = pieces.empty() ? engine::Vector3Zero : pieces.front()->Entrance->Position();
  const Vector3 offset(0, height, spacing * float(place));
  car.object->Transform()->SetPositionAndRotation(entrance + offset, {1, 0, 0, 0});
}

CarManager::Car CarManager::SetupPlayer(Car prefab, Ref<GenericEventNode> startingNode, engine::Shared<DGhost> playerData,
    Ref<LevelController> level, int gridPosition) {
  Car car = createObj<DriftCar>(prefab);
  _playerCar = car;
  car->IsPlayer = true;
  if (startingNode) MoveCarTo(*car, *startingNode->object->Transform());
  else PlaceAtRoadEntrance(*car, *level, ++_backupSpawnOffset);
  car->Setup(DriftCar::DRIVERTYPE::Player, {.carPI = playerData->carPI, .carData = playerData->carData, .ghost = playerData});
  car->GridPosition = gridPosition;
  StoreSpawnPose(*car);

  _playerRecorder = std::make_unique<KovraEngine::Replays::ReplaySystem>();
  _playerRecorder->StartRecording(car->object->Transform(), level);
  SnapToGroundIfWanted(*car);
  return car;
}

// ---- rivals

CarManager::Car CarManager::CreateRival(Car prefab, const Transform* start, const RivalSetup& setup) {
  RaceOpponent& opponent = *setup.opponent;
  Car car = createObj<DriftCar>(prefab);
  car->isTakedownTarget = setup.isTakedown;
  if (start) MoveCarTo(*car, *start);
  StoreSpawnPose(*car);

  opponent.SetupOpponentGhost(setup.racePI);
  const int racePI = setup.racePI != 0 ? setup.racePI : setup.playerPI;
  const int differenceFromPlayer = racePI + opponent.relativePI - setup.playerPI;
  car->Setup(DriftCar::DRIVERTYPE::AI,
      {.carPI = differenceFromPlayer,
          .carData = opponent.ghost->carData,
          .ghost = opponent.ghost,
          .takedownHits = std::max(opponent.takedownHits, 1),
          .ghostHeadstart = setup.ghostHeadstart,
          .opponentData = setup.opponent});

  car->Handling()->linkHandlingToCamera = false;
  const Row<DCar> model = opponent.VehicleDescriptor().CarData();
  if (model && (model == Data_Cars::car().truckTanker() || model == Data_Cars::car().truckTrailer()))
    car->Handling()->SetTankerProperties();
  return car;
}

// Takes the next position that the first track piece defines for a rolling start. Always false so far: no track piece defines any.
static bool TryTakeRollingStartPosition(Vector3& position) {
  Ref<LevelController> level = GameEngine::Instance()->Level();
  const Ref<KovraEngine::TrackPiece> firstPiece = level ? level->FirstPiece() : nullptr;
  const Ref<KovraEngine::RSCameraRig> rig = firstPiece ? firstPiece->RSCameraRig : nullptr;
  return rig && rig->UseManualOpponentSpawns && rig->TryGetNextManualSpawnPoint(position);
}

CarManager::Car CarManager::CreateAIRaceRival(Car prefab, Ref<GenericEventNode> spawnNode, const RivalSetup& setup) {
  if (!prefab) {
    QuonLog::LogError("No AI car prefab is set on this level");
    return nullptr;
  }
  const Transform* start = spawnNode ? spawnNode->object->Transform().Get() : nullptr;
  Car car = CreateRival(prefab, start, setup);
  _rivalCars.push_back(car);

  Vector3 rollingStartPosition;
  if (TryTakeRollingStartPosition(rollingStartPosition)) car->object->Transform()->SetPosition(rollingStartPosition);
  else if (setup.headStartProgress >= 1) PlaceAhead(*car, float(setup.headStartProgress), start);
  SnapToGroundIfWanted(*car);
  car->object->SetActive(true);
  return car;
}

CarManager::Car CarManager::CreateGhostDriver(Car prefab, const GhostSetup& setup) {
  if (!setup.ghost || !prefab) return nullptr;
  Car car = createObj<DriftCar>(prefab);
  car->object->Transform()->SetPosition(setup.startPosition);
  // Unlike that of other rivals, a ghost's PI is relative to the PI for which the race is made. Its recording sets its speed
  // anyway.
  const int relativePI = setup.ghost->carPI - GameEngine::currentRace->GetIdealPI();
  car->Setup(DriftCar::DRIVERTYPE::Ghost,
      {.carPI = relativePI, .carData = setup.ghost->carData, .ghost = setup.ghost, .ghostHeadstart = setup.headstart});
  car->SetAllowCollisions(setup.allowCollisions);
  _rivalCars.push_back(car);
  return car;
}

void CarManager::RemoveRival(Car car) {
  if (!car) return QuonLog::Log("CarManager::RemoveRival driftCar is null");
  std::erase(_rivalCars, car);
  OnRivalRemoved(car);
}

void CarManager::SetAILateralOffsets() {
  constexpr float maxDistanceBeside = 3;  // m along the road
  constexpr float fullOffset = 15;        // distance in m to the side that counts as a lateral offset of 1
  if (!_playerCar) return;
  for (Car& rival : _rivalCars) {
    if (!rival || !rival->Navigator()) continue;
    const Vector3 offset = PositionOf(*rival) - PositionOf(*_playerCar);
    const bool isBeside = std::abs(offset.z) < maxDistanceBeside;
    float& lateralOffset = rival->Navigator()->lateralOffset;
    if (isBeside) lateralOffset = engine::Clamp(offset.x / fullOffset, -1, 1);  // the rival keeps its side of the road
    // Half of the rivals drive in the middle, the rest anywhere to its right, so that the left stays free.
    else lateralOffset = engine::Clamp01(DzMath::rsplit() * 2);  // rsplit: -0.5 to 0.5
  }
}

// ---- all cars

void CarManager::SetupCarMaterials() {
  for (Car& car : _allCars) {
    if (car && car->vehicle) car->vehicle->ApplyMaterials();
  }
}

void CarManager::ClearObjects() {
  const auto destroy = [](Car& car) {
    if (car) car->object->Destroy();
  };
  destroy(_playerCar);
  std::ranges::for_each(_rivalCars, destroy);
  std::ranges::for_each(_allCars, destroy);
  for (auto& [id, pool] : _rivalCarPools) std::ranges::for_each(pool, destroy);
  _rivalCars.clear();
  _allCars.clear();
  _rivalCarPools.clear();
}

void CarManager::AtDestruction() {
  OnUpdatedRacePositions.RemoveAll();
  OnRivalRemoved.RemoveAll();
  ClearObjects();
}
