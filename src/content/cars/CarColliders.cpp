#include "content/cars/CarColliders.h"
#include <algorithm>
#include "content/cars/ModelPieces.h"

namespace content {
namespace {

// A simple shape of a car: a box for the body, and a box for the cabin on it, which is narrower at the roof.
struct Hull {
  float front, rear;  // z of the body's ends
  float cabinShift;   // m from the body's middle to the cabin, towards the rear
  float roofLength;   // relative to the body
};

}  // namespace

// Returns the hull for races. Their collider is the convex shape round both boxes, so the place of the cabin hardly matters.
static Hull HullForRaces(const Car& car) {
  constexpr float bumperGap = .12f;  // m
  return {.front = car.centerZ + car.length / 2 - bumperGap,
      .rear = car.centerZ - car.length / 2 + bumperGap,
      .cabinShift = 0,
      .roofLength = .6f};
}

// Returns the hull for touches and lines of sight in the garage. It must not cover lamps and bumpers, so the body only reaches from
// lamp to lamp.
static Hull HullForGarage(const Car& car) {
  constexpr float lampGap = .02f;  // m
  Hull hull = HullForRaces(car);
  for (const Marker& marker : car.markers) {
    if (marker.name.starts_with("lampFront")) hull.front = std::min(hull.front, marker.position.z - lampGap);
    if (marker.name.starts_with("lampRear")) hull.rear = std::max(hull.rear, marker.position.z + lampGap);
  }
  hull.cabinShift = (hull.front - hull.rear) * .08f;
  hull.roofLength = .36f;
  return hull;
}

// Adds a box between a lower and an upper rectangle. foot: middle of the lower one; half sizes: x and z
static void AddHullBox(Mesh& mesh, Vector3 foot, float height, Vector2 lowerHalfSize, Vector2 upperHalfSize) {
  const uint32_t first = uint32_t(mesh.vertices.size());
  for (auto [halfSize, up] : {std::pair(lowerHalfSize, 0.f), {upperHalfSize, height}})
    for (Vector2 corner : {Vector2(-1, 1), Vector2(1, 1), Vector2(1, -1), Vector2(-1, -1)})
      mesh.vertices.push_back({.position = foot + Vector3(corner.x * halfSize.x, up, corner.y * halfSize.y)});

  const auto addSide = [&](uint32_t a, uint32_t b, uint32_t c, uint32_t d) {
    for (uint32_t corner : {a, b, c, a, c, d}) mesh.triangles.push_back(first + corner);
  };
  for (uint32_t corner = 0; corner < 4; ++corner) {
    const uint32_t next = (corner + 1) % 4;
    addSide(corner, next, next + 4, corner + 4);
  }
  addSide(4, 5, 6, 7);  // top
  addSide(0, 3, 2, 1);  // bottom
}

static Owned<Mesh> MakeHullMesh(const Car& car, const Hull& hull, Vector3 offset) {
  constexpr float bottom = .21f;   // height
  constexpr float sideGap = .03f;  // m from the hull to the car's sides
  const float cabinBottom = car.height * .53f, cabinHeight = car.height * .39f;
  const Vector2 body(car.width / 2 - sideGap, (hull.front - hull.rear) / 2);  // half sizes; x and z
  const Vector2 cabinFoot = body * Vector2(.9f, .58f), roof = body * Vector2(.75f, hull.roofLength);
  const Vector3 foot = offset + Vector3(0, bottom, (hull.front + hull.rear) / 2);

  Owned<Mesh> mesh(new Mesh);
  AddHullBox(*mesh, foot, cabinBottom - bottom, body, body);
  AddHullBox(*mesh, foot + Vector3(0, cabinBottom - bottom, -hull.cabinShift), cabinHeight, cabinFoot, roof);
  return mesh;
}

void AddColliders(SceneObject& model, const Car& car, Vector3 offset) {
  const auto add = [&](const char* name, const Hull& hull) {
    const Ref<SceneObject> object = SceneObject::Create(name, &model);
    object->SetActive(false);
    object->Add<MeshRenderer>()->mesh = KeepMesh(object, MakeHullMesh(car, hull, offset));
  };
  add("[collider]_colliderGame", HullForRaces(car));
  add("[collider]_colliderGarage", HullForGarage(car));
}

}  // namespace content
