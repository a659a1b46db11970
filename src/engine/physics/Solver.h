#pragma once
#include <btBulletDynamicsCommon.h>
#include "engine/physics/Contact.h"
#include "engine/physics/HingeJoint.h"
#include "engine/physics/PhysicsQueries.h"

// The inside of the physics layer, between its components and the solver library. Only for source files of this folder.
namespace engine::physics {

class SolverWorld;

// False, with a line in the log, for what isn't sound, or is no number.
bool IsSound(bool sound, const char* what, const Object* about);
inline bool IsNumber(Vector3 value, const char* what, const Object* about) {
  return IsFinite(value) || IsSound(false, what, about);
}

inline btVector3 ToBt(Vector3 v) { return {v.x, v.y, v.z}; }
inline btQuaternion ToBt(Quaternion q) { return {q.x, q.y, q.z, q.w}; }
inline Vector3 FromBt(const btVector3& v) { return {v.x(), v.y(), v.z()}; }
inline Quaternion FromBt(const btQuaternion& q) { return {q.w(), q.x(), q.y(), q.z()}; }

// A hinge between bodies, one of whose centres of mass has moved: keeps its place.
void MoveHinge(btTypedConstraint& hinge, const btRigidBody& body, const btVector3& by);

struct MovingSolid;

// What the library knows of: a body with all its colliders, or a collider that stands alone.
struct Solid {
  btCollisionObject& object;
  MovingSolid* const moving;         // none: it stands still
  std::vector<Collider*> colliders;  // of a body: in the order of its compound's children
  uint32_t layers = 0, meets = 0;    // bits of all colliders' layers, and of those that they meet
  bool hasTrigger = false;

  static Solid& Of(const btCollisionObject* object) { return *static_cast<Solid*>(object->getUserPointer()); }
  static Solid& Of(const btBroadphaseProxy* proxy) { return Of(static_cast<btCollisionObject*>(proxy->m_clientObject)); }
  Collider& At(int child) const { return *colliders[moving ? child : 0]; }
  int ChildOf(const Collider& collider) const {
    return int(std::find(colliders.begin(), colliders.end(), &collider) - colliders.begin());
  }
  const btCollisionShape& ShapeOf(int child) const;
  btVector3 VelocityAt(const btVector3& point) const;  // both in the world
  btTransform PlaceOf(int child) const;                // in the world
  void ReadLayers();                                   // they may have changed since the last step
  bool MayMeet(const Solid& other) const;
};

struct StillSolid : Solid {
  btCollisionObject still;
  StillSolid(Collider& collider, const btTransform& at);
};

struct Pose {
  Vector3 position{0};
  Quaternion rotation{1, 0, 0, 0};
  bool operator==(const Pose&) const = default;
};

struct MovingSolid : Solid {
  static constexpr float Fastest = 10000;  // m/s; beyond it lie only mistakes

  explicit MovingSolid(RigidBody& body);
  void Read();  // where the library has it now
  void Put(const Pose& to);
  void Take();                                      // what was written to the Transform
  void Show(const Pose& pose);                      // writes the Transform
  bool IsShown() const;                             // nobody has moved it since
  Pose FromShown(const Pose& pose) const;           // the same place beside it, from where it is shown to where it is
  void Listen();                                    // to the next moves of its colliders
  void Configure();                                 // after a change of the body's settings
  void SetPlace(int child, const btTransform& to);  // in the object's own space
  void MoveCenter(Vector3 to);
  void UpdateMass();
  bool IsInterpolated() const;  // itself or one above: a loose door is seen where its car is
  bool CanBeSwept() const { return core && Feels() && body.DetectCollisions(); }
  void AddForces(float dt);
  void Check();                                                           // after contacts were solved
  bool Feels() const { return !body.IsKinematic() && !body.IsFrozen(); }  // what others do to it

