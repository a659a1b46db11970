#pragma once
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
struct StillSolid;
}  // namespace physics

// A shape that others touch. It belongs to the nearest RigidBody on its object or above; without one it stands still.
// Who meets whom is decided by their objects' layers (see PhysicsQueries.h). Everything here may change at any time.
class Collider : public Component, MoveListener {
 public:
  Ref<PhysicMaterial> Material() const { return material; }  // none: friction 0.6, no bounce
  void SetMaterial(Ref<PhysicMaterial> to) { material = to; }
  bool IsTrigger() const { return trigger; }  // stops nobody; sends AtTriggerEnter and AtTriggerExit
  void SetTrigger(bool on);

  Ref<RigidBody> Body() const;  // that it belongs to, or none
  Bounds WorldBounds() const;   // the box around it in the world, also while it is off
  // Against this collider alone, whatever its layer. See Physics::Raycast.
  RaycastHit Raycast(Vector3 origin, Vector3 direction, float length) const;

  void Declare(Declaration& d) override;
  void AtLoaded() override { Reshape(); }
  void AtEnable() override;
  void AtDisable() override;

 protected:
  friend struct Physics;
  friend class physics::Solver;
  friend class physics::SolverWorld;
  friend struct physics::MovingSolid;
  using Shape = std::shared_ptr<btCollisionShape>;
  virtual Shape MakeShape(Vector3 scale, bool filled) const = 0;  // none: it can't; filled: nothing hollow will do
  virtual Vector3 Center() const { return Vector3Zero; }
  virtual Bounds LocalBounds() const = 0;
  void Reshape();  // the shape is no longer what it was

 private:
  void AtMoved() override;

  Ref<PhysicMaterial> material;
  bool trigger = false;
  Shape shape;
  Vector3 shapeScale{0};                       // that it was made for
  bool filled = false, stale = true;           // stale: to be made anew
  bool isOn = false, noted = false;            // noted: waits in the solver's list
  physics::Solid* solid = nullptr;             // that it is a part of, while it is on
  std::shared_ptr<physics::StillSolid> alone;  // the same, when it belongs to no body
  std::vector<Identity> ignored;
};

class BoxCollider : public Collider {
 public:
  Vector3 Center() const override { return center; }  // m, in the object's own space
  void SetCenter(Vector3 to) {
    center = to;
    Reshape();
  }
  Vector3 Size() const { return size; }  // m, whole lengths, before the object's scale
  void SetSize(Vector3 to) {
    size = to;
    Reshape();
  }

  void Declare(Declaration& d) override;

 protected:
  Shape MakeShape(Vector3 scale, bool filled) const override;
  Bounds LocalBounds() const override { return {center, glm::abs(size) / 2.f}; }

 private:
  Vector3 center{0}, size{1};
};

class SphereCollider : public Collider {
 public:
  Vector3 Center() const override { return center; }  // m, in the object's own space
  void SetCenter(Vector3 to) {
    center = to;
    Reshape();
  }
  float Radius() const { return radius; }  // m, before the largest of the object's three scales
  void SetRadius(float to) {
    radius = to;
    Reshape();
  }

  void Declare(Declaration& d) override;

 protected:
  Shape MakeShape(Vector3 scale, bool filled) const override;
  Bounds LocalBounds() const override { return {center, Vector3(std::abs(radius))}; }

 private:
  Vector3 center{0};
  float radius = .5f;
};

// A mesh as it is, solid from the front only: for what stands still or is moved by hand. Or convex, its hull of 64
// corners at most: for bodies and triggers, which get it anyway.
class MeshCollider : public Collider {
 public:
  Ref<engine::Mesh> Mesh() const { return mesh; }
  void SetMesh(Ref<engine::Mesh> to) {  // read at the next step or query; again after a change
    mesh = to;
    Reshape();
  }
  bool IsConvex() const { return convex; }
  void SetConvex(bool to) {
    convex = to;
    Reshape();
  }

  void Declare(Declaration& d) override;

 protected:
  Shape MakeShape(Vector3 scale, bool filled) const override;
  Bounds LocalBounds() const override { return mesh ? mesh->bounds : Bounds(); }

 private:
  Ref<engine::Mesh> mesh;
  bool convex = false;
};

}  // namespace engine
