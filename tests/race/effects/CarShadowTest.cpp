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
  const Bounds shadedSpace = shadow->WorldBounds();  // the projector draws on all surfaces in this space
  EXPECT_GT(bench.Position().y, 5);
  EXPECT_LT(std::abs(shadedSpace.center.y), .3f) << "the shadow isn't on the ground";
  EXPECT_LT(shadedSpace.extents.y, 1) << "walls beside the car are shaded, too";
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
  EXPECT_FALSE(hasShadowAt(150));  // traffic only has shadows up to 100 m from the camera
  EXPECT_FALSE(hasShadowAt(-40));  // behind the camera
  EXPECT_TRUE(playersShadow->IsEnabled());
}

TEST(CarShadow, IsOnlyDrawnNearTheObjectThatACinematicShows) {
  RaceBench bench;
  bench.AddPlayer();
  const Ref<Projector> playersShadow = bench.player->vehicle->object->Get<Projector>(Scope::Descendants);
  bench.Run(.5f);
  EXPECT_TRUE(playersShadow->IsEnabled());
  const Ref<SceneObject> shown = SceneObject::Create("shown");
  ShadowProjectionManager::Instance()->SetCoreObject(shown);
  const auto hasShadowAt = [&](float distance) {
    shown->Transform()->SetPosition(PositionOf(*bench.player) + Vector3(0, 0, distance));
    bench.Run(.5f);
    return playersShadow->IsEnabled();
  };
  constexpr float range = ShadowProjectionManager::shadowProjectionRenderingDistance;
  EXPECT_FALSE(hasShadowAt(range + 50));
  EXPECT_TRUE(hasShadowAt(range - 50));
}
