#include <gtest/gtest.h>
#include "core/pooling/CollectionPools.h"
#include "core/pooling/Despawner.h"
#include "core/pooling/Pool.h"
#include "core/pooling/PooledManagerBase.h"
#include "core/pooling/VerySimpleObjectPool.h"
#include "engine/core/Frame.h"
#include "tests/engine/core/EventLog.h"
using namespace engine;
using namespace Norv::Pooling;

struct Projectile : Component, IPooledInstanceSpawnedHandler, IPooledInstanceDespawnedHandler {
  void OnPooledInstanceSpawned() override { eventLog += "out "; }
  void OnPooledInstanceDespawned() override { eventLog += "back "; }
};

struct PoolTest : testing::Test {
  PoolTest() { TakeEventLog(); }
  Ref<SceneObject> original = SceneObject::Create("missile");
  Ref<Projectile> prefab = original->Add<Projectile>();
  Ref<Pool> pool = SceneObject::Create("DynamicObjectPool")->Add<Pool>();
  std::vector<std::string> errors;
  LogListener listener{[this](LogLevel, const std::string& text) { errors.push_back(text); }};
  void SetPool(TemplatePoolDescriptor descriptor) {
    descriptor.Template = original->Transform();
    descriptor.DispatchEvents = true;
    pool->CreateTemplatePool(descriptor);
  }
};

// Simulates the end of a race: the level is destroyed together with its pool while a missile is still flying. The launcher then
// tries to return the missile to the pool.
TEST_F(PoolTest, DestroysActiveInstancesAtItsEnd) {
  struct Launcher : Component {
    Ref<Projectile> missile;
    void AtDestruction() override { PooledInstance::TryDespawn(missile); }
  };
  SetPool({.Type = TemplatePoolType::Fixed, .Count = 1});
  Ref<SceneObject> level = SceneObject::Create("level");
  Ref<Projectile> missile = pool->Spawn(prefab);
  level->Add<Launcher>()->missile = missile;
  missile->object->SetParent(nullptr);
  pool->object->SetParent(level);
  level->Destroy();
  EXPECT_FALSE(missile);
  EXPECT_TRUE(errors.empty()) << errors[0];
}

TEST_F(PoolTest, GrowsWhenFlexible) {
  SetPool({.Type = TemplatePoolType::Flexible, .Count = 1, .GrowSize = 3});
  for (int i = 0; i < 2; ++i) EXPECT_EQ(pool->Spawn(prefab)->object->name, "missile");
  EXPECT_EQ(pool->object->Children().size(), 1u + 3);
  SetPool({.Type = TemplatePoolType::Flexible, .Count = 8, .GrowSize = 0});  // adds copies up to 8, and disables growth
  EXPECT_EQ(pool->object->Children().size(), 8u);
  for (int i = 0; i < 8 - 2; ++i) EXPECT_TRUE(pool->Spawn(prefab));
  EXPECT_FALSE(pool->Spawn(prefab));
  EXPECT_EQ(errors.size(), 1u);
}

TEST_F(PoolTest, IsExhaustedWhenFixed) {
  SetPool({.Type = TemplatePoolType::Fixed, .Count = 2, .ErrorIfExhausted = true});
  auto first = pool->Spawn(prefab), second = pool->Spawn(prefab);
  EXPECT_FALSE(pool->Spawn(prefab));
  EXPECT_EQ(errors.size(), 1u);
  EXPECT_TRUE(PooledInstance::TryDespawn(second));
  EXPECT_TRUE(PooledInstance::TryDespawn(second));  // has no further effect
  EXPECT_TRUE(PooledInstance::TryDespawn(first));
  EXPECT_EQ(TakeEventLog(), "out out back back ");
  EXPECT_EQ(pool->Spawn(prefab), second) << "it has been free for longest";
}

TEST_F(PoolTest, ReusesTheOldestInFifoMode) {
  SetPool({.Type = TemplatePoolType::FIFO, .Count = 2});
  auto first = pool->Spawn(prefab), second = pool->Spawn(prefab);
  TakeEventLog();
  EXPECT_EQ(pool->Spawn(prefab), first);
  EXPECT_EQ(TakeEventLog(), "back out ");
  EXPECT_EQ(pool->Spawn(prefab), second);
}

TEST_F(PoolTest, DespawnsAfterADelay) {
  SetPool({.Type = TemplatePoolType::Fixed, .Count = 1});
  const Ref<Projectile> missile = pool->Spawn(prefab);
  const Ref<SceneObject> withoutPool = SceneObject::Create("alone");
  for (const Ref<SceneObject>& object : {Ref<SceneObject>(missile->object), withoutPool})
    DespawnManager::Instance()->Register(object, /*delay=*/.1f, PooledInstance::DespawnFallbackPolicy::Destroy);
  RunFrame(.05);
  EXPECT_TRUE(missile->object->IsActive());
  EXPECT_TRUE(withoutPool);
  RunFrame(.06);
  EXPECT_FALSE(missile->object->IsActive());
  EXPECT_FALSE(withoutPool);
}

