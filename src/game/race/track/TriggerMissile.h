#pragma once
#include <vector>
#include "game/race/track/Triggers.h"

namespace KovraEngine {
class BlackHawk;
class BlackHawkMissile;
namespace Gameplay {
class FormationAttackTargetMarker;
}
}  // namespace KovraEngine

// Fires a missile at a position, or at the road ahead of the player. Triggers its list when the missile explodes.
class TriggerMissile : public Triggerer {
 public:
  engine::Ref<KovraEngine::BlackHawkMissile> m_MissileTemplate;
  engine::Ref<KovraEngine::Gameplay::FormationAttackTargetMarker> m_MarkerTemplate;  // shown on the road at the target
  engine::Ref<engine::Transform> m_Destination;                                      // null: ahead of the player
  float m_LeadDistance = 50;                                                         // m ahead
  float m_TravelDuration = 2;  // s; 0: as long as the player takes to get there
  float m_Damage = 10;         // % of a car's health
  float m_DamageRadius = 10;   // m

  void Trigger() override;
  void Reset() override;
  void Declare(engine::Declaration& d) override;

  // ---- not used by levels yet
  engine::Ref<engine::Transform> m_Origin;  // null: behind the camera
  bool m_AllowSpawnFromChopper = false;     // if there is no origin, the level's helicopter fires the missile
  bool m_SpawnExplosion = true;

 private:
  using Missile = engine::Ref<KovraEngine::BlackHawkMissile>;
  struct Shot {
    Missile missile;
    engine::Ref<KovraEngine::Gameplay::FormationAttackTargetMarker> marker;
  };
  bool TryGetDestination(engine::Vector3& target) const;                       // false if there is no road to hit
  bool TryGetOrigin(engine::Vector3& origin, engine::Vector3& forward) const;  // false without a camera, behind which it starts
  Missile LaunchFromChopper(KovraEngine::BlackHawk& chopper, engine::Vector3 target) const;
  Missile LaunchFromOrigin(engine::Vector3 target) const;
  void OnMissileExploded(Missile missile, engine::Vector3 position);
  std::vector<Shot> mShots;  // missiles in flight
};
