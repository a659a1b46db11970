// The places of the cars, and their lap times.
#include "core/RandomNorv.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/LevelController.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using KovraEngine::DriftCar;
using Car = CarManager::Car;

// ---- sort orders

// The order during the race: returns true if car a is ahead of car b.
static bool IsAheadLive(const DriftCar& a, const DriftCar& b) {
  if (a.HasCompletedLap() != b.HasCompletedLap()) return a.HasCompletedLap();
  if (a.HasCompletedLap() && a.FinishedLaptime() != b.FinishedLaptime()) return a.FinishedLaptime() < b.FinishedLaptime();
  if (a.DidCrash != b.DidCrash) return b.DidCrash;
  return a.TrackProgressP() > b.TrackProgressP();
}

// The order of the results.
static bool IsAheadInFinalOrder(const DriftCar& a, const DriftCar& b) {
  if (a.DidCrash != b.DidCrash) return b.DidCrash;
  if (a.FinishedLaptime() != b.FinishedLaptime()) return a.FinishedLaptime() < b.FinishedLaptime();
  return a.carFinalPlacement < b.carFinalPlacement;  // the clock stands still after a wreck, but the rivals drive on
}

// Returns true if the player and a rival have crossed the line at exactly the same time.
static bool AreLevelAtFinish(const DriftCar& a, const DriftCar& b) {
  return a.IsPlayer != b.IsPlayer && a.HasCompletedLap() && b.HasCompletedLap() && a.FinishedLaptime() == b.FinishedLaptime();
}

// Sorts the cars by one of the two orders. In both, the player wins a tie at the finish, and null, which stands for a destroyed
// car, comes last.
static void Sort(CarManager::Cars& cars, bool (*isAhead)(const DriftCar&, const DriftCar&)) {
  const auto comesFirst = [isAhead](const Car& a, const Car& b) {
    if (!a || !b) return a && !b;
    return AreLevelAtFinish(*a, *b) ? a->IsPlayer : isAhead(*a, *b);
  };
  // An insertion sort, since std::sort needs a consistent order: a wrecked player is last, but still wins a tie.
  for (size_t i = 1; i < cars.size(); ++i)
    for (size_t j = i; j > 0 && comesFirst(cars[j], cars[j - 1]); --j) std::swap(cars[j], cars[j - 1]);
}

// ---- places

const CarManager::Cars& CarManager::GetAllCarsNonAlloc() {
  if (_allCars.empty()) RefreshAllCarsList();
  return _allCars;
}

void CarManager::RefreshAllCarsList() {
  _allCars.clear();
  if (_playerCar) _allCars.push_back(_playerCar);
  _allCars.insert(_allCars.end(), _rivalCars.begin(), _rivalCars.end());
  UpdateRacePositions();
}

void CarManager::GetPlayerRacePosition(int& playerPosition, int& totalPositions) {
  playerPosition = totalPositions = 1;
  if (!_playerCar) return;
  playerPosition = std::max(_playerCar->CurrentRacePosition + 1, 1);
  totalPositions = HowManyCars();
}

void CarManager::UpdateRacePositions(RankingOptions options) {
  if (options.finished) {
    CalculateAIFinalLaptimes();  // the final order needs the times of all rivals
    Sort(_allCars, IsAheadInFinalOrder);
  } else {
    Sort(_allCars, IsAheadLive);
    std::erase_if(_allCars, [](const Car& car) { return !car; });
  }

  int position = 0;
  bool hasChanged = false;
  for (Car& car : _allCars) {
    if (!car) continue;
    hasChanged |= car->CurrentRacePosition != position;
    car->SetRacePosition(position);
    ++position;
  }
  if (hasChanged) OnUpdatedRacePositions(_allCars);
}

CarManager::Cars CarManager::GetCarsFinishingList() {
  CalculateAIFinalLaptimes();
  Cars cars = _allCars;
  Sort(cars, IsAheadInFinalOrder);

  // A player who gave up is last.
  engine::Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  const bool didGiveUp = race && (race->DidPlayerCrashAndLose() || race->DidQuitRace());
  if (didGiveUp && std::erase(cars, _playerCar)) cars.push_back(_playerCar);
  return cars;
}

