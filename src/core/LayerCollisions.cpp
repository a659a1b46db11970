#include "core/Layers.h"
#include "engine/core/Frame.h"
#include "engine/physics/PhysicsQueries.h"

// Defines which layers collide with each other. Raycasts use masks of their own.
static const engine::AtStartup setCollisions([] {
  using namespace LayerMasks;
  constexpr int cars = EnginePlayer | EngineRivalCar | Vehicle;
  constexpr int solid = EngineWall | EngineGround;
  constexpr int triggers = EngineCollectable | EngineDeath | EngineJump | EngineTrigger;

  struct Rule {  // applies in both directions, so a pair of layers is listed once
    int layers;
    int collideWith;
  };
  constexpr Rule rules[] = {
      {cars, cars | solid | EngineInvisibleWall},
      {EngineCivilian, cars | solid | EngineInvisibleWall | EngineCivilian},
      {EngineSmashable, cars | solid | EngineSmashable},
      {EngineGhost, solid | EngineInvisibleWall},
      {IgnoreRaycasts, cars | EngineCivilian | EngineGhost},  // ground beyond the road's walls, on which flying cars can land
      {triggers, cars | EngineGhost},
      {Default, solid | Default | EngineDeath},
  };

  std::array<int, 32> collidesWith{};  // by layer
  for (const Rule& rule : rules)
    for (int layer = 0; layer < int(collidesWith.size()); ++layer)
      if (rule.layers & 1 << layer) collidesWith[layer] = rule.collideWith;
  engine::Physics::SetCollisions(collidesWith);
});
