#pragma once
#include "engine/core/Scene.h"

class PooledManagerBase;

// Base of cars and track pieces. A PooledManagerBase can use such objects again. The game doesn't do that yet: it creates them for
// each race.
class PooledObject : public engine::Component {
 public:
  virtual void Reset() {}  // restores the initial state

  // ---- not called by the game yet
  void SetContainerPool(engine::Ref<PooledManagerBase> pool) { _containerPool = pool; }
  void destruct();  // returns the object to its pool, or destroys it if it has none

 private:
  engine::Ref<PooledManagerBase> _containerPool;
};
