#pragma once
#include <btBulletDynamicsCommon.h>
#include "engine/physics/Contact.h"
#include "engine/physics/HingeJoint.h"
#include "engine/physics/PhysicsQueries.h"

// The internals of the physics layer, between its components and the solver library. Only for source files of this folder.
namespace engine::physics {

class SolverWorld;

// Return false and log an error if a value is NaN or infinite.
bool IsSound(bool sound, const char* what, const Object* about);
inline bool IsNumber(Vector3 value, const char* what, const Object* about) {
  return IsFinite(value) || IsSound(false, what, about);
}

inline btVector3 ToBt(Vector3 v) { return {v.x, v.y, v.z}; }
inline btQuaternion ToBt(Quaternion q) { return {q.x, q.y, q.z, q.w}; }
inline Vector3 FromBt(const btVector3& v) { return {v.x(), v.y(), v.z()}; }
inline Quaternion FromBt(const btQuaternion& q) { return {q.w(), q.x(), q.y(), q.z()}; }

// Moves the hinge's frame on a body by `by`, to keep the hinge in place when the body's centre of mass has moved.
void MoveHinge(btTypedConstraint& hinge, const btRigidBody& body, const btVector3& by);

struct MovingSolid;

// An object of the solver library: a body with all its colliders, or a single static collider.
struct Solid {
  btCollisionObject& object;
  MovingSolid* const moving;               // null: static
  std::vector<Collider*> colliders;        // of a body: in the order of its compound's children
  uint32_t layers = 0, collisionMask = 0;  // bit masks: layers of its colliders, and those that they collide with
  bool hasTrigger = false;

  static Solid& Of(const btCollisionObject* object) { return *static_cast<Solid*>(object->getUserPointer()); }
  static Solid& Of(const btBroadphaseProxy* proxy) { return Of(static_cast<btCollisionObject*>(proxy->m_clientObject)); }
  Collider& At(int child) const { return *colliders[moving ? child : 0]; }
  int ChildOf(const Collider& collider) const {
    return int(std::find(colliders.begin(), colliders.end(), &collider) - colliders.begin());
  }
  const btCollisionShape& ShapeOf(int child) const;
  btVector3 VelocityAt(const btVector3& point) const;  // both in world coordinates
  btTransform PlaceOf(int child) const;                // in world coordinates
  void ReadLayers();                                   // updates the masks, since layers may have changed
  bool MayCollide(const Solid& other) const;
};

struct StaticSolid : Solid {
  btCollisionObject still;
  StaticSolid(Collider& collider, const btTransform& at);
};

struct Pose {
  Vector3 position{0};
  Quaternion rotation{1, 0, 0, 0};
  bool operator==(const Pose&) const = default;
};

struct MovingSolid : Solid {
  static constexpr float MaxSpeed = 10000;  // m/s; only errors lead to higher speeds

  explicit MovingSolid(RigidBody& body);
  void Read();  // reads the pose from the library
  void Put(const Pose& to);
  void Take();                                      // applies a change of the Transform
  void Show(const Pose& pose);                      // writes the Transform
  bool IsShown() const;                             // the Transform hasn't changed since
  Pose FromShown(const Pose& pose) const;           // converts a pose next to the shown body to one next to its actual pose
  void Listen();                                    // requests a notification of the next moves of its colliders
  void Configure();                                 // applies the body's settings
  void SetPlace(int child, const btTransform& to);  // in the object's own space
  void MoveCenter(Vector3 to);
  void UpdateMass();
  bool IsInterpolated() const;  // itself or a body above it, so that a loose door is shown together with its car
  bool CanBeSwept() const { return core && IsDynamic() && body.DetectCollisions(); }
  void AddForces(float dt);
  void Check();  // corrects invalid velocities after the contacts were solved
  bool IsDynamic() const { return !body.IsKinematic() && !body.IsFrozen(); }  // reacts to forces and collisions

