#pragma once
#include <array>
#include <span>
#include <vector>
#include "engine/physics/Collider.h"

namespace engine {

struct RaycastHit {
  Vector3 point{0};
  Vector3 normal{0};       // direction that the surface faces, length 1
  float distance = 0;      // m from the ray's origin to the hit; for SphereCast: m that the sphere moves until it touches something
  int triangleIndex = -1;  // its vertices are triangles[3 * triangleIndex] and the next two of the collider's mesh; -1: not a mesh
  Ref<Collider> collider;

  // The collider's object, which may be a descendant of the object with the RigidBody.
  Ref<SceneObject> Object() const { return collider ? collider->object : nullptr; }
  explicit operator bool() const { return bool(collider); }  // false if nothing was hit, or the collider is destroyed
};

// What a query does with triggers, the colliders that block nothing: see Collider::IsTrigger.
enum class Triggers { Hit, Ignore };

// Finds colliders, and sets which of them collide.
struct Physics {
  static constexpr Vector3 Gravity{0, -9.81f, 0};  // m/s²

  // ---- queries
  // They can be called at any time, and take all changes of transforms into account. A mask has one bit for each layer.
  static constexpr int DefaultLayers = ~(1 << 2);  // all except layer 2 (IgnoreRaycasts)

  // Rays and spheres only hit surfaces from the front, and ignore colliders that contain the origin. They end after 10 km.
  static RaycastHit Raycast(
      Vector3 origin, Vector3 direction, float length = Infinity, int mask = DefaultLayers, Triggers triggers = Triggers::Hit);
  static RaycastHit RaycastDown(Vector3 origin, float length, int mask = DefaultLayers, Triggers triggers = Triggers::Hit) {
    return Raycast(origin, -Vector3Up, length, mask, triggers);
  }
  static RaycastHit Linecast(Vector3 from, Vector3 to, int mask = DefaultLayers, Triggers triggers = Triggers::Hit);
  static RaycastHit SphereCast(Vector3 origin, float radius, Vector3 direction, float length = Infinity, int mask = DefaultLayers,
      Triggers triggers = Triggers::Hit);
  // Finds one hit for each collider, in no particular order. Returns the number of hits, limited by the size of `hits`.
  static int RaycastAll(std::span<RaycastHit> hits, Vector3 origin, Vector3 direction, float length = Infinity,
      int mask = DefaultLayers, Triggers triggers = Triggers::Hit);

  // Returns the colliders that touch the sphere, or contain it. By default it ignores triggers, since it looks for obstacles.
  static std::vector<Ref<Collider>> OverlapSphere(
      Vector3 center, float radius, int mask = DefaultLayers, Triggers triggers = Triggers::Ignore);

  // ---- which colliders collide
  // Sets a mask for each layer, with the layers that it collides with. Two layers collide if one of their masks contains the other
  // layer. So to separate two layers, leave each out of the other's mask. By default, all layers collide.
  static void SetCollisions(const std::array<int, 32>& masks);
  // Makes two colliders pass through each other. ignore: false makes them collide again
  static void IgnoreCollision(Ref<Collider> a, Ref<Collider> b, bool ignore = true);

  // ---- transforms
  // Moves bodies and colliders to their changed Transforms. Queries and steps do this themselves, so a call is only needed between
  // writing a Transform and reading its body.
  static void SyncTransforms();
};

}  // namespace engine
