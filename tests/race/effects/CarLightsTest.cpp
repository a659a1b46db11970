// The lamps, shadows and transparency of cars.
#include <gtest/gtest.h>
#include "core/extensions/SceneExtensions.h"
#include "engine/render/Projector.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/race/effects/FXSirenLights.h"
#include "game/race/effects/ShadowProjectionManager.h"
#include "game/vehicle/assembly/VehicleShadow.h"
#include "tests/World.h"
#include "tests/race/RaceBench.h"

using namespace engine;
using KovraEngine::ShadowProjectionManager, KovraEngine::Vehicles::VehicleShadow;

TEST(CarLamps, ShineWhileTheCarBrakes) {
  RaceBench bench;
  bench.AddPlayer("skylineR34");
  bench.SetSpeed(50);
  ASSERT_FALSE(bench.player->brakeLights.empty());
  Ref<SceneObject> light = bench.player->brakeLights.front()->object;
  EXPECT_FALSE(light->IsActive());
  bench.Handling().ApplyManualBrakes();
  bench.Run(.1f);
  EXPECT_TRUE(light->IsActive());
  bench.Run(4);
  EXPECT_FALSE(light->IsActive());
}

TEST(CarLamps, AreOnInTunnels) {
  RaceBench bench;
  bench.AddRoad(3000);
  bench.AddPlayer("skylineR34");
  constexpr float tunnelStart = 200;  // m
  for (const auto& node : SceneObject::AllInScenes<AISteeringNode>()) node->isInTunnel = PositionOf(*node).z > tunnelStart;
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
  for (const auto& [distance, expectedLamps] : {std::pair(40.f, 4), {300.f, 4}, {400.f, 0}}) {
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
  const Ref<SceneObject> police =
      Resources::Load<SceneObject>("Vehicle/Civilian/Police")->Child("siren")->Copy(bench.level->object);
  const Ref<FXSirenLights> siren = police->Get<FXSirenLights>();
  ASSERT_TRUE(siren);
  const Ref<Camera> camera = Camera::Main() ? Camera::Main() : world::Make<Camera>();
  const Ref<SceneObject> lamp = siren->redLights.front();
  float minScale = 9, maxScale = 0;
  for (int frame = 0; frame < 60; ++frame) {
    world::Frames();
    police->Transform()->SetPosition(camera->object->Transform()->Position() + Vector3(0, 0, 40));
    minScale = std::min(minScale, lamp->Transform()->LocalScale().x);
    maxScale = std::max(maxScale, lamp->Transform()->LocalScale().x);
  }
  EXPECT_LT(minScale, .4f);
  EXPECT_GT(maxScale, .6f);
  police->Transform()->SetPosition(camera->object->Transform()->Position() + Vector3(0, 0, 700));
  world::Frames();
  EXPECT_FALSE(lamp->IsSwitchedOn());
}

TEST(CarShadow, OfAFlyingCarShowsWhereItWillLand) {
  RaceBench bench;
  bench.AddPlayer("skylineR34");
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
  bench.AddPlayer("skylineR34");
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

TEST(Ghosts, FadeWhereTheyWouldHideThePlayersCar) {
  RaceBench bench;
  bench.AddRoad(500);
  bench.AddPlayer("skylineR34");
  const Ref<KovraEngine::DriftCar> rival = bench.AddRival("supra", {0, 0, 30}, {.isTarget = false});
  const struct {
    const char* description;
    Vector3 offset;  // from the player's car; the camera is behind it
    bool isOpaque;
    bool collides = false;  // unlike ghosts, which can drive through the player's car
    bool isFilmed = false;
  } cases[] = {
      {"overlaps with the player's car", {.4f, 0, 1}, false},
      {"between camera and player", {0, 0, -5.5f}, false},
      {"beside the player", {-3.6f, 0, 0}, true},
      {"ahead of the player", {0, 0, 9}, true},
      {"a normal rival", {0, 0, -5.5f}, true, /*collides=*/true},
      {"the film shows the winner", {0, 0, -5.5f}, true, /*collides=*/false, /*isFilmed=*/true},
  };
  const Ref<KovraEngine::ScriptedSequence> film = world::Make<KovraEngine::ScriptedSequence>();
  film->customLookTarget = rival->object->Transform();
  for (const auto& each : cases) {
    SCOPED_TRACE(each.description);
    rival->SetAllowCollisions(each.collides);
    if (each.isFilmed) bench.race->SetScriptedSequence(film, {.forceReset = true});
    for (int frame = 0; frame < 40; ++frame) {
      rival->object->Transform()->SetPosition(bench.Position() + each.offset);
      bench.Run(1 / 60.f);
    }
    const float opacity = rival->vehicle->MeshRenderers().front()->opacity;
    EXPECT_EQ(opacity == 1, each.isOpaque) << opacity;
  }
}
