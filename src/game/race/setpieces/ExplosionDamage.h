#pragma once
#include "engine/core/Scene.h"

// What an explosion does to cars: the player's suffers half of the damage at once and the rest for as long as it is near;
// its shockwave throws traffic about and pushes racers.
class ExplosionDamage : public engine::Component {
 public:
  float radius = 10;     // m
  float damage = 300;    // of 100
  float lifespan = .2f;  // s

  void Shockwave();
  void Clear() {
    age = 0;
    lastHit = -1;
  }
  void EachFrame() override;
  void AtDisable() override { Clear(); }

 private:
  float age = 0;       // s
  float lastHit = -1;  // s of game time; -1: the player wasn't near yet
};
