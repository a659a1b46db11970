#include "core/pooling/Pool.h"
#include "engine/animation/Timeline.h"
#include "engine/render/Light.h"
#include "engine/storage/Resources.h"
#include "game/audio/AudioManager.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/race/effects/EffectLight.h"
#include "game/race/effects/EffectsManager.h"
#include "game/race/effects/Explosion.h"
#include "game/race/effects/FXSirenLights.h"
#include "game/race/effects/Hovering.h"
#include "game/race/effects/SDKTriggeredEmitter.h"
#include "game/race/effects/Shaker.h"
#include "game/race/track/SmashableObject.h"
#include "game/race/track/TrackMarkers.h"
#include "game/race/track/TriggerActions.h"
#include "tests/World.h"
#include "tests/race/RaceBench.h"

using namespace engine;

TEST(Explosion, ComesFromThePoolAndItsLightFades) {
  RaceBench bench;
  bench.AddRoad(400);
  bench.AddPlayer("civic");
  const Ref<Explosion> explosionTemplate = Resources::Load<Explosion>("Race/Explosion");
  EffectsManager& effects = *EffectsManager::Instance();
  Ref<Explosion> first = effects.Spawn(explosionTemplate, {0, 0, 60}, Vector3Up);
  ASSERT_TRUE(first);
  EXPECT_TRUE(Norv::Pooling::PooledInstance::IsPooled(first->object));
  const Ref<Light> glow = first->object->Get<EffectLight>(Scope::Descendants)->object->Get<Light>();
  world::Play(.06);
  const float flash = glow->intensity;
  EXPECT_GT(flash, 1);
  EXPECT_GT(first->m_ParticleSystemRoot->Count(), 0) << "the explosion has no particles";
  world::Play(.4);
  EXPECT_LT(glow->intensity, flash / 2);
  first->object->Transform()->SetLocalScale(Vector3(3));
  world::Play(5);
  EXPECT_EQ(effects.HowManyActive(), 0);
  ASSERT_TRUE(first);  // the instance is pooled for reuse
  for (int i = 0; i < 5; ++i)
    EXPECT_NEAR(effects.Spawn(explosionTemplate, {0, 0, 60}, Vector3Up)->object->Transform()->LocalScale().x, 1, 1e-4f);
}

TEST(Explosion, IsPlayedInPlaceIfItBelongsToTheLevel) {
  KovraAudio::AudioManager::Initialize();
  RaceBench bench;
  bench.AddRoad(400);
  bench.AddPlayer("civic");
  const Ref<Explosion> placed = Resources::Load<Explosion>("Race/Explosion")->object->Copy(bench.level->object)->Get<Explosion>();
  placed->object->SetActive(false);
  for (int time = 0; time < 2; ++time) {
    EXPECT_EQ(EffectsManager::Instance()->Spawn(placed, {0, 0, 60}, Vector3Up), placed);
    world::Play(1);
    EXPECT_TRUE(placed->IsPlaying());
    world::Play(4.2);
    ASSERT_TRUE(placed);
    EXPECT_FALSE(placed->object->IsSwitchedOn());
  }
  const Ref<TriggerExplosion> trigger = SceneObject::Create("trigger", bench.level->object)->Add<TriggerExplosion>();
  trigger->m_ExplosionTemplates = {placed};
  trigger->m_ExplosionScale = 2;
  for (int time = 0; time < 3; ++time) {
    trigger->Trigger();
    EXPECT_NEAR(placed->object->Transform()->LocalScale().x, 2, 1e-4f);
  }
  EXPECT_TRUE(Data_Audio::sounds().HelicopterMissileExplode()->IsPlaying());
}

TEST(Shaker, ComesToRestAndIgnoresWeakerShakes) {
  const Ref<Shaker> shaker = world::Make<Shaker>();
  shaker->Shake(5);  // clamped to 1, which lasts half a second
  world::Play(.2);
  EXPECT_GT(Magnitude(shaker->object->Transform()->LocalPosition()), .1f);
  shaker->Shake(.1f);
  world::Play(2);
  EXPECT_LT(Magnitude(shaker->object->Transform()->LocalPosition()), .12f);
}

