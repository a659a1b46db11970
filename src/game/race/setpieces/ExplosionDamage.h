#pragma once
#include "engine/core/Scene.h"

// The effect of an explosion on cars. The player's car takes half of the damage immediately, and the rest while it is near. The
// shockwave throws traffic cars away, and pushes racing cars.
class ExplosionDamage : public engine::Component {
 public:
  float radius = 10;     // m
  float damage = 300;    // in percent
  float lifespan = .2f;  // s

  void Shockwave();
  void Clear() {
    age = 0;
    lastHitTime = -1;
  }
  void EachFrame() override;
  void AtDisable() override { Clear(); }

 private:
  float age = 0;           // s
  float lastHitTime = -1;  // s of game time; -1: the player hasn't been near yet
};
