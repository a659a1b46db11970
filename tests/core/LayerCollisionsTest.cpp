#include <gtest/gtest.h>
#include "core/Layers.h"
#include "engine/physics/Solver.h"
using namespace Layers;

// See src/core/LayerCollisions.cpp.
TEST(LayerCollisions, AreSymmetricAndAsListed) {
  const std::pair<int, int> colliding[] = {
      {EnginePlayer, EngineRivalCar},
      {EngineRivalCar, EngineRivalCar},
      {EngineCivilian, EngineCivilian},
      {EngineGhost, EngineGround},
      {EngineTrigger, EngineGhost},
      {Default, EngineDeath},
  };
  const std::pair<int, int> separate[] = {
      {EngineCivilian, EngineSmashable},
      {EngineGhost, EnginePlayer},
      {EngineTrigger, EngineCivilian},
      {Default, EnginePlayer},
      {EngineSmashable, EngineInvisibleWall},
      {EngineWall, EngineWall},
      {UI, UI},
  };
  const auto collides = [](int layer, int other) {
    return engine::physics::HasLayer(engine::Solver::Get().CollisionMask(layer), other);
  };
  for (auto [a, b] : colliding) EXPECT_TRUE(collides(a, b) && collides(b, a)) << a << ' ' << b;
  for (auto [a, b] : separate) EXPECT_FALSE(collides(a, b) || collides(b, a)) << a << ' ' << b;
}
