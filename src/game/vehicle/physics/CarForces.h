#pragma once
#include <vector>
#include "engine/physics/RigidBody.h"

namespace KovraEngine {

// Grip forces of one wheel in one physics step. Rivals compute them in every other step only, and reuse them in between.
class CarForces {
 public:
  engine::Vector3 DragCompensation{0};  // what the drift has cost up to this wheel, see DriftHandling::AddDriftCost

  void Clear() { forces.clear(); }
  void AddForce(engine::Vector3 force) { forces.push_back(force); }
  void ApplyForces(engine::RigidBody& body, engine::Vector3 point) const {
    for (engine::Vector3 force : forces) body.AddForceAtPosition(force, point);
  }

 private:
  std::vector<engine::Vector3> forces;
};

}  // namespace KovraEngine
