#pragma once
#include "core/Layers.h"

// Layers that are looked up by name at each call. Use Layers, which has the same numbers as constants.
struct Layers_Unoptimized {
  // ---- not called by the game yet
#define LAYER(name) \
  static int name() { return Layers::NumberOf(#name); }
  LAYER(Default)
  LAYER(EnginePlayer)
  LAYER(EngineWall)
  LAYER(EngineGround)
  LAYER(EngineAIAvoid)
  LAYER(EngineAIWall)
  LAYER(EngineCollectable)
  LAYER(EngineSmashable)
  LAYER(EngineCivilian)
  LAYER(EngineRivalCar)
  LAYER(EngineInvisibleWall)
  LAYER(EngineDeath)
  LAYER(EngineGhost)
  LAYER(EngineJump)
  LAYER(Garage_Alt)
  LAYER(Garage)
  LAYER(RTT)
  LAYER(Vehicle)
#undef LAYER
};