TEST(Hovering, StaysNearItsPlace) {
  world::Make<Timers>();
  const Ref<Hovering> floating = world::Make<Hovering>();
  floating->object->Transform()->SetPosition({3, 5, 7});
  floating->hoverHeight = 2;
  float minHeight = 99, maxHeight = 0;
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

// A balloon that starts below the ground must rise above it, and stay there.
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
  selector->isBesideRoad = true;
  const Ref<SceneObject> choice = selector->object;
  for (const char* name : {"arch", "balloon"}) SceneObject::Create(name, choice)->Add<Hovering>();
  world::Make<Shaker>()->Shake(1);
  world::Make<Explosion>()->Play();
  world::Frames(3);
  EXPECT_EQ(std::ranges::count_if(choice->Children(), [](const auto& each) { return each->IsSwitchedOn(); }), 1);
  EXPECT_EQ(Random::Shared().GetState(), before);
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

TEST(TriggeredEmitter, EmitsOnceWhenTheDriverPasses) {
  const Ref<SDKTriggeredEmitter> emitter = world::Make<SDKTriggeredEmitter>();
  const Ref<Transform> driver = SceneObject::Create("driver")->Transform();
  const Ref<SceneObject> crate = Resources::Load<SceneObject>("Track/Things/crate");
  const Ref<SceneObject> birds = Resources::Load<SceneObject>("Track/Birds/gulls");
  emitter->driver = driver;
  emitter->particleSystemTemplates = {birds};
  emitter->rigidBodyTemplates = {crate};
  emitter->numTemplatesToLaunch = 2;
  const auto launched = [] {
    return std::ranges::count_if(SceneObject::AllInScenes<SmashableObject>(),
        [](const auto& thing) { return Magnitude(thing->object->template Get<RigidBody>()->Velocity()) > 3; });
  };
  driver->SetPosition({3, 0, 50});  // the driver was never in front of the gate
  world::Frames(2);
  EXPECT_EQ(launched(), 0);
  for (float z : {-5.f, 5.f, -5.f, 5.f}) {
    driver->SetPosition({3, 0, z});
    world::Frames();
  }
  EXPECT_EQ(launched(), 2);
  EXPECT_EQ(emitter->object->Get<ParticleSystem>(Scope::Descendants)->Count(), 10);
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
  crate->Get<SmashableObject>()->WakeRB(10);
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

namespace {
// Records the calls of a timeline.
struct Controlled : Component, TimeControlled {
  std::vector<std::string> calls;
  void AtControlStart() override { calls.push_back("start"); }
  void AtControlTime(float time) override {
    if (calls.back() != "time") calls.push_back("time");
    lastTime = time;
  }
  void AtControlStop() override { calls.push_back("stop"); }
  float lastTime = 0;
};
}  // namespace

TEST(ControlTrack, ControlsTheComponentsBelowItsObject) {
  const Ref<TimelineDirector> director = world::Make<TimelineDirector>();
  const Ref<SceneObject> bound = SceneObject::Create("bound");
  const Ref<Controlled> controlled = SceneObject::Create("below", bound)->Add<Controlled>();
  bound->SetActive(false);
  const auto timeline = std::make_shared<Timeline>();
  const auto track = std::make_shared<ControlTrack>("control");
  track->Add(.5f, 1);
  timeline->tracks.push_back(track);
  director->SetTimeline(timeline);
  director->SetBinding(*track, bound);
  director->Play();
  world::Play(.3);
  EXPECT_TRUE(controlled->calls.empty());
  world::Play(.6);
  EXPECT_TRUE(bound->IsActive());
  EXPECT_NEAR(controlled->lastTime, .4f, .05f);
  world::Play(1);
  EXPECT_EQ(controlled->calls, (std::vector<std::string>{"start", "time", "stop"}));
}
