// Checks memory use while a player looks through cars and their parts.
#include "game/data/sheets/cars/car.h"
#include "game/vehicle/assembly/VehicleAssetManager.h"
#include "game/vehicle/assembly/VehicleBuilder.h"
#include "game/vehicle/assembly/VehicleVisuals.h"
#include "tests/World.h"
#include "tests/player/MegabytesInUse.h"

using namespace engine;
using namespace KovraEngine::Vehicles;

static void LookAt(int looks, Row<DCar> car) {
  const Ref<Vehicle> vehicle = VehicleBuilder::Build(*car->GetDefaultDescriptor());
  for (int look = 0; look < looks; ++look) {
    for (int type = int(DPart::ePartType::Car) + 1; type < int(DPart::ePartType::MAX); ++type) {
      const std::vector<Row<DPart>> parts = DPart::GetPartsForCar(car, DPart::ePartType(type));
      if (!parts.empty()) vehicle->Visuals()->SetPart(parts[size_t(look) % parts.size()]);
    }
    vehicle->Visuals()->ApplyVisuals();
    world::Frames();
  }
  vehicle->object->Destroy();
}

TEST(LooksMemory, DoesNotGrowWithTheNumberOfLooks) {
  const Row<DCar> car = Data_Cars::car().gtx();
  auto held = [&](int looks) {
    LookAt(looks, car);
    VehicleAssetManager::UnloadIdle();
    world::Frames(61);
    return MegabytesInUse();
  };
  const double few = held(10);
  EXPECT_LT(held(100), few + 3);
}

TEST(LooksMemory, DoesNotGrowWithTheNumberOfCars) {
  std::vector<Row<DCar>> cars;
  for (Row<DCar> car : DCar::AllCars()) cars.push_back(car);
  auto held = [&](size_t from, size_t count) {
    for (size_t i = from; i < from + count; ++i) LookAt(2, cars.at(i));
    VehicleAssetManager::UnloadIdle();
    world::Frames(61);
    return MegabytesInUse();
  };
  const double few = held(0, 12);
  EXPECT_LT(held(12, 40), few + 5);
}
