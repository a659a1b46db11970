#pragma once
#include "engine/core/Scene.h"

class PooledManagerBase;

// Base of cars and track pieces.
class PooledObject : public engine::Component {
 public:
  virtual void Reset() {}  // restores the initial state, before the object is used again

  // ---- not called by the game yet: see PooledManager.h
  void SetContainerPool(engine::Ref<PooledManagerBase> pool) { _containerPool = pool; }
  void destruct();  // returns the object to its pool, or destroys it if it has none

 private:
  engine::Ref<PooledManagerBase> _containerPool;
};
