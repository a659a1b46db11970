/*
 * Keeps a projectile's settings from changing in flight, measures its progress in game time, and
 * reports its end once per spawn, through the same path for pooled and destroyed instances.
 */
#include "game/race/setpieces/FormationAttackProjectile.h"
#include <stdexcept>
#include <typeinfo>
#include "core/Timers.h"

namespace KovraEngine::Gameplay {

void FormationAttackProjectile::ThrowIfLaunched() const {
  if (!mLaunched) return;
  const std::string name = engine::ClassName(typeid(*this));
  throw std::logic_error(name + " has already launched. Parameters cannot be set after calling Launch()");
}

void FormationAttackProjectile::SetTravelDuration(float duration) {
  ThrowIfLaunched();
  mDuration = duration;
}

void FormationAttackProjectile::SetDamage(float amount, float radius) {
  ThrowIfLaunched();
  mDamage = amount;
  mDamageRadius = radius;
}

float FormationAttackProjectile::GetFlightProgress() const {
  if (mDuration <= 0) return 1;
  return engine::Clamp01((Timers::GameTime() - mLaunchTime) / mDuration);
}

void FormationAttackProjectile::OnPooledInstanceDespawned() {
  if (!mSpawned) return;
  // Both flags are cleared before the callbacks, so a despawn that one of them triggers ends at
  // the check above.
  mSpawned = mLaunched = false;
  OnDespawned();
  Despawned(this);
}

}  // namespace KovraEngine::Gameplay
