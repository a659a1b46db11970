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

// The library's world, with the layer's own rules for who touches whom, how, and how far a fast body gets in a step.
class SolverWorld final : public SolverParts, public btDiscreteDynamicsWorld {
 public:
  SolverWorld();
  void AddStill(StillSolid& solid);
  void AddMoving(MovingSolid& solid);
  void RemoveSolid(Solid& solid);
  void StillMoved(StillSolid& solid);
  void ShapeChanged(Solid& solid);
  void TidyTree();                                                        // queries get faster once what was loaded is put in order
  Targets targets;                                                        // of casts
  bool IsSpent() const { return used && getNumCollisionObjects() == 0; }  // a new one gives the same race again

 private:
  void predictUnconstraintMotion(btScalar) override {}  // bodies have drag of their own, and nobody asks for the rest
  void solveConstraints(btContactSolverInfo& info) override;
  void integrateTransforms(btScalar dt) override;
  void updateActivationState(btScalar dt) override;
  void FilterContacts(float dt);  // before they are solved
  void RecordContacts();          // after
  void SweepAgainstStill(MovingSolid& solid);
  void SweepAgainstMoving(MovingSolid& solid, MovingSolid& other);

  struct Swept {  // what is asked of every pair of bodies, side by side in memory
    MovingSolid* solid;
    btVector3 center;  // of mass
    float mass, radius;
    bool MayStop(const Swept& other, float far) const;
  };
  std::vector<Swept> swept;
  struct Cut {
    MovingSolid* solid;
    btVector3 velocity;
  };
  std::vector<Cut> cut;  // held back in this step, and what they get back after it
  bool used = false;
  int added = 0, quietSteps = 0;  // still colliders since the tree was last in order; steps without
};

}  // namespace engine::physics
