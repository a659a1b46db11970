#pragma once
#include <vector>
#include "game/race/setpieces/PyrotechnicsManager.h"
#include "game/race/track/Triggers.h"

// Damage and further effects of an explosion; only used if it is enabled.
struct ExplosionOverride {
  bool enabled = false;
  ExplosionData data;
  explicit operator bool() const { return enabled; }
};

// Creates an explosion. Not used by levels yet.
class TriggerExplosion : public Triggerable {
 public:
  engine::Ref<engine::Transform> m_OriginProxy;              // place of the explosion; null: this object's
  std::vector<engine::Ref<Explosion>> m_ExplosionTemplates;  // one is chosen at random
  float m_ExplosionScale = 1;                                // factor on the template's scale
  ExplosionOverride explosionOverride;                       // disabled: the explosion is only a visual effect

  void Trigger() override;
  void Reset() override;  // ends explosions that are still burning
  void Declare(engine::Declaration& d) override;

 private:
  void RememberScales();
  engine::Ref<Explosion> SpawnExplosion(engine::Ref<Explosion> prefab, engine::Vector3 position, engine::Vector3 up) const;
  std::vector<engine::Vector3> mScales;  // original scales of the templates
  std::vector<engine::Ref<Explosion>> mActiveExplosions;
};
