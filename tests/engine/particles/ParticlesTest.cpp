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

// ---- random numbers

static Ref<ParticleSystem> MakeWithSeed(uint32_t seed) {
  const auto system = Make({
      .rate = 100,
      .bursts = {{.time = 0, .minCount = 10, .maxCount = 20}},
      .loops = true,
      .life = {1, 2},
      .speed = {1, 5},
      .spread = 50,
      .swirl = 1,
  });
  system->seedsItself = false;
  system->seed = seed;
  return system;
}

// Simulates the first half second, and returns where the particles are then.
static std::vector<Vector3> SimulatedPositions(ParticleSystem& system) {
  system.SimulateFromStart(.5f);
  std::vector<Vector3> positions;
  for (const Particle& p : system.Particles()) positions.push_back(p.position);
  return positions;
}

TEST(Particles, TheSameSeedGivesTheSameParticles) {
  const std::vector<Vector3> positions = SimulatedPositions(*MakeWithSeed(7));
  EXPECT_GT(positions.size(), 50u);
  EXPECT_EQ(positions, SimulatedPositions(*MakeWithSeed(7)));
  EXPECT_NE(positions, SimulatedPositions(*MakeWithSeed(8)));
}

TEST(Particles, ASimulationCanBeRepeated) {
  const auto system = MakeWithSeed(7);
  const std::vector<Vector3> positions = SimulatedPositions(*system);
  EXPECT_EQ(positions, SimulatedPositions(*system));
  EXPECT_TRUE(system->IsPaused());
}

// ---- start and end

TEST(Particles, PlayingABurstAgainKeepsTheFirstParticles) {
  const auto crash = Make({.bursts = BurstOf(20), .duration = .1f, .life = 1});
  crash->Play();
  world::Play(.04f);
  EXPECT_EQ(crash->Count(), 20);
  crash->Play();
  world::Play(.02f);
  EXPECT_EQ(crash->Count(), 20 + 20);
}

TEST(Particles, DontAgeDuringAPause) {
  const auto crash = Make({.bursts = BurstOf(20), .duration = .1f, .life = 1});
  crash->Play();
  world::Play(.04f);
  crash->Pause();
  world::Play(5);
  crash->Play();
  world::Play(.5f);
  EXPECT_EQ(crash->Count(), 20);
}

TEST(Particles, PlayUntilTheLastOneExpires) {
  const auto crash = Make({.bursts = BurstOf(20), .duration = .1f, .life = 1});
  crash->Play();
  world::Play(.9f);
  EXPECT_TRUE(crash->IsPlaying());
  world::Play(.3f);
  EXPECT_FALSE(crash->IsPlaying());
}

// In the following tests, the number of particles is imprecise: a system takes long steps while no camera sees it.
static constexpr int tolerance = 5;

TEST(Particles, AreEmittedAfterTheDelay) {
  const auto smoke = Make({.rate = 50, .delay = .5f, .loops = true, .life = 1});
  smoke->Play();
  world::Play(.5f);
  EXPECT_EQ(smoke->Count(), 0);
  world::Play(1);
  EXPECT_NEAR(smoke->Count(), 50, tolerance);
}

TEST(Particles, LiveOnAfterStop) {
  const auto smoke = Make({.rate = 50, .loops = true, .life = 1});
  smoke->Play();
  world::Play(1);
  smoke->Stop();
  EXPECT_FALSE(smoke->IsPlaying());
  world::Play(.5f);
  EXPECT_NEAR(smoke->Count(), 25, tolerance);
}

TEST(Particles, AreStillEmittedAfterAWeek) {
  constexpr float week = 7 * 86400;  // s
  // A negative delay starts the system as if it had already run for that time.
  const auto smoke = Make({.rate = 50, .delay = -week, .loops = true, .life = 1});
  smoke->Play();
  world::Play(2);
  EXPECT_NEAR(smoke->Count(), 50, tolerance);
}

TEST(Particles, OfAnInactiveObjectStartOnceItIsActive) {
  const auto spark = Make({.rate = 100, .loops = true, .life = 1});
  spark->object->SetActive(false);
  spark->Play();
  world::Play(.1f);
  EXPECT_EQ(spark->Count(), 0);
  spark->object->SetActive(true);
  world::Play(.1f);
  EXPECT_GT(spark->Count(), 0);
}

