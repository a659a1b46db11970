// Pools of rivals, from which endless takedown races take their targets.
#include "engine/core/Log.h"
#include "game/data/sheets/gameplay/Opponent.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/LevelController.h"
#include "game/race/track/TrackManager.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Ref, engine::Transform, KovraEngine::DriftCar;

// Returns a random opponent for DefaultOpponentId and unknown ids.
static Row<DOpponent> OpponentWithId(const std::string& id) {
  const Row<DOpponent> row = id == CarManager::DefaultOpponentId ? nullptr : Data_Gameplay::Opponent().Item(id).Get();
  if (row) return row;
  return Data_Gameplay::Opponent().Random();
}

void CarManager::AddRivalCarsToPool(const std::string& poolId, Car prefab, const PoolSetup& setup) {
  const int seed = GameEngine::Instance()->Level()->trackManager->MasterSeed();
  const std::vector<std::string>& ids = setup.opponentIds;
  for (int i = 0; i < setup.count; ++i) {
    // Checking for an empty list first also avoids a modulo by zero. With a count of 5 and ids A
    // and B, the cars get A, B, A, B, A.
    const Row<DOpponent> row = OpponentWithId(ids.empty() ? DefaultOpponentId : ids[i % ids.size()]);
    AddRivalCarToPool(poolId, prefab, RaceOpponent::BuildPooledOpponent(row, i, setup.playerPI, seed), setup.playerPI);
  }
}

void CarManager::AddRivalCarToPool(const std::string& poolId, Car prefab, engine::Shared<RaceOpponent> opponent, int playerPI) {
  // As both PIs are equal, they cancel out in CreateRival: with 500 and a relativePI of -20, Setup
  // gets 500 - 20 - 500 = -20.
  Car car = CreateRival(prefab, /*start=*/nullptr, {.opponent = opponent, .racePI = playerPI, .playerPI = playerPI});
  car->object->Add<PooledDriftCar>()->PoolId = poolId;
  car->object->SetActive(false);
  // The first car creates the pool's entry, which stays when the pool runs empty. So
  // SpawnPooledRivalCar can tell an unknown id from an exhausted pool.
  _rivalCarPools[poolId].push_back(car);
}

CarManager::Car CarManager::SpawnPooledRivalCar(const std::string& poolId, Ref<Transform> spawnNode, float headStart) {
  const auto pool = _rivalCarPools.find(poolId);
  if (pool == _rivalCarPools.end()) {
    engine::LogError("[CarManager] No pool created for id " + poolId + ".");
    return nullptr;
  }
  if (pool->second.empty()) {
    engine::LogError("[CarManager] Pool is exhausted " + poolId + ".");
    return nullptr;
  }
  // Cars leave at the front and return at the back, so the one that has waited longest is used
  // next.
  Car car = pool->second.front();
  pool->second.pop_front();
  _rivalCars.push_back(car);
  // The car joins at the end of the ranking, whatever its progress; the next UpdateRacePositions
  // sorts it in.
  _allCars.push_back(car);

  // With a head start, the spawn node is only the fallback pose. Without a head start or a node,
  // the car stays where it is.
  if (headStart > 0 && _playerCar) PlaceAhead(*car, headStart, spawnNode.Get());
  else if (spawnNode) car->object->Transform()->SetPositionAndRotation(spawnNode->Position(), spawnNode->Rotation());
  // Replaces the pose that CreateRival stored before the car had a place on the road.
  StoreSpawnPose(*car);
  car->collectInitialSteeringNodes();
  car->Handling()->SnapToGround();
  car->object->SetActive(true);
  return car;
}

void CarManager::DespawnPooledRivalCar(Car car) {
  if (!car) return;
  // Also drops the null entries that destroyed cars have left in both lists.
  const auto isGone = [&](const Car& other) { return !other || other == car; };
  std::erase_if(_rivalCars, isGone);
  std::erase_if(_allCars, isGone);
  const Ref<PooledDriftCar> pooled = car->object->Get<PooledDriftCar>();
  if (!pooled) {
    engine::LogError("[CarManager] Attempted to release a non-pooled DriftCar back into a pool. The DriftCar will be destroyed.");
    return car->object->Destroy();
  }
  _rivalCarPools[pooled->PoolId].push_back(car);
  car->object->SetActive(false);
  car->ResetState();
}
