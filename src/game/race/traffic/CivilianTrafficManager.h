#pragma once
#include <deque>
#include "engine/core/Routine.h"
#include "engine/core/Static.h"
#include "engine/core/Transform.h"

namespace KovraEngine {
class CivilianCar;
class TrafficNode;
}  // namespace KovraEngine

// A kind of car that traffic is made of.
struct CivilianCarSpawnData {
  engine::Ref<KovraEngine::CivilianCar> Car;  // its template
  int Rarity = 1000;                          // the higher, the more often it comes
  void Declare(engine::Declaration& d);
};

// Keeps civilian cars on the road ahead of the player, and takes back those that were left behind. It works while its object is
// active; cars come from pools, one for each kind.
class CivilianTrafficManager : public engine::Component {
 public:
  using Car = engine::Ref<KovraEngine::CivilianCar>;

  int SpawnDensity = 8;  // cars at a time
  float SpawnCountPerSecond = 2;
  bool DynamicSpawning = true;
  std::vector<CivilianCarSpawnData> CarSet;

  void Initialize();  // fills the pools
  void Shutdown();    // and destroys them, with all cars
  // Of all that are so near to that line, in m; or only of those out of the picture.
  void ClearWay(engine::Vector3 from, engine::Vector3 to, float reach, bool onlyUnseen = false);
  const std::vector<Car>& ActiveCars() const { return mActiveCars; }
  static int GetNextId() { return _nextCivId.value++; }

  void Declare(engine::Declaration& d) override;
  void EachFrame() override;
  void AtDestruction() override { Shutdown(); }

 private:
  int TotalRarity() const;
  Car MakeCar(Car kind);
  Car AcquireCar();
  void ReleaseCar(Car car);
  void ReleaseLeftBehind();
  void SpawnDynamically();
  void FollowDailyRamp();
  void UpdateFrequency();
  engine::Routine SpawnAhead();
  void SpawnAt(const KovraEngine::TrafficNode& node);

  static engine::Static<int> _nextCivId;
  std::vector<Car> mActiveCars;
  std::unordered_map<Car, std::deque<Car>> mCarPools;  // by template
  bool mInitialized = false;
  engine::Ref<engine::RunningRoutine> spawning;     // looks for a place
  float mRampTimer = 0;                             // s of a daily distance race
  float mSpawnTimer = 0, mSpawnFrequencyTimer = 0;  // s
  float mSpawnFrequencyMultiplier = 1;              // of the track around the player
};
