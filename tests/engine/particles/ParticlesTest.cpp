#include "engine/particles/ParticleSystem.h"
#include "engine/physics/RigidBody.h"
#include "tests/World.h"
using namespace engine;

static Ref<ParticleSystem> Make(const ParticleSettings& settings) {
  auto system = SceneObject::Create("particles")->Add<ParticleSystem>();
  system->settings = settings;
  return system;
}

// Returns settings that emit exactly this number of particles at the start.
static std::vector<ParticleSettings::Burst> BurstOf(uint16_t count) { return {{.time = 0, .minCount = count, .maxCount = count}}; }

TEST(Particles, TheSameSeedGivesTheSameParticles) {
  const ParticleSettings settings{
      .rate = 100, .bursts = {{0, 10, 20}}, .loops = true, .life = {1, 2}, .speed = {1, 5}, .spread = 50, .swirl = 1};
  auto a = Make(settings), b = Make(settings), c = Make(settings);
  for (auto& s : {a, b, c}) {
    s->seedsItself = false;
    s->seed = s == c ? 8 : 7;
  }
  for (auto& s : {a, b, c}) s->SimulateFromStart(.5f);
  ASSERT_GT(a->Count(), 50);
  ASSERT_EQ(a->Count(), b->Count());

  auto same = [](auto& x, auto& y) {
    return std::equal(x->Particles().begin(), x->Particles().end(), y->Particles().begin(), y->Particles().end(),
        [](auto& p, auto& q) { return p.position == q.position && p.seed == q.seed; });
  };
  EXPECT_TRUE(same(a, b));
  EXPECT_FALSE(same(a, c));

  a->SimulateFromStart(.5f);  // restarts the simulation
  EXPECT_TRUE(same(a, b));
  EXPECT_TRUE(a->IsPaused());
}

TEST(Particles, PlayUntilTheLastParticleDies) {
  auto crash = Make({.bursts = BurstOf(20), .duration = .1f, .life = 1});
  crash->Play();
  world::Play(.04f);
  EXPECT_EQ(crash->Count(), 20);
  crash->Play();  // emits the burst again, and the first particles stay
  world::Play(.02f);
  EXPECT_EQ(crash->Count(), 40);
  crash->Pause();
  world::Play(5);
  crash->Play();
  world::Play(.9f);
  EXPECT_TRUE(crash->IsPlaying());
  world::Play(.2f);
  EXPECT_FALSE(crash->IsPlaying());
}

TEST(Particles, AreEmittedAfterTheDelayUntilStop) {
  auto smoke = Make({.rate = 50, .delay = .5f, .loops = true, .life = 1});
  smoke->Play();
  world::Play(.5f);
  EXPECT_EQ(smoke->Count(), 0);
  world::Play(1);
  EXPECT_NEAR(smoke->Count(), 50, 5);  // imprecise, since it takes long steps while no camera sees it
  smoke->Stop();
  EXPECT_FALSE(smoke->IsPlaying());
  world::Play(.5f);
  EXPECT_NEAR(smoke->Count(), 25, 5);  // the existing particles live on
}

TEST(Particles, AroundTheViewerAreReused) {
  auto rain = Make({.bursts = BurstOf(20), .loops = true, .life = 1, .aroundViewer = {9, 9, 9}});
  rain->Play();
  world::Play(3);
  EXPECT_EQ(rain->Count(), 20);
  rain->Stop();
  world::Play(1.2f);
  EXPECT_EQ(rain->Count(), 0);
}

TEST(Particles, AreStillEmittedAfterAWeek) {
  constexpr float week = 7 * 86400;  // s
  // A negative delay starts the system as if it had already run for that time.
  auto smoke = Make({.rate = 50, .delay = -week, .loops = true, .life = 1});
  smoke->Play();
  world::Play(2);
  EXPECT_NEAR(smoke->Count(), 50, 5);
}

