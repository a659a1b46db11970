#include "core/Layers.h"
#include "engine/core/Frame.h"
#include "engine/physics/PhysicsQueries.h"

// Defines which layers collide with each other; it is enough that one of two layers lists the other. Raycasts use their own masks.
static const engine::AtStartup setCollisions([] {
  using namespace LayerMasks;
  constexpr int solid = EngineWall | EngineGround, cars = EnginePlayer | EngineRivalCar | Vehicle;
  std::array<int, 32> collidesWith{};
  for (int car : {Layers::EnginePlayer, Layers::EngineRivalCar, Layers::Vehicle})
    collidesWith[car] = cars | solid | EngineSmashable | EngineCivilian | EngineInvisibleWall;
  collidesWith[Layers::EngineCivilian] = cars | solid | EngineCivilian | EngineInvisibleWall;
  collidesWith[Layers::EngineSmashable] = cars | solid | EngineSmashable;
  collidesWith[Layers::EngineGhost] = solid | EngineInvisibleWall;
  collidesWith[Layers::IgnoreRaycasts] = cars | EngineCivilian | EngineGhost;  // the land beyond the walls
  for (int trigger : {Layers::EngineCollectable, Layers::EngineDeath, Layers::EngineJump, Layers::EngineTrigger})
    collidesWith[trigger] = cars | EngineGhost;
  collidesWith[Layers::Default] = Default | solid | EngineDeath;
  engine::Physics::SetCollisions(collidesWith);
});
