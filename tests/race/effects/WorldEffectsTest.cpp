// Effects beside the road.
#include "engine/storage/Resources.h"
#include "game/race/effects/Explosion.h"
#include "game/race/effects/Hovering.h"
#include "game/race/effects/SDKTriggeredEmitter.h"
#include "game/race/effects/Shaker.h"
#include "game/race/track/RandomObjectSelector.h"
#include "game/race/track/SmashableObject.h"
#include "tests/World.h"
#include "tests/race/RaceBench.h"

using namespace engine;

// Returns by how many metres the shaker has displaced its object.
static float DisplacementOf(const Shaker& shaker) { return Magnitude(shaker.object->Transform()->LocalPosition()); }

TEST(Shaker, ComesToRestAndIgnoresWeakerShakes) {
  const Ref<Shaker> shaker = world::Make<Shaker>();
  shaker->m_EaseFactor = 50;  // the object reaches each random displacement within a frame
  shaker->Shake(5);           // is limited to strength 1, which fades within half a second
  world::Play(.2);
  EXPECT_GT(DisplacementOf(*shaker), .5f);
  constexpr float weakShake = .1f;
  shaker->Shake(weakShake);
  world::Frames(2);
  EXPECT_GT(DisplacementOf(*shaker), .5f) << "the weak shake has replaced the strong one";
  world::Play(2);
  EXPECT_LT(DisplacementOf(*shaker), weakShake);  // at the end, the object keeps a displacement that is too small to be seen
}

TEST(Shaker, AResetReturnsTheObjectToItsPlace) {
  const Ref<Shaker> shaker = world::Make<Shaker>();
  shaker->Shake(1);
  world::Play(.2);
  shaker->Reset();
  world::Play(1);
  EXPECT_LT(DisplacementOf(*shaker), .001f);
}

TEST(Hovering, StaysNearItsPlace) {
  world::Make<Timers>();
  const Ref<Hovering> floating = world::Make<Hovering>();
  floating->object->Transform()->SetPosition({3, 5, 7});
  floating->hoverHeight = 2;
  float minHeight = Infinity, maxHeight = 0;
  for (int frame = 0; frame < 200; ++frame) {
    world::Frames();
    const Vector3 position = floating->object->Transform()->Position();
    EXPECT_FLOAT_EQ(position.x, 3);
    minHeight = std::min(minHeight, position.y);
    maxHeight = std::max(maxHeight, position.y);
  }
  EXPECT_NEAR(minHeight, 5, .05f);
  EXPECT_NEAR(maxHeight, 7, .05f);
}

// For balloons: the object starts on the ground, and rises by 100 m within 20 s.
TEST(Hovering, RisesAtTheStart) {
  world::Make<Timers>();
  const Ref<Hovering> rising = world::Make<Hovering>();
  rising->rise = 100;
  const auto height = [&] { return rising->object->Transform()->Position().y; };
  world::Frames();
  EXPECT_LT(height(), 2);
  world::Play(3);
  EXPECT_GT(height(), 50);
  world::Play(20);
  EXPECT_NEAR(height(), 100, .2f);
}

TEST(Decoration, DoesNotAffectTheGamesRandomNumbers) {
  world::Make<Timers>();
  const RandomGenerator::State before = Random::Shared().GetState();
  const Ref<RandomObjectSelector> selector = world::Make<RandomObjectSelector>();
  selector->isDecoration = true;
  const Ref<SceneObject> choice = selector->object;
  for (const char* name : {"arch", "balloon"}) SceneObject::Create(name, choice)->Add<Hovering>();
  world::Make<Shaker>()->Shake(1);
  world::Make<Explosion>()->Play();
  world::Frames(3);
  EXPECT_EQ(std::ranges::count_if(choice->Children(), [](const auto& each) { return each->IsSwitchedOn(); }), 1);
  EXPECT_EQ(Random::Shared().GetState(), before);
}

TEST(TriggeredEmitter, EmitsOnceWhenTheDriverPasses) {
  const Ref<SDKTriggeredEmitter> emitter = world::Make<SDKTriggeredEmitter>();
  const Ref<Transform> driver = SceneObject::Create("driver")->Transform();
  const Ref<SceneObject> crate = Resources::Load<SceneObject>("Track/Things/crate");
  const Ref<SceneObject> birds = Resources::Load<SceneObject>("Track/Birds/gulls");
  emitter->driver = driver;
  emitter->particleSystemTemplates = {birds};
  emitter->rigidBodyTemplates = {crate};
  emitter->numTemplatesToLaunch = 2;
  constexpr int defaultEmitCount = 10;  // birds
  const auto isLaunched = [](const Ref<SmashableObject>& thing) {
    return Magnitude(thing->object->Get<RigidBody>()->Velocity()) > 3;
  };
  const auto launched = [&] { return std::ranges::count_if(SceneObject::AllInScenes<SmashableObject>(), isLaunched); };
  driver->SetPosition({3, 0, 50});  // starts beyond the gate, like a car on a track piece that isn't in its place yet
  world::Frames(2);
  EXPECT_EQ(launched(), 0);
  for (const float z : {-5.f, 5.f, -5.f, 5.f}) {  // drives twice through the gate, which is at 0
    driver->SetPosition({3, 0, z});
    world::Frames();
  }
  EXPECT_EQ(launched(), 2);
  EXPECT_EQ(emitter->object->Get<ParticleSystem>(Scope::Descendants)->Count(), defaultEmitCount);
}

// Launched objects can hit cars, so the same race must launch them in the same way.
TEST(TriggeredEmitter, LaunchesObjectsReproducibly) {
  const Ref<SDKTriggeredEmitter> emitter = world::Make<SDKTriggeredEmitter>();
  emitter->rigidBodyTemplates = {Resources::Load<SceneObject>("Track/Things/crate")};
  emitter->emitCount = 0;
  emitter->numTemplatesToLaunch = 1;
  const auto launchVelocity = [&] {
    Random::Seed(5);
    emitter->Emit();
    return SceneObject::AllInScenes<SmashableObject>().back()->object->Get<RigidBody>()->Velocity();
  };
  const Vector3 first = launchVelocity();
  EXPECT_GT(Magnitude(first), 3);
  EXPECT_EQ(launchVelocity(), first);
}

TEST(DustEmitter, RaisesDustWhereItsObjectHitsTheGround) {
  RaceBench bench;
  const Ref<SceneObject> crate = Resources::Load<SceneObject>("Track/Things/crate")->Copy(bench.level->object);
  crate->Transform()->SetPosition({0, 4, 20});
  world::Frames(2);
  crate->Get<SmashableObject>()->WakeRB(/*seconds=*/10);
  const auto dust = [] {
    for (const auto& system : SceneObject::AllInScenes<ParticleSystem>())
      if (system->object->name.starts_with("AsphaltDust")) return system;
    return Ref<ParticleSystem>();
  };
  EXPECT_FALSE(dust());
  world::Play(1.1);
  ASSERT_TRUE(dust());
  EXPECT_GT(dust()->Count(), 5);
  EXPECT_LT(Distance(dust()->object->Transform()->Position(), {0, 0, 20}), 1.5f);
}
