/*
 * Asks the physics solver for the collision mask of one layer and looks up the other layer in it.
 * The first test shows that the answer is the same from both sides; the others rely on this and
 * ask about a pair in one direction only.
 */
#include <gtest/gtest.h>
#include "core/Layers.h"
#include "engine/physics/Solver.h"

static bool LayersCollide(int layer, int other) {
  return engine::physics::HasLayer(engine::Solver::Get().CollisionMask(layer), other);
}

TEST(LayerCollisions, AreMutual) {
  // Because b stays below a, each pair of different layers is compared once, 496 pairs in all. A
  // layer paired with itself would compare equal by definition.
  for (int a = 0; a < 32; ++a)
    for (int b = 0; b < a; ++b) EXPECT_EQ(LayersCollide(a, b), LayersCollide(b, a)) << "layers " << a << " and " << b;
}

TEST(LayerCollisions, CarsHitEachOtherButNotGhosts) {
  using namespace Layers;
  EXPECT_TRUE(LayersCollide(EnginePlayer, EngineRivalCar));
  // Naming a layer twice asks whether two objects on that same layer hit each other.
  EXPECT_TRUE(LayersCollide(EngineRivalCar, EngineRivalCar));
  EXPECT_TRUE(LayersCollide(EngineCivilian, EngineCivilian));
  EXPECT_FALSE(LayersCollide(EngineGhost, EnginePlayer));
  EXPECT_TRUE(LayersCollide(EngineGhost, EngineGround)) << "ghosts fall through the road";
}

TEST(LayerCollisions, LooseObjectsPassInvisibleWallsAndTraffic) {
  using namespace Layers;
  EXPECT_FALSE(LayersCollide(EngineSmashable, EngineInvisibleWall));
  EXPECT_FALSE(LayersCollide(EngineSmashable, EngineCivilian));
}

TEST(LayerCollisions, TriggersNoticeGhostsButNoTraffic) {
  using namespace Layers;
  EXPECT_TRUE(LayersCollide(EngineTrigger, EngineGhost));
  EXPECT_FALSE(LayersCollide(EngineTrigger, EngineCivilian));
}

TEST(LayerCollisions, DefaultObjectsHitNoCars) {
  using namespace Layers;
  EXPECT_TRUE(LayersCollide(Default, EngineDeath));
  EXPECT_FALSE(LayersCollide(Default, EnginePlayer));
}

TEST(LayerCollisions, WallsAndScreensDontCollideWithTheirOwnKind) {
  EXPECT_FALSE(LayersCollide(Layers::EngineWall, Layers::EngineWall));
  EXPECT_FALSE(LayersCollide(Layers::UI, Layers::UI));
}
