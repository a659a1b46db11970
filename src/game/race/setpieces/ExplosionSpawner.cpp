#include "game/race/setpieces/ExplosionSpawner.h"
#include "engine/core/Declaration.h"
#include "engine/core/Random.h"
#include "engine/core/Register.h"
#include "game/race/setpieces/PyrotechnicsManager.h"

REGISTER(ExplosionSpawner);

void ExplosionSpawner::Declare(engine::Declaration& d) {
  Component::Declare(d);
  OPTIONAL(m_ExplosionTemplate);
  FIELD(m_TriggerOnEnable);
  FIELD(m_Seed);
  FIELD(m_Damage);
  FIELD(m_DamageRadius);
  FIELD(m_Shockwave);
  FIELD(m_Shake);
  CALL(TriggerExplosion);
}

void ExplosionSpawner::TriggerExplosion() {
  if (!PyrotechnicsManager::IsInstantiated()) return;
  engine::RandomGenerator& generator = engine::Random::Shared();
  const engine::RandomGenerator::State previousState = generator.GetState();
  if (m_Seed > 0) generator.Seed(m_Seed);
  PyrotechnicsManager::Instance()->CreateExplosion(m_ExplosionTemplate, engine::PositionOf(*this),
      {.Damage = m_Damage, .DamageRadius = m_DamageRadius, .Shockwave = m_Shockwave, .Shake = m_Shake, .Lifespan = 0});
  if (m_Seed > 0) generator.SetState(previousState);
}
