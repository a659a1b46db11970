// The pools that aren't for short-lived objects in a race: of managers, of elements of the interface, and of collections
#include "core/pooling/CollectionPools.h"
#include "core/pooling/PooledManagerBase.h"
#include "core/pooling/VerySimpleObjectPool.h"
#include "tests/engine/core/EventLog.h"
using namespace engine;

// ---- PooledManagerBase

struct PooledPiece : PooledObject {
  // Logs each call, so that a test can count how often an object is reset.
  void Reset() override { eventLog += "reset "; }
};

struct PooledManagerTest : testing::Test {
  world::CapturedLog log;
  const Ref<PooledManagerBase> manager = world::Make<PooledManagerBase>("manager");
  const Ref<PooledPiece> prefab = world::Make<PooledPiece>("piece");
  PooledManagerTest() { manager->container = SceneObject::Create("container", manager->object); }
};

TEST_F(PooledManagerTest, UsesAFreeObjectFirst) {
  // This object is in use and older than the next one, so the test shows that a free object is
  // preferred to the oldest.
  manager->createObj(prefab, /*startFree=*/false);
  const Ref<PooledPiece> free = manager->createObj(prefab, /*startFree=*/true);
  EXPECT_FALSE(free->object->IsActive());
  EXPECT_EQ(manager->GetObject<PooledPiece>(), free);
  EXPECT_TRUE(free->object->IsActive());
  EXPECT_EQ(TakeEventLog(), "reset reset ") << "Reset runs before and after the object leaves the list of free ones";
}

TEST_F(PooledManagerTest, OtherwiseReusesTheOldest) {
  const Ref<PooledPiece> oldest = manager->createObj(prefab, /*startFree=*/false);
  manager->createObj(prefab, /*startFree=*/false);
  // No object is free, so the one that has been in use for longest is taken from its user.
  EXPECT_EQ(manager->GetObject<PooledPiece>(), oldest);
  // The list of active objects runs from the oldest to the newest. Without the move to its end,
  // the next call would take the same object again.
  EXPECT_EQ(manager->ActiveObjects().back(), oldest) << "it should count as the newest now";
}

TEST_F(PooledManagerTest, FreesAnObjectOnlyOnce) {
  const Ref<PooledPiece> piece = manager->createObj(prefab, /*startFree=*/false);
  manager->FreeAll();
  // FreeAll has already put the piece among the free ones. A second entry would allow it to be
  // handed out to two users at once.
  manager->FreeObject(piece);
  EXPECT_EQ(manager->numAvailable(), 1);
}

TEST_F(PooledManagerTest, RemovesDestroyedObjects) {
  const Ref<PooledPiece> destroyed = manager->createObj(prefab, /*startFree=*/true);
  const Ref<PooledPiece> remaining = manager->createObj(prefab, /*startFree=*/true);
  destroyed->object->Destroy();
  // A caller has to expect null here even though another object is free: the call that meets the
  // destroyed entry drops it and returns nothing.
  EXPECT_FALSE(manager->GetObject<PooledPiece>()) << "the first call only removes the destroyed object";
  EXPECT_EQ(manager->GetObject<PooledPiece>(), remaining);
}

// ---- VerySimpleObjectPool

struct CoinPool : testing::Test {
  const Ref<VerySimpleObjectPool> pool = world::Make<VerySimpleObjectPool>();
  CoinPool() {
    pool->pooledObject = SceneObject::Create("coin", pool->object);
    // One copy is enough for the first request, so a second request at the same time depends on
    // willGrow.
    pool->pooledAmount = 1;
  }
};

TEST_F(CoinPool, GrowsIfItMay) {
  const Ref<SceneObject> first = pool->GetPooledObject(), second = pool->GetPooledObject();
  EXPECT_TRUE(first);
  EXPECT_TRUE(second);
  EXPECT_NE(first, second);
  EXPECT_FALSE(pool->pooledObject->IsActive()) << "the original is visible, too";
  pool->willGrow = false;
  // Both copies are still in use, and without growth the pool answers with null.
  EXPECT_FALSE(pool->GetPooledObject());
}

TEST_F(CoinPool, ReplacesDestroyedCopies) {
  pool->willGrow = false;
  // Destroys the only copy. Its replacement fills the same place, so it is allowed although the
  // pool may not grow.
  pool->GetPooledObject()->Destroy();
  EXPECT_TRUE(pool->GetPooledObject());
}

TEST_F(CoinPool, ReusesReleasedCopies) {
  const Ref<SceneObject> coin = pool->GetPooledObject();
  pool->ReleaseAllPooledObjects();
  // Getting the same object shows that a release keeps the copy and only marks it as available.
  EXPECT_EQ(pool->GetPooledObject(), coin);
}

// ---- CollectionPool

TEST(CollectionPools, ReuseTheMemoryOfReleasedCollections) {
  std::vector<int> list = ListPool<int>::Get();
  list.reserve(1000);
  ListPool<int>::Release(list);
  // The capacity may be larger than 1000, because reserve is free to allocate more than it is
  // asked for.
  EXPECT_GE(ListPool<int>::Get().capacity(), 1000u);
}
