// Checks memory use while a player looks through cars and their parts.
#include <vector>
#include "game/data/sheets/cars/car.h"
#include "game/vehicle/assembly/VehicleAssetManager.h"
#include "game/vehicle/assembly/VehicleBuilder.h"
#include "game/vehicle/assembly/VehicleVisuals.h"
#include "tests/World.h"
#include "tools/MegabytesInUse.h"

using namespace engine;
using namespace KovraEngine::Vehicles;

static void ShowLooks(Row<DCar> car, int lookCount) {
  const Ref<Vehicle> vehicle = VehicleBuilder::Build(*car->GetDefaultDescriptor());
  for (int look = 0; look < lookCount; ++look) {
    for (int type = int(DPart::ePartType::Car) + 1; type < int(DPart::ePartType::MAX); ++type) {
      const std::vector<Row<DPart>> parts = DPart::GetPartsForCar(car, DPart::ePartType(type));
      if (!parts.empty()) vehicle->Visuals()->SetPart(parts[size_t(look) % parts.size()]);
    }
    vehicle->Visuals()->ApplyVisuals();
    world::Frames();
  }
  vehicle->object->Destroy();
}

static double MegabytesAfterUnloading() {
  constexpr int framesPerSecond = 60;
  VehicleAssetManager::UnloadIdle();
  world::Frames(framesPerSecond + 1);  // what was destroyed is freed within a second
  return MegabytesInUse();
}

TEST(LooksMemory, DoesNotGrowWithTheNumberOfLooks) {
  const auto memoryAfter = [](int lookCount) {
    ShowLooks(Data_Cars::car().gtx(), lookCount);
    return MegabytesAfterUnloading();
  };
  constexpr double tolerance = 3;  // MB; if each look kept a texture, the memory would grow by many times this amount
  const double afterFewLooks = memoryAfter(10);
  EXPECT_LT(memoryAfter(100), afterFewLooks + tolerance);
}

TEST(LooksMemory, DoesNotGrowWithTheNumberOfCars) {
  std::vector<Row<DCar>> cars;
  for (Row<DCar> car : DCar::AllCars()) cars.push_back(car);
  const auto memoryAfter = [&](size_t first, size_t end) {  // shows the cars from index `first` to before `end`
    for (size_t i = first; i < end; ++i) ShowLooks(cars.at(i), /*lookCount=*/2);
    return MegabytesAfterUnloading();
  };
  constexpr double tolerance = 5;  // MB; if each car kept its models, the memory would grow by many times this amount
  const double afterFewCars = memoryAfter(0, 12);
  EXPECT_LT(memoryAfter(12, 52), afterFewCars + tolerance);
}
