#pragma once
#include "engine/core/NotBuilt.h"
#include "engine/core/Scene.h"

// Keeps civilian cars on the road ahead of the player.
class CivilianTrafficManager : public engine::Component {
 public:
  int SpawnDensity = 0;                                // cars at a time
  float SpawnCountPerSecond = 0;
  void Initialize() { engine::NotBuilt("CivilianTrafficManager::Initialize"); }
  void Shutdown() { engine::NotBuilt("CivilianTrafficManager::Shutdown"); }
};
