#pragma once
#include <vector>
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

struct CastHit;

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

  Targets targets;  // colliders for casts

 private:
  struct SweptBody {  // what MayStop needs of a body, copied into one array, since all pairs are tested
    MovingSolid* solid;
    btVector3 center;  // centre of mass
    float mass;
    float radius;
    // True if the other body may stop this body, which moves by `distance`.
    bool MayStop(const SweptBody& other, float distance) const;
  };
  struct ShortenedMotion {
    MovingSolid* solid;
    btVector3 fullVelocity;
  };

  // Overridden steps of the library's simulation. The first name is misspelt in the library, too.
  void predictUnconstraintMotion(btScalar) override {}  // AddForces applies drag, and the rest isn't needed
  void solveConstraints(btContactSolverInfo& info) override;
  void integrateTransforms(btScalar dt) override;
  void updateActivationState(btScalar dt) override;

  void PrepareContacts(float dt);  // called before contacts are solved
  bool PrepareContact(btManifoldPoint& point, const Solid& a, const Solid& b);
  void RecordContacts();  // called after contacts were solved

  // ---- continuous collision detection, in Sweeps.cpp
  void BeginSweeps(float dt);
  void SweepAll(float dt);
  void SweepAgainstStatic(MovingSolid& solid);
  void SweepAgainstMoving(MovingSolid& solid, MovingSolid& other);
  void StopAtEdge(MovingSolid& solid, const CastHit& hit);  // stops a body that hits an edge, where no contacts arise

  std::vector<SweptBody> sweptBodies;
  float maxSweptDistance = 0;  // distance in m that the fastest of these bodies moves in this step
  // Bodies that this step moves less far than their velocity demands, with the velocities to restore afterwards.
  std::vector<ShortenedMotion> shortenedMotions;
  bool wasUsed = false;
  int addedStatics = 0;     // static colliders added since the tree was optimized
  int stepsSinceAdded = 0;  // steps since the last of them was added
};

}  // namespace engine::physics
