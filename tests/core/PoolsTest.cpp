// Norv::Pooling: pools for short-lived objects in a race, such as missiles
#include "core/pooling/Despawner.h"
#include "core/pooling/Pool.h"
#include "tests/engine/core/EventLog.h"
using namespace engine;
using namespace Norv::Pooling;

// Writes "out " when it leaves the pool and "back " when it returns, so that tests can check both
// the number and the order of the handler calls.
struct PooledMissile : Component, IPooledInstanceSpawnedHandler, IPooledInstanceDespawnedHandler {
  void OnPooledInstanceSpawned() override { eventLog += "out "; }
  void OnPooledInstanceDespawned() override { eventLog += "back "; }
};

struct PoolTest : testing::Test {
  // Declared before the pool, so that it also captures what is logged while the prefab and the
  // pool are made.
  world::CapturedLog log;
  const Ref<PooledMissile> prefab = world::Make<PooledMissile>("missile");
  const Ref<Pool> pool = world::Make<Pool>("DynamicObjectPool");

  // Creates the missiles in the pool. Further calls change their number and type.
  void SetPool(TemplatePoolDescriptor descriptor) {
    // Template and DispatchEvents are overwritten here, so tests leave them out of their
    // descriptors. The tests that read the event log or react to a despawn need the events.
    descriptor.Template = prefab->object->Transform();
    descriptor.DispatchEvents = true;
    pool->CreateTemplatePool(descriptor);
  }
  // Counts instances in use as well as free ones, as long as nobody gives them another parent.
  size_t InstanceCount() const { return pool->object->Children().size(); }
};

// ---- when no instance is available

TEST_F(PoolTest, GrowsWhenFlexible) {
  SetPool({.Type = TemplatePoolType::Flexible, .Count = 1, .GrowSize = 3});
  EXPECT_TRUE(pool->Spawn(prefab));
  const Ref<PooledMissile> second = pool->Spawn(prefab);
  ASSERT_TRUE(second);
  EXPECT_EQ(second->object->name, "missile");
  // The first Spawn uses up the only instance. The second adds three at once and hands out one of
  // them, which leaves two free.
  EXPECT_EQ(InstanceCount(), 1u + 3);
}

TEST_F(PoolTest, CanGetANewSizeAndStopGrowing) {
  SetPool({.Type = TemplatePoolType::Flexible, .Count = 1, .GrowSize = 3});
  // The second call changes the existing pool from 1 to 2 instances; a separate pool beside it
  // would make 3 children.
  SetPool({.Type = TemplatePoolType::Flexible, .Count = 2, .GrowSize = 0});
  EXPECT_EQ(InstanceCount(), 2u);
  for (int i = 0; i < 2; ++i) EXPECT_TRUE(pool->Spawn(prefab));
  EXPECT_FALSE(pool->Spawn(prefab));
  EXPECT_TRUE(log.Has("does not allow growth"));
}

TEST_F(PoolTest, IsExhaustedWhenFixed) {
  SetPool({.Type = TemplatePoolType::Fixed, .Count = 1, .ErrorIfExhausted = true});
  EXPECT_TRUE(pool->Spawn(prefab));
  EXPECT_FALSE(pool->Spawn(prefab));
  EXPECT_TRUE(log.Has("Fixed template pool is exhausted"));
}

TEST_F(PoolTest, ReusesTheOldestInFifoMode) {
  SetPool({.Type = TemplatePoolType::FIFO, .Count = 2});
  const Ref<PooledMissile> first = pool->Spawn(prefab), second = pool->Spawn(prefab);
  // Drops the two "out " entries of the first spawns, so that only the reuse is compared below.
  TakeEventLog();
  EXPECT_EQ(pool->Spawn(prefab), first);
  EXPECT_EQ(TakeEventLog(), "back out ");
  // The first missile counts as the newest after its reuse, which makes the second one the oldest.
  EXPECT_EQ(pool->Spawn(prefab), second);
}

// ---- returning instances

TEST_F(PoolTest, SpawnsWhatHasBeenFreeForLongest) {
  SetPool({.Type = TemplatePoolType::Fixed, .Count = 2});
  const Ref<PooledMissile> first = pool->Spawn(prefab), second = pool->Spawn(prefab);
  // They are returned in the opposite order of their spawning, so the result shows that the time
  // of the return counts, not the time of the spawn.
  PooledInstance::TryDespawn(second);
  PooledInstance::TryDespawn(first);
  EXPECT_EQ(pool->Spawn(prefab), second);
}

TEST_F(PoolTest, DespawningTwiceHasNoFurtherEffect) {
  SetPool({.Type = TemplatePoolType::Fixed, .Count = 1});
  const Ref<PooledMissile> missile = pool->Spawn(prefab);
  EXPECT_TRUE(PooledInstance::TryDespawn(missile));
  // The repeated call still reports success, but the handler isn't run again.
  EXPECT_TRUE(PooledInstance::TryDespawn(missile));
  EXPECT_EQ(TakeEventLog(), "out back ");
}

