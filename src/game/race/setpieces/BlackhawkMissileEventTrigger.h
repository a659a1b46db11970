#pragma once
#include "engine/core/EnumNames.h"
#include "engine/core/Transform.h"

namespace KovraEngine {

// For a trigger volume: when the player enters it, the level's BlackHawkOld fires one missile at a certain position.
class BlackhawkMissileEventTrigger : public engine::Component {
 public:
  ENUM_IN_CLASS(MISSILE_ORIGIN, blackhawk, behindCamera, aboveTargetPoint, transform)
  engine::Ref<engine::Transform> targetTransform;  // target of the missile
  float missileSpeed = 75;                         // m/s
  void Declare(engine::Declaration& d) override;
  void AtTriggerEnter(engine::Ref<engine::Collider> other) override;

  // ---- not used by levels yet: missiles that come from elsewhere
  MISSILE_ORIGIN missileOrigin = MISSILE_ORIGIN::blackhawk;
  float missileOriginHeight = 50;                  // height in m above the target at which the missile starts, for aboveTargetPoint
  engine::Ref<engine::Transform> originTransform;  // where the missile starts, for MISSILE_ORIGIN::transform

 private:
  void MoveToOrigin(engine::Transform& missile) const;  // according to missileOrigin
  bool _didtrigger = false;                             // fires only once
};

}  // namespace KovraEngine
