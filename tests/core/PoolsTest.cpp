#include <gtest/gtest.h>
#include "core/pooling/CollectionPools.h"
#include "core/pooling/Despawner.h"
#include "core/pooling/PooledManager.h"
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
  void Make(TemplatePoolType type, int count, int grow, bool say = false) {
    pool->CreateTemplatePool({original->Transform(), type, count, grow, say, true});
  }
};

TEST_F(PoolTest, DestroysActiveInstancesAtItsEnd) {
  struct Launcher : Component {
    Ref<Projectile> missile;
    void AtDestruction() override { PooledInstance::TryDespawn(missile); }
  };
  Make(TemplatePoolType::Fixed, 1, 0);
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
  Make(TemplatePoolType::Flexible, 1, 3);
  for (int i = 0; i < 2; ++i) EXPECT_EQ(pool->Spawn(prefab)->object->name, "missile");
  EXPECT_EQ(pool->object->Children().size(), 4u);
  Make(TemplatePoolType::Flexible, 8, 0);  // adds copies up to 8, and disables growth
  EXPECT_EQ(pool->object->Children().size(), 8u);
  for (int i = 0; i < 6; ++i) EXPECT_TRUE(pool->Spawn(prefab));
  EXPECT_FALSE(pool->Spawn(prefab));
  EXPECT_EQ(errors.size(), 1u);
}

TEST_F(PoolTest, IsExhaustedWhenFixed) {
  Make(TemplatePoolType::Fixed, 2, 1, true);
  auto first = pool->Spawn(prefab), second = pool->Spawn(prefab);
  EXPECT_FALSE(pool->Spawn(prefab));
  EXPECT_EQ(errors.size(), 1u);
  EXPECT_TRUE(PooledInstance::TryDespawn(second));
  EXPECT_TRUE(PooledInstance::TryDespawn(second));  // has no further effect
  EXPECT_TRUE(PooledInstance::TryDespawn(first));
  EXPECT_EQ(TakeEventLog(), "out out back back ");
  EXPECT_EQ(pool->Spawn(prefab), second);  // the one that has been free for longest
}

TEST_F(PoolTest, ReusesTheOldestInFifoMode) {
  Make(TemplatePoolType::FIFO, 2, 1);
  auto first = pool->Spawn(prefab), second = pool->Spawn(prefab);
  TakeEventLog();
  EXPECT_EQ(pool->Spawn(prefab), first);
  EXPECT_EQ(TakeEventLog(), "back out ");
  EXPECT_EQ(pool->Spawn(prefab), second);
}

TEST_F(PoolTest, DespawnsAfterADelay) {
  Make(TemplatePoolType::Fixed, 1, 1);
  auto object = SceneObject::Create("alone");
  Ref<DespawnManager> manager = DespawnManager::Instance();
  auto spawned = pool->Spawn(prefab);
  manager->Register(spawned->object, 1, PooledInstance::DespawnFallbackPolicy::Destroy);
  manager->Register(spawned->object, .1f, PooledInstance::DespawnFallbackPolicy::Destroy);  // replaces the first delay
  manager->Register(object, .1f, PooledInstance::DespawnFallbackPolicy::Destroy);
  RunFrame(.05);
  EXPECT_TRUE(spawned->object->IsActive());
  EXPECT_TRUE(object);
  RunFrame(.06);
  EXPECT_FALSE(spawned->object->IsActive());
  EXPECT_FALSE(object);
  pool->Spawn(prefab);
  for (int i = 0; i < 12; ++i) RunFrame(.1);
  EXPECT_TRUE(spawned->object->IsActive()) << "the delay that was replaced takes back no later one";
}

TEST_F(PoolTest, IsFoundByItsName) {
  SceneObject::Create("DynamicObjectPool")->Add<Pool>();
  EXPECT_EQ(errors.size(), 1u);
  EXPECT_EQ(Pools::Get("DynamicObjectPool"), pool);
  pool->object->Destroy();
  EXPECT_FALSE(Pools::Exists("DynamicObjectPool"));
}

struct Piece : PooledObject {
  void Reset() override { eventLog += "reset "; }
};

TEST(PooledManager, RecyclesTheOldest) {
  TakeEventLog();
  auto object = SceneObject::Create("manager");
  auto manager = object->Add<PooledManagerBase>();
  manager->container = SceneObject::Create("container", object);
  manager->verboseWarningEnabled = false;
  Ref<Piece> prefab = SceneObject::Create("piece")->Add<Piece>();
  auto a = manager->createObj(prefab, true), b = manager->createObj(prefab, false);
  EXPECT_FALSE(a->object->IsActive());
  EXPECT_EQ(manager->GetObject<Piece>(), a);
  EXPECT_EQ(TakeEventLog(), "reset reset ");
  EXPECT_EQ(manager->GetObject<Piece>(), b);  // the one that has been in use for longest
  EXPECT_EQ(manager->ActiveObjects().back(), b);
  manager->FreeAll();
  manager->FreeObject(a);
  EXPECT_EQ(manager->numAvailable(), 2);
  a->object->Destroy();
  LogListener quiet([](LogLevel, const std::string&) {});
  EXPECT_FALSE(manager->GetObject<Piece>());  // the first call only removes the destroyed object
  EXPECT_EQ(manager->GetObject<Piece>(), b);
}

TEST(VerySimpleObjectPool, ReplacesDestroyedObjects) {
  auto pool = SceneObject::Create("pool")->Add<VerySimpleObjectPool>();
  pool->pooledObject = SceneObject::Create("coin", pool->object);
  auto first = pool->GetPooledObject(), second = pool->GetPooledObject(), third = pool->GetPooledObject();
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