TEST(Particles, CanBeDestroyedBeforeTheyWereActive) {
  const auto spark = Make({.rate = 100, .loops = true, .life = 1});
  spark->object->SetActive(false);
  spark->Play();
  spark->object->Destroy();
  world::Play(.1f);  // mustn't crash
}

TEST(Particles, AreLimitedInNumber) {
  const auto sparks = Make({.maxParticles = 3, .life = 10});
  sparks->Emit(5);
  EXPECT_EQ(sparks->Count(), 3);
}

// ---- motion

TEST(Particles, MoveByGravityDragWindAndForces) {
  const struct {
    const char* cause;
    ParticleSettings settings;
    Vector3 positionAfterASecond;
  } cases[] = {
      {"their own speed", {.life = 10, .speed = 2}, {0, 0, 2}},
      {"gravity", {.life = 10, .gravity = 2}, {0, -1, 0}},
      {"drag", {.life = 10, .speed = 2, .drag = 3}, {0, 0, .6f}},
      {"wind", {.life = 10, .velocity = {2, 0, 0}}, {2, 0, 0}},
      {"a force", {.life = 10, .force = {2, 0, 0}}, {1, 0, 0}},
  };
  for (const auto& [cause, settings, positionAfterASecond] : cases) {
    const Ref<ParticleSystem> system = Make(settings);
    system->EmitAt(Vector3(0));
    world::Play(1);
    EXPECT_LT(Distance(system->Particles().front().position, positionAfterASecond), .2f) << cause;
  }
}

TEST(Particles, BounceOffPlanesAndNotifyListeners) {
  struct Listener : Component, ParticleListener {
    int hits = 0;
    void AtParticleHit(ParticleSystem&) override { ++hits; }
  };
  const auto sparks = Make({.life = 10, .gravity = 10, .bounce = .5f});
  const auto listener = sparks->object->Add<Listener>();
  constexpr float groundHeight = -1;
  const auto ground = SceneObject::Create("ground")->Transform();
  ground->SetPosition({0, groundHeight, 0});
  sparks->planes = {ground};
  sparks->Emit(3);
  world::Play(2);
  EXPECT_GE(listener->hits, 3);
  for (const Particle& p : sparks->Particles()) EXPECT_GT(p.position.y, groundHeight - .05f);
}

TEST(Particles, InTheWorldStayWhereTheyAreAndLocalOnesMoveWithTheirObject) {
  const struct {
    ParticleSpace space;
    Vector3 start;  // the object's position, in this space
    Vector3 seenAt;
  } cases[] = {
      {.space = ParticleSpace::World, .start = {5, 0, 0}, .seenAt = {5, 0, 1}},
      {.space = ParticleSpace::Local, .start = {0, 0, 0}, .seenAt = {9, 0, 1}},
  };
  for (const auto& [space, start, seenAt] : cases) {
    const auto system = Make({.life = 10, .speed = 1, .space = space});
    system->object->Transform()->SetPosition({5, 0, 0});
    system->EmitAt(start);
    world::Play(1);
    system->object->Transform()->SetPosition({9, 0, 0});
    std::vector<ParticleVertex> vertices;
    system->AppendVertices(vertices, {});
    EXPECT_LT(Distance(vertices.at(0).position, seenAt), .1f);
    world::Frames();
    EXPECT_TRUE(system->WorldBounds().Contains(seenAt)) << "or it isn't drawn";
  }
}

TEST(Particles, SurviveAScaleOfZero) {
  const auto coins = Make({.rate = 100, .loops = true, .life = 10, .space = ParticleSpace::Local, .gravity = 10});
  coins->object->Transform()->SetLocalScale(Vector3(0));
  coins->Play();
  world::Play(.2);
  coins->object->Transform()->SetLocalScale(Vector3(1));
  world::Play(.2);
  for (const Particle& p : coins->Particles()) EXPECT_TRUE(IsFinite(p.position));
  EXPECT_GT(coins->Count(), 30);
}

// ---- boxes in which particles start

// Emits a burst from an object that is turned by 90°. Returns the distance to the furthest particle along each axis.
static Vector3 FurthestAfterTurn(ParticleSettings settings) {
  settings.bursts = BurstOf(50);
  settings.life = 10;
  const auto system = Make(settings);
  system->object->Transform()->SetEulerAngles({0, 90, 0});
  system->Play();
  world::Frames();
  Vector3 furthest(0);
  for (const Particle& p : system->Particles()) furthest = glm::max(furthest, glm::abs(p.position));
  return furthest;
}
static constexpr Vector3 halfBox{4, 1, 1};

