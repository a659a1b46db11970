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

constexpr float pathHeight = 3, pathLength = 40;  // m

// Returns a straight path from the origin, in the direction of z.
Ref<PointPath> MakePath() {
  const Ref<PointPath> path = world::Make<PointPath>();
  path->points.Set({{0, pathHeight, 0}, {0, pathHeight, pathLength}});
  return path;
}

// Particles that are distributed along the path, and fly off in all directions.
struct ParticlesAlongAPath : testing::Test {
  const Ref<FxParticlesPath> effect = world::Make<FxParticlesPath>();
  const Ref<ParticleSystem> system = SceneObject::Create("particles", effect->object)->Add<ParticleSystem>();
  FxParticlesPathEmission& emission = effect->emission;

  ParticlesAlongAPath() {
    system->settings.rate = 50;       // particles per second; the effect has to stop this emission
    system->settings.life = 5;        // s
    system->settings.speed = {1, 4};  // m/s
    system->settings.spread = 90;     // degrees
    effect->path = MakePath();
    effect->particles = system->object;
  }
  const std::vector<Particle>& ParticlesAt(float time) {
    effect->AtControlTime(time);
    return system->Particles();
  }
};

}  // namespace

TEST_F(ParticlesAlongAPath, FillAPartOfIt) {
  emission.timeRange = {.25f, 1};  // from a quarter of the path to its end
  emission.emissionRate = 21;      // number of particles
  const std::vector<Particle> particles = ParticlesAt(0);
  ASSERT_EQ(particles.size(), 21u);
  EXPECT_NEAR(particles.front().position.z, pathLength, .01f) << "the first particle isn't at the end";
  EXPECT_NEAR(particles.back().position.z, pathLength / 4, .01f);
}

TEST_F(ParticlesAlongAPath, AreOldestAtItsEnd) {
  emission.timeAlongPath = 2;  // s between the first and the last particle
  const std::vector<Particle> particles = ParticlesAt(.5f);
  EXPECT_GT(particles.back().remainingLifetime, particles.front().remainingLifetime + 1);
}

TEST_F(ParticlesAlongAPath, LookTheSameAtTheSameTime) {
  emission.timeAlongPath = 2;
  const std::vector<Particle> before = ParticlesAt(.5f);
  ParticlesAt(1.5f);
  const std::vector<Particle> after = ParticlesAt(.5f);
  ASSERT_EQ(after.size(), before.size());
  for (size_t i = 0; i < before.size(); ++i) EXPECT_LT(Distance(after[i].position, before[i].position), 1e-4f);
}

TEST_F(ParticlesAlongAPath, AreDroppedOnToTheGround) {
  const Ref<BoxCollider> ground = world::Make<BoxCollider>();  // below the first half of the path, with its top at height 0
  ground->object->layer = Layers::EngineGround;
  ground->SetSize({10, 1, pathLength / 2});
  ground->SetCenter({0, -.5f, pathLength / 4});
  emission.emissionRate = 40;
  emission.groundMask = LayerMasks::EngineGround;
  emission.groundRaycastOffset = .2f;  // m above the ground

  const std::vector<Particle> particles = ParticlesAt(0);
  EXPECT_NEAR(particles.size(), 20, 1) << "half of the path has no ground, and so no particles";
  for (const Particle& particle : particles) EXPECT_NEAR(particle.position.y, .2f, .01f);
}

// ---- tyres, sparks and windows

TEST(TimelineEffects, TyresLeaveSmokeThatMatchesTheSurface) {
  const Vector3 tyrePosition(1.5f, pathHeight, pathLength / 2);
  const Ref<FxSmokeTyrePath> effect = world::Make<FxSmokeTyrePath>();
  const Ref<FxSmokeTyre> tyre = Resources::Load<FxSmokeTyre>("fx_smokeTyre")->object->Copy(effect->object)->Get<FxSmokeTyre>();
  tyre->object->Transform()->SetPosition(tyrePosition);
  effect->smokePath = MakePath();
  effect->smokeTyres = {tyre};
  effect->AtControlTime(0);
  for (const auto& system : tyre->object->All<ParticleSystem>(Scope::Descendants))
    EXPECT_EQ(system->Count(), 0) << "there is smoke without a surface type";

  effect->surfaceType = Kovra::RoadSurfaceType::Dirt;
  effect->AtControlTime(0);
  const Ref<FxSmokeTyreParticles> smoke = tyre->GetSurfaceEffectByType(Kovra::RoadSurfaceType::Dirt)->ParticleSystem;
  const Ref<ParticleSystem> dust = smoke->object->Get<ParticleSystem>();
  ASSERT_GT(dust->Count(), 50);
  for (const Particle& puff : dust->Particles()) {
    EXPECT_NEAR(puff.position.x, tyrePosition.x, .7f);
    EXPECT_GT(puff.position.z, tyrePosition.z - 1) << "the smoke begins before the tyre";
  }
}

TEST(TimelineEffects, SparksFlyFromAnEmitterWithoutACar) {
  const Vector3 emitterPosition(5, 1, 0);
  constexpr float maxFlight = 8;  // m
  const Ref<FxSparkEmitter> emitter = world::Make<FxSparkEmitter>();
  emitter->object->Transform()->SetPosition(emitterPosition);
  emitter->sparks = Resources::Load<FxSpark>("fx_sparks")->object->Copy(emitter->object)->Get<FxSpark>();
  world::Make<Camera>();  // sparks fly towards the camera
  const TestTimeline<ControlTrack> timeline(emitter->object);
  timeline.track->Add(/*start=*/0, /*duration=*/1);
  timeline.director->Play();

  world::Play(.5);
  const Ref<ParticleSystem> lines = emitter->sparks->particleScratchLines;
  EXPECT_GT(lines->Count(), 20);
  for (const Particle& spark : lines->Particles()) EXPECT_LT(Distance(spark.position, emitterPosition), maxFlight);
  world::Play(2);  // until the last sparks of the clip have burnt out
  EXPECT_EQ(lines->Count(), 0);
}

TEST(TimelineEffects, WindowsAreBrokenWhileATimelineControlsTheGlass) {
  RaceBench bench;
  bench.AddPlayer();
  const Ref<FxGlassParticles> glass = bench.player->object->All<FxGlassParticles>(Scope::Descendants).at(0);
  const Ref<SceneObject> window = bench.player->vehicle->Visuals()->WindowTransform()->object;
  glass->AtControlStart();
  EXPECT_FALSE(window->IsActive());
  EXPECT_GT(glass->particleSystemGlass->Count(), 200) << "there are no splinters";
  glass->AtControlStop();
  EXPECT_TRUE(window->IsActive());
}
