#pragma once
#include "core/MonoSingleton.h"
#include "engine/core/NotBuilt.h"

// Effects that stand in the world for a while: explosions, splashes.
class EffectsManager : public MonoSingleton<EffectsManager> {
 public:
  void DespawnAll() { engine::NotBuilt("EffectsManager::DespawnAll"); }

 protected:
  void OnAwake() override {}
  void OnDestroyed() override {}
};
