#pragma once
#include "engine/physics/Solver.h"

namespace engine::physics {

// Moves the hinge's frame on a body by an offset, to keep the hinge in place when the body's centre of mass has moved.
void MoveHinge(btTypedConstraint& hinge, const btRigidBody& body, const btVector3& offset);

}  // namespace engine::physics
