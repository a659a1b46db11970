// Wheels of tanks, and additional axles of large vehicles.
#include "content/cars/CarMaker.h"
#include "game/vehicle/assembly/TankWheels.h"
#include "tests/World.h"
#include "tests/vehicle/BuiltCar.h"

using namespace engine;
using namespace KovraEngine::Vehicles;

TEST(TankWheels, TreadsMoveAsFarAsTheTank) {
  const Ref<Vehicle> tank = VehicleBuilder::Build("Car=tdMissileTreaded", forRaces);
  const Ref<TankWheels> wheels = tank->object->Get<TankWheels>(Scope::Descendants);
  for (Ref<TankTread> tread : {wheels->leftTread, wheels->rightTread}) {
    tread->AnimateTread(content::Car::trackStep / 4);  // a quarter of the texture's length
    const Vector4 textureScaleAndOffset = tread->treadRenderer->GetPropertyBlock().GetVector("_MainTex_ST");
    const float textureOffset = textureScaleAndOffset.w;  // vertical
    EXPECT_NEAR(textureOffset, .25f, .01f);
    EXPECT_NEAR(tread->treadRenderer->WorldBounds().Min().y, 0, .05f) << "the tread should touch the ground";
  }
}

TEST(TankWheels, TreadsFitWhereverTheTankIsHeading) {
  const Ref<Vehicle> tank = VehicleBuilder::Build("Car=tdMissileTreaded", forRaces);
  const Ref<TankWheels> wheels = tank->object->Get<TankWheels>(Scope::Descendants);
  const Ref<Transform> bone = SceneObject::Create("bone")->Transform();  // the game's tanks have no bones yet
  wheels->leftTread->bones = {{.bone = bone, .wheelIndex = 0, .radius = .1f, .angle = 45}};
  wheels->Initialize(*tank);
  const Vector3 position = bone->LocalPosition();
  tank->object->Transform()->SetRotation(Euler(0, 90, 0));
  wheels->Initialize(*tank);
  EXPECT_LT(Distance(bone->LocalPosition(), position), .001f);
}

TEST(CosmeticWheel, AxlesAreSpacedEvenlyUnlessTheirPositionIsFixed) {
  Ref<Vehicle> vehicle = world::Make<Vehicle>();
  vehicle->Data.wheelDistanceZ = 4;
  vehicle->Data.turnCenterZ = .5f;  // the car's origin is halfway between front and rear axle, which are at 2 m and -2 m
  vehicle->Data.wheelRadius = .5f;
  ASSERT_EQ(vehicle->Data.wheelDistanceX, 1);
  Owned<CosmeticWheel> spaced(new CosmeticWheel), fixed(new CosmeticWheel);
  fixed->fixedPosition = fixed->grounded = fixed->fixedRadius = true;
  fixed->normalizedPosition = .25f;  // a quarter of the way from the front axle to the rear one
  fixed->radius = .4f;
  fixed->offset = {.1f, 0, 0};
  vehicle->m_CosmeticWheels = {spaced.get(), fixed.get()};
  vehicle->UpdateColliderPosition();
  const auto& wheels = vehicle->CosmeticWheelPositions();  // x, y, z, radius; two for each axle
  ASSERT_EQ(wheels.size(), 4u);
  EXPECT_NEAR(wheels[0].z, 0, 1e-5f);
  constexpr float x = .5f + .1f, radius = .4f, z = 2 - .25f * 4;
  EXPECT_EQ(wheels[2], Vector4(-x, radius, z, radius));
  EXPECT_EQ(wheels[3], Vector4(x, radius, z, radius));
}
