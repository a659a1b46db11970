// Cars as scenery.
#include "game/data/sheets/cars/car.h"
#include "game/vehicle/assembly/VehicleProxy.h"
#include "tests/World.h"
#include "tests/vehicle/BuiltCar.h"

using namespace engine;
using namespace KovraEngine::Vehicles;

// Relies on the body being the first part of the proxy. The mesh has to be fetched anew after each
// rebuild, since a rebuild changes it.
static Ref<Mesh> ShellMesh(const VehicleProxy& proxy) {
  return proxy.parts.front().transform->object->Child("shell[paint]")->Get<MeshRenderer>()->mesh;
}

TEST(VehicleProxy, UpdatesItsObjectsInsteadOfReplacingThem) {
  Ref<VehicleProxy> proxy =
      VehicleProxy::Create("parked", Data_Cars::car().civic(), DPurpose::ePurpose::player, DLevel::eEnvironment::LosAngeles);
  world::Frames();
  // The search includes inactive objects, so a car that was only hidden would be found too.
  EXPECT_TRUE(SceneObject::AllInScenes<Vehicle>(engine::Inactive::Include).empty())
      << "the proxy should have destroyed the car from which it took the pieces";
  ASSERT_EQ(proxy->wheels.size(), 4u);
  const auto pieces = [&] { return proxy->object->All<MeshRenderer>(Scope::Descendants); };
  const size_t pieceCount = pieces().size();
  EXPECT_GT(pieceCount, 10u);
  for (Ref<MeshRenderer> piece : pieces()) EXPECT_TRUE(piece->mesh);

  // Taken before the rebuild, to show afterwards that the same transforms are still in use and
  // only their meshes have changed.
  const Ref<Transform> body = proxy->parts.front().transform, wheel = proxy->wheels[2];
  const Ref<Mesh> oldShell = ShellMesh(*proxy);
  proxy->car.SetCar(Data_Cars::car().gtx());
  proxy->Rebuild({.keepHierarchy = true});
  world::Frames();
  EXPECT_EQ(proxy->parts.front().transform, body);
  EXPECT_EQ(proxy->wheels[2], wheel);
  EXPECT_NE(ShellMesh(*proxy), oldShell);
  // Leftover pieces would go far beyond this: with 11 pieces per car, keeping the old ones would
  // give about 22, a difference of 11.
  constexpr double difference = 4;  // the second car has a few pieces more or less
  EXPECT_NEAR(double(pieces().size()), double(pieceCount), difference) << "the pieces of the first car are still there";
}

TEST(VehicleProxy, CanBeCreatedFromABuiltCar) {
  const Ref<Vehicle> vehicle = VehicleBuilder::Build("Car=civic", forRaces);
  const Ref<VehicleProxy> proxy = VehicleProxy::Create(*vehicle);
  EXPECT_EQ(proxy->object->name, vehicle->object->name);
  EXPECT_EQ(proxy->car.carId, "civic");
  EXPECT_EQ(proxy->car.purpose, forRaces.Purpose);
  const Ref<Mesh> oldShell = ShellMesh(*proxy);
  // Here the new car is passed as a descriptor, without a change of proxy->car beforehand as in
  // the test above.
  proxy->Rebuild(VehicleDescriptor("Car=gtx"), {.keepHierarchy = true});
  EXPECT_NE(ShellMesh(*proxy), oldShell);
}
