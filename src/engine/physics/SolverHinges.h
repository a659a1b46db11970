#pragma once
#include "engine/physics/Solver.h"

namespace engine::physics {

// Moves the hinge's frame on a body by an offset in the body's own coordinates, to keep the hinge in place when the body's centre
// of mass has moved. The other functions of SolverHinges.cpp belong to Solver.
void MoveHinge(btHingeConstraint& hinge, const btRigidBody& body, const btVector3& offset);

}  // namespace engine::physics
