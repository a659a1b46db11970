#pragma once
#include <btBulletDynamicsCommon.h>
#include <algorithm>
#include <cstdint>
#include <memory>
#include <unordered_map>
#include <vector>
#include "engine/physics/Contact.h"
#include "engine/physics/HingeJoint.h"
#include "engine/physics/PhysicsQueries.h"

// The internals of the physics layer, between its components and the solver library. Only for source files of this folder.
namespace engine::physics {

class SolverWorld;

// Returns false and logs an error if a value is NaN or infinite. what: how the log names it.
bool CheckFinite(bool isFinite, const char* what, const Object* context);
inline bool CheckFinite(Vector3 value, const char* what, const Object* context) {
  return CheckFinite(IsFinite(value), what, context);
}

inline btVector3 ToBt(Vector3 v) { return {v.x, v.y, v.z}; }
inline btQuaternion ToBt(Quaternion q) { return {q.x, q.y, q.z, q.w}; }
inline Vector3 FromBt(const btVector3& v) { return {v.x(), v.y(), v.z()}; }
inline Quaternion FromBt(const btQuaternion& q) { return {q.w(), q.x(), q.y(), q.z()}; }

// Moves the hinge's frame on a body by an offset, to keep the hinge in place when the body's centre of mass has moved.
void MoveHinge(btTypedConstraint& hinge, const btRigidBody& body, const btVector3& offset);

struct MovingSolid;

// An object of the solver library: a body with all its colliders, or a single static collider. `child` is the index of a collider
// in it.
struct Solid {
  btCollisionObject& object;
  MovingSolid* const moving;         // null: static
  std::vector<Collider*> colliders;  // of a body: in the order of its compound's children
  uint32_t layers = 0;               // bit mask: layers of its colliders
  uint32_t collisionMask = 0;        // bit mask: layers that these collide with
  bool hasTrigger = false;

  static Solid& Of(const btCollisionObject* object) { return *static_cast<Solid*>(object->getUserPointer()); }
  static Solid& Of(const btBroadphaseProxy* proxy) { return Of(static_cast<btCollisionObject*>(proxy->m_clientObject)); }
  Collider& ColliderAt(int child) const { return *colliders[moving ? child : 0]; }
  int IndexOf(const Collider& collider) const {
    return int(std::find(colliders.begin(), colliders.end(), &collider) - colliders.begin());
  }
  const btCollisionShape& ShapeOf(int child) const;
  btVector3 VelocityAt(const btVector3& point) const;  // both in world coordinates
  btTransform TransformOf(int child) const;            // in world coordinates
  void UpdateLayers();                                 // updates the masks, since layers may have changed
  bool MayCollide(const Solid& other) const;
};

struct StaticSolid : Solid {  // a collider without a body
  btCollisionObject staticObject;
  StaticSolid(Collider& collider, const btTransform& transform);
};

struct Pose {
  Vector3 position{0};
  Quaternion rotation{1, 0, 0, 0};
  bool operator==(const Pose&) const = default;
};

// The solver's part of a RigidBody.
struct MovingSolid : Solid {
  static constexpr float MaxSpeed = 10000;  // m/s; only errors lead to higher speeds

  explicit MovingSolid(RigidBody& body);
  void ReadPose();                 // reads the pose from the library
  void SetPose(const Pose& pose);  // moves the body there
  void ReadTransform();            // applies a change of the Transform
  void WriteTransform(const Pose& pose);
  bool IsTransformUnchanged() const;  // since the last WriteTransform
  // converts a pose that was set relative to the body as shown, which may lag behind its actual pose
  Pose FromShown(const Pose& pose) const;
  void ListenForMoves();                                            // requests a notification of the next moves of its colliders
  void Configure();                                                 // applies the body's settings
  void SetChildTransform(int child, const btTransform& transform);  // in the object's own space
  void MoveCenterOfMass(Vector3 to);
  void UpdateMass();
  bool IsInterpolated() const;  // itself or a body above it, so that a loose door is shown together with its car
  bool CanBeSwept() const { return core && IsDynamic() && body.DetectsCollisions(); }
  void AddForces(float dt);
  void ClearForces();                                                         // drops those accumulated since the last step
  void CorrectVelocities();                                                   // after the contacts were solved
  bool IsDynamic() const { return !body.IsKinematic() && !body.IsFrozen(); }  // reacts to forces and collisions

