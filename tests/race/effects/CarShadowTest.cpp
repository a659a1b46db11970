// The shadows of cars.
#include <gtest/gtest.h>
#include "engine/render/Projector.h"
#include "game/race/effects/ShadowProjectionManager.h"
#include "game/vehicle/assembly/VehicleShadow.h"
#include "tests/race/RaceBench.h"

using namespace engine;
using KovraEngine::ShadowProjectionManager, KovraEngine::Vehicles::VehicleShadow;

TEST(CarShadow, OfAFlyingCarShowsWhereItWillLand) {
  RaceBench bench;
  bench.AddPlayer();
  bench.player->object->Transform()->SetPosition(bench.Position() + Vector3(0, 9, 0));
  bench.Run(.3f);
  const Ref<Projector> shadow = bench.player->object->All<VehicleShadow>(Scope::Descendants).front()->object->Get<Projector>();
  const Bounds reached = shadow->WorldBounds();
  EXPECT_GT(bench.Position().y, 5);
  EXPECT_LT(std::abs(reached.center.y), .3f);
  EXPECT_LT(reached.extents.y, 1);  // walls beside the car stay unshaded
}

TEST(CarShadow, IsOnlyDrawnNearTheViewer) {
  RaceBench bench;
  bench.AddPlayer();
  const Ref<SceneObject> civilian = Resources::Load<SceneObject>("Vehicle/Civilian/Hatch")->Copy(bench.level->object);
  const Ref<Projector> playersShadow = bench.player->vehicle->object->Get<Projector>(Scope::Descendants);
  const Ref<Projector> civilianShadow = civilian->Get<Projector>(Scope::Descendants);
  const Vector3 car = PositionOf(*bench.player), ahead = bench.player->object->Transform()->Forward();
  const auto hasShadowAt = [&](float distance) {
    civilian->Transform()->SetPosition(car + ahead * distance);
    bench.Run(.5f);
    return civilianShadow->IsEnabled();
  };
  EXPECT_TRUE(hasShadowAt(40));
  EXPECT_FALSE(hasShadowAt(150));
  EXPECT_FALSE(hasShadowAt(-40));  // behind the camera
  EXPECT_TRUE(playersShadow->IsEnabled());

  ShadowProjectionManager::Instance()->SetCoreObject(civilian);  // a cinematic shows another object
  civilian->Transform()->SetPosition(car + ahead * 300.f);
  bench.Run(.5f);
  EXPECT_FALSE(playersShadow->IsEnabled());
}