  RigidBody& body;
  btCompoundShape shape;
  btRigidBody rigid;
  std::vector<btTransform> places;                  // of the colliders, in the object's own space
  bool on = false, inWorld = false, noted = false;  // on: the component; noted: waits in the solver's list
  bool rests = false;                               // asleep, and shown where it is
  Vector3 center{0};                                // of mass, in the object's own space
  bool centerGiven = false, massStale = true;
  Vector3 acceleration{0}, change{0}, spinAcceleration{0}, spinChange{0};  // asked for since the last step
  Pose before, now;                                                        // of the object, around the last step
  Pose aim, shown;                                         // as last written to the Transform, and as it reads since
  uint32_t shownVersion = 0;                               // of the Transform then
  btVector3 velocityBefore{0, 0, 0}, spinBefore{0, 0, 0};  // before contacts were solved

  // For sweeps
  std::unique_ptr<btConvexShape> core;  // its largest collider, a little smaller
  Collider* coreOf = nullptr;
  btTransform coreAt;    // from the centre of mass
  btVector3 coreMiddle;  // in its own space
  float radius = 0;      // m, around the centre of mass
  btVector3 way;         // m that it gets in this step
  int held = 0;          // steps in a row that were cut short by what stands still
  int met = 0;           // the same by others that move
  bool isMet = false;    // by one of them in this step
};

// An object touches one other collider, and is told so.
struct Touch {
  Ref<SceneObject> told;
  Ref<Collider> other;
  bool trigger;
  bool begun = false, now = false;  // told of its begin; touches in this step
  int missed = 0;                   // steps in a row without a touch
  Ref<Collider> own;
  Ref<RigidBody> body;  // the other's
  std::vector<ContactPoint> points;
  Vector3 relativeVelocity{0};
};

// Takes all bodies and colliders through a step: what was written to them is taken in (Settle), forces become velocities,
// the library looks for contacts, which SolverWorld filters, solves and records (Record), transforms are written (Show), and
// when the step is over, those that touched are told (Dispatch).
class Solver {
 public:
  static Solver& Get();

  SolverWorld& World();
  const std::vector<MovingSolid*>& Bodies() const { return bodies; }
  MovingSolid* BodyOf(const SceneObject* object) const;  // the nearest, on it or above
  MovingSolid* BodyAbove(const SceneObject& object) const { return BodyOf(object.Parent().Get()); }
  void Settle() {  // takes in what was added, moved or changed since the last time
    if (!changed.empty() || !changedBodies.empty() || !changedJoints.empty()) TakeChanges();
  }
  void Step();
  enum class Viewer { Step, Frame };      // a step doesn't look at debris
  void Show(Viewer to, float share = 1);  // writes transforms, that far from the last step's begin to its end

  void Add(RigidBody& body);
  void Remove(RigidBody& body);
  void Remove(HingeJoint& joint);
  void Remove(Collider& collider);
  void Note(HingeJoint& joint);  // it is new, or something about it has changed
  void Note(Collider& collider);
  void Note(MovingSolid& solid);

  static bool Meet(const Collider& a, const Collider& b);  // by their layers, and unless told to ignore each other
  static bool Feels(const Collider& collider);             // belongs to a body that others can push
  void Record(Collider& a, Collider& b, const btManifoldPoint& point, bool trigger);
  void Dispatch();  // tells of the touches of the last step

  uint32_t meets[32];  // by layer, the layers it meets

 private:
  Solver();
  ~Solver();
  void TakeChanges();
  void Settle(Collider& collider);
  void Settle(HingeJoint& joint);
  void Unhinge(HingeJoint& joint);
  void Attach(Collider& collider, MovingSolid* to, const btTransform& place);
  void Detach(Collider& collider);
  Touch& TouchOf(SceneObject& told, Collider& other, bool trigger);
  template <auto Callback> void TellOf(const Touch& touch, const auto& what);

  std::unique_ptr<SolverWorld> world;
  std::vector<MovingSolid*> bodies, changedBodies;
  std::unordered_map<const SceneObject*, MovingSolid*> byObject;
  std::vector<Collider*> changed;
  std::vector<HingeJoint*> changedJoints;
  std::vector<Touch> touches;
  std::vector<Ref<Component>> listeners;
  bool writing = false;  // the solver itself moves transforms
};

}  // namespace engine::physics

namespace engine {
using namespace physics;
}  // namespace engine
