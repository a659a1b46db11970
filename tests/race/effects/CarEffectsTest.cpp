// Smoke, spray, flames and other effects of driving cars.
#include "engine/particles/ParticleSystem.h"
#include "engine/render/Light.h"
#include "game/race/effects/CarEffects.h"
#include "game/race/effects/FxJetstream.h"
#include "tests/World.h"
#include "tests/race/RaceBench.h"
#include "tests/race/effects/ParticlesOf.h"

using namespace engine;

namespace {
// Records the amount that an effect shows.
struct RecordedEffect : FxBase {
  float shown = -1;
  void UpdateAmount(float amount) override { shown = amount; }
  void TriggerCrash() override {}
  void Clear() override {}
};
}  // namespace

TEST(CarEffects, FadeOutUnlessTheirAmountIsSetAgain) {
  Ref<RecordedEffect> effect = world::Make<RecordedEffect>();
  effect->SetAmountAndTime(/*amount=*/1.7f, /*time=*/10, /*fadeTime=*/.5f);  // the amount is clamped to 1
  struct Moment {
    float time;
    float remainingAmount;
  };
  for (const auto& [time, remainingAmount] : {Moment{10, 1}, {10.25f, .5f}, {10.5f, 0}, {11, 0}}) {
    effect->SetTime(time);
    EXPECT_FLOAT_EQ(effect->shown, remainingAmount) << time;
  }
  effect->SetAmountAndTime(/*amount=*/1, /*time=*/12, /*fadeTime=*/0);
  effect->SetTime(12);
  EXPECT_EQ(effect->shown, 0);
}

TEST(CarEffects, DriftingTyresSmokeAndLeaveMarks) {
  RaceBench bench;
  bench.AddPlayer();
  bench.SetSpeed(45);
  bench.Run(1);
  EXPECT_EQ(ParticlesOf(*bench.player, "fx_smokeTyre"), 0);
  EXPECT_FALSE(SceneObject::FindInScenes<SkidLine>());
  bench.HoldSteering(1, {.seconds = 1.5f});
  ASSERT_GT(bench.Handling().DriftP(), .3f);
  EXPECT_GT(ParticlesOf(*bench.player, "fx_smokeTyre"), 20);
  Ref<SkidLine> mark = SceneObject::FindInScenes<SkidLine>();
  ASSERT_TRUE(mark);
  EXPECT_GT(mark->numPoints(), 3);

  // The camera moves 900 m ahead with the car, so the mark is far out of sight.
  bench.player->object->Transform()->SetPosition(bench.Position() + Vector3(0, 0, 900));
  bench.Run(1.3f);
  EXPECT_FALSE(mark) << "a distant mark remains";
}

TEST(CarEffects, LongDriftsSmokeUntilTheirEnd) {
  const Ref<FxSmokeTyre> tyre = Resources::Load<FxSmokeTyre>("fx_smokeTyre")->object->Copy()->Get<FxSmokeTyre>();
  const Ref<FxSmokeTyreParticles> smoke = tyre->GetSurfaceEffectByType(Kovra::RoadSurfaceType::Asphalt)->ParticleSystem;
  tyre->WheelIndex = 2;  // a rear wheel
  world::Frames(1);      // initialises the tyre
  smoke->object->SetActive(true);
  smoke->Play();
  smoke->SetEmissionRateModifier(.5f);
  world::Play(.3);
  const auto isNew = [](const Particle& puff) { return puff.startLifetime - puff.remainingLifetime < .1f; };
  constexpr double step = .1;  // s
  for (double time = 0; time < 3; time += step) {
    world::Play(step);
    EXPECT_GT(std::ranges::count_if(smoke->object->Get<ParticleSystem>()->Particles(), isNew), 4) << time;
  }
}

