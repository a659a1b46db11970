#pragma once
#include "game/race/effects/Explosion.h"

// Sets off an explosion where it stands.
class ExplosionSpawner : public engine::Component {
 public:
  engine::Ref<Explosion> m_ExplosionTemplate;
  bool m_TriggerOnEnable = false;
  int m_Seed = 0;                          // above 0: it looks the same each time
  float m_Damage = 0, m_DamageRadius = 0;  // of 100; m
  bool m_Shockwave = false, m_Shake = true;
  void TriggerExplosion();
  void Declare(engine::Declaration& d) override;
  void AtEnable() override {
    if (m_TriggerOnEnable) TriggerExplosion();
  }
};
