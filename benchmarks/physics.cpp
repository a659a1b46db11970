// Measures the physics of a race: ten cars on wheels that are simulated by raycasts, and twenty traffic cars, on 1.5 km of winding,
// hilly road.
#include <benchmark/benchmark.h>
#include "core/Layers.h"
#include "engine/core/Core.h"
#include "engine/physics/PhysicsQueries.h"
#include "engine/physics/RigidBody.h"
using namespace engine;

namespace {

constexpr float length = 1500, pieceLength = 20;  // m

Vector3 RoadCentre(float z) { return {std::sin(z * .01f) * 40, std::sin(z * .02f) * 4, z}; }

// A piece of road with walls, made of quads of 2.3 × 3 m.
Owned<Mesh> MakeRoad(float startZ) {
  Owned<Mesh> mesh(new Mesh);
  const std::vector<Vector2> profile{{-7, 2}, {-7, 0}, {-4.7f, 0}, {-2.3f, 0}, {0, 0}, {2.3f, 0}, {4.7f, 0}, {7, 0}, {7, 2}};
  const int rows = 7;
  for (int row = 0; row <= rows; ++row)
    for (Vector2 p : profile) mesh->vertices.push_back({.position = RoadCentre(startZ + pieceLength * row / rows) + Vector3(p, 0)});
  for (uint32_t row = 0; row < uint32_t(rows); ++row)
    for (uint32_t column = 0; column + 1 < profile.size(); ++column) {
      const uint32_t a = uint32_t(row * profile.size() + column), b = a + uint32_t(profile.size());
      for (uint32_t corner : {a, b, a + 1, a + 1, b, b + 1}) mesh->triangles.push_back(corner);
    }
  mesh->Changed();
  return mesh;
}

Owned<Mesh> MakeHull() {
  Owned<Mesh> mesh(new Mesh);
  for (Vector3 p : {Vector3(.9f, .1f, 2.2f), {1, .5f, 2}, {1, .1f, -2.2f}, {1, .7f, -2.2f}, {.7f, 1.2f, -.8f}, {.7f, 1.2f, .3f}})
    for (float side : {-1.f, 1.f}) mesh->vertices.push_back({.position = {p.x * side, p.y, p.z}});
  for (uint32_t i = 2; i < mesh->vertices.size(); ++i)
    for (uint32_t corner : {0u, i - 1, i}) mesh->triangles.push_back(corner);
  mesh->Changed();
  return mesh;
}

// Holds a car up with a spring at each wheel, and drives it along the road.
struct Wheels : Component {
  Ref<RigidBody> body;
  float speed = 60;  // m/s
  void EachStep() override {
    const Transform& transform = *object->Transform();
    constexpr float reach = .9f;  // m of a spring without load
    int wheelsOnGround = 0;
    for (Vector3 wheel : {Vector3(-.8f, .4f, 1.4f), {.8f, .4f, 1.4f}, {-.8f, .4f, -1.4f}, {.8f, .4f, -1.4f}}) {
      const Vector3 start = transform.TransformPoint(wheel);
      const RaycastHit hit = Physics::Raycast(start, -transform.Up(), reach, LayerMasks::EngineGround);
      if (!hit) continue;
      ++wheelsOnGround;
      const float compression = reach - hit.distance, speedUp = Dot(body->PointVelocity(hit.point), transform.Up());
      const float spring = compression * 40 - speedUp * 3;  // m/s2
      body->AddForceAtPosition(transform.Up() * std::max(0.f, spring) * body->Mass(), hit.point);
    }

    const Vector3 position = transform.Position(), direction = Normalized(RoadCentre(position.z + speed * .4f) - position);
    if (wheelsOnGround) body->AddForce((direction * speed - body->Velocity()) * 3.f * Vector3(1, 0, 1), ForceMode::Acceleration);
    const float yawError = SignedAngle(transform.Forward() * Vector3(1, 0, 1), direction * Vector3(1, 0, 1), Vector3Up) * Deg2Rad;
    body->SetAngularVelocity(Vector3(0, yawError * 5, 0) + body->AngularVelocity() * Vector3(1, 0, 1));

    // A car that reaches the end of the road, or falls off it, starts again.
    const bool isOnRoad = position.z < length - 60 && position.y > -20;
    if (isOnRoad) return;
    const Vector3 restart = RoadCentre(20 + std::fmod(position.z, 7.f)) + Vector3(position.x - RoadCentre(position.z).x, 1, 0);
    object->Transform()->SetPositionAndRotation(restart, Quaternion(1, 0, 0, 0));
  }
};

// Moves like traffic: by its transform, while the body sleeps.
struct TrafficCar : Component {
  Ref<RigidBody> body;
  float z = 0, x = 0;
  void EachFrame() override {
    z = std::fmod(z + 15 * Clock::delta, length - 20);
    object->Transform()->SetPositionAndRotation(RoadCentre(z) + Vector3(x, 0, 0), LookRotation(RoadCentre(z + 1) - RoadCentre(z)));
    body->Sleep();
  }
};

class Race {
 public:
  Race() {
    Reset();
    for (float z = 0; z < length; z += pieceLength) AddRoad(z);
    hull = MakeHull();
    for (int i = 0; i < 10; ++i) AddRacer(i);
    for (int i = 0; i < 20; ++i) AddTraffic(i);
    for (int i = 0; i < 200; ++i) RunFrame(.02);
  }