// Despawning an object runs its handlers, which may spawn it again at once.
TEST_F(PoolTest, SurvivesAHandlerThatSpawnsAgain) {
  struct Respawner : Component, IPooledInstanceDespawnedHandler {
    Ref<Pool> pool;
    Ref<PooledMissile> prefab;
    bool spawnsAgain = true;
    void OnPooledInstanceDespawned() override {
      // The flag is cleared before Spawn is called. Spawn may have to take this same object back,
      // which would run the handler again, and the nested call then does nothing.
      if (std::exchange(spawnsAgain, false)) pool->Spawn(prefab);
    }
  };
  SetPool({.Type = TemplatePoolType::FIFO, .Count = 1});
  const Ref<Respawner> respawner = pool->Spawn(prefab)->object->Add<Respawner>();
  respawner->pool = pool;
  respawner->prefab = prefab;
  // All copies are in use, so Spawn first takes back the only one. Its handler grabs it again
  // during that step, and the outer call has to return nothing instead of handing the same missile
  // to two users.
  EXPECT_FALSE(pool->Spawn(prefab)) << "the only copy is in use again";
}

// Simulates the end of a race: the level is destroyed together with its pool while a missile is still flying. The launcher then
// tries to return the missile to the pool.
TEST_F(PoolTest, DestroysActiveInstancesAtItsEnd) {
  struct Launcher : Component {
    Ref<PooledMissile> missile;
    void AtDestruction() override { PooledInstance::TryDespawn(missile); }
  };
  SetPool({.Type = TemplatePoolType::Fixed, .Count = 1});
  const Ref<PooledMissile> missile = pool->Spawn(prefab);
  // Moves the missile out of the pool's hierarchy, so it isn't destroyed merely as a child of the
  // pool; the pool itself has to take care of it.
  missile->object->SetParent(nullptr);

  const Ref<Launcher> launcher = world::Make<Launcher>("level");
  launcher->missile = missile;
  // With the pool below the launcher, a single Destroy ends both, and the launcher's AtDestruction
  // runs as part of it.
  pool->object->SetParent(launcher->object);
  launcher->object->Destroy();
  EXPECT_FALSE(missile);
  EXPECT_THAT(log.lines, testing::IsEmpty());
}

// ---- returning instances after a delay

static void DespawnAfter(float seconds, Ref<SceneObject> object) {
  // The fallback applies to objects that belong to no pool: they are destroyed when their time is
  // up.
  DespawnManager::Instance()->Register(object, seconds, PooledInstance::DespawnFallbackPolicy::Destroy);
}

TEST_F(PoolTest, DespawnsAfterADelay) {
  SetPool({.Type = TemplatePoolType::Fixed, .Count = 1});
  const Ref<PooledMissile> missile = pool->Spawn(prefab);
  const Ref<SceneObject> withoutPool = SceneObject::Create("alone");
  DespawnAfter(.1f, missile->object);
  DespawnAfter(.1f, withoutPool);
  // The delay of .1 s isn't over after .06 s, but it is after the second .06 s, at .12 s.
  world::Play(.06);
  EXPECT_TRUE(missile->object->IsActive());
  EXPECT_TRUE(withoutPool);
  world::Play(.06);
  EXPECT_FALSE(missile->object->IsActive());
  EXPECT_FALSE(withoutPool) << "an object without a pool should be destroyed";
}

TEST_F(PoolTest, ANewDelayReplacesThePreviousOne) {
  SetPool({.Type = TemplatePoolType::Fixed, .Count = 1});
  const Ref<PooledMissile> missile = pool->Spawn(prefab);
  DespawnAfter(1, missile->object);
  DespawnAfter(.1f, missile->object);
  world::Play(.12);
  EXPECT_FALSE(missile->object->IsActive());

  pool->Spawn(prefab);
  // Together with the .12 s above this makes 1.32 s, well past the first delay of 1 s. The pool
  // has one instance, so a leftover entry would hit the missile that was just spawned again.
  world::Play(1.2);
  EXPECT_TRUE(missile->object->IsActive()) << "the first delay ends the next use";
}

// ---- pools by name

TEST_F(PoolTest, IsFoundByItsName) {
  EXPECT_EQ(Pools::Get("DynamicObjectPool"), pool);
  pool->object->Destroy();
  EXPECT_FALSE(Pools::Exists("DynamicObjectPool"));
}

TEST_F(PoolTest, ASecondPoolOfTheSameNameIsntUsed) {
  world::Make<Pool>("DynamicObjectPool");
  EXPECT_TRUE(log.Has("A pool with this name already exists"));
  EXPECT_EQ(Pools::Get("DynamicObjectPool"), pool);
}
