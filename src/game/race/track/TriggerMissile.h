#pragma once
#include <optional>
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
  engine::Ref<engine::Transform> m_Destination;                                      // null: m_LeadDistance ahead of the player
  float m_LeadDistance = 50;                                                         // m
  float m_TravelDuration = 2;  // s; 0: hits shortly before the player gets there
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
  using Marker = engine::Ref<KovraEngine::Gameplay::FormationAttackTargetMarker>;
  struct Shot {
    Missile missile;
    Marker marker;  // null without m_MarkerTemplate
  };
  struct Origin {
    engine::Vector3 position;
    engine::Vector3 forward;
  };

  std::optional<engine::Vector3> TryGetDestination() const;  // empty if there is no road to hit
  std::optional<Origin> TryGetOrigin() const;                // empty without a camera, behind which the missile starts
  float DamageAfter(float flightTime) const;
  Missile LaunchFromChopper(KovraEngine::BlackHawk& chopper, engine::Vector3 target) const;
  Missile LaunchFromOrigin(engine::Vector3 target) const;
  Marker CreateMarker(engine::Vector3 target) const;
  void OnMissileExploded(Missile missile, engine::Vector3 position);

  std::vector<Shot> mShots;  // missiles in flight
};
