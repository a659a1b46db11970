#pragma once
#include <vector>
#include "engine/physics/RigidBody.h"

namespace KovraEngine {

// Record of the grip forces of one wheel in one physics step. Most rivals compute these forces in every other step only. In the
// steps between, DriftHandling applies the recorded forces again.
class CarForces {
 public:
  engine::Vector3 DragCompensation{0};  // cost of the drift at this wheel and the previous wheels, see DriftHandling::AddDriftCost

  void Clear() { forces.clear(); }
  void AddForce(engine::Vector3 force) { forces.push_back(force); }  // records the force without applying it
  void ApplyForces(engine::RigidBody& body, engine::Vector3 point) const {
    for (engine::Vector3 force : forces) body.AddForceAtPosition(force, point);
  }

 private:
  std::vector<engine::Vector3> forces;  // kN
};

}  // namespace KovraEngine
