#pragma once
#include <array>
#include <memory>
#include <unordered_map>
#include <vector>
#include "engine/physics/ContactNotifier.h"
#include "engine/physics/HingeJoint.h"
#include "engine/physics/MovingSolid.h"
#include "engine/physics/PhysicsQueries.h"

// The centre of the physics layer, between its components and Bullet, the library that simulates them. Only for source files of
// this folder.
namespace engine::physics {

class SolverWorld;

// Has all enabled bodies, colliders and hinges. Their changes are queued, and applied together before the next step or query.
// SolverHinges.cpp has the functions for hinges.
class Solver {
 public:
  static Solver& Get();
  SolverWorld& World();

  // ---- simulation
  void Step();
  ContactNotifier contacts;           // is filled by the step
  enum class Viewer { Step, Frame };  // who reads the transforms next: the code of a physics step, or the drawing of a frame
  // Moves the scene objects to their bodies' poses. viewer: Step leaves out debris. fraction: from 0, the pose before the last
  // step, to 1, the pose after it
  void WriteTransforms(Viewer viewer, float fraction = 1);

  // ---- bodies. The RigidBody is the component, its MovingSolid the part that Bullet simulates.
  const std::vector<MovingSolid*>& MovingSolids() const { return movingSolids; }
  MovingSolid* SolidOf(const SceneObject* object) const;  // the nearest one, on the object or an ancestor
  MovingSolid* ParentSolid(const SceneObject& object) const { return SolidOf(object.Parent().Get()); }

  // ---- changes
  // Bodies are added by Add, colliders and hinges by their first MarkChanged. ApplyChanges applies everything since its last call.
  void Add(RigidBody& body);
  void Remove(RigidBody& body);
  void Remove(Collider& collider);
  void Remove(HingeJoint& joint);
  void MarkChanged(MovingSolid& solid);
  void MarkChanged(Collider& collider);
  void MarkChanged(HingeJoint& joint);
  void ApplyChanges() {
    const bool hasChanges = !changedSolids.empty() || !changedColliders.empty() || !changedJoints.empty();
    if (hasChanges) ApplyQueuedChanges();
  }

  // ---- which colliders collide
  std::array<uint32_t, 32> collisionMasks;  // for each layer, a mask of the layers that it collides with
  uint32_t CollisionMask(int layer) const { return collisionMasks[size_t(layer & 31)]; }
  static bool CanCollide(const Collider& a, const Collider& b);  // depends on their layers, and on IgnoreCollision
  static bool IsDynamic(const Collider& collider);               // belongs to a dynamic body

 private:
  Solver();
  ~Solver();

  // ---- applying changes
  void ApplyQueuedChanges();
  void Apply(Collider& collider);
  void ReplaceShape(Collider& collider, const ShapeNeeds& needs);
  void MoveCollider(Collider& collider, const btTransform& transform);
  void Attach(Collider& collider, MovingSolid* owner, const btTransform& transform);
  void Detach(Collider& collider);
  void ReleaseHinges(MovingSolid& solid);
  void ReleaseColliders(MovingSolid& solid);

  // ---- hinges
  void Apply(HingeJoint& joint);
  void RemoveHinge(HingeJoint& joint);
  bool HasBodies(const HingeJoint& joint) const;  // true if both of its bodies are enabled
  void QueueWaitingJoints();                      // queues joints whose bodies are enabled by now

  // The lists of changed objects contain each object only once.
  template <class T> static void Enqueue(std::vector<T*>& list, T& changed) {
    if (!changed.isQueued) list.push_back(&changed);
    changed.isQueued = true;
  }
  template <class T> static void Dequeue(std::vector<T*>& list, T& removed) {
    if (removed.isQueued) std::erase(list, &removed);
    removed.isQueued = false;
  }

  std::unique_ptr<SolverWorld> world;  // created by World(); exists while any body or collider is in it
  std::vector<MovingSolid*> movingSolids;
  std::unordered_map<const SceneObject*, MovingSolid*> solidsByObject;

  std::vector<MovingSolid*> changedSolids;
  std::vector<Collider*> changedColliders;
  std::vector<HingeJoint*> changedJoints;
  std::vector<HingeJoint*> waitingJoints;  // enabled joints that wait until both of their bodies are enabled
  bool isWriting = false;                  // WriteTransforms is running
};

}  // namespace engine::physics

namespace engine {
using namespace physics;  // the source files of this folder's components include this header, and use these names
}  // namespace engine