  RigidBody& body;
  btCompoundShape shape;
  btRigidBody rigidBody;
  std::vector<btTransform> childTransforms;  // poses of the colliders, in the object's own space
  bool isEnabled = false;                    // the component is enabled
  bool isInWorld = false;
  bool isQueued = false;    // in the solver's list of changes
  bool isSettled = false;   // asleep, and its Transform is up to date
  Vector3 centerOfMass{0};  // in the object's own space
  bool isCenterOfMassSet = false;
  bool isMassStale = true;
  // These four accumulate since the last step.
  Vector3 acceleration{0};
  Vector3 velocityChange{0};
  Vector3 angularAcceleration{0};
  Vector3 angularVelocityChange{0};
  Pose previousPose;                  // of the object before the last step
  Pose currentPose;                   // after it
  Pose writtenPose;                   // last written to the Transform
  Pose shownPose;                     // the same, as read back from it
  uint32_t shownVersion = 0;          // version of the Transform at that time
  btVector3 velocityBefore{0, 0, 0};  // before contacts were solved
  btVector3 angularVelocityBefore{0, 0, 0};

  // For sweeps: see Sweeps.cpp
  std::unique_ptr<btConvexShape> core;  // its largest collider, slightly shrunk
  Collider* coreCollider = nullptr;
  btTransform coreTransform;  // relative to the centre of mass
  btVector3 coreCenter;       // centre of the core, in its own space
  float radius = 0;           // m, around the centre of mass
  btVector3 motion;           // m, in this step
  int heldSteps = 0;          // successive steps in which non-dynamic obstacles shortened its motion
  int blockedSteps = 0;       // successive steps in which a dynamic body did so
  bool isBlocked = false;     // a dynamic body has shortened its motion in this step
};

// A contact between an object and another collider, of which the object is notified.
struct Touch {
  Ref<SceneObject> receiver;
  Ref<Collider> other;
  bool isTrigger;
  bool hasBegun = false;    // the object was notified
  bool isTouching = false;  // in this step
  int missedSteps = 0;      // steps in a row without a touch
  Ref<Collider> own;
  Ref<RigidBody> otherBody;
  std::vector<ContactPoint> points;
  Vector3 relativeVelocity{0};
};

// Runs a step for all bodies and colliders: applies pending changes (ApplyChanges) and forces, lets the library find contacts,
// which SolverWorld filters, solves and records (Record), and writes the transforms (WriteTransforms). After the step, objects are
// notified of their contacts (Dispatch).
class Solver {
 public:
  static Solver& Get();

  SolverWorld& World();
  const std::vector<MovingSolid*>& Bodies() const { return bodies; }
  MovingSolid* BodyOf(const SceneObject* object) const;  // the nearest one, on the object or an ancestor
  MovingSolid* ParentBody(const SceneObject& object) const { return BodyOf(object.Parent().Get()); }
  void ApplyChanges() {  // applies everything that was added, moved or changed since the last call
    if (!changedColliders.empty() || !changedBodies.empty() || !changedJoints.empty()) ApplyQueuedChanges();
  }
  void Step();
  enum class Viewer { Step, Frame };  // a step doesn't need the transforms of debris
  // writes the transforms; fraction: 0 shows the poses before the last step, 1 those after it
  void WriteTransforms(Viewer viewer, float fraction = 1);

  void Add(RigidBody& body);
  void Remove(RigidBody& body);
  void Remove(HingeJoint& joint);
  void Remove(Collider& collider);
  void MarkChanged(HingeJoint& joint);  // queues a new or changed object for ApplyChanges
  void MarkChanged(Collider& collider);
  void MarkChanged(MovingSolid& solid);

  static bool CanCollide(const Collider& a, const Collider& b);  // depends on their layers, and on IgnoreCollision
  static bool IsDynamic(const Collider& collider);               // belongs to a dynamic body
  void Record(Collider& a, Collider& b, const btManifoldPoint& point, bool isTrigger);
  void Dispatch();  // notifies objects of the contacts in the last step

  uint32_t collisionMask[32];  // for each layer, a mask of the layers that it collides with

 private:
  Solver();
  ~Solver();
  void ApplyQueuedChanges();
  void ApplyChanges(Collider& collider);
  void ApplyChanges(HingeJoint& joint);
  void RemoveHinge(HingeJoint& joint);
  void Attach(Collider& collider, MovingSolid* to, const btTransform& transform);
  void Detach(Collider& collider);
  Touch& FindOrAddTouch(SceneObject& receiver, Collider& other, bool isTrigger);
  template <auto Callback> void Notify(const Touch& touch, const auto& argument);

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
  std::vector<Touch> touches;
  std::vector<Ref<Component>> listeners;
  bool isWriting = false;  // the solver itself is writing transforms
};

}  // namespace engine::physics

namespace engine {
using namespace physics;
}  // namespace engine