 private:
  void AddRoad(float z) {
    const Ref<SceneObject> road = SceneObject::Create("road");
    road->layer = Layers::EngineGround;
    roads.push_back(MakeRoad(z));
    road->Add<MeshCollider>()->SetMesh(roads.back().get());
  }

  // Adds a body with the shape of a car. position: x from the middle of the road, and z
  Ref<RigidBody> AddCar(int layer, Vector2 position) {
    const Ref<SceneObject> car = SceneObject::Create("car");
    car->layer = layer;
    car->Transform()->SetPosition(RoadCentre(position.y) + Vector3(position.x, .5f, 0));
    const Ref<RigidBody> body = car->Add<RigidBody>();
    const Ref<SceneObject> shape = SceneObject::Create("hull", car);
    shape->layer = layer;
    const Ref<MeshCollider> collider = shape->Add<MeshCollider>();
    collider->SetConvex(true);
    collider->SetMesh(hull.get());
    return body;
  }

  void AddRacer(int index) {
    const float x = index % 2 ? 2.5f : -2.5f, z = 30 + 12.f * float(index / 2);  // two abreast
    const Ref<RigidBody> body = AddCar(Layers::EngineRivalCar, {x, z});
    for (Vector3 position : {Vector3(-.8f, .3f, 1.4f), {.8f, .3f, 1.4f}, {-.8f, .3f, -1.4f}, {.8f, .3f, -1.4f}}) {
      const Ref<SceneObject> wheel = SceneObject::Create("wheel", body->object);
      wheel->layer = body->object->layer;
      wheel->Transform()->SetLocalPosition(position);
      wheel->Add<SphereCollider>()->SetRadius(.2f);
    }
    const Ref<Wheels> wheels = body->object->Add<Wheels>();
    wheels->body = body;
    wheels->speed = 50 + 2.f * float(index);
    body->SetMass(1.2f);
    body->SetInterpolated(true);
  }

  void AddTraffic(int index) {
    const float x = index % 2 ? 2.5f : -2.5f, z = 60.f * float(index + 1);
    const Ref<RigidBody> body = AddCar(Layers::EngineCivilian, {x, z});
    const Ref<TrafficCar> car = body->object->Add<TrafficCar>();
    car->body = body;
    car->x = x * 2;
    car->z = z;
    body->SetUseGravity(false);
  }

  std::vector<Owned<Mesh>> roads;
  Owned<Mesh> hull;  // of all cars
};

void Step(benchmark::State& state) {
  Race race;
  for (auto _ : state) RunFrame(.02);
}
BENCHMARK(Step)->Unit(benchmark::kMillisecond);

void ThousandRays(benchmark::State& state) {
  Race race;
  for (auto _ : state)
    for (int i = 0; i < 1000; ++i) {
      const float z = std::fmod(i * 37.f, length);
      const bool isDownwards = i % 4;
      const Vector3 origin = RoadCentre(z) + Vector3(0, 2, 0), direction = isDownwards ? -Vector3Up : Vector3(.1f, -.05f, 1);
      benchmark::DoNotOptimize(Physics::Raycast(origin, direction, isDownwards ? 10 : 60));
    }
}
BENCHMARK(ThousandRays)->Unit(benchmark::kMillisecond);

}  // namespace
