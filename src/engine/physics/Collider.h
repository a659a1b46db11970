#pragma once
#include <cmath>
#include <memory>
#include <optional>
#include <vector>
#include "engine/core/Mesh.h"
#include "engine/core/Transform.h"
#include "engine/physics/PhysicMaterial.h"

class btCollisionShape;

namespace engine {

class RigidBody;
struct RaycastHit;
namespace physics {
class ContactNotifier;
class Solver;
class SolverWorld;
struct Solid;
struct StaticSolid;
}  // namespace physics

// What the solver needs from a collider's shape.
struct ShapeNeeds {
  Vector3 scale{1};           // of the object
  bool mustBeConvex = false;  // for triggers, and on bodies that aren't kinematic
  bool operator==(const ShapeNeeds&) const = default;
};

// A collision shape. It belongs to the nearest RigidBody on its object or an ancestor; without one it is static. The layers of the
// objects determine which colliders collide: see Physics::SetCollisions. All settings can change at any time.
class Collider : public Component, private MoveListener {
 public:
  // ---- settings
  Ref<PhysicMaterial> Material() const { return material; }  // null: friction 0.6, no bounce
  void SetMaterial(Ref<PhysicMaterial> to) { material = to; }
  bool IsTrigger() const { return trigger; }  // blocks nothing; calls AtTriggerEnter and AtTriggerExit
  void SetTrigger(bool on);

  // ---- queries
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
  using Shape = std::shared_ptr<btCollisionShape>;
  virtual Shape MakeShape(const ShapeNeeds& needs) const = 0;  // null if the mesh is missing or invalid
  virtual Bounds LocalBounds() const = 0;                      // in the object's own space
  void InvalidateShape();                                      // to be called when the shape has changed

 private:
  friend struct Physics;
  friend class physics::ContactNotifier;
  friend class physics::Solver;
  friend class physics::SolverWorld;
  void AtMoved() override;

  Ref<PhysicMaterial> material;
  bool trigger = false;
  std::vector<Identity> ignoredColliders;  // see Physics::IgnoreCollision
  bool isOn = false;                       // true between AtEnable and AtDisable, unlike IsEnabled() in an inactive object

  // ---- for the solver
  Shape shape;
  std::optional<ShapeNeeds> shapeNeeds;  // the needs that `shape` was created for; empty: it must be created again
  bool isQueued = false;                 // the collider is in the solver's list of changes
  physics::Solid* solid = nullptr;       // the solver's object with this collider; null while it is disabled or has no shape
  std::shared_ptr<physics::StaticSolid> staticSolid;  // owns `solid` if the collider belongs to no body
};

class BoxCollider : public Collider {
 public:
  Vector3 Center() const override { return center; }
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
  Shape MakeShape(const ShapeNeeds& needs) const override;
  Bounds LocalBounds() const override { return {center, glm::abs(size) / 2.f}; }

 private:
  Vector3 center{0};
  Vector3 size{1};
};

class SphereCollider : public Collider {
 public:
  Vector3 Center() const override { return center; }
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
  Shape MakeShape(const ShapeNeeds& needs) const override;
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
  // The solver reads the mesh at the next step or query. After a change of the mesh, call SetMesh again.
  void SetMesh(Ref<engine::Mesh> to) {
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
  Shape MakeShape(const ShapeNeeds& needs) const override;
  Bounds LocalBounds() const override { return mesh ? mesh->bounds : Bounds(); }

 private:
  Ref<engine::Mesh> mesh;
  bool convex = false;
};

}  // namespace engine
