// Effects that timelines control.
#include "engine/physics/Collider.h"
#include "engine/render/Camera.h"
#include "engine/storage/Resources.h"
#include "game/race/effects/CarEffects.h"
#include "game/race/effects/FxParticlesPath.h"
#include "game/vehicle/assembly/VehicleVisuals.h"
#include "tests/World.h"
#include "tests/race/RaceBench.h"
#include "tests/race/TestTimeline.h"

using namespace engine;
using namespace KovraEngine;

namespace {
// Returns a straight path of 40 m, 3 m above the ground.
Ref<PointPath> MakePath() {
  const Ref<PointPath> path = world::Make<PointPath>();
  path->points.Set({{0, 3, 0}, {0, 3, 40}});
  return path;
}
Ref<ParticleSystem> MakeDots(Ref<SceneObject> parent) {
  const Ref<ParticleSystem> dots = SceneObject::Create("dots", parent)->Add<ParticleSystem>();
  dots->settings.rate = 50;
  dots->settings.life = 5;
  dots->settings.speed = {1, 4};
  dots->settings.spread = 90;
  return dots;
}
}  // namespace

TEST(TimelineEffects, DistributeParticlesAlongAPath) {
  const Ref<FxParticlesPath> effect = world::Make<FxParticlesPath>();
  const Ref<ParticleSystem> dots = MakeDots(effect->object);
  effect->path = MakePath();
  effect->particles = dots->object;
  effect->emission.emissionRate = 21;      // particles along the path
  effect->emission.timeRange = {.25f, 1};  // particles appear from a quarter of the path to its end
  effect->AtControlTime(0);
  ASSERT_EQ(dots->Count(), 21);
  // From the end of the path, at 40 m, to a quarter of it.
  EXPECT_NEAR(dots->Particles().front().position.z, 40, .01f);
  EXPECT_NEAR(dots->Particles().back().position.z, 10, .01f);
}

TEST(TimelineEffects, ShowTheSameParticlesAtTheSameTime) {
  const Ref<FxParticlesPath> effect = world::Make<FxParticlesPath>();
  const Ref<ParticleSystem> dots = MakeDots(effect->object);
  effect->path = MakePath();
  effect->particles = dots->object;
  effect->emission.timeAlongPath = 2;
  effect->AtControlTime(.5f);
  const std::vector<Particle> before = dots->Particles();
  EXPECT_LT(before.front().remainingLifetime, before.back().remainingLifetime - 1);  // earlier particles are older
  effect->AtControlTime(1.5f);
  effect->AtControlTime(.5f);
  ASSERT_EQ(dots->Count(), int(before.size()));
  for (size_t i = 0; i < before.size(); ++i) EXPECT_LT(Distance(dots->Particles()[i].position, before[i].position), 1e-4f);
}

TEST(TimelineEffects, ParticlesAreDroppedOnToTheGround) {
  const Ref<BoxCollider> ground = world::Make<BoxCollider>();
  ground->object->layer = Layers::EngineGround;
  ground->SetSize({10, 1, 20});  // the ground lies below the first half of the path
  ground->SetCenter({0, -.5f, 10});
  const Ref<FxParticlesPath> effect = world::Make<FxParticlesPath>();
  const Ref<ParticleSystem> dots = MakeDots(effect->object);
  effect->path = MakePath();
  effect->particles = dots->object;
  effect->emission.emissionRate = 40;
  effect->emission.groundMask = LayerMasks::EngineGround;
  effect->emission.groundRaycastOffset = .2f;
  effect->AtControlTime(0);
  EXPECT_NEAR(dots->Count(), 20, 1);  // the other half of the path has no ground, and so no particles
  for (const Particle& dot : dots->Particles()) EXPECT_NEAR(dot.position.y, .2f, .01f);
}

