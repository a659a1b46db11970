#pragma once
#include "engine/core/EnumNames.h"
#include "engine/core/Transform.h"

namespace KovraEngine {

// For a trigger volume: when the player enters it for the first time, the level's BlackHawkOld, a helicopter just for show, fires a
// missile at targetTransform.
class BlackhawkMissileEventTrigger : public engine::Component {
 public:
  // Where the missile starts: at the helicopter, just above the camera, above the target, or at originTransform.
  ENUM_IN_CLASS(MISSILE_ORIGIN, blackhawk, behindCamera, aboveTargetPoint, transform)
  engine::Ref<engine::Transform> targetTransform;
  float missileSpeed = 75;  // m/s
  void Declare(engine::Declaration& d) override;
  void AtTriggerEnter(engine::Ref<engine::Collider> other) override;

  // ---- not used by levels yet: other origins than the helicopter
  MISSILE_ORIGIN missileOrigin = MISSILE_ORIGIN::blackhawk;
  float missileOriginHeight = 50;                  // m above the target, for aboveTargetPoint
  engine::Ref<engine::Transform> originTransform;  // start of the missile for MISSILE_ORIGIN::transform

 private:
  void MoveToOrigin(engine::Transform& missile) const;
  bool _didtrigger = false;  // true once the player has entered the volume
};

}  // namespace KovraEngine