TEST(Particles, CanBePlayedWhileInactive) {
  auto spark = Make({.rate = 100, .loops = true, .life = 1});
  auto neverActive = Make({.rate = 100, .loops = true, .life = 1});  // destroyed before it was ever active, which mustn't crash
  for (auto& s : {spark, neverActive}) {
    s->object->SetActive(false);
    s->Play();
  }
  neverActive->object->Destroy();
  world::Play(.1f);
  EXPECT_EQ(spark->Count(), 0);
  spark->object->SetActive(true);
  world::Play(.1f);
  EXPECT_GT(spark->Count(), 0);
}

// Compares positions after 1 s.
TEST(Particles, MoveByGravityDragWindAndForces) {
  const struct {
    const char* cause;
    ParticleSettings settings;
    Vector3 expectedPosition;
  } cases[] = {
      {"their own speed", {.life = 10, .speed = 2}, {0, 0, 2}},
      {"gravity", {.life = 10, .gravity = 2}, {0, -1, 0}},
      {"drag", {.life = 10, .speed = 2, .drag = 3}, {0, 0, .6f}},
      {"wind", {.life = 10, .velocity = {2, 0, 0}}, {2, 0, 0}},
      {"a force", {.life = 10, .force = {2, 0, 0}}, {1, 0, 0}},
  };
  for (const auto& [cause, settings, to] : cases) {
    const Ref<ParticleSystem> system = Make(settings);
    system->EmitAt(Vector3(0));
    world::Play(1);
    EXPECT_LT(Distance(system->Particles().front().position, to), .2f) << cause;
  }
}

TEST(Particles, BounceOffPlanesAndNotifyListeners) {
  struct Listener : Component, ParticleListener {
    int hits = 0;
    void AtParticleHit(ParticleSystem&) override { ++hits; }
  };
  auto sparks = Make({.maxParticles = 3, .life = 10, .gravity = 10, .bounce = .5f});
  auto listener = sparks->object->Add<Listener>();
  auto ground = SceneObject::Create("ground");
  ground->Transform()->SetPosition({0, -1, 0});
  sparks->planes = {ground->Transform()};
  sparks->Emit(5);
  world::Play(2);
  EXPECT_EQ(sparks->Count(), 3);
  EXPECT_GE(listener->hits, 3);
  for (const Particle& p : sparks->Particles()) EXPECT_GT(p.position.y, -1.05f);
}

TEST(Particles, SurviveAScaleOfZero) {
  auto coins = Make({.rate = 100, .loops = true, .life = 10, .space = ParticleSpace::Local, .gravity = 10});
  coins->object->Transform()->SetLocalScale(Vector3(0));
  coins->Play();
  world::Play(.2);
  coins->object->Transform()->SetLocalScale(Vector3(1));
  world::Play(.2);
  for (const Particle& p : coins->Particles()) EXPECT_TRUE(IsFinite(p.position));
  EXPECT_GT(coins->Count(), 30);
}

// Invisible systems take long steps, but not in frames in which Emit is called. The additional particle doesn't matter among
// hundreds.
static void KeepUpdated(ParticleSystem& system) { system.Emit(1); }

// An emitter jumps when sparks move from one corner of a car to another, or when a car respawns.
TEST(Particles, KeepTheirSpeedWhenTheirEmitterJumps) {
  constexpr float pace = 80, frame = .02f;  // m/s; s
  for (float leap : {2.f, 300.f}) {
    auto smoke = Make({.rate = 1000, .loops = true, .life = 9, .inherit = 1});
    smoke->Play();
    float aside = 0;
    for (int i = 0; i < 40; ++i) {
      if (i == 20) aside = leap;
      smoke->object->Transform()->SetPosition({aside, 0, pace * frame * float(i)});
      KeepUpdated(*smoke);
      world::Frames();
    }
    ASSERT_GT(smoke->Count(), 100);
    for (const Particle& p : smoke->Particles()) {
      EXPECT_TRUE(std::abs(p.position.x) < .1f || std::abs(p.position.x - leap) < .1f) << p.position.x;
      EXPECT_LT(std::abs(p.velocity.x), 1) << leap;
    }
  }
}