  RigidBody& body;
  btCompoundShape shape;
  btRigidBody rigid;
  std::vector<btTransform> places;                     // poses of the colliders, in the object's own space
  bool on = false, inWorld = false, isQueued = false;  // on: the component is enabled; isQueued: in the solver's list of changes
  bool rests = false;                                  // asleep, and its Transform is up to date
  Vector3 center{0};                                   // centre of mass, in the object's own space
  bool centerGiven = false, massStale = true;
  Vector3 acceleration{0}, change{0}, spinAcceleration{0}, spinChange{0};  // accumulated since the last step
  Pose before, now;                                                        // poses of the object before and after the last step
  Pose aim, shown;                                         // the pose last written to the Transform, and the one read back from it
  uint32_t shownVersion = 0;                               // version of the Transform at that time
  btVector3 velocityBefore{0, 0, 0}, spinBefore{0, 0, 0};  // before contacts were solved

  // For sweeps
  std::unique_ptr<btConvexShape> core;  // its largest collider, slightly shrunk
  Collider* coreOf = nullptr;
  btTransform coreAt;      // relative to the centre of mass
  btVector3 coreMiddle;    // centre of the core, in its own space
  float radius = 0;        // m, around the centre of mass
  btVector3 way;           // m; its movement in this step
  int held = 0;            // successive steps in which non-dynamic obstacles shortened its way
  int blockedSteps = 0;    // the same for dynamic bodies
  bool isBlocked = false;  // a dynamic body has shortened its way in this step
};

// A contact between an object and another collider, of which the object is notified.
struct Touch {
  Ref<SceneObject> receiver;
  Ref<Collider> other;
  bool trigger;
  bool begun = false, now = false;  // begun: the object was notified; now: they touch in this step
  int missed = 0;                   // steps in a row without a touch
  Ref<Collider> own;
  Ref<RigidBody> body;  // of the other object
  std::vector<ContactPoint> points;
  Vector3 relativeVelocity{0};
};

// Runs a step for all bodies and colliders: applies pending changes (ApplyChanges) and forces, lets the library find contacts,
// which SolverWorld filters, solves and records (Record), and writes the transforms (Show). After the step, objects are
// notified of their contacts (Dispatch).
class Solver {
 public:
  static Solver& Get();

  SolverWorld& World();
  const std::vector<MovingSolid*>& Bodies() const { return bodies; }
  MovingSolid* BodyOf(const SceneObject* object) const;  // the nearest one, on the object or an ancestor
  MovingSolid* BodyAbove(const SceneObject& object) const { return BodyOf(object.Parent().Get()); }
  void ApplyChanges() {  // applies everything that was added, moved or changed since the last call
    if (!changed.empty() || !changedBodies.empty() || !changedJoints.empty()) TakeChanges();
  }
  void Step();
  enum class Viewer { Step, Frame };      // a step doesn't need the transforms of debris
  void Show(Viewer to, float share = 1);  // writes the transforms; share: time from the begin of the last step to its end

  void Add(RigidBody& body);
  void Remove(RigidBody& body);
  void Remove(HingeJoint& joint);
  void Remove(Collider& collider);
  void MarkChanged(HingeJoint& joint);  // queues a new or changed object for ApplyChanges
  void MarkChanged(Collider& collider);
  void MarkChanged(MovingSolid& solid);

  static bool CanCollide(const Collider& a, const Collider& b);  // depends on their layers, and on IgnoreCollision
  static bool IsDynamic(const Collider& collider);               // belongs to a dynamic body
  void Record(Collider& a, Collider& b, const btManifoldPoint& point, bool trigger);
  void Dispatch();  // notifies objects of the contacts in the last step

  uint32_t collisionMask[32];  // for each layer, a mask of the layers that it collides with

 private:
  Solver();
  ~Solver();
  void TakeChanges();
  void ApplyChanges(Collider& collider);
  void ApplyChanges(HingeJoint& joint);
  void Unhinge(HingeJoint& joint);
  void Attach(Collider& collider, MovingSolid* to, const btTransform& place);
  void Detach(Collider& collider);
  Touch& TouchOf(SceneObject& receiver, Collider& other, bool trigger);
  template <auto Callback> void Notify(const Touch& touch, const auto& what);

  std::unique_ptr<SolverWorld> world;
  std::vector<MovingSolid*> bodies, changedBodies;
  std::unordered_map<const SceneObject*, MovingSolid*> byObject;
  std::vector<Collider*> changed;
  std::vector<HingeJoint*> changedJoints;
  std::vector<Touch> touches;
  std::vector<Ref<Component>> listeners;
  bool writing = false;  // the solver itself is writing transforms
};

}  // namespace engine::physics

namespace engine {
using namespace physics;
}  // namespace engine
