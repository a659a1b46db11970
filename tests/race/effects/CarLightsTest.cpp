// The lamps of race cars, traffic and the police.
#include <gtest/gtest.h>
#include "core/extensions/SceneExtensions.h"
#include "game/race/effects/FXSirenLights.h"
#include "tests/World.h"
#include "tests/race/RaceBench.h"

using namespace engine;

TEST(CarLamps, ShineWhileTheCarBrakes) {
  RaceBench bench;
  bench.AddPlayer();
  bench.SetSpeed(50);
  ASSERT_FALSE(bench.player->brakeLights.empty());
  Ref<SceneObject> light = bench.player->brakeLights.front()->object;
  EXPECT_FALSE(light->IsActive());
  bench.Handling().ApplyManualBrakes();  // the brakes are released automatically
  bench.Run(.1f);
  EXPECT_TRUE(light->IsActive());
  bench.Run(4);
  EXPECT_FALSE(light->IsActive());
}

TEST(CarLamps, AreOnInTunnels) {
  RaceBench bench;
  bench.AddRoad(3000);
  bench.AddPlayer();
  constexpr float tunnelStart = 200;  // m
  for (const auto& node : SceneObject::AllInScenes<AISteeringNode>()) {
    const bool isInTunnel = PositionOf(*node).z > tunnelStart;
    node->isInTunnel = isInTunnel;
  }
  // By day, lamps are on only in tunnels.
  const Owned<Material> day = Material::Create("Sky");
  SceneObjectExtensions::GetOrAddComponent<Skybox>(Camera::Main()->object)->material = day.get();
  for (const float z : {100.f, 400.f}) {
    bench.player->object->Transform()->SetPosition({0, .3f, z});
    bench.SetSpeed(40);
    bench.Run(1);
    const auto isLitLamp = [](const auto& part) {
      return part->name.find("fx_lightRear") != std::string::npos && part->IsActive();
    };
    const bool hasLitLamps = std::ranges::any_of(bench.player->vehicle->TransformBody->object->Children(), isLitLamp);
    EXPECT_EQ(hasLitLamps, z > tunnelStart) << z;
  }
}

TEST(TrafficLamps, ShineAsFarAsTheyAreVisible) {
  const Ref<Camera> camera = world::Make<Camera>();
  camera->object->tag = "MainCamera";
  const Ref<SceneObject> car = Resources::Load<SceneObject>("Vehicle/Civilian/Saloon")->Copy();
  struct Case {
    float distance;  // m
    int expectedLamps;
  };
  for (const auto& [distance, expectedLamps] : {Case{40, 4}, {300, 4}, {400, 0}}) {
    car->Transform()->SetPosition({0, 0, distance});
    world::Frames();
    const auto isLit = [](const auto& lamp) { return lamp->IsActive(); };
    EXPECT_EQ(std::ranges::count_if(car->Child("lamps")->Children(), isLit), expectedLamps) << distance;
  }
}

TEST(Siren, FlashesAndIsOffFarAway) {
  RaceBench bench;
  bench.AddRoad(400);
  bench.AddPlayer("civic");
  const Ref<SceneObject> siren = Resources::Load<SceneObject>("Vehicle/Civilian/Police")->Child("siren")->Copy(bench.level->object);
  const Ref<FXSirenLights> lights = siren->Get<FXSirenLights>();
  ASSERT_TRUE(lights);
  const Ref<Camera> camera = Camera::Main();
  const Ref<SceneObject> lamp = lights->redLights.front();
  float minScale = Infinity, maxScale = 0;
  for (int frame = 0; frame < 60; ++frame) {
    world::Frames();
    siren->Transform()->SetPosition(camera->object->Transform()->Position() + Vector3(0, 0, 40));
    minScale = std::min(minScale, lamp->Transform()->LocalScale().x);
    maxScale = std::max(maxScale, lamp->Transform()->LocalScale().x);
  }
  // The lamp shrinks and grows as it flashes.
  EXPECT_LT(minScale, .4f);
  EXPECT_GT(maxScale, .6f);
  siren->Transform()->SetPosition(camera->object->Transform()->Position() + Vector3(0, 0, 700));
  world::Frames();
  EXPECT_FALSE(lamp->IsSwitchedOn());
}