// Slow spray would stay between car and camera, and hide the car.
TEST(CarEffects, SprayQuicklyPassesTheCamera) {
  RaceBench bench;
  bench.rules.colorGradeOverride = "cgScheme_LAOvercast";
  bench.AddPlayer();
  bench.SetSpeed(28);
  bench.Run(2);
  const float camera = PositionOf(*bench.race->Camera()->Camera()).z;
  int inFrontOfCamera = 0, behindCamera = 0;  // particles that haven't passed the camera yet, and those that have
  for (auto& system : bench.player->object->All<ParticleSystem>(Scope::Descendants)) {
    if (system->object->name.find("SurfaceSpray") == std::string::npos) continue;
    for (const Particle& puff : system->Particles())
      if (puff.position.z > camera) ++inFrontOfCamera;
      else ++behindCamera;
  }
  EXPECT_GT(inFrontOfCamera, 0);
  EXPECT_GT(behindCamera, 1.5f * float(inFrontOfCamera));
}

TEST(CarEffects, FlamesMatchTheStrengthOfTheBoost) {
  RaceBench bench;
  bench.AddPlayer();
  bench.SetSpeed(50);
  Ref<FxExhaust> exhaust = bench.player->vehicle->ExhaustFx.at(0);
  bench.Handling().TriggerBoost(FxNitroStrength::Low);
  bench.Run(.2f);
  EXPECT_TRUE(exhaust->GetNitroFx(FxNitroStrength::Low)->object->IsActive());
  EXPECT_GT(ParticlesOf(*bench.player, "fx_exhaust"), 0);
  exhaust->PlayNitro(FxNitroStrength::High);
  EXPECT_FALSE(exhaust->GetNitroFx(FxNitroStrength::Low)->object->IsActive());
  EXPECT_TRUE(exhaust->GetNitroFx(FxNitroStrength::High)->object->IsActive());
}

TEST(CarEffects, FlamesBurnOutAfterABoost) {
  RaceBench bench;
  bench.AddPlayer();
  bench.SetSpeed(50);
  Ref<FxExhaust> exhaust = bench.player->vehicle->ExhaustFx.at(0);
  exhaust->PlayNitro(FxNitroStrength::High);
  const Ref<Light> glow = exhaust->GetNitroFx(FxNitroStrength::High)->object->Get<Light>(Scope::Descendants);
  EXPECT_TRUE(glow->IsEnabled());
  exhaust->StopNitro();
  // The last flames still burn, but no longer shine.
  EXPECT_TRUE(exhaust->GetNitroFx(FxNitroStrength::High)->object->IsActive());
  EXPECT_FALSE(glow->IsEnabled());
}

static void SetBoostEndless(bool isEndless) { KovraEngine::DriftHandling::ultraSuperHyperBoostForever = isEndless; }

TEST(CarEffects, EndlessBoostShowsAJetStream) {
  RaceBench bench;
  bench.AddPlayer();
  bench.SetSpeed(50);
  bench.Run(.5f);
  EXPECT_EQ(ParticlesOf(*bench.player, "fx_speedJetstream"), 0);
  SetBoostEndless(true);
  bench.Run(1);
  EXPECT_GT(ParticlesOf(*bench.player, "fx_speedJetstream"), 5);
  const Ref<FxSpeedJetstream> stream = bench.player->object->All<FxSpeedJetstream>(Scope::Descendants).at(0);
  EXPECT_TRUE(stream->IsVisible());
  EXPECT_EQ(stream->object->Get<MeshRenderer>(Scope::Descendants)->GetPropertyBlock().GetFloat("_Strength"), 1);
  EXPECT_FALSE(SceneObject::Find("SpeedCollider")) << "the car has a larger hull, which would ram other cars";
  SetBoostEndless(false);
  bench.Run(2);
  EXPECT_FALSE(stream->IsVisible());
}

TEST(CarEffects, TheGlowOfAnEndlessBoostSurroundsTheCar) {
  RaceBench bench;
  bench.AddPlayer();
  bench.SetSpeed(50);
  SetBoostEndless(true);
  bench.Run(1);
  const Ref<FxSpeedJetstream> stream = bench.player->object->All<FxSpeedJetstream>(Scope::Descendants).at(0);
  const Bounds glow = stream->object->Get<MeshRenderer>(Scope::Descendants)->WorldBounds();
  const Bounds hull = bench.player->vehicle->MeshCollider->WorldBounds();
  EXPECT_GT(glow.extents.x, hull.extents.x);
  EXPECT_GT(glow.extents.z, hull.extents.z);
  EXPECT_LT(glow.extents.x, hull.extents.x + .5f);
}
