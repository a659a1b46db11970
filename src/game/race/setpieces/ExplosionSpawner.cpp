#include "game/race/setpieces/ExplosionSpawner.h"
#include <optional>
#include "engine/core/Declaration.h"
#include "engine/core/Random.h"
#include "engine/core/Register.h"
#include "game/race/setpieces/PyrotechnicsManager.h"

REGISTER(ExplosionSpawner);

namespace {

// While an instance exists, the race's shared random generator has a fixed seed. Afterwards, its previous state is restored, so
// that an explosion beside the road can't change the course of the race.
struct FixedRandomSeed {
  engine::RandomGenerator& generator = engine::Random::Shared();
  engine::RandomGenerator::State previousState = generator.GetState();
  explicit FixedRandomSeed(int seed) { generator.Seed(seed); }
  ~FixedRandomSeed() { generator.SetState(previousState); }
};

}  // namespace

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
  std::optional<FixedRandomSeed> fixedSeed;
  if (m_Seed > 0) fixedSeed.emplace(m_Seed);
  // With a lifespan of 0, the explosion causes damage for .8 s, see ExplosionData.
  PyrotechnicsManager::Instance()->CreateExplosion(m_ExplosionTemplate, engine::PositionOf(*this),
      {.Damage = m_Damage, .DamageRadius = m_DamageRadius, .Shockwave = m_Shockwave, .Shake = m_Shake, .Lifespan = 0});
}
