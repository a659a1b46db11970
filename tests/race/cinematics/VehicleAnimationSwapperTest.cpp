// Cutscene animations move a stand-in for a car. VehicleAnimationSwapper replaces the stand-in with a real vehicle.
#include "game/race/cinematics/VehicleAnimationSwapper.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "tests/World.h"
using namespace engine;
using namespace KovraEngine;

TEST(VehicleAnimationSwapper, ReplacesTheStandInAndRestoresIt) {
  const Ref<VehicleAnimationSwapper> swapper = world::Make<VehicleAnimationSwapper>();
  const Ref<SceneObject> standIn = SceneObject::Create("Car", swapper->object);
  swapper->carTransform = standIn->Transform();
  const Ref<Vehicles::Vehicle> vehicle = world::Make<Vehicles::Vehicle>();
  EXPECT_FALSE(swapper->ReleaseVehicle(nullptr));

  swapper->ReplaceWithVehicle(vehicle);
  EXPECT_EQ(swapper->object->Child("Car"), vehicle->object) << "the animation finds the vehicle by this name";
  EXPECT_FALSE(standIn->IsActive());

  EXPECT_TRUE(swapper->ReleaseVehicle(nullptr));
  EXPECT_EQ(swapper->object->Child("Car"), standIn);
  EXPECT_TRUE(standIn->IsActive());
  EXPECT_FALSE(vehicle->object->Parent());
}
