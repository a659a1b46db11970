#pragma once
#include <deque>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>
#include "core/pooling/ManagerBase.h"
#include "engine/core/Event.h"
#include "game/data/races/RaceOpponent.h"
#include "game/race/replays/GhostDriver.h"

class GenericEventNode;
class LevelController;
namespace KovraEngine {
class DriftCar;
}

// The rival that CreateAIRaceRival creates. PI is a car's performance index.
struct RivalSetup {
  engine::Shared<RaceOpponent> opponent = nullptr;
  int racePI = 0;  // PI for which the race is made; 0: the player's
  int playerPI = 0;
  bool isTakedown = false;    // the player has to take the rival down
  int headStartProgress = 0;  // for rivals driven by the AI: distance in m ahead of the player
  float ghostHeadstart = 0;   // for recorded rivals: time in s that is skipped at the start of the recording
};

// The recorded rival that CreateGhostDriver creates.
struct GhostSetup {
  engine::Shared<DGhost> ghost = nullptr;
  engine::Vector3 startPosition{0};
  float headstart = 0;  // time in s that is skipped at the start of the recording
  bool allowCollisions = false;
};

// The rivals that AddRivalCarsToPool creates.
struct PoolSetup {
  int count = 0;
  std::vector<std::string> opponentIds;  // used in turn; if the list is empty, opponents are chosen at random
  int playerPI = 0;                      // PI for which the rivals are made
};

struct RankingOptions {
  bool finished = false;  // ranks by final times, with estimates for rivals that are still on the road
};

struct KeyframeOptions {
  bool force = false;  // records a keyframe even if the next one isn't due yet
};

// Manages the cars of one race: creates and ranks them, replays ghosts, records the player, and rewinds all cars.
//   CarManager.cpp         creating and removing cars
//   CarManagerPools.cpp    pools of rivals for endless takedown races
//   CarManagerReplays.cpp  recordings, ghosts and rewinding
//   CarManagerRanking.cpp  places and lap times
class CarManager : public ManagerBase {
 public:
  using Car = engine::Ref<KovraEngine::DriftCar>;
  using Cars = std::vector<Car>;

  // ---- the cars
  // "NonAlloc": these return references to the manager's own lists. Copy a list before a loop that can add or remove cars.
  const Cars& GetAllCarsNonAlloc();  // in race order, built at the first call; destroyed cars are null
  const Cars& GetRivalCarsNonAlloc() const { return _rivalCars; }  // in order of creation
  Car GetRivalCarNonAlloc(int index) const { return index >= 0 && index < HowManyRivalCars() ? _rivalCars[index] : nullptr; }
  int HowManyRivalCars() const { return int(_rivalCars.size()); }
  int HowManyCars() const { return int(_allCars.size()); }
  Car PlayerCar() const { return _playerCar; }

  // ---- creating and removing cars. RefreshAllCarsList then adds new cars to the ranking.
  // playerData: driver and car of the player. gridPosition: starting place, from 0
  Car SetupPlayer(Car prefab, engine::Ref<GenericEventNode> startingNode, engine::Shared<DGhost> playerData,
      engine::Ref<LevelController> level, int gridPosition);
  Car CreateAIRaceRival(Car prefab, engine::Ref<GenericEventNode> spawnNode, const RivalSetup& setup);
  Car CreateGhostDriver(Car prefab, const GhostSetup& setup);
  void RemoveRival(Car car);  // no longer counts the car as a rival, after a takedown; it stays in the scene and in the ranking
  engine::Event<Car> OnRivalRemoved;
  void SetAILateralOffsets();  // spreads the rivals across the road
  void SetupCarMaterials();    // gives all cars their materials again, after unused textures were unloaded
  void ClearObjects() override;
  void AtDestruction() override;

  // ---- pooled rivals: created before the race, so that they can join it at any time
  static constexpr const char* DefaultOpponentId = "default";  // id that stands for a random opponent
  void AddRivalCarsToPool(const std::string& poolId, Car prefab, const PoolSetup& setup);
  // Returns null if there is no such pool, or if it is empty. headStart: m ahead of the player.
  Car SpawnPooledRivalCar(const std::string& poolId, engine::Ref<engine::Transform> spawnNode, float headStart);
  void DespawnPooledRivalCar(Car car);

  // ---- ranking
  void RefreshAllCarsList();  // lists and ranks the player and all rivals
  void UpdateRacePositions(RankingOptions options = {});
  engine::Event<const Cars&> OnUpdatedRacePositions;                     // sent when any car's place has changed
  void GetPlayerRacePosition(int& playerPosition, int& totalPositions);  // from 1
  Cars GetCarsFinishingList();                                           // the final order for the results screen
  void CalculateAILaptimes();       // estimates the times of rivals that haven't finished; crashed rivals get no time
  void CalculateAIFinalLaptimes();  // the same for the final order, in which crashed rivals also get a time
  void DebugOrder();                // logs the current order
  void DebugFinalOrder();           // logs the final order

  // ---- replays and time
  void UpdateGhosts();      // moves ghosts to where their recordings are at the race's time
  void SwitchGhostsToAi();  // lets the AI drive the ghosts from here on
  void RecordPlayerReplayKeyframe(KeyframeOptions options = {});
  void SavePlayerReplay();  // completes the recording and its lap time; DGameMode::StorePlayerReplay stores it
  engine::Shared<KovraEngine::Replays::Replay> GetPlayerReplay() const;  // null if the recording isn't valid
  // Rewinds to a good moment at least this many seconds ago, and returns the seconds actually rewound. The caller then reduces the
  // race time and calls UpdateGhosts.
  float RewindAllCars(float rewindTimeAmount);

  // ---- not called by the game yet
  KovraEngine::Replays::ReplaySystem* PlayerRecorder() const { return _playerRecorder.get(); }
  Cars SortPlayerAICars(Cars cars) const;  // puts the player first
  void SetControlSettings() {}             // the cars read the player's settings themselves
  void UpdateLogic(RankingOptions options = {}) { UpdateRacePositions(options); }
  void UpdateRecording() { RecordPlayerReplayKeyframe(); }

 private:
  Car CreateRival(Car prefab, const engine::Transform* start, const RivalSetup& setup);
  void AddRivalCarToPool(const std::string& poolId, Car prefab, engine::Shared<RaceOpponent> opponent, int playerPI);
  static void StoreSpawnPose(KovraEngine::DriftCar& car);  // DriftCar::Reset returns the car to this place
  // Places the car on the road ahead of the player, at this distance in m. fallback: place if the road begins further ahead; null:
  // the car stays where it is
  void PlaceAhead(KovraEngine::DriftCar& car, float distance, const engine::Transform* fallback) const;
  float EstimateLaptime(size_t index) const;

  Cars _allCars;    // in race order
  Cars _rivalCars;  // in order of creation
  std::unordered_map<std::string, std::deque<Car>> _rivalCarPools;
  Car _playerCar;
  std::unique_ptr<KovraEngine::Replays::ReplaySystem> _playerRecorder;
  int _backupSpawnOffset = 0;  // number of players placed without a start node
};

// Stores the pool to which a car belongs.
class PooledDriftCar : public engine::Component {
 public:
  std::string PoolId;
};