TEST(TimelineEffects, TyresLeaveSmokeThatMatchesTheSurface) {
  const Ref<FxSmokeTyrePath> effect = world::Make<FxSmokeTyrePath>();
  const Ref<FxSmokeTyre> tyre = Resources::Load<FxSmokeTyre>("fx_smokeTyre")->object->Copy(effect->object)->Get<FxSmokeTyre>();
  tyre->object->Transform()->SetPosition({1.5f, 3, 20});
  effect->smokePath = MakePath();
  effect->smokeTyres = {tyre};
  effect->AtControlTime(0);  // no smoke without a surface type
  for (const auto& system : tyre->object->All<ParticleSystem>(Scope::Descendants)) EXPECT_EQ(system->Count(), 0);
  effect->surfaceType = Kovra::RoadSurfaceType::Dirt;
  effect->AtControlTime(0);
  const Ref<FxSmokeTyreParticles> smoke = tyre->GetSurfaceEffectByType(Kovra::RoadSurfaceType::Dirt)->ParticleSystem;
  const Ref<ParticleSystem> dust = smoke->object->Get<ParticleSystem>();
  ASSERT_GT(dust->Count(), 50);
  for (const Particle& puff : dust->Particles()) {
    EXPECT_NEAR(puff.position.x, 1.5f, .7f);
    EXPECT_GT(puff.position.z, 19);
  }
}

TEST(TimelineEffects, SparksFlyFromAnEmitterWithoutACar) {
  const Ref<FxSparkEmitter> emitter = world::Make<FxSparkEmitter>();
  emitter->object->Transform()->SetPosition({5, 1, 0});
  emitter->sparks = Resources::Load<FxSpark>("fx_sparks")->object->Copy(emitter->object)->Get<FxSpark>();
  const Ref<ParticleSystem> lines = emitter->sparks->particleScratchLines;
  world::Make<Camera>();  // sparks fly towards the camera
  const TestTimeline<ControlTrack> timeline(emitter->object);
  timeline.track->Add(/*start=*/0, /*duration=*/1);
  timeline.director->Play();
  world::Play(.5);
  EXPECT_GT(lines->Count(), 20);
  for (const Particle& spark : lines->Particles()) EXPECT_LT(Distance(spark.position, {5, 1, 0}), 8);
  world::Play(2);
  EXPECT_EQ(lines->Count(), 0);
}

TEST(TimelineEffects, WindowsAreBrokenWhileATimelineControlsTheGlass) {
  RaceBench bench;
  bench.AddPlayer();
  const Ref<FxGlassParticles> glass = bench.player->object->All<FxGlassParticles>(Scope::Descendants).at(0);
  const Ref<SceneObject> window = bench.player->vehicle->Visuals()->WindowTransform()->object;
  glass->AtControlStart();
  EXPECT_FALSE(window->IsActive());
  EXPECT_GT(glass->particleSystemGlass->Count(), 200);
  glass->AtControlStop();
  EXPECT_TRUE(window->IsActive());
}

namespace {
// Records the calls of a timeline.
struct Controlled : Component, TimeControlled {
  std::vector<std::string> calls;  // "time" stands for any number of them
  float lastTime = 0;
  void AtControlStart() override { calls.push_back("start"); }
  void AtControlTime(float time) override {
    if (calls.empty() || calls.back() != "time") calls.push_back("time");
    lastTime = time;
  }
  void AtControlStop() override { calls.push_back("stop"); }
};
}  // namespace

TEST(ControlTrack, ControlsTheComponentsBelowItsObject) {
  const Ref<SceneObject> bound = SceneObject::Create("bound");
  const Ref<Controlled> controlled = SceneObject::Create("below", bound)->Add<Controlled>();
  bound->SetActive(false);
  const TestTimeline<ControlTrack> timeline(bound);
  timeline.track->Add(/*start=*/.5f, /*duration=*/1);
  timeline.director->Play();
  world::Play(.3);
  EXPECT_TRUE(controlled->calls.empty());
  world::Play(.6);
  EXPECT_TRUE(bound->IsActive());
  EXPECT_NEAR(controlled->lastTime, .4f, .05f);
  world::Play(1);
  EXPECT_EQ(controlled->calls, (std::vector<std::string>{"start", "time", "stop"}));
}
