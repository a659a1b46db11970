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
  collidesWith[Layers::EngineGhost] = solid | EngineInvisibleWall;  // passes through cars
  // This layer has the land beyond the walls, on which cars come down that have left the road.
  collidesWith[Layers::IgnoreRaycasts] = cars | EngineCivilian | EngineGhost;
  for (int trigger : {Layers::EngineCollectable, Layers::EngineDeath, Layers::EngineJump, Layers::EngineTrigger})
    collidesWith[trigger] = cars | EngineGhost;
  collidesWith[Layers::Default] = Default | solid | EngineDeath;
  engine::Physics::SetCollisions(collidesWith);
});
