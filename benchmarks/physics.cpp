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
constexpr float unusedEnd = 60;                   // m at the end of the road on which the racing cars don't drive

Vector3 RoadCentre(float z) { return {std::sin(z * .01f) * 40, std::sin(z * .02f) * 4, z}; }

// Makes a piece of road with walls, made of quads of 2.3 × 3 m.
Owned<Mesh> MakeRoad(float startZ) {
  Owned<Mesh> mesh(new Mesh);
  // cross-section of road and walls: x and height in m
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

// Returns a mesh for a car's collider. The collider is convex, so only the mesh's corners matter, not its faces.
Owned<Mesh> MakeHull() {
  Owned<Mesh> mesh(new Mesh);
  for (Vector3 p : {Vector3(.9f, .1f, 2.2f), {1, .5f, 2}, {1, .1f, -2.2f}, {1, .7f, -2.2f}, {.7f, 1.2f, -.8f}, {.7f, 1.2f, .3f}})
    for (float side : {-1.f, 1.f}) mesh->vertices.push_back({.position = {p.x * side, p.y, p.z}});
  for (uint32_t i = 2; i < mesh->vertices.size(); ++i)
    for (uint32_t corner : {0u, i - 1, i}) mesh->triangles.push_back(corner);
  mesh->Changed();
  return mesh;
}

// The wheels' places on a car: x and z.
constexpr Vector2 wheelPlaces[] = {{-.8f, 1.4f}, {.8f, 1.4f}, {-.8f, -1.4f}, {.8f, -1.4f}};

// Holds a car up with a spring at each wheel, and drives it along the road.
struct Wheels : Component {
  Ref<RigidBody> body;
  float speed = 60;  // m/s

  void EachStep() override {
    const bool isOnGround = HoldUp();
    Steer(isOnGround);
    RestartAtEnd();
  }

 private:
  // Returns whether any wheel touches the ground.
  bool HoldUp() {
    constexpr float height = .4f, reach = .9f;    // m: where springs begin, and how long they are without load
    constexpr float stiffness = 40, damping = 3;  // 1/s2 and 1/s: acceleration by compression and by speed
    const Transform& transform = *object->Transform();
    bool isOnGround = false;
    for (Vector2 wheel : wheelPlaces) {
      const Vector3 start = transform.TransformPoint({wheel.x, height, wheel.y});
      const RaycastHit hit = Physics::Raycast(start, -transform.Up(), reach, LayerMasks::EngineGround);
      if (!hit) continue;
      isOnGround = true;
      const float compression = reach - hit.distance;
      const float upwardSpeed = Dot(body->PointVelocity(hit.point), transform.Up());
      const float spring = compression * stiffness - upwardSpeed * damping;  // m/s2
      body->AddForceAtPosition(transform.Up() * std::max(0.f, spring) * body->Mass(), hit.point);
    }
    return isOnGround;
  }

  // Drives and turns towards the place on the road where the car will be soon.
  void Steer(bool isOnGround) {
    constexpr float lookAhead = .4f;         // s
    constexpr float grip = 3, turnRate = 5;  // 1/s
    const Transform& transform = *object->Transform();
    const Vector3 withoutHeight(1, 0, 1);  // factor that removes the vertical part of a vector
    const Vector3 position = transform.Position();
    const Vector3 direction = Normalized(RoadCentre(position.z + speed * lookAhead) - position);
    if (isOnGround) body->AddForce((direction * speed - body->Velocity()) * grip * withoutHeight, ForceMode::Acceleration);
    const float yawError = SignedAngle(transform.Forward() * withoutHeight, direction * withoutHeight, Vector3Up) * Deg2Rad;
    // Replaces only the rotation about the vertical axis.
    body->SetAngularVelocity(Vector3(0, yawError * turnRate, 0) + body->AngularVelocity() * withoutHeight);
  }

  // A car that reaches the end of the road, or falls off it, starts again.
  void RestartAtEnd() {
    constexpr float restartArea = 7;      // m; cars start at different places in it, so that they don't start inside each other
    constexpr float maxBesideMiddle = 5;  // m; the road is wider
    const Vector3 position = object->Transform()->Position();
    const bool isOnRoad = position.z < length - unusedEnd && position.y > -20;
    if (isOnRoad) return;
    const float besideMiddle = std::clamp(position.x - RoadCentre(position.z).x, -maxBesideMiddle, maxBesideMiddle);
    const Vector3 restart = RoadCentre(20 + std::fmod(position.z, restartArea)) + Vector3(besideMiddle, 1, 0);
    object->Transform()->SetPositionAndRotation(restart, Quaternion(1, 0, 0, 0));
    body->SetVelocity(Vector3(0));
  }
};

// A car that moves like traffic: its transform is set directly, while its body sleeps.
struct TrafficCar : Component {
  Ref<RigidBody> body;
  float z = 0, x = 0;
  void EachFrame() override {
    z = std::fmod(z + 15 * Clock::delta, length - 20);
    object->Transform()->SetPositionAndRotation(RoadCentre(z) + Vector3(x, 0, 0), LookRotation(RoadCentre(z + 1) - RoadCentre(z)));
    body->Sleep();
  }
};

// The road with all cars on it.
class Race {
 public:
  Race() {
    Reset();
    for (float z = 0; z < length; z += pieceLength) AddRoad(z);
    hull = MakeHull();
    for (int i = 0; i < 10; ++i) AddRacer(i);
    for (int i = 0; i < 20; ++i) AddTraffic(i);
    for (int i = 0; i < 200; ++i) RunFrame(.02);  // 4 s, until the cars drive at their speed
  }

 private:
  void AddRoad(float z) {
    const Ref<SceneObject> road = SceneObject::Create("road");
    road->layer = Layers::EngineGround;
    roads.push_back(MakeRoad(z));
    road->Add<MeshCollider>()->SetMesh(roads.back().get());
  }

  // Adds a body with the shape of a car. x: from the middle of the road
  Ref<RigidBody> AddCar(int layer, float x, float z) {
    const Ref<SceneObject> car = SceneObject::Create("car");
    car->layer = layer;
    car->Transform()->SetPosition(RoadCentre(z) + Vector3(x, .5f, 0));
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
    const Ref<RigidBody> body = AddCar(Layers::EngineRivalCar, x, z);
    for (Vector2 place : wheelPlaces) {
      const Ref<SceneObject> wheel = SceneObject::Create("wheel", body->object);
      wheel->layer = body->object->layer;
      wheel->Transform()->SetLocalPosition({place.x, .3f, place.y});  // the hub
      wheel->Add<SphereCollider>()->SetRadius(.2f);
    }
    const Ref<Wheels> wheels = body->object->Add<Wheels>();
    wheels->body = body;
    wheels->speed = 50 + 2.f * float(index);
    body->SetMass(1.2f);
    body->SetInterpolated(true);
  }

  void AddTraffic(int index) {
    const float x = index % 2 ? 5 : -5, z = 60.f * float(index + 1);  // beside the racers
    const Ref<RigidBody> body = AddCar(Layers::EngineCivilian, x, z);
    const Ref<TrafficCar> car = body->object->Add<TrafficCar>();
    car->body = body;
    car->x = x;
    car->z = z;
    body->SetUseGravity(false);
  }

  std::vector<Owned<Mesh>> roads;
  Owned<Mesh> hull;  // collision shape that all cars share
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
      const bool isDownwards = i % 4 != 0;  // three of four rays
      const Vector3 origin = RoadCentre(z) + Vector3(0, 2, 0), direction = isDownwards ? -Vector3Up : Vector3(.1f, -.05f, 1);
      benchmark::DoNotOptimize(Physics::Raycast(origin, direction, isDownwards ? 10 : 60));
    }
}
BENCHMARK(ThousandRays)->Unit(benchmark::kMillisecond);

}  // namespace
