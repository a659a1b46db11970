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
  FIELD(overrideSpawn);
  FIELD(spawnIndex);
  FIELD(speedMultiplier);
  FIELD(offset);
  FIELD(rotation);
  FIELD(velocityRotation);
}

void TimelineCarIntro::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(cars);
}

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

static void MoveToSpawnPoint(const TimelineCarIntro::CarSettings& settings, Ref<DriftCar> car) {
  const Ref<GenericEventNode> spawnPoint = car && settings.overrideSpawn ? SpawnPoint(settings.spawnIndex) : nullptr;
  if (!spawnPoint) return;
  const Transform& to = *spawnPoint->object->Transform();
  car->object->Transform()->SetPositionAndRotation(to.Position(), to.Rotation());
}

// The launch direction is relative to the rotation before the car is turned.
static void Launch(const TimelineCarIntro::CarSettings& settings, Ref<DriftCar> car) {
  if (!car) return;
  Transform& transform = *car->object->Transform();
  const Vector3 direction = transform.Rotation() * engine::Euler(settings.velocityRotation) * engine::Vector3Forward;
  transform.SetPositionAndRotation(transform.Position() + settings.offset, transform.Rotation() * engine::Euler(settings.rotation));
  car->Handling()->SetVelocity(direction * car->Handling()->TopSpeed() * settings.speedMultiplier);
}

// The player's car comes first.
static std::vector<Ref<DriftCar>> AllCars() {
  std::vector<Ref<DriftCar>> cars{GameEngine::PlayerCar()};
  if (GameEngine::IsInstantiated())
    for (auto& rival : GameEngine::Instance()->CarManager()->GetRivalCarsNonAlloc()) cars.push_back(rival);
  return cars;
}

void TimelineCarIntro::Apply() {
  const std::vector<Ref<DriftCar>> allCars = AllCars();
  for (const CarSettings& settings : cars) {
    if (settings.car == CarType::AllCars || settings.car == CarType::AllRivals) {
      const size_t first = settings.car == CarType::AllRivals ? 1 : 0;
      for (size_t i = first; i < allCars.size(); ++i) Launch(settings, allCars[i]);
      continue;
    }
    const int index = settings.car == CarType::Player ? 0 : engine::Clamp(settings.carIndex, 0, int(allCars.size()) - 1);
    const Ref<DriftCar> car = allCars[size_t(index)];
    MoveToSpawnPoint(settings, car);
    Launch(settings, car);
  }
}

}  // namespace KovraEngine::Timeline
