#pragma once
#include <algorithm>
#include <cstdint>
#include <memory>
#include <vector>
#include "engine/physics/Bullet.h"
#include "engine/physics/Collider.h"
#include "engine/physics/RigidBody.h"

// The solver library's objects for colliders and bodies. Only for source files of this folder.
namespace engine::physics {

// Returns false and logs an error if a value is NaN or infinite. what: how the log names it.
bool CheckFinite(bool isFinite, const char* what, const Object* context);
inline bool CheckFinite(Vector3 value, const char* what, const Object* context) {
  return CheckFinite(IsFinite(value), what, context);
}

inline btVector3 ToBt(Vector3 v) { return {v.x, v.y, v.z}; }
inline btQuaternion ToBt(Quaternion q) { return {q.x, q.y, q.z, q.w}; }
inline Vector3 FromBt(const btVector3& v) { return {v.x(), v.y(), v.z()}; }
inline Quaternion FromBt(const btQuaternion& q) { return {q.w(), q.x(), q.y(), q.z()}; }

// Returns true if a mask, which has a bit for each layer, contains this layer.
inline bool HasLayer(uint32_t mask, int layer) { return mask >> (layer & 31) & 1; }

struct MovingSolid;

// An object of the solver library: a body with all its colliders, or a single static collider. `child` is the index of a collider
// in it.
struct Solid {
  btCollisionObject& object;         // the library's object
  MovingSolid* const moving;         // this object as a MovingSolid; null if it is static
  std::vector<Collider*> colliders;  // a moving object's colliders are in the same order as the parts of its collision shape
  uint32_t layers = 0;               // bit mask: layers of its colliders
  uint32_t collisionMask = 0;        // bit mask: layers that these collide with
  bool hasTrigger = false;

  static Solid& Of(const btCollisionObject* object) { return *static_cast<Solid*>(object->getUserPointer()); }
  static Solid& Of(const btBroadphaseProxy* proxy) { return Of(static_cast<btCollisionObject*>(proxy->m_clientObject)); }
  // child: index from the library's contacts, which is invalid for static colliders
  Collider& ColliderAt(int child) const { return *colliders[moving ? child : 0]; }
  int IndexOf(const Collider& collider) const {
    return int(std::find(colliders.begin(), colliders.end(), &collider) - colliders.begin());
  }
  const btCollisionShape& ShapeOf(int child) const;
  btVector3 VelocityAt(const btVector3& point) const;  // both in world coordinates
  btTransform TransformOf(int child) const;            // pose of a collider in world coordinates
  void UpdateLayers();                                 // updates the masks, since layers may have changed
  // Returns false if no pair of their colliders can have an effect. See Solver::CanCollide for a single pair.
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
  void Configure();                                                           // applies the body's settings
  bool IsDynamic() const { return !body.IsKinematic() && !body.IsFrozen(); }  // reacts to forces and collisions
  // Returns true if the body may be tested along its path, so that it doesn't pass through thin walls: see Sweeps.cpp.
  bool CanBeSwept() const { return core && IsDynamic() && body.DetectsCollisions(); }

  // ---- poses
  void ReadPose();                        // reads the pose from the library
  void SetPose(const Pose& pose);         // moves the body to this pose
  void ReadTransform();                   // applies a change of the Transform
  void WriteTransform(const Pose& pose);  // shows the object in this pose
  // Returns the pose that a Transform pose stands for, if the body above it is shown slightly behind its actual pose.
  Pose ActualPose(const Pose& transformPose) const;
  bool IsTransformUnchanged() const;  // true if nothing has moved the Transform since the last WriteTransform
  void ListenForMoves();              // asks the Transforms of its colliders to report their next move
  bool IsInterpolated() const;        // true if this or a body above it is interpolated, such as the car of a loose door

  // ---- colliders and mass
  void SetChildTransform(int child, const btTransform& transform);  // sets the pose of a collider, relative to the scene object
  void MoveCenterOfMass(Vector3 to);
  void UpdateMass();
  void UpdateCore();  // updates `core`, which sweeps use

  // ---- velocities
  void AddForces(float dt);
  void ClearForces();      // drops those accumulated since the last step
  void LimitVelocities();  // called after the contacts were solved

  RigidBody& body;
  btCompoundShape shape;
  btRigidBody rigidBody;
  std::vector<btTransform> childTransforms;  // poses of the colliders, relative to the scene object

  bool isEnabled = false;  // the component is enabled
  bool isInWorld = false;
  bool isQueued = false;   // the object is in the solver's list of changes
  bool isSettled = false;  // asleep, and its Transform is up to date: it needs no work until it wakes

  // ---- mass
  Vector3 centerOfMass{0};  // relative to the scene object
  bool isCenterOfMassSet = false;
  bool isMassStale = true;

  // ---- forces, accumulated since the last step
  Vector3 acceleration{0};
  Vector3 velocityChange{0};
  Vector3 angularAcceleration{0};
  Vector3 angularVelocityChange{0};

  // ---- poses of the object
  // Example: after a step, a car is at 10 m (currentPose), and was at 9 m before (previousPose). A frame halfway between two steps
  // shows it at 9.5 m (writtenPose). Below a moved parent, the Transform may return 9.4999 (shownPose).
  Pose previousPose;
  Pose currentPose;
  Pose writtenPose;
  Pose shownPose;
  uint32_t shownVersion = 0;  // version of the Transform when it was last written

  // ---- velocities before contacts were solved
  btVector3 velocityBefore{0, 0, 0};
  btVector3 angularVelocityBefore{0, 0, 0};

  // ---- sweeps: see Sweeps.cpp
  std::unique_ptr<btConvexShape> core;  // its largest collider, slightly shrunk
  Collider* coreCollider = nullptr;
  btTransform coreTransform;  // pose of the core relative to the centre of mass
  btVector3 coreCenter;       // centre of the core, in its own space
  float radius = 0;           // m, around the centre of mass
  btVector3 motion;           // m, in this step
  // Number of successive steps in which the body's motion was shortened: by static or kinematic obstacles, and by dynamic bodies.
  int stepsStoppedByWall = 0;
  int stepsStoppedByBody = 0;
  bool isStoppedByBody = false;  // a dynamic body has shortened its motion in this step
};

}  // namespace engine::physics
