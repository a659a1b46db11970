#pragma once
#include "game/race/effects/Explosion.h"

// Creates an explosion at the position of its object.
class ExplosionSpawner : public engine::Component {
 public:
  engine::Ref<Explosion> m_ExplosionTemplate;
  bool m_TriggerOnEnable = false;
  int m_Seed = 0;            // above 0: seed of the explosion's random numbers, so that those of the race stay as they are
  float m_Damage = 0;        // percent
  float m_DamageRadius = 0;  // m
  bool m_Shockwave = false;  // pushes cars; needs a damage radius
  bool m_Shake = true;
  void TriggerExplosion();
  void Declare(engine::Declaration& d) override;
  void AtEnable() override {
    if (m_TriggerOnEnable) TriggerExplosion();
  }
};
