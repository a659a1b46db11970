/*
 * Gives selected cars a velocity at a fraction of their top speed, after optionally moving and
 * turning them. Apply goes through the settings in order; SelectCars turns each into a list of
 * cars, and Launch handles these one by one. If several settings select the same car, the last one
 * determines its speed, while offsets and turns add up.
 */
#include "game/race/cinematics/TimelineCarIntro.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/GenericEventNode.h"
#include "game/race/track/LevelController.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Ref, engine::Transform, engine::Vector3;

namespace KovraEngine::Timeline {

REGISTER(TimelineCarIntro);

void TimelineCarIntro::CarSettings::Declare(engine::Declaration& d) {
  FIELD(car);
  FIELD(carIndex);
  FIELD(speedMultiplier);

  // ---- not used by the game yet
  FIELD(overrideSpawn);
  FIELD(spawnIndex);
  FIELD(offset);
  FIELD(rotation);
  FIELD(velocityRotation);
}

void TimelineCarIntro::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(cars);
}

// ---- not used by the game yet: moving the cars

static Ref<GenericEventNode> SpawnPoint(int index) {
  const Ref<LevelController> level = GameEngine::IsInstantiated() ? GameEngine::Instance()->Level() : nullptr;
  if (!level) return nullptr;
  int spawnPointsBefore = 0;
  // Counts nodes of the spawn point type only: with the types other, spawn, spawn, index 1 gives
  // the third node. A negative or too high index gives null.
  for (Ref<GenericEventNode> node : level->object->All<GenericEventNode>(engine::Scope::Descendants)) {
    if (node->nodeType != NODE_TYPE::spawnPoint) continue;
    if (spawnPointsBefore == index) return node;
    ++spawnPointsBefore;
  }
  return nullptr;
}

static void MoveToSpawnPoint(const TimelineCarIntro::CarSettings& settings, DriftCar& car) {
  using enum TimelineCarIntro::CarType;
  // A group is never moved here, since all its cars would land on the same point.
  const bool isSingleCar = settings.car != AllCars && settings.car != AllRivals;
  const Ref<GenericEventNode> spawnPoint = isSingleCar ? SpawnPoint(settings.spawnIndex) : nullptr;
  if (!spawnPoint) return;
  const Transform& to = *spawnPoint->object->Transform();
  car.object->Transform()->SetPositionAndRotation(to.Position(), to.Rotation());
}

static void MoveAndTurn(const TimelineCarIntro::CarSettings& settings, DriftCar& car) {
  Transform& transform = *car.object->Transform();
  // The offset is along the world's axes, while the rotation is about the car's own.
  transform.SetPositionAndRotation(transform.Position() + settings.offset, transform.Rotation() * engine::Euler(settings.rotation));
}

// ---- speed

static void Launch(const TimelineCarIntro::CarSettings& settings, DriftCar& car) {
  if (settings.overrideSpawn) MoveToSpawnPoint(settings, car);
  // Must be read after the move to the spawn point, which sets the car's heading, and before
  // MoveAndTurn changes it.
  const Vector3 direction = car.object->Transform()->Rotation() * engine::Euler(settings.velocityRotation) * engine::Vector3Forward;
  MoveAndTurn(settings, car);  // turns the car, but not the direction in which it drives
  car.Handling()->SetVelocity(direction * car.Handling()->TopSpeed() * settings.speedMultiplier);
}

// Returns all cars, with the player's car first.
static std::vector<Ref<DriftCar>> CarsOfRace() {
  if (!GameEngine::IsInstantiated()) return {};
  // The player's entry is added even if it is null, so that the rivals always begin at index 1.
  // Apply skips null cars.
  std::vector<Ref<DriftCar>> cars{GameEngine::PlayerCar()};
  for (auto& rival : GameEngine::Instance()->CarManager()->GetRivalCarsNonAlloc()) cars.push_back(rival);
  return cars;
}

static std::vector<Ref<DriftCar>> SelectCars(const TimelineCarIntro::CarSettings& settings) {
  using enum TimelineCarIntro::CarType;
  const std::vector<Ref<DriftCar>> cars = CarsOfRace();
  if (cars.empty()) return {};
  switch (settings.car) {
    case AllCars: return cars;
    // Can't go past the end, because a list that isn't empty has at least the player's entry.
    case AllRivals: return {cars.begin() + 1, cars.end()};
    case Player: return {cars.front()};
    case Rival:
    case AnyCar: break;
  }
  const int lastIndex = int(cars.size()) - 1;
  // With four cars, carIndex 9 gives the last one, at 3.
  return {cars[size_t(engine::Clamp(settings.carIndex, 0, lastIndex))]};
}

void TimelineCarIntro::Apply() {
  for (const CarSettings& settings : cars)
    for (const Ref<DriftCar>& car : SelectCars(settings))
      if (car) Launch(settings, *car);
}

}  // namespace KovraEngine::Timeline
