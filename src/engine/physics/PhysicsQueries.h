#pragma once
#include <array>
#include <span>
#include "engine/physics/Collider.h"

namespace engine {

struct RaycastHit {
  Vector3 point{0};
  Vector3 normal{0};       // of the surface, length 1
  float distance = 0;      // m from the origin; of a ball: how far it came
  int triangleIndex = -1;  // t: the corners are mesh->triangles[3t] and the two behind it; -1: no mesh
  Ref<Collider> collider;
  Ref<SceneObject> Object() const { return collider ? collider->object : nullptr; }  // the collider's own
  explicit operator bool() const { return bool(collider); }                          // nothing was hit, or it is gone
};

enum class Triggers { Hit, Ignore };

// Questions about what stands where, at any time. They see what was moved a moment ago. A mask has one bit for each
// layer. Surfaces are hit from the front only, and never those of a collider that the origin lies in.
struct Physics {
  static constexpr Vector3 Gravity{0, -9.81f, 0};  // m/s²
  static constexpr int AllLayers = ~(1 << 2);      // rays pass by what is on layer 2, unless asked for it

  static RaycastHit Raycast(
      Vector3 origin, Vector3 direction, float length = Infinity, int mask = AllLayers, Triggers triggers = Triggers::Hit);
  static RaycastHit Linecast(Vector3 from, Vector3 to, int mask = AllLayers, Triggers triggers = Triggers::Hit);
  static RaycastHit SphereCast(Vector3 origin, float radius, Vector3 direction, float length = Infinity, int mask = AllLayers,
      Triggers triggers = Triggers::Hit);
  // One hit for each collider, in no order; returns how many, as far as there is room.
  static int RaycastAll(std::span<RaycastHit> hits, Vector3 origin, Vector3 direction, float length = Infinity,
      int mask = AllLayers, Triggers triggers = Triggers::Hit);
  static bool CheckSphere(Vector3 center, float radius, int mask = AllLayers, Triggers triggers = Triggers::Ignore);
  static std::vector<Ref<Collider>> OverlapSphere(
      Vector3 center, float radius, int mask = AllLayers, Triggers triggers = Triggers::Ignore);

  static void IgnoreCollision(Ref<Collider> a, Ref<Collider> b, bool ignore = true);
  // For each layer a mask of those that it meets; what either of two says holds for both. Until then all meet all.
  static void SetCollisions(const std::array<int, 32>& masks);
  // Queries and steps do it by themselves; for whoever writes a Transform and then asks its body.
  static void SyncTransforms();
};

}  // namespace engine
