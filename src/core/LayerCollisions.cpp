#include "core/Layers.h"
#include "engine/physics/PhysicsQueries.h"

// Which layers' objects touch each other. Rays go by their own masks.
static const bool set = [] {
  using namespace LayerMasks;
  constexpr int solid = EngineWall | EngineGround, cars = EnginePlayer | EngineRivalCar | Vehicle;
  std::array<int, 32> meets{};
  for (int car : {Layers::EnginePlayer, Layers::EngineRivalCar, Layers::Vehicle})
    meets[car] = cars | solid | EngineSmashable | EngineCivilian | EngineInvisibleWall;
  meets[Layers::EngineCivilian] = cars | solid | EngineCivilian | EngineInvisibleWall;
  meets[Layers::EngineSmashable] = cars | solid | EngineSmashable;
  meets[Layers::EngineGhost] = solid | EngineInvisibleWall;
  meets[Layers::IgnoreRaycasts] = cars | EngineCivilian | EngineGhost;  // the land beyond the walls
  for (int trigger : {Layers::EngineCollectable, Layers::EngineDeath, Layers::EngineJump, Layers::EngineTrigger})
    meets[trigger] = cars | EngineGhost;
  meets[Layers::Default] = Default | solid | EngineDeath;
  engine::Physics::SetCollisions(meets);
  return true;
}();
