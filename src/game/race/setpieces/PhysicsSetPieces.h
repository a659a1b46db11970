#pragma once
#include <vector>
#include "core/Ranges.h"
#include "game/race/setpieces/TriggerableSetPiece.h"

namespace engine {
class RigidBody;
}

namespace KovraEngine {

// Releases rigid bodies, such as a container that hangs on a crane. Each body has a PhysicsActivatable, a Triggerable that holds it
// in place. The base class triggers all Triggerables below its object, so there is nothing to add.
class TriggerablePhysicsEvent : public TriggerableSetPiece {};

// A wall of stones in the first races. When it is triggered, an invisible explosion blows it apart.
class TutorialTruckWallSmash : public TriggerableSetPiece {
 public:
  std::vector<engine::Ref<engine::RigidBody>> m_RigidBodies;  // the stones

  // ---- the explosion
  engine::Ref<engine::Transform> m_ForceOrigin;  // centre of the explosion; null: the position of this object
  FloatRange m_ForceOnTrigger{0, 0};             // impulse at the centre in t·m/s, drawn for each stone
  float m_ForceRadius = 10;                      // m from the centre at which the impulse has decreased to 0
  float m_ForceUpModifier = 2;                   // stones fly upwards as if the centre were this many m lower

  // ---- speed limits of the stones
  float m_MaxVelocityMagnitude = 10;  // m/s in any direction; 0 switches off both limits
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
    engine::Vector3 position;  // relative to the parent object, because the wall may be moved later
    engine::Quaternion rotation;
  };
  std::vector<RigidBodyState> mRigidBodyOriginalStates;  // the stones with their places in the wall
};

}  // namespace KovraEngine
