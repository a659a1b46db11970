#pragma once
#include <cmath>
#include <memory>
#include <vector>
#include "engine/core/Mesh.h"
#include "engine/core/Transform.h"
#include "engine/physics/PhysicMaterial.h"

class btCollisionShape;

namespace engine {

class RigidBody;
struct RaycastHit;
namespace physics {
class Solver;
class SolverWorld;
struct MovingSolid;
struct Solid;
struct StaticSolid;
}  // namespace physics

// A collision shape. It belongs to the nearest RigidBody on its object or an ancestor; without one it is static. The layers of the
// objects determine which colliders collide: see Physics::SetCollisions. All settings can change at any time.
class Collider : public Component, MoveListener {
 public:
  Ref<PhysicMaterial> Material() const { return material; }  // null: friction 0.6, no bounce
  void SetMaterial(Ref<PhysicMaterial> to) { material = to; }
  bool IsTrigger() const { return trigger; }  // blocks nothing; calls AtTriggerEnter and AtTriggerExit
  void SetTrigger(bool on);

  Ref<RigidBody> Body() const;                            // body that it belongs to, or null
  Bounds WorldBounds() const;                             // bounding box in world coordinates, also while disabled
  virtual Vector3 Center() const { return Vector3Zero; }  // centre of the shape in the object's own space, in m
  // Tests this collider only, whatever its layer. See Physics::Raycast.
  RaycastHit Raycast(Vector3 origin, Vector3 direction, float length) const;

  void Declare(Declaration& d) override;
  void AtLoaded() override { InvalidateShape(); }
  void AtEnable() override;
  void AtDisable() override;

 protected:
  friend struct Physics;
  friend class physics::Solver;
  friend class physics::SolverWorld;
  friend struct physics::MovingSolid;
  using Shape = std::shared_ptr<btCollisionShape>;
  virtual Shape MakeShape(Vector3 scale, bool mustBeConvex) const = 0;  // null if the mesh is missing or invalid
  virtual Bounds LocalBounds() const = 0;
  void InvalidateShape();  // call this when the shape has changed

 private:
  void AtMoved() override;

  Ref<PhysicMaterial> material;
  bool trigger = false;
  Shape shape;
  Vector3 shapeScale{0};                              // scale that `shape` was made for
  bool mustBeConvex = false;                          // `shape` had to be convex: for triggers, and on bodies that aren't kinematic
  bool isShapeStale = true;                           // `shape` has to be rebuilt
  bool isOn = false;                                  // true between AtEnable and AtDisable
  bool isQueued = false;                              // the collider is in the solver's list of changes
  physics::Solid* solid = nullptr;                    // the solver's object that contains this collider; null while disabled
  std::shared_ptr<physics::StaticSolid> staticSolid;  // owns `solid` if the collider belongs to no body
  std::vector<Identity> ignoredColliders;             // see Physics::IgnoreCollision
};

class BoxCollider : public Collider {
 public:
  Vector3 Center() const override { return center; }  // m, in the object's own space
  void SetCenter(Vector3 to) {
    center = to;
    InvalidateShape();
  }
  Vector3 Size() const { return size; }  // m, before the object's scale
  void SetSize(Vector3 to) {
    size = to;
    InvalidateShape();
  }

  void Declare(Declaration& d) override;

 protected:
  Shape MakeShape(Vector3 scale, bool mustBeConvex) const override;
  Bounds LocalBounds() const override { return {center, glm::abs(size) / 2.f}; }

 private:
  Vector3 center{0};
  Vector3 size{1};
};

class SphereCollider : public Collider {
 public:
  Vector3 Center() const override { return center; }  // m, in the object's own space
  void SetCenter(Vector3 to) {
    center = to;
    InvalidateShape();
  }
  float Radius() const { return radius; }  // m; multiplied by the largest of the object's three scales
  void SetRadius(float to) {
    radius = to;
    InvalidateShape();
  }

  void Declare(Declaration& d) override;

 protected:
  Shape MakeShape(Vector3 scale, bool mustBeConvex) const override;
  Bounds LocalBounds() const override { return {center, Vector3(std::abs(radius))}; }

 private:
  Vector3 center{0};
  float radius = .5f;
};

// A collider with the shape of a mesh. By default, static and kinematic objects collide with the mesh itself, from the front only.
// All other bodies and triggers use its convex hull, with up to 64 vertices; SetConvex(true) chooses the hull for all.
class MeshCollider : public Collider {
 public:
  Ref<engine::Mesh> Mesh() const { return mesh; }
  void SetMesh(Ref<engine::Mesh> to) {  // read at the next step or query; has to be set again after changes of the mesh
    mesh = to;
    InvalidateShape();
  }
  bool IsConvex() const { return convex; }
  void SetConvex(bool to) {
    convex = to;
    InvalidateShape();
  }

  void Declare(Declaration& d) override;

 protected:
  Shape MakeShape(Vector3 scale, bool mustBeConvex) const override;
  Bounds LocalBounds() const override { return mesh ? mesh->bounds : Bounds(); }

 private:
  Ref<engine::Mesh> mesh;
  bool convex = false;
};

}  // namespace engine
