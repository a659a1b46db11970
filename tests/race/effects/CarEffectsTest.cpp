#include "core/extensions/SceneExtensions.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/render/Light.h"
#include "engine/render/Projector.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/race/effects/CarEffects.h"
#include "game/race/effects/Explosion.h"
#include "game/race/effects/FxJetstream.h"
#include "game/race/effects/ShadowProjectionManager.h"
#include "game/vehicle/assembly/VehicleShadow.h"
#include "game/vehicle/assembly/VehicleVisuals.h"
#include "tests/World.h"
#include "tests/race/RaceBench.h"

using namespace engine;
using KovraEngine::ShadowProjectionManager, KovraEngine::Vehicles::VehicleShadow;

namespace {
// Records the amount that an effect shows.
struct Amount : FxBase {
  float shown = -1;
  void UpdateAmount(float amount) override { shown = amount; }
  void TriggerCrash() override {}
  void Clear() override {}
};
// Returns the number of particles that this effect of the car shows.
int ParticlesOf(const KovraEngine::DriftCar& car, const char* effectName) {
  int count = 0;
  for (auto& system : car.object->All<ParticleSystem>(Scope::Descendants))
    if (system->object->Path().find(effectName) != std::string::npos) count += system->Count();
  return count;
}
}  // namespace

TEST(CarEffects, FadeOutUnlessTheirAmountIsSetAgain) {
  Ref<Amount> effect = world::Make<Amount>();
  effect->SetAmountAndTime(1.7f, 10, .5f);
  for (auto [time, left] : {std::pair(10.f, 1.f), {10.25f, .5f}, {10.5f, 0.f}, {11.f, 0.f}}) {
    effect->SetTime(time);
    EXPECT_FLOAT_EQ(effect->shown, left) << time;
  }
  effect->SetAmountAndTime(1, 12, 0);
  effect->SetTime(12);
  EXPECT_EQ(effect->shown, 0);
}

TEST(CarEffects, TyresSmokeInADriftAndLeaveMarks) {
  RaceBench bench;
  bench.AddPlayer("skylineR34");
  bench.SetSpeed(45);
  bench.Run(1);
  EXPECT_EQ(ParticlesOf(*bench.player, "fx_smokeTyre"), 0);
  EXPECT_FALSE(SceneObject::FindInScenes<SkidLine>());
  bench.HoldSteering(1, 1.5f);
  ASSERT_GT(bench.Handling().DriftP(), .3f);
  EXPECT_GT(ParticlesOf(*bench.player, "fx_smokeTyre"), 20);
  Ref<SkidLine> mark = SceneObject::FindInScenes<SkidLine>();
  ASSERT_TRUE(mark);
  EXPECT_GT(mark->numPoints(), 3);

  bench.player->object->Transform()->SetPosition(bench.Position() + Vector3(0, 0, 900));
  bench.Run(1.3f);
  EXPECT_FALSE(mark) << "a distant mark remains";
}

TEST(CarEffects, ALongDriftSmokesUntilItsEnd) {
  const Ref<FxSmokeTyre> tyre = Resources::Load<FxSmokeTyre>("fx_smokeTyre")->object->Copy()->Get<FxSmokeTyre>();
  const Ref<FxSmokeTyreParticles> smoke = tyre->GetSurfaceEffectByType(Kovra::RoadSurfaceType::Asphalt)->ParticleSystem;
  tyre->WheelIndex = 2;
  world::Frames(1);  // the tyre sets itself up
  smoke->object->SetActive(true);
  smoke->Play();
  smoke->SetEmissionRateModifier(.5f);
  world::Play(.3);
  for (int tenth = 0; tenth < 30; ++tenth) {
    world::Play(.1);
    const auto isNew = [](const Particle& puff) { return puff.startLifetime - puff.remainingLifetime < .1f; };
    EXPECT_GT(std::ranges::count_if(smoke->object->Get<ParticleSystem>()->Particles(), isNew), 4) << tenth;
  }
}

// Slow spray would stay between car and camera, and hide the car.
TEST(CarEffects, SprayInTheRainQuicklyPassesTheCamera) {
  RaceBench bench;
  bench.rules.colorGradeOverride = "cgScheme_LAOvercast";
  bench.AddPlayer("skylineR34");
  bench.SetSpeed(28);
  bench.Run(2);
  const float camera = PositionOf(*bench.race->Camera()->Camera()).z;
  int inFrontOfCamera = 0, behindCamera = 0;
  for (auto& system : bench.player->object->All<ParticleSystem>(Scope::Descendants)) {
    if (system->object->name.find("SurfaceSpray") == std::string::npos) continue;
    for (const Particle& puff : system->Particles()) ++(puff.position.z > camera ? inFrontOfCamera : behindCamera);
  }
  EXPECT_GT(inFrontOfCamera, 0);
  EXPECT_GT(behindCamera, 1.5f * float(inFrontOfCamera));
}

