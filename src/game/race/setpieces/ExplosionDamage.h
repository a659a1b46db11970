#pragma once
#include <optional>
#include "engine/core/Scene.h"

namespace KovraEngine {
class DriftCar;
}

// The effect of an explosion on cars. The player's car takes half of the damage immediately, and the rest while it is near. The
// shockwave throws traffic cars away, and pushes racing cars.
class ExplosionDamage : public engine::Component {
 public:
  float radius = 10;     // m
  float damage = 300;    // in percent
  float lifespan = .2f;  // s for which it causes damage

  void Shockwave();  // reaches 1.5 times the radius for traffic, and 4 times the radius for racing cars
  void Clear() {     // resets the explosion before it is used again
    age = 0;
    lastHitTime.reset();
  }
  void EachFrame() override;
  void AtDisable() override { Clear(); }

 private:
  void DamagePlayer(KovraEngine::DriftCar& player);
  float age = 0;                     // s
  std::optional<float> lastHitTime;  // s of game time; empty: the player hasn't been near yet
};
