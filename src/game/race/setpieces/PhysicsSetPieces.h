#pragma once
#include <vector>
#include "core/Ranges.h"
#include "game/race/setpieces/TriggerableSetPiece.h"

namespace engine {
class RigidBody;
}

namespace KovraEngine {

// Releases all rigid bodies below it that have a PhysicsActivatable. The base class already does that, as it triggers everything
// below it; this class only makes it usable for objects.
class TriggerablePhysicsEvent : public TriggerableSetPiece {};

// A wall of rigid bodies that an explosion blows apart.
class TutorialTruckWallSmash : public TriggerableSetPiece {
 public:
  std::vector<engine::Ref<engine::RigidBody>> m_RigidBodies;
  engine::Ref<engine::Transform> m_ForceOrigin;
  FloatRange m_ForceOnTrigger{0, 0};  // impulse, random for each body
  float m_ForceRadius = 10;           // m
  float m_ForceUpModifier = 2;        // m by which the centre of the explosion is lowered, so that the bodies fly upwards
  float m_MaxVelocityMagnitude = 10;  // m/s in any direction; 0: no limits at all
  float m_MaxYMagnitude = 10;         // m/s upwards

  void Declare(engine::Declaration& d) override;
  void AtFirstFrame() override;
  void EachStep() override;

 protected:
  void OnTrigger() override;
  void OnReset() override;

 private:
  struct RigidBodyState {
    engine::Ref<engine::RigidBody> body;
    engine::Vector3 position;  // position relative to the parent object, because the wall may be moved later
    engine::Quaternion rotation;
  };
  void IgnoreCollisionsWithEarlierStones(const engine::RigidBody& stone) const;
  std::vector<RigidBodyState> mRigidBodyOriginalStates;  // original position and rotation of each body
};

}  // namespace KovraEngine