// ---- estimated lap times of rivals that are still driving

// Estimates when the car will finish, from the usual speed on an open road. Its speed so far would mislead, since a standing start
// takes long.
static float EstimatedTimeAtFinish(const DriftCar& car) {
  constexpr float speedFactor = 1.05f;  // rivals may exceed their top speed a little, to keep up with the player
  const engine::Ref<LevelController> level = GameEngine::Instance()->Level();
  const float remainingDistance = level ? std::max(level->EndNodeDistanceValue() - car.TrackProgress(), 0.f) : 0;
  return car.ElapsedTime + remainingDistance / (speedFactor * car.Handling()->TopSpeedBase());
}

// Draws the time in s by which a car finishes after the one ahead of it. If the car still has far to go, the gap is wider.
static float DrawFinishGap(const DriftCar& car) {
  constexpr float minGap = .174f;         // s
  constexpr float maxGap = 1.74f;         // s
  constexpr float farFromFinish = .348f;  // share of the track
  const bool isFar = 1 - car.TrackProgressP() > farFromFinish;
  if (!isFar) return RandomNorv::RangeWithNewSeed(minGap, maxGap);
  const float minWideGap = RandomNorv::RangeWithNewSeed(2 * minGap, 1.2f);
  const float maxWideGap = RandomNorv::RangeWithNewSeed(maxGap, 2 * maxGap);
  return RandomNorv::RangeWithNewSeed(minWideGap, maxWideGap);
}

// Estimates the lap time of the car at this index of the ranking. The car finishes after the one ahead of it.
float CarManager::EstimateLaptime(size_t index) const {
  const DriftCar& car = *_allCars[index];
  const float time = EstimatedTimeAtFinish(car);
  if (index == 0) return time;
  const float gap = DrawFinishGap(car);
  const Car& carAhead = _allCars[index - 1];
  return carAhead ? std::max(time, carAhead->Laptime() + gap) : time + gap;
}

static bool IsDrivenByAI(const Car& car) { return car && !car->IsPlayer && car->finalDriverType == DriftCar::DRIVERTYPE::AI; }
static bool HasFinished(const DriftCar& car) { return car.carFinalPlacement != DriftCar::NoFinalPlacement; }

void CarManager::CalculateAILaptimes() {
  for (size_t i = 0; i < _allCars.size(); ++i) {
    const Car& car = _allCars[i];
    if (!IsDrivenByAI(car)) continue;
    if (car->DidCrash) car->OverrideLaptime(0);  // 0: no lap time
    else if (!HasFinished(*car)) car->OverrideLaptime(EstimateLaptime(i));
  }
}

void CarManager::CalculateAIFinalLaptimes() {
  for (size_t i = 0; i < _allCars.size(); ++i) {
    const Car& car = _allCars[i];
    if (IsDrivenByAI(car) && !HasFinished(*car)) car->OverrideLaptime(EstimateLaptime(i));
  }
}

// ---- for developers

void CarManager::DebugOrder() {
  int position = 0;
  for (Car& car : _allCars) {
    ++position;
    const std::string number = "Car:#[" + std::to_string(position);
    if (!car) {
      engine::LogError(number + " isNull");
      continue;
    }
    engine::LogInfo(number + "] CarType:[" + std::string(engine::EnumNames<DriftCar::DRIVERTYPE>::Of(car->driverType)) +
        "] FinishedLaptime:[" + std::to_string(car->FinishedLaptime()) + "] PlacementID:[" +
        std::to_string(car->carFinalPlacement) + "]");
  }
}

void CarManager::DebugFinalOrder() {
  const Cars liveOrder = _allCars;
  Sort(_allCars, IsAheadInFinalOrder);
  DebugOrder();
  _allCars = liveOrder;
}

// ---- not called by the game yet

CarManager::Cars CarManager::SortPlayerAICars(Cars cars) const {
  std::ranges::stable_partition(cars, [](const Car& car) { return car && car->IsPlayer; });
  return cars;
}
