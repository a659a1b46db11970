#pragma once
#include <cstdint>
#include <memory>
#include <unordered_map>
#include <vector>
#include "engine/physics/Contact.h"
#include "engine/physics/HingeJoint.h"
#include "engine/physics/PhysicsQueries.h"
#include "engine/physics/Solid.h"

// The centre of the physics layer, between its components and the solver library. Only for source files of this folder.
namespace engine::physics {

class SolverWorld;

// A contact of which an object is notified by AtContactBegin, AtTriggerEnter and so on.
struct ContactRecord {
  // The key of the record: there is one record for each combination of these three
  Ref<SceneObject> receiver;
  Ref<Collider> other;
  bool isTrigger;

  bool hasBegun = false;    // the object was notified
  bool isTouching = false;  // the colliders touch in this step
  int missedSteps = 0;      // steps in a row without a touch

  // Details for the callback
  Ref<Collider> own;
  Ref<RigidBody> otherBody;
  std::vector<ContactPoint> points;
  Vector3 relativeVelocity{0};
};

// Runs a step for all bodies and colliders: applies pending changes (ApplyChanges) and forces, lets the library find contacts,
// which SolverWorld filters, solves and records (Record), and writes the transforms (WriteTransforms). After the step, objects are
// notified of their contacts (Dispatch). SolverContacts.cpp has the functions for contacts, SolverHinges.cpp those for hinges.
class Solver {
 public:
  enum class Viewer { Step, Frame };  // who reads the transforms next: the code of a physics step, or the drawing of a frame

  static Solver& Get();

  SolverWorld& World();
  const std::vector<MovingSolid*>& Bodies() const { return bodies; }
  MovingSolid* BodyOf(const SceneObject* object) const;  // the nearest one, on the object or an ancestor
  MovingSolid* ParentBody(const SceneObject& object) const { return BodyOf(object.Parent().Get()); }
  void ApplyChanges() {  // applies everything that was added, moved or changed since the last call
    if (!changedColliders.empty() || !changedBodies.empty() || !changedJoints.empty()) ApplyQueue();
  }
  void Step();
  // Moves the scene objects to their bodies' poses. viewer: Step leaves out debris. fraction: from 0, the pose before the last
  // step, to 1, the pose after it
  void WriteTransforms(Viewer viewer, float fraction = 1);

  // Bodies are added by Add, colliders and joints by their first MarkChanged.
  void Add(RigidBody& body);
  void Remove(RigidBody& body);
  void Remove(HingeJoint& joint);
  void Remove(Collider& collider);
  void MarkChanged(HingeJoint& joint);  // queues a new or changed object for ApplyChanges
  void MarkChanged(Collider& collider);
  void MarkChanged(MovingSolid& solid);

  static bool CanCollide(const Collider& a, const Collider& b);  // depends on their layers, and on IgnoreCollision
  static bool IsDynamic(const Collider& collider);               // belongs to a dynamic body
  // Records a contact of the current step. The normal of `point` points from b to a.
  void Record(Collider& a, Collider& b, const btManifoldPoint& point, bool isTrigger);
  void Dispatch();  // notifies objects of the contacts in the last step

  uint32_t collisionMask[32];  // for each layer, a mask of the layers that it collides with

 private:
  Solver();
  ~Solver();
  void ApplyQueue();
  void Apply(Collider& collider);
  void RenewShape(Collider& collider, bool mustBeConvex);  // makes another shape if its settings or scale have changed
  void MoveCollider(Collider& collider, const btTransform& transform);
  void Apply(HingeJoint& joint);
  void RemoveHinge(HingeJoint& joint);
  bool HasBodies(const HingeJoint& joint) const;                                   // true if both of its bodies are enabled
  void QueueWaitingJoints();                                                       // queues joints whose bodies are enabled by now
  void Attach(Collider& collider, MovingSolid* to, const btTransform& transform);  // adds it to the world; to: null if it is static
  void Detach(Collider& collider);
  // A contact as one of the two objects sees it.
  struct ContactSide {
    Collider& own;
    Collider& other;
    float normalSign;  // 1 if the recorded normal points to the own collider; otherwise -1
  };
  ContactRecord& FindOrAddRecord(SceneObject& receiver, Collider& other, bool isTrigger);
  void RecordFor(SceneObject& receiver, const ContactSide& side, const btManifoldPoint& point, bool isTrigger);
  template <auto Callback> void Notify(const ContactRecord& record, const auto& argument);

  // The lists of changed objects contain each object only once.
  template <class T> static void Enqueue(std::vector<T*>& list, T& changed) {
    if (!changed.isQueued) list.push_back(&changed);
    changed.isQueued = true;
  }
  template <class T> static void Dequeue(std::vector<T*>& list, T& removed) {
    if (removed.isQueued) std::erase(list, &removed);
    removed.isQueued = false;
  }

  std::unique_ptr<SolverWorld> world;
  std::vector<MovingSolid*> bodies;
  std::vector<MovingSolid*> changedBodies;
  std::unordered_map<const SceneObject*, MovingSolid*> bodiesByObject;
  std::vector<Collider*> changedColliders;
  std::vector<HingeJoint*> changedJoints;
  std::vector<HingeJoint*> waitingJoints;  // enabled joints that wait until both of their bodies are enabled
  std::vector<ContactRecord> contacts;
  std::vector<Ref<Component>> listeners;  // the components that Notify is calling; a member only to reuse its memory
  bool isWriting = false;                 // the solver itself is writing transforms
};

}  // namespace engine::physics

namespace engine {
using namespace physics;  // the source files of this folder's components include this header, and use these names
}  // namespace engine
