#pragma once
#include <memory>
#include <optional>
#include <vector>
#include "engine/physics/RigidBody.h"
#include "engine/physics/Solid.h"

namespace engine::physics {

struct Pose {
  Vector3 position{0};
  Quaternion rotation{1, 0, 0, 0};
  bool operator==(const Pose&) const = default;
};

// The part of a RigidBody that Bullet simulates.
struct MovingSolid : Solid {
  static constexpr float MaxSpeed = 10000;  // m/s; only errors lead to higher speeds

  RigidBody& body;
  btCompoundShape shape;
  btRigidBody rigidBody;

  explicit MovingSolid(RigidBody& body);
  void Configure();                                                           // applies the body's settings
  bool IsDynamic() const { return !body.IsKinematic() && !body.IsFrozen(); }  // reacts to forces and collisions

  // ---- state in the solver
  bool isEnabled = false;  // the RigidBody is enabled
  bool isInWorld = false;  // Bullet simulates the body
  bool isQueued = false;   // the body is in the solver's list of changes
  bool isSettled = false;  // asleep, and its Transform is up to date: it needs no work until it wakes

  // ---- poses of the scene object
  // Example: after a step, a car is at 10 m (currentPose), and was at 9 m before (previousPose). A frame halfway between two steps
  // shows it at 9.5 m (writtenPose). Below a moved parent, the Transform may return 9.4999 (shownPose).
  Pose previousPose;
  Pose currentPose;
  Pose writtenPose;
  Pose shownPose;
  uint32_t shownVersion = 0;  // version of the Transform when it was last written

  void ReadPose();                        // reads the pose from Bullet
  void SetPose(const Pose& pose);         // moves the body to this pose
  void ReadTransform();                   // applies a change of the Transform
  void WriteTransform(const Pose& pose);  // shows the object in this pose
  bool IsTransformUnchanged() const;      // true if nothing has moved the Transform since the last WriteTransform
  bool IsInterpolated() const;            // true if this or a body above it is interpolated, such as the car of a loose door

  // ---- colliders and mass
  std::vector<btTransform> childTransforms;  // poses of the colliders, relative to the scene object
  Vector3 centerOfMass{0};                   // relative to the scene object
  bool isCenterOfMassSet = false;            // by RigidBody::SetCenterOfMass; false: it is computed from the colliders
  bool isMassStale = true;

  void AddChild(Collider& collider, btCollisionShape& colliderShape, const btTransform& transform);
  void RemoveChild(int child);  // child: index of the collider, which the last collider takes over
  void SetChildTransform(int child, const btTransform& transform);
  void MoveCenterOfMass(Vector3 to);
  void UpdateMass();  // computes the mass distribution, and `core`

  // ---- velocities
  // Accumulated since the last step
  Vector3 acceleration{0};
  Vector3 velocityChange{0};
  Vector3 angularAcceleration{0};
  Vector3 angularVelocityChange{0};
  // Before Bullet has solved the contacts of the current step
  btVector3 velocityBefore{0, 0, 0};
  btVector3 angularVelocityBefore{0, 0, 0};

  void AddForces(float dt);  // applies the accumulated forces, gravity and drag
  void ClearForces();
  void LimitVelocities();  // to be called after the contacts were solved

  // ---- sweeps: tests along the body's path, so that it doesn't pass through thin walls; see Sweeps.cpp
  struct Core {  // the largest collider, slightly shrunk, which stands for the whole body
    std::unique_ptr<btConvexShape> shape;
    Collider* collider;
    btTransform transform;  // relative to the centre of mass when UpdateMass was called
    btVector3 center;       // in the core's own space
  };
  std::optional<Core> core;  // empty if all colliders are triggers or meshes
  float radius = 0;          // m, of the whole body around the centre of mass
  btVector3 motion;          // m, in this step
  // Number of successive steps in which the body's motion was shortened: by static or kinematic obstacles, and by dynamic bodies
  int stepsStoppedByWall = 0;
  int stepsStoppedByBody = 0;
  bool isStoppedByBody = false;  // a dynamic body has shortened its motion in this step

  bool CanBeSwept() const { return core && IsDynamic() && body.DetectsCollisions(); }

 private:
  Pose ActualPose(const Pose& transformPose) const;
  void ListenForMoves();  // asks the Transforms of its colliders to report their next move
  void SetCore(int child);
};

}  // namespace engine::physics