// Smoke that overtakes its car would hide it.
TEST(Particles, FlyNoFasterThanTheirCarWhileTimeSlowsDown) {
  constexpr float pace = 80, step = .02f;  // m/s; s
  auto smoke = Make({.rate = 1000, .loops = true, .life = 9, .inherit = 1});
  auto car = smoke->object->Add<RigidBody>();
  car->SetUseGravity(false);
  car->SetInterpolated(true);
  car->SetVelocity(Vector3Forward * pace);
  smoke->Play();
  for (int i = 0; i < 60; ++i) {
    Clock::scale = Clamp(float(40 - i) / 15, .06f, 1);
    Clock::step = Clock::scale * step;
    KeepUpdated(*smoke);
    world::Frames(1, 1 / 60.);
  }
  ASSERT_GT(smoke->Count(), 100);
  for (const Particle& p : smoke->Particles()) EXPECT_LT(p.velocity.z, pace + 2);
}

// Smoke is as dense behind a car that slides at 80 m/s as at 20 m/s.
TEST(Particles, HaveTheSameDensityAtAnyEmitterSpeed) {
  constexpr float frame = .02f, distance = 180, maxLag = 9;  // s; m; m/s
  for (float pace : {20.f, 80.f}) {
    auto smoke = Make({.perMeter = 5, .loops = true, .life = 9, .inherit = .5f, .maxLag = maxLag});
    for (float at = 0; at < distance; at += pace * frame) {
      smoke->object->Transform()->SetPosition({0, 0, at});
      if (at > 0) smoke->Play();
      world::Frames();
    }
    // The last particles may be missing, since the system takes long steps while no camera sees it.
    EXPECT_NEAR(smoke->Count(), distance * 5, 120) << pace;
    for (const Particle& p : smoke->Particles()) EXPECT_GT(p.velocity.z, pace - maxLag - .1f);
  }
}

TEST(Particles, AreEmittedFromABoxThatRotatesWithThem) {
  for (const bool isRain : {false, true}) {  // rain surrounds the camera, so its box doesn't rotate with it
    const Vector3 box(4, 1, 1);
    const Ref<ParticleSystem> system =
        Make({.bursts = BurstOf(50), .life = 10, .volume = box, .aroundViewer = isRain ? box : Vector3(0)});
    system->object->Transform()->SetEulerAngles({0, 90, 0});
    system->Play();
    world::Frames();
    float aside = 0, ahead = 0;
    for (const Particle& p : system->Particles()) {
      aside = std::max(aside, std::abs(p.position.x));
      ahead = std::max(ahead, std::abs(p.position.z));
    }
    EXPECT_EQ(aside > ahead, isRain);
  }
}

TEST(Particles, FollowTheirSimulationSpace) {
  auto fixed = Make({.life = 10, .speed = 1}), local = Make({.life = 10, .speed = 1, .space = ParticleSpace::Local});
  for (auto& s : {fixed, local}) {
    s->object->Transform()->SetPosition({5, 0, 0});
    s->EmitAt(s == fixed ? Vector3(5, 0, 0) : Vector3(0));
  }
  world::Play(1);
  for (auto& s : {fixed, local}) s->object->Transform()->SetPosition({9, 0, 0});
  std::vector<ParticleVertex> seen;
  fixed->AppendVertices(seen, {});
  local->AppendVertices(seen, {});
  EXPECT_LT(Distance(seen[0].position, {5, 0, 1}), .1f);
  EXPECT_LT(Distance(seen[1].position, {9, 0, 1}), .1f);
  world::Frames();
  EXPECT_TRUE(fixed->WorldBounds().Contains({5, 0, 1})) << "or it isn't drawn";
  EXPECT_TRUE(local->WorldBounds().Contains({9, 0, 1})) << "or it isn't drawn";
}
