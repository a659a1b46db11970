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

// ---- not used by the game yet

static Ref<GenericEventNode> SpawnPoint(int index) {
  const Ref<LevelController> level = GameEngine::IsInstantiated() ? GameEngine::Instance()->Level() : nullptr;
  if (!level) return nullptr;
  for (Ref<GenericEventNode> node : level->object->All<GenericEventNode>(engine::Scope::Descendants)) {
    if (node->nodeType != NODE_TYPE::spawnPoint) continue;
    if (index == 0) return node;
    --index;
  }
  return nullptr;
}

static void MoveToSpawnPoint(const TimelineCarIntro::CarSettings& settings, DriftCar& car) {
  using CarType = TimelineCarIntro::CarType;
  const bool isSingleCar = settings.car != CarType::AllCars && settings.car != CarType::AllRivals;
  const Ref<GenericEventNode> spawnPoint = isSingleCar ? SpawnPoint(settings.spawnIndex) : nullptr;
  if (!spawnPoint) return;
  const Transform& to = *spawnPoint->object->Transform();
  car.object->Transform()->SetPositionAndRotation(to.Position(), to.Rotation());
}

// ---- speed

// Sets the speed of the car. Also moves and turns the car, but no timeline does that yet. The direction of the speed is relative to
// the car's rotation before it is turned.
static void Launch(const TimelineCarIntro::CarSettings& settings, DriftCar& car) {
  Transform& transform = *car.object->Transform();
  const Vector3 direction = transform.Rotation() * engine::Euler(settings.velocityRotation) * engine::Vector3Forward;
  transform.SetPositionAndRotation(transform.Position() + settings.offset, transform.Rotation() * engine::Euler(settings.rotation));
  car.Handling()->SetVelocity(direction * car.Handling()->TopSpeed() * settings.speedMultiplier);
}

// Returns all cars, with the player's car first.
static std::vector<Ref<DriftCar>> AllCars() {
  if (!GameEngine::IsInstantiated()) return {};
  std::vector<Ref<DriftCar>> cars{GameEngine::PlayerCar()};
  for (auto& rival : GameEngine::Instance()->CarManager()->GetRivalCarsNonAlloc()) cars.push_back(rival);
  return cars;
}

static std::vector<Ref<DriftCar>> SelectCars(const TimelineCarIntro::CarSettings& settings) {
  using CarType = TimelineCarIntro::CarType;
  const std::vector<Ref<DriftCar>> cars = AllCars();
  if (settings.car == CarType::AllCars || cars.empty()) return cars;
  if (settings.car == CarType::AllRivals) return {cars.begin() + 1, cars.end()};
  if (settings.car == CarType::Player) return {cars.front()};
  // Rival and AnyCar both mean the car at carIndex.
  return {cars[size_t(engine::Clamp(settings.carIndex, 0, int(cars.size()) - 1))]};
}

void TimelineCarIntro::Apply() {
  for (const CarSettings& settings : cars)
    for (const Ref<DriftCar>& car : SelectCars(settings)) {
      if (!car) continue;
      if (settings.overrideSpawn) MoveToSpawnPoint(settings, *car);
      Launch(settings, *car);
    }
}

}  // namespace KovraEngine::Timeline
