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
  static constexpr float trafficReachFactor = 1.5f;  // reach of the shockwave for traffic cars, as a multiple of the radius
  static constexpr float racerReachFactor = 4;       // the same for racing cars
  float radius = 10;                                 // m
  float damage = 300;                                // % of the player's health; less with armour
  float lifespan = .2f;                              // s for which the explosion causes damage

  void Shockwave();
  void Clear() {  // resets the explosion before it is used again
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
