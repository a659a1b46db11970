/*
 * Gives other code its view of one traffic car: its id, motion, crash state and rigid body, and a
 * call to send it flying. Each method passes its own name to engine::NotBuilt.
 */
#pragma once
#include "engine/core/NotBuilt.h"
#include "engine/physics/RigidBody.h"

namespace KovraEngine {

// A car of the traffic.
class CivilianCar : public engine::Component {
 public:
  int Id() const { return engine::NotBuilt("CivilianCar::Id"); }
  engine::Vector3 Velocity() const { return engine::NotBuilt("CivilianCar::Velocity"); }         // m/s
  bool IsCrashed() const { return engine::NotBuilt("CivilianCar::IsCrashed"); }
  engine::Ref<engine::RigidBody> RB() const { return engine::NotBuilt("CivilianCar::RB"); }
  void SendFlyingB(engine::Vector3, float) { engine::NotBuilt("CivilianCar::SendFlyingB"); }
};

}  // namespace KovraEngine
