#pragma once
#include "engine/physics/Solver.h"
#include "engine/physics/Targets.h"

namespace engine::physics {

// The parts that the library's world needs. They are in a base class, so that they exist before that world.
struct SolverParts {
  SolverParts();
  btDefaultCollisionConfiguration configuration;
  btCollisionDispatcher dispatcher;
  btDbvtBroadphase broadphase;
  btSequentialImpulseConstraintSolver solver;
};

// The library's world, with our own rules for collision filters, surfaces and fast bodies.
class SolverWorld final : public SolverParts, public btDiscreteDynamicsWorld {
 public:
  SolverWorld();
  void AddStatic(StaticSolid& solid);
  void AddMoving(MovingSolid& solid);
  void RemoveSolid(Solid& solid);
  void StaticMoved(StaticSolid& solid);  // to be called after a static collider was moved
  void ShapeChanged(Solid& solid);       // to be called after colliders of a solid were added, removed or moved within it
  void OptimizeTree();                   // to be called in each step; makes queries faster after many static colliders were added
  // True if all objects were removed. The solver then makes a new world, so that the next race is reproducible.
  bool IsSpent() const { return wasUsed && getNumCollisionObjects() == 0; }

  Targets targets;  // all colliders, grouped for fast ray and shape casts

 private:
  // ---- parts of the library's simulation step that work differently here, in the order in which they run
  // AddForces applies drag, and nobody needs predicted poses. The name is misspelt in the library, too.
  void predictUnconstraintMotion(btScalar) override {}
  void solveConstraints(btContactSolverInfo& info) override;  // in SolverWorldContacts.cpp
  void integrateTransforms(btScalar dt) override;             // in Sweeps.cpp
  void updateActivationState(btScalar dt) override;

  bool wasUsed = false;
  int addedStatics = 0;     // static colliders added since the tree was optimized
  int stepsSinceAdded = 0;  // steps since the last of them was added
};

}  // namespace engine::physics
