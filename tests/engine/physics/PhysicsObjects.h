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

// Returns a point in the box between these two corners. The three numbers are drawn in the same order with each compiler.
inline Vector3 RandomPoint(Vector3 low, Vector3 high) {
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

// Returns a piece of road along z, with a seam every `seamDistance` metres. height: returns the road's y at z; null for a flat road
inline Owned<Mesh> Road(float width, float length, float seamDistance, float (*height)(float z) = nullptr) {
  Owned<Mesh> mesh(new Mesh);
  const int rows = int(length / seamDistance);
  for (int row = 0; row <= rows; ++row)
    for (int side = -1; side <= 1; ++side)  // left edge, middle, right edge
      mesh->vertices.push_back({.position = {side * width / 2, height ? height(row * seamDistance) : 0, row * seamDistance}});
  for (uint32_t row = 0; row < uint32_t(rows); ++row)
    for (uint32_t column = 0; column < 2; ++column) {
      // a and a + 1 are the near corners of a rectangle, b and b + 1 the far ones. Its two triangles are clockwise from above.
      const uint32_t a = row * 3 + column, b = a + 3;
      for (uint32_t corner : {a, b, a + 1, a + 1, b, b + 1}) mesh->triangles.push_back(corner);
    }
  mesh->Changed();
  return mesh;
}

}  // namespace engine
