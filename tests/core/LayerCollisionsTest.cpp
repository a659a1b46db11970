#include <gtest/gtest.h>
#include "core/Layers.h"
#include "engine/physics/Solver.h"
using namespace Layers;

TEST(LayerCollisions, AreSymmetricAndAsListed) {
  struct Case {
    int a;
    int b;
    bool meet;
  };
  for (Case c : {Case{EnginePlayer, EngineRivalCar, true}, {EngineRivalCar, EngineRivalCar, true},
           {EngineCivilian, EngineSmashable, false}, {EngineCivilian, EngineCivilian, true}, {EngineGhost, EnginePlayer, false},
           {EngineGhost, EngineGround, true}, {EngineTrigger, EngineGhost, true}, {EngineTrigger, EngineCivilian, false},
           {Default, EngineDeath, true}, {Default, EnginePlayer, false}, {EngineSmashable, EngineInvisibleWall, false},
           {EngineWall, EngineWall, false}, {UI, UI, false}}) {
    const auto& masks = engine::Solver::Get().collisionMask;
    EXPECT_EQ(masks[c.a] >> c.b & 1, c.meet) << c.a << ' ' << c.b;
    EXPECT_EQ(masks[c.b] >> c.a & 1, c.meet) << c.b << ' ' << c.a;
  }
}
