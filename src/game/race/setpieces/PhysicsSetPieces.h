#pragma once
#include <vector>
#include "core/Ranges.h"
#include "game/race/setpieces/TriggerableSetPiece.h"

namespace engine {
class RigidBody;
}

namespace KovraEngine {

// Releases all rigid bodies with a PhysicsActivatable in the objects below its own. The base class already does that, as it
// triggers everything there; this class exists so that templates can name it.
class TriggerablePhysicsEvent : public TriggerableSetPiece {};

// A wall of stones in the first races. When it is triggered, an invisible explosion blows it apart.
class TutorialTruckWallSmash : public TriggerableSetPiece {
 public:
  std::vector<engine::Ref<engine::RigidBody>> m_RigidBodies;  // the stones
  engine::Ref<engine::Transform> m_ForceOrigin;
  FloatRange m_ForceOnTrigger{0, 0};  // impulse, drawn for each stone
  float m_ForceRadius = 10;           // m
  float m_ForceUpModifier = 2;        // m by which the centre of the explosion is lowered, so that the stones fly upwards
  float m_MaxVelocityMagnitude = 10;  // m/s in any direction; 0 disables this limit and m_MaxYMagnitude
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
  void IgnoreCollisionsWithEarlierStones(const engine::RigidBody& stone) const;  // those already in mRigidBodyOriginalStates
  std::vector<RigidBodyState> mRigidBodyOriginalStates;                          // original position and rotation of each stone
};

}  // namespace KovraEngine
