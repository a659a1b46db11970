#pragma once
#include <gtest/gtest.h>
#include <cstdint>
#include <string>
#include <utility>
#include "engine/core/Core.h"
#include "engine/physics/Contact.h"
#include "engine/physics/PhysicsQueries.h"

// Helpers for physics tests: comparisons, steps, simple objects.
namespace engine {

inline void ExpectNear(Vector3 a, Vector3 b, float tolerance = 1e-3f) {
  EXPECT_LT(Distance(a, b), tolerance) << a.x << ' ' << a.y << ' ' << a.z << " instead of " << b.x << ' ' << b.y << ' ' << b.z;
}

// Runs frames that are just long enough for one physics step each.
inline void RunSteps(int count) {
  for (int i = 0; i < count; ++i) RunFrame(Clock::step / Clock::scale);
}

// Returns a point in the box between these two corners.
inline Vector3 RandomPoint(Vector3 low, Vector3 high) {
  // Drawn into variables, since compilers evaluate arguments in different orders.
  const float x = Random::Range(low.x, high.x);
  const float y = Random::Range(low.y, high.y);
  const float z = Random::Range(low.z, high.z);
  return {x, y, z};
}

template <class T> Ref<T> AddAt(std::string name, Vector3 position = Vector3Zero) {
  auto object = SceneObject::Create(std::move(name));
  object->Transform()->SetPosition(position);
  return object->Add<T>();
}

inline Ref<BoxCollider> AddBox(std::string name, Vector3 position, Vector3 size) {
  auto box = AddAt<BoxCollider>(std::move(name), position);
  box->SetSize(size);
  return box;
}

inline Ref<RigidBody> AddBoxBody(std::string name, Vector3 position, Vector3 size = Vector3One) {
  return AddBox(std::move(name), position, size)->object->Add<RigidBody>();
}

// Returns a material without friction, whatever the material of the other object is.
inline Ref<PhysicMaterial> Ice() {
  static PhysicMaterial ice;
  ice.staticFriction = ice.dynamicFriction = 0;
  ice.frictionCombine = Combine::Minimum;
  return &ice;
}

// Returns a road that leads from the origin along z, with its front upwards. Like real roads, it has a seam between its triangles
// every `seamDistance` metres. height: returns the road's y at a z; null for a flat road
inline Owned<Mesh> Road(float width, float length, float seamDistance, float (*height)(float z) = nullptr) {
  Owned<Mesh> mesh(new Mesh);
  const uint32_t pieceCount = uint32_t(length / seamDistance);
  for (uint32_t seam = 0; seam <= pieceCount; ++seam) {
    const float z = float(seam) * seamDistance;
    const float y = height ? height(z) : 0;
    for (const float x : {-width / 2, 0.f, width / 2}) mesh->vertices.push_back({.position = {x, y, z}});
  }
  for (uint32_t piece = 0; piece < pieceCount; ++piece)
    for (uint32_t side = 0; side < 2; ++side) {                // left and right half
      const uint32_t near = piece * 3 + side, far = near + 3;  // the left corners of a rectangle; the right corners follow
      for (uint32_t corner : {near, far, near + 1, near + 1, far, far + 1}) mesh->triangles.push_back(corner);
    }
  mesh->Changed();
  return mesh;
}

}  // namespace engine
