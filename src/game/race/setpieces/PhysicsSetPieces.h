#pragma once
#include "core/RandomNorv.h"
#include "game/race/setpieces/TriggerableSetPiece.h"

namespace engine {
class RigidBody;
}

namespace KovraEngine {

// Lets go of all PhysicsActivatables below it: what it is made of needs nothing more.
class TriggerablePhysicsEvent : public TriggerableSetPiece {};

// A wall of bodies that an explosion blows apart.
class TutorialTruckWallSmash : public TriggerableSetPiece {
 public:
  std::vector<engine::Ref<engine::RigidBody>> m_RigidBodies;
  engine::Ref<engine::Transform> m_ForceOrigin;
  FloatRange m_ForceOnTrigger{0, 0};                        // drawn anew for each body
  float m_ForceRadius = 10, m_ForceUpModifier = 2;          // m
  float m_MaxVelocityMagnitude = 10, m_MaxYMagnitude = 10;  // m/s; the second upwards; the first 0: no limits

  void Declare(engine::Declaration& d) override;
  void AtFirstFrame() override;
  void EachStep() override;

 protected:
  void OnTrigger() override;
  void OnReset() override;

 private:
  struct RigidBodyState {
    engine::Ref<engine::RigidBody> body;
    engine::Vector3 position;  // and this, below the wall's own parent: it may be brought to its place later
    engine::Quaternion rotation;
  };
  std::vector<RigidBodyState> mRigidBodyOriginalStates;  // of all that are still there
};

}  // namespace KovraEngine
