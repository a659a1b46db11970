#pragma once
#include "engine/physics/Solver.h"
#include "engine/physics/Targets.h"

namespace engine::physics {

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
  void StaticMoved(StaticSolid& solid);
  void ShapeChanged(Solid& solid);
  void TidyTree();  // optimises the tree for queries after many static colliders were added
  Targets targets;  // colliders for casts
  bool IsSpent() const { return used && getNumCollisionObjects() == 0; }  // a new world makes the next race reproducible

 private:
  void predictUnconstraintMotion(btScalar) override {}  // AddForces applies drag, and the rest isn't needed
  void solveConstraints(btContactSolverInfo& info) override;
  void integrateTransforms(btScalar dt) override;
  void updateActivationState(btScalar dt) override;
  void FilterContacts(float dt);  // before solving
  void RecordContacts();          // after solving
  void SweepAgainstStatic(MovingSolid& solid);
  void SweepAgainstMoving(MovingSolid& solid, MovingSolid& other);

  struct Swept {  // data for testing all pairs of bodies, compact in memory
    MovingSolid* solid;
    btVector3 center;  // centre of mass
    float mass, radius;
    bool MayStop(const Swept& other, float far) const;
  };
  std::vector<Swept> swept;
  struct Cut {
    MovingSolid* solid;
    btVector3 velocity;
  };
  std::vector<Cut> cut;  // bodies whose way was shortened in this step, and the velocities to restore afterwards
  bool used = false;
  int added = 0, quietSteps = 0;  // static colliders added since the tree was optimised; steps without new ones
};

}  // namespace engine::physics