TEST(CarEffects, TheShadowOfAFlyingCarShowsWhereItWillLand) {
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

TEST(CarEffects, GhostsFadeWhereTheyWouldHideThePlayersCar) {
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

TEST(CarEffects, BrakeLightsShineWhileTheCarBrakes) {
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

TEST(CarEffects, FlamesMatchTheStrengthOfTheBoost) {
  RaceBench bench;
  bench.AddPlayer("skylineR34");
  bench.SetSpeed(50);
  Ref<FxExhaust> exhaust = bench.player->vehicle->ExhaustFx.at(0);
  bench.Handling().TriggerBoost(FxNitroStrength::Low);
  bench.Run(.2f);
  EXPECT_TRUE(exhaust->GetNitroFx(FxNitroStrength::Low)->object->IsActive());
  EXPECT_GT(ParticlesOf(*bench.player, "fx_exhaust"), 0);

  exhaust->PlayNitro(FxNitroStrength::High);
  EXPECT_FALSE(exhaust->GetNitroFx(FxNitroStrength::Low)->object->IsActive());
  const Ref<Light> glow = exhaust->GetNitroFx(FxNitroStrength::High)->object->Get<Light>(Scope::Descendants);
  EXPECT_TRUE(glow->IsEnabled());
  exhaust->StopNitro();  // existing flames burn out
  EXPECT_TRUE(exhaust->GetNitroFx(FxNitroStrength::High)->object->IsActive());
  EXPECT_FALSE(glow->IsEnabled());
}

TEST(CarEffects, LampsAreOnInTunnels) {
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

TEST(CarEffects, ACrashBreaksTheWindowsUntilTheCarIsReset) {
  RaceBench bench;
  bench.AddPlayer("skylineR34");
  bench.SetSpeed(30);
  Ref<SceneObject> window = bench.player->vehicle->Visuals()->WindowTransform()->object;
  bench.player->vehicle->TriggerCrash();
  EXPECT_FALSE(window->IsActive());
  bench.Run(.1f);
  EXPECT_GT(ParticlesOf(*bench.player, "fx_glassParticles"), 300);
  EXPECT_TRUE(SceneObject::Find("GameEngine(Clone)/_collisionPlane"));
  bench.player->vehicle->ResetCrash();
  EXPECT_TRUE(window->IsActive());
  EXPECT_FALSE(SceneObject::Find("GameEngine(Clone)/_collisionPlane"));
}

TEST(CarEffects, ATankerExplodesOnlyWhenItIsTakenDown) {
  RaceBench race;
  race.AddPlayer("gtx");
  const Ref<KovraEngine::DriftCar> tanker = race.AddRival("truckTanker", {0, 0, 60});
  const auto explodes = [&] { return bool(tanker->object->Get<Explosion>(Scope::Descendants)); };
  tanker->vehicle->TriggerCrash();
  race.Run(.1f);
  EXPECT_FALSE(explodes());
  tanker->vehicle->ResetCrash();
  tanker->TakenDown();
  race.Run(.1f);
  EXPECT_TRUE(explodes());
}

TEST(CarEffects, SparksComeFromTheCornerThatIsHit) {
  RaceBench bench;
  bench.AddPlayer("skylineR34");
  bench.SetSpeed(40);
  const Ref<FxSpark> sparks = bench.player->vehicle->SparkPoint;
  const Transform& car = *bench.player->object->Transform();
  for (float side : {-1.f, 1.f}) {
    bench.player->SparksCollision(1, car.TransformPoint({side * 2, .4f, -3}));
    bench.Run(.05f);
    const Vector3 position = car.InverseTransformPoint(sparks->object->Transform()->Position());
    EXPECT_GT(position.x * side, .4f);
    EXPECT_LT(position.z, 0);
    EXPECT_TRUE(sparks->particleScratchLines->IsPlaying());
    EXPECT_FALSE(sparks->particleScratchBurst->IsPlaying());
  }
  EXPECT_GT(sparks->particleScratchLines->Count(), 0);
  bench.Run(2);
  EXPECT_EQ(sparks->particleScratchLines->Count(), 0);  // the sparks stop soon after a single contact
}

TEST(CarEffects, ACrashLoosensHoodAndDoors) {
  RaceBench bench;
  bench.AddPlayer("skylineR34");
  const auto doors = bench.player->vehicle->object->All<FxDoor>(Scope::Descendants);
  ASSERT_EQ(doors.size(), 3u);
  std::vector<Quaternion> closedRotations;
  for (const Ref<FxDoor>& door : doors) closedRotations.push_back(door->object->Transform()->LocalRotation());
  bench.SetSpeed(30);
  bench.player->vehicle->TriggerCrash();
  bench.Handling().carRB->SetAngularVelocity({-4, 3, 0});
  std::vector<float> maxAngles(doors.size());
  for (int frame = 0; frame < 60; ++frame) {
    bench.Run(1 / 60.f);
    for (size_t i = 0; i < doors.size(); ++i)
      maxAngles[i] = std::max(maxAngles[i], Angle(doors[i]->object->Transform()->LocalRotation(), closedRotations[i]));
  }
  for (size_t i = 0; i < doors.size(); ++i) {
    SCOPED_TRACE(doors[i]->object->name);
    EXPECT_GT(maxAngles[i], 3);
    EXPECT_LT(maxAngles[i], 80);
    EXPECT_LT(Distance(doors[i]->object->Transform()->Position(), bench.Position()), 4);
  }
  bench.player->vehicle->ResetCrash();
  bench.Run(.2f);
  for (size_t i = 0; i < doors.size(); ++i) {
    EXPECT_LT(Angle(doors[i]->object->Transform()->LocalRotation(), closedRotations[i]), .1f);
    EXPECT_FALSE(doors[i]->object->Get<RigidBody>());
  }
}

TEST(CarEffects, TheBackDoorsOfATrailerSwingFromTheStart) {
  RaceBench bench;
  bench.AddPlayer("truckTrailer");
  const auto doors = bench.player->vehicle->object->All<FxDoor>(Scope::Descendants);
  ASSERT_EQ(doors.size(), 2u);
  const Transform& truck = *bench.player->object->Transform();
  std::vector<float> maxAngles(2);
  bench.SetSpeed(20);
  for (int frame = 0; frame < 90; ++frame) {
    bench.Run(1 / 60.f);
    bench.Handling().carRB->SetAngularVelocity({0, frame / 30 % 2 ? 1.f : -1.f, 0});
    for (size_t i = 0; i < 2; ++i)
      maxAngles[i] = std::max(maxAngles[i], Angle(doors[i]->object->Transform()->Rotation(), truck.Rotation()));
  }
  for (size_t i = 0; i < 2; ++i) {
    EXPECT_GT(maxAngles[i], 5);
    EXPECT_LT(truck.InverseTransformPoint(doors[i]->object->Transform()->Position()).z, -5);
  }
}

TEST(CarEffects, SoftShadowsAreOnWhereTheyAreVisible) {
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

TEST(CarEffects, ADamagedTargetSmokesUntilItRespawns) {
  RaceBench bench;
  bench.RaceForTakedowns(2);
  bench.AddRoad(2000);
  bench.AddPlayer("skylineR34");
  const Ref<KovraEngine::DriftCar> target = bench.AddRival("gtx", {0, 0, 30}, {.takedownHits = 4});
  bench.Run(.5f);
  EXPECT_EQ(ParticlesOf(*target, "fx_damageSmoke"), 0);
  target->TakeBumpDamage(5);
  bench.Run(1);
  EXPECT_GT(ParticlesOf(*target, "fx_damageSmoke"), 3);
  target->Respawn();
  bench.Run(.1f);
  EXPECT_EQ(ParticlesOf(*target, "fx_damageSmoke"), 0);
}

TEST(CarEffects, EndlessBoostShowsAJetStream) {
  RaceBench bench;
  bench.AddPlayer("skylineR34");
  bench.SetSpeed(50);
  bench.Run(.5f);
  EXPECT_EQ(ParticlesOf(*bench.player, "fx_speedJetstream"), 0);
  KovraEngine::DriftHandling::ultraSuperHyperBoostForever = true;
  bench.Run(1);
  EXPECT_GT(ParticlesOf(*bench.player, "fx_speedJetstream"), 5);
  const Ref<FxSpeedJetstream> stream = bench.player->object->All<FxSpeedJetstream>(Scope::Descendants).at(0);
  EXPECT_TRUE(stream->IsVisible());
  EXPECT_EQ(stream->object->Get<MeshRenderer>(Scope::Descendants)->GetPropertyBlock().GetFloat("_Strength"), 1);
  EXPECT_FALSE(SceneObject::Find("SpeedCollider"));  // the stream has no collider
  const Bounds glow = stream->object->Get<MeshRenderer>(Scope::Descendants)->WorldBounds();
  const Bounds hull = bench.player->vehicle->MeshCollider->WorldBounds();
  EXPECT_GT(glow.extents.x, hull.extents.x);  // the glow surrounds the car
  EXPECT_GT(glow.extents.z, hull.extents.z);
  EXPECT_LT(glow.extents.x, hull.extents.x + .5f);
  KovraEngine::DriftHandling::ultraSuperHyperBoostForever = false;
  bench.Run(2);
  EXPECT_FALSE(stream->IsVisible());
}
