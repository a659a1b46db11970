#pragma once
#include <deque>
#include <unordered_map>
#include <vector>
#include "engine/core/Routine.h"
#include "engine/core/Static.h"
#include "engine/core/Transform.h"

namespace KovraEngine {
class CivilianCar;
class TrafficNode;
}  // namespace KovraEngine

// A type of traffic car.
struct CivilianCarSpawnData {
  engine::Ref<KovraEngine::CivilianCar> Car;  // template of this type
  int Rarity = 1000;  // how often this type appears, relative to the others; a higher number means more often, in spite of the name
  void Declare(engine::Declaration& d);
};

struct ClearPathOptions {
  bool onlyInvisible = false;  // keeps cars that the player sees
};

// Keeps traffic cars on the road ahead of the player, and removes those that are left behind. Works only while its object
// is active. The cars come from pools, one for each type.
class CivilianTrafficManager : public engine::Component {
 public:
  using Car = engine::Ref<KovraEngine::CivilianCar>;

  // These two are set for each race. In daily distance races, both rise with time.
  int SpawnDensity = 8;           // maximum number of cars
  float SpawnCountPerSecond = 2;  // multiplied by a factor that depends on the track around the player

  bool DynamicSpawning = true;               // adds cars during the race
  std::vector<CivilianCarSpawnData> CarSet;  // the types of cars

  void Initialize();  // fills the pools
  void Shutdown();    // destroys the pools and all cars
  // Removes the cars within `radius` m of the line.
  void ClearPath(engine::Vector3 from, engine::Vector3 to, float radius, ClearPathOptions options = {});
  const std::vector<Car>& ActiveCars() const { return mActiveCars; }
  // Returns an id for a car that is about to appear. By these ids, race cars know which traffic cars they have already hit.
  static int GetNextId() { return _nextCivId.value++; }

  void Declare(engine::Declaration& d) override;
  void EachFrame() override;
  void AtDestruction() override { Shutdown(); }

 private:
  // Pools.
  void FillPools();
  int SumOfRarities() const;
  Car DrawTemplate() const;  // returns a random type, according to the rarities; null if there are no types
  Car CreateCar(Car carTemplate);
  Car AcquireCar();  // takes a car of a random type from the pools; null if there are no types
  void ReleaseCar(Car car);
  void ReleaseUnneededCars();  // removes dead cars, and invisible cars far behind the player

  // New cars.
  void SpawnDynamically();
  void UpdateDailyRamp();
  void UpdateSpawnFrequency();
  engine::Routine SpawnAhead();                             // searches for a free position, and adds a car there
  bool IsFree(const KovraEngine::TrafficNode& node) const;  // no other car is near
  void SpawnAt(const KovraEngine::TrafficNode& node);

  static engine::Static<int> _nextCivId;
  bool mInitialized = false;
  std::vector<Car> mActiveCars;
  std::unordered_map<Car, std::deque<Car>> mCarPools;  // unused cars, by their template

  engine::Ref<engine::RunningRoutine> mSpawnRoutine;  // the running SpawnAhead
  float mRampTimer = 0;                               // s of a daily distance race
  float mSpawnTimer = 0;                              // s until the next car, if mSpawnFrequencyMultiplier is 1
  float mSpawnFrequencyTimer = 0;                     // s until mSpawnFrequencyMultiplier is updated
  float mSpawnFrequencyMultiplier = 1;                // average DailyEndlessTrafficDensityP of the next pieces of track
};