TEST(Particles, AreEmittedFromABoxThatRotatesWithTheirObject) {
  const Vector3 furthest = FurthestAfterTurn({.volume = halfBox});
  EXPECT_GT(furthest.z, furthest.x);
}

TEST(Particles, AroundTheViewerFillABoxThatNeverRotates) {
  const Vector3 furthest = FurthestAfterTurn({.aroundViewer = halfBox});
  EXPECT_GT(furthest.x, furthest.z);
}

TEST(Particles, AroundTheViewerAreReplacedUntilStop) {
  const auto rain = Make({.bursts = BurstOf(20), .loops = true, .life = 1, .aroundViewer = {9, 9, 9}});
  rain->Play();
  world::Play(3);
  EXPECT_EQ(rain->Count(), 20);
  rain->Stop();
  world::Play(1.2f);
  EXPECT_EQ(rain->Count(), 0);
}

// ---- moving emitters, such as the tyres of a car that slides along z

static constexpr float frameTime = float(world::frameTime);  // s

// Invisible systems take long steps, but not in frames in which Emit is called. The additional particle doesn't matter among
// hundreds.
static void KeepUpdated(ParticleSystem& system) { system.Emit(1); }

// An emitter jumps when sparks move from one corner of a car to another, or when a car respawns.
TEST(Particles, KeepTheirSpeedWhenTheirEmitterJumps) {
  constexpr float speed = 80;              // m/s
  for (const float jump : {2.f, 300.f}) {  // m to the side
    const auto smoke = Make({.rate = 1000, .loops = true, .life = 9, .inherit = 1});
    smoke->Play();
    for (int frame = 0; frame < 40; ++frame) {
      const float x = frame < 20 ? 0 : jump;
      smoke->object->Transform()->SetPosition({x, 0, speed * frameTime * float(frame)});
      KeepUpdated(*smoke);
      world::Frames();
    }
    ASSERT_GT(smoke->Count(), 100);
    for (const Particle& p : smoke->Particles()) {
      const float distanceFromPath = std::min(std::abs(p.position.x), std::abs(p.position.x - jump));
      EXPECT_LT(distanceFromPath, .1f) << "between the two places";
      EXPECT_LT(std::abs(p.velocity.x), 1) << "after a jump of " << jump;
    }
  }
}

// Smoke that overtakes its car would hide it.
TEST(Particles, FlyNoFasterThanTheirCarWhileTimeSlowsDown) {
  constexpr float speed = 80;  // m/s
  const auto smoke = Make({.rate = 1000, .loops = true, .life = 9, .inherit = 1});
  const auto car = smoke->object->Add<RigidBody>();
  car->SetUseGravity(false);
  car->SetInterpolated(true);
  car->SetVelocity(Vector3Forward * speed);
  smoke->Play();
  for (int frame = 0; frame < 60; ++frame) {
    Clock::scale = Clamp(float(40 - frame) / 15, .06f, 1);  // slows down from frame 25 to 40
    Clock::step = Clock::scale * .02f;
    KeepUpdated(*smoke);
    world::Frames(1, 1 / 60.);
  }
  ASSERT_GT(smoke->Count(), 100);
  for (const Particle& p : smoke->Particles()) EXPECT_LT(p.velocity.z, speed + 2);
}

TEST(Particles, HaveTheSameDensityAtAnyEmitterSpeed) {
  constexpr float perMeter = 5;
  constexpr float distance = 180;  // m
  constexpr float maxLag = 9;      // m/s
  for (const float speed : {20.f, 80.f}) {
    const auto smoke = Make({.perMeter = perMeter, .loops = true, .life = 9, .inherit = .5f, .maxLag = maxLag});
    world::Frames();
    for (float z = speed * frameTime; z < distance; z += speed * frameTime) {
      smoke->object->Transform()->SetPosition({0, 0, z});
      smoke->Play();  // only the first call has an effect
      world::Frames();
    }
    // The last particles may be missing, since the system takes long steps while no camera sees it.
    EXPECT_NEAR(smoke->Count(), distance * perMeter, 120) << speed;
    for (const Particle& p : smoke->Particles()) EXPECT_GT(p.velocity.z, speed - maxLag - .1f);
  }
}
