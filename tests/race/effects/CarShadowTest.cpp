// The shadows of cars.
#include <gtest/gtest.h>
#include "engine/render/Projector.h"
#include "game/race/effects/ShadowProjectionManager.h"
#include "tests/race/RaceBench.h"

using namespace engine;
using KovraEngine::ShadowProjectionManager;

TEST(CarShadow, OfAFlyingCarShowsWhereItWillLand) {
  RaceBench bench;
  bench.AddPlayer();
  bench.player->object->Transform()->SetPosition(bench.Position() + Vector3(0, 9, 0));
  bench.Run(.3f);
  const Ref<Projector> shadow = bench.player->vehicle->object->Get<Projector>(Scope::Descendants);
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
  EXPECT_FALSE(hasShadowAt(150));  // traffic only has shadows near the camera
  EXPECT_FALSE(hasShadowAt(-40));  // behind the camera
  EXPECT_TRUE(playersShadow->IsEnabled());
}

TEST(CarShadow, IsDrawnNearTheObjectThatACinematicShows) {
  RaceBench bench;
  bench.AddPlayer();
  const Ref<Projector> playersShadow = bench.player->vehicle->object->Get<Projector>(Scope::Descendants);
  bench.Run(.5f);
  EXPECT_TRUE(playersShadow->IsEnabled());
  const Ref<SceneObject> shown = SceneObject::Create("shown");
  shown->Transform()->SetPosition(PositionOf(*bench.player) + Vector3(0, 0, 300));
  ShadowProjectionManager::Instance()->SetCoreObject(shown);
  bench.Run(.5f);
  EXPECT_FALSE(playersShadow->IsEnabled());
}