TEST_F(PoolTest, ANewDelayReplacesThePreviousOne) {
  SetPool({.Type = TemplatePoolType::Fixed, .Count = 1});
  const Ref<Projectile> missile = pool->Spawn(prefab);
  for (const float delay : {1.f, .1f})  // the second call replaces the first
    DespawnManager::Instance()->Register(missile->object, delay, PooledInstance::DespawnFallbackPolicy::Destroy);
  RunFrame(.11);
  EXPECT_FALSE(missile->object->IsActive());

  pool->Spawn(prefab);
  for (int i = 0; i < 12; ++i) RunFrame(.1);
  EXPECT_TRUE(missile->object->IsActive()) << "the first delay doesn't end the next use";
}

// Despawning an object runs its handlers, which may spawn it again at once.
TEST_F(PoolTest, SurvivesAHandlerThatSpawnsAgain) {
  struct Respawner : Component, IPooledInstanceDespawnedHandler {
    Ref<Pool> pool;
    Ref<Projectile> prefab;
    bool spawnsAgain = true;
    void OnPooledInstanceDespawned() override {
      if (std::exchange(spawnsAgain, false)) pool->Spawn(prefab);
    }
  };
  SetPool({.Type = TemplatePoolType::FIFO, .Count = 1});
  const Ref<Respawner> respawner = pool->Spawn(prefab)->object->Add<Respawner>();
  respawner->pool = pool;
  respawner->prefab = prefab;
  EXPECT_FALSE(pool->Spawn(prefab)) << "the only copy is in use again";
}

TEST_F(PoolTest, IsFoundByItsName) {
  SceneObject::Create("DynamicObjectPool")->Add<Pool>();
  EXPECT_EQ(errors.size(), 1u) << "a second pool of the same name has to be reported, and isn't used";
  EXPECT_EQ(Pools::Get("DynamicObjectPool"), pool);
  pool->object->Destroy();
  EXPECT_FALSE(Pools::Exists("DynamicObjectPool"));
}

struct Piece : PooledObject {
  void Reset() override { eventLog += "reset "; }
};

struct PooledManagerTest : testing::Test {
  Ref<SceneObject> object = SceneObject::Create("manager");
  Ref<PooledManagerBase> manager = object->Add<PooledManagerBase>();
  Ref<Piece> prefab = SceneObject::Create("piece")->Add<Piece>();
  PooledManagerTest() {
    manager->container = SceneObject::Create("container", object);
    manager->verboseWarningEnabled = false;
    TakeEventLog();
  }
};

TEST_F(PooledManagerTest, RecyclesTheOldest) {
  auto a = manager->createObj(prefab, /*startFree=*/true), b = manager->createObj(prefab, /*startFree=*/false);
  EXPECT_FALSE(a->object->IsActive());
  EXPECT_EQ(manager->GetObject<Piece>(), a);
  EXPECT_EQ(TakeEventLog(), "reset reset ") << "before and after the object leaves the list of free ones";
  EXPECT_EQ(manager->GetObject<Piece>(), b) << "it has been in use for longest";
  EXPECT_EQ(manager->ActiveObjects().back(), b);
}

TEST_F(PooledManagerTest, RemovesDestroyedObjects) {
  auto a = manager->createObj(prefab, /*startFree=*/false), b = manager->createObj(prefab, /*startFree=*/false);
  manager->FreeAll();
  manager->FreeObject(a);  // has no further effect
  EXPECT_EQ(manager->numAvailable(), 2);
  a->object->Destroy();
  LogListener quiet([](LogLevel, const std::string&) {});
  EXPECT_FALSE(manager->GetObject<Piece>()) << "the first call only removes the destroyed object";
  EXPECT_EQ(manager->GetObject<Piece>(), b);
}

TEST(VerySimpleObjectPool, ReplacesDestroyedObjects) {
  auto pool = SceneObject::Create("pool")->Add<VerySimpleObjectPool>();
  pool->pooledObject = SceneObject::Create("coin", pool->object);
  pool->pooledAmount = 2;
  auto first = pool->GetPooledObject(), second = pool->GetPooledObject();
  auto third = pool->GetPooledObject();  // makes the pool grow
  EXPECT_TRUE(first);
  EXPECT_TRUE(second);
  EXPECT_TRUE(third);
  EXPECT_FALSE(pool->pooledObject->IsActive());
  pool->willGrow = false;
  EXPECT_FALSE(pool->GetPooledObject());
  second->Destroy();
  EXPECT_TRUE(pool->GetPooledObject());
  pool->ReleaseAllPooledObjects();
  EXPECT_EQ(pool->GetPooledObject(), first);
}

TEST(CollectionPools, ReuseReleasedCollections) {
  std::vector<int> list = ListPool<int>::Get();
  list.reserve(1000);
  ListPool<int>::Release(list);
  EXPECT_GE(ListPool<int>::Get().capacity(), 1000u);
}
