#pragma once
#include <deque>
#include "core/pooling/PooledManager.h"
#include "engine/core/Event.h"
#include "game/data/races/RaceOpponent.h"
#include "game/race/replays/GhostDriver.h"

class GenericEventNode;
class LevelController;
namespace KovraEngine {
class DriftCar;
}

// The cars of one race: makes them, ranks them, plays the ghosts, records the player, and turns all of them back in time.
//   CarManager.cpp         making, pooling and removing cars
//   CarManagerRanking.cpp  places and lap times
class CarManager : public ManagerBase {
 public:
  using Car = engine::Ref<KovraEngine::DriftCar>;
  using Cars = std::vector<Car>;
  static constexpr const char* DefaultOpponentId = "default";  // any of the sheet's

  engine::Event<const Cars&> OnUpdatedRacePositions;  // some car has another place
  engine::Event<Car> OnRivalRemoved;

  Car PlayerCar() const { return _playerCar; }
  KovraEngine::Replays::ReplaySystem* PlayerRecorder() const { return _playerRecorder.get(); }
  const Cars& GetAllCarsNonAlloc();                                // in race order; cars that are gone read as none
  const Cars& GetRivalCarsNonAlloc() const { return _rivalCars; }  // in the order in which they came
  Car GetRivalCarNonAlloc(int index) const { return index >= 0 && index < HowManyRivalCars() ? _rivalCars[index] : nullptr; }
  int HowManyRivalCars() const { return int(_rivalCars.size()); }
  int HowManyCars() const { return int(_allCars.size()); }
  void GetPlayerRacePosition(int& playerPosition, int& totalPositions);  // from 1

  // ---- making cars
  Car SetupPlayer(Car prefab, engine::Ref<GenericEventNode> startingNode, engine::Shared<DGhost> playerData,
      engine::Ref<LevelController> level, int gridPosition);
  Car CreateAIRaceRival(Car prefab, engine::Ref<GenericEventNode> spawnNode, int opponentIndex,
      engine::Shared<RaceOpponent> opponent, int racePI, int playerPI, bool isTakedown, int headStartProgress,
      float takedownTargetSeconds, float ghostHeadstart);
  Car CreateGhostDriver(
      Car prefab, engine::Shared<DGhost> ghost, engine::Vector3 startPosition, float headstart, bool allowCollisions);
  void RemoveRival(Car car);   // it was taken down; it keeps a place
  void SetAILateralOffsets();  // spreads the rivals across the road
  void SetupCarMaterials();
  void SetControlSettings() {}  // the player's settings changed
  void ClearObjects() override;
  void AtDestruction() override;

  // ---- rivals that are made before the race and come and go
  void AddRivalCarsToPool(
      const std::string& poolId, int count, Car prefab, const std::vector<std::string>& opponentIds, int racePI, int playerPI);
  void AddRivalCarToPool(const std::string& poolId, Car prefab, engine::Shared<RaceOpponent> opponent, int racePI, int playerPI);
  Car SpawnPooledRivalCar(const std::string& poolId, engine::Ref<engine::Transform> spawnNode, float headStart);
  void DespawnPooledRivalCar(Car car);

  // ---- ranking
  void RefreshAllCarsList();
  void UpdateLogic(bool finished) { UpdateRacePositions(finished); }
  void UpdateRacePositions(bool finished);
  void CalculateAILaptimes();  // what rivals would have needed
  void CalculateAIFinalLaptimes();
  Cars GetCarsFinishingList();
  Cars SortPlayerAICars(Cars cars) const;  // the player first
  void DebugOrder();
  void DebugFinalOrder();

  // ---- replays and time
  void UpdateGhosts();
  void SwitchGhostsToAi();
  void UpdateRecording() { RecordPlayerReplayKeyframe(false); }
  void RecordPlayerReplayKeyframe(bool force);
  void SavePlayerReplay();
  engine::Shared<KovraEngine::Replays::Replay> GetPlayerReplay() const;  // none: it isn't valid
  float RewindAllCars(float rewindTimeAmount);                           // the seconds that it chose

 private:
  Car MakeRival(Car prefab, const engine::Transform* start, engine::Shared<RaceOpponent> opponent, int racePI, int playerPI,
      bool isTakedown, float headStartProgress, float ghostHeadstart);
  void PlaceAhead(Car car, float headStart, const engine::Transform* fallback);
  void EstimateLaptime(size_t index, bool final);

  Cars _allCars, _rivalCars;
  std::unordered_map<std::string, std::deque<Car>> _rivalCarPools;
  Car _playerCar;
  std::unique_ptr<KovraEngine::Replays::ReplaySystem> _playerRecorder;
  int _backupSpawnOffset = 0;  // places given to players without a start
};

// Says to which pool a car belongs.
class PooledDriftCar : public engine::Component {
 public:
  std::string PoolId;
};
