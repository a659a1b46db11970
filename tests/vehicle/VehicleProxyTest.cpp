// Cars as scenery, and additional wheels of large vehicles.
#include <algorithm>
#include "content/cars/CarMaker.h"
#include "game/data/sheets/cars/car.h"
#include "game/vehicle/assembly/TankWheels.h"
#include "game/vehicle/assembly/VehicleProxy.h"
#include "tests/World.h"
#include "tests/vehicle/BuiltCar.h"

using namespace engine;
using namespace KovraEngine::Vehicles;

static Ref<Mesh> ShellMesh(const VehicleProxy& proxy) {
  return proxy.parts.front().transform->object->Child("shell[paint]")->Get<MeshRenderer>()->mesh;
}

TEST(VehicleProxy, UpdatesItsObjectsInsteadOfReplacingThem) {
  Ref<VehicleProxy> proxy =
      VehicleProxy::Create("parked", Data_Cars::car().civic(), DPurpose::ePurpose::player, DLevel::eEnvironment::LosAngeles);
  world::Frames();
  EXPECT_TRUE(SceneObject::AllInScenes<Vehicle>(engine::Inactive::Include).empty()) << "the vehicle should have been destroyed";
  ASSERT_EQ(proxy->wheels.size(), 4u);
  const auto pieces = [&] { return proxy->object->All<MeshRenderer>(Scope::Descendants); };
  const size_t pieceCount = pieces().size();
  EXPECT_GT(pieceCount, 10u);
  for (Ref<MeshRenderer> piece : pieces()) EXPECT_TRUE(piece->mesh);

  const Ref<Transform> body = proxy->parts.front().transform, wheel = proxy->wheels[2];
  const Ref<Mesh> oldShell = ShellMesh(*proxy);
  proxy->car.SetCar(Data_Cars::car().gtx());
  proxy->Rebuild({.keepHierarchy = true});
  world::Frames();
  EXPECT_EQ(proxy->parts.front().transform, body);
  EXPECT_EQ(proxy->wheels[2], wheel);
  EXPECT_NE(ShellMesh(*proxy), oldShell);
  EXPECT_NEAR(double(pieces().size()), double(pieceCount), 4) << "the pieces of the first car are still there";
}

TEST(VehicleProxy, CanBeCreatedFromABuiltCar) {
  const Ref<Vehicle> vehicle = VehicleBuilder::Build("Car=civic", forRaces);
  const Ref<VehicleProxy> proxy = VehicleProxy::Create(*vehicle);
  EXPECT_EQ(proxy->object->name, vehicle->object->name);
  EXPECT_EQ(proxy->car.carId, "civic");
  EXPECT_EQ(proxy->car.purpose, forRaces.Purpose);
  const Ref<Mesh> oldShell = ShellMesh(*proxy);
  proxy->Rebuild(VehicleDescriptor("Car=gtx"), {.keepHierarchy = true});
  EXPECT_NE(ShellMesh(*proxy), oldShell);
}

TEST(TankWheels, TreadsMoveAsFarAsTheTank) {
  const Ref<Vehicle> tank = VehicleBuilder::Build("Car=tdMissileTreaded", forRaces);
  const Ref<TankWheels> wheels = tank->object->Get<TankWheels>(Scope::Descendants);
  for (Ref<TankTread> tread : {wheels->leftTread, wheels->rightTread}) {
    tread->AnimateTread(content::trackStep / 4);  // a quarter of the texture's length
    const Vector4 textureScaleAndOffset = tread->treadRenderer->GetPropertyBlock().GetVector("_MainTex_ST");
    const float textureOffset = textureScaleAndOffset.w;  // vertical
    EXPECT_NEAR(textureOffset, .25f, .01f);
    EXPECT_NEAR(tread->treadRenderer->WorldBounds().Min().y, 0, .05f) << "the tread should touch the ground";
  }
}

TEST(TankWheels, TreadsFitWhereverTheTankIsHeading) {
  const Ref<Vehicle> tank = VehicleBuilder::Build("Car=tdMissileTreaded", forRaces);
  const Ref<TankWheels> wheels = tank->object->Get<TankWheels>(Scope::Descendants);
  const Ref<Transform> bone = SceneObject::Create("bone")->Transform();  // one bone at the first wheel is enough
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
