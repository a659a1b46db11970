// Measures the physics of a race: ten racing cars and twenty traffic cars on 1.5 km of winding, hilly road. Raycasts simulate the
// wheels of the racing cars. x points to the right, y up, and z along the road. Lengths are in metres.
#include <benchmark/benchmark.h>
#include "core/Layers.h"
#include "engine/core/Core.h"
#include "engine/physics/PhysicsQueries.h"
#include "engine/physics/RigidBody.h"
using namespace engine;

namespace {

constexpr double frameTime = .02;  // s; each frame runs one physics step

// ---- the road

constexpr float roadLength = 1500;
constexpr float pieceLength = 20;

Vector3 RoadCenter(float z) { return {std::sin(z * .01f) * 40, std::sin(z * .02f) * 4, z}; }

// Makes a piece of road between two walls, from quads of 2.3 × 3 m.
Owned<Mesh> MakeRoad(float startZ) {
  // x and height, from the top of the left wall to the top of the right one
  const std::vector<Vector2> crossSection{{-7, 2}, {-7, 0}, {-4.7f, 0}, {-2.3f, 0}, {0, 0}, {2.3f, 0}, {4.7f, 0}, {7, 0}, {7, 2}};
  const uint32_t columnCount = uint32_t(crossSection.size());
  constexpr uint32_t rowCount = 7;

  Owned<Mesh> mesh(new Mesh);
  for (uint32_t row = 0; row <= rowCount; ++row) {
    const Vector3 center = RoadCenter(startZ + pieceLength * float(row) / rowCount);
    for (Vector2 point : crossSection) mesh->vertices.push_back({.position = center + Vector3(point, 0)});
  }
  for (uint32_t row = 0; row < rowCount; ++row)
    for (uint32_t column = 0; column + 1 < columnCount; ++column) {
      const uint32_t nearLeft = row * columnCount + column;
      const uint32_t nearRight = nearLeft + 1;
      const uint32_t farLeft = nearLeft + columnCount;
      const uint32_t farRight = farLeft + 1;
      for (uint32_t corner : {nearLeft, farLeft, nearRight, nearRight, farLeft, farRight}) mesh->triangles.push_back(corner);
    }
  mesh->Changed();
  return mesh;
}

// ---- racing cars

// Makes the mesh for the colliders of cars. They are convex, so it doesn't matter how the triangles connect the corners.
Owned<Mesh> MakeHull() {
  // The corners of the right side; the left side mirrors them.
  const Vector3 rightCorners[] = {
      {.9f, .1f, 2.2f},   // front, bottom
      {1, .5f, 2},        // front, top of the bonnet
      {1, .1f, -2.2f},    // rear, bottom
      {1, .7f, -2.2f},    // rear, top of the boot
      {.7f, 1.2f, -.8f},  // roof, rear
      {.7f, 1.2f, .3f},   // roof, front
  };
  Owned<Mesh> mesh(new Mesh);
  for (Vector3 corner : rightCorners)
    for (float side : {-1.f, 1.f}) mesh->vertices.push_back({.position = {corner.x * side, corner.y, corner.z}});
  for (uint32_t i = 2; i < mesh->vertices.size(); ++i)
    for (uint32_t corner : {0u, i - 1, i}) mesh->triangles.push_back(corner);
  mesh->Changed();
  return mesh;
}

// The wheels' places on a car: x and z.
constexpr Vector2 wheelPlaces[] = {{-.8f, 1.4f}, {.8f, 1.4f}, {-.8f, -1.4f}, {.8f, -1.4f}};

const Vector3 withoutHeight(1, 0, 1);  // factor that removes the vertical part of a vector

// Holds a car up with a spring at each wheel, and drives it along the road.
struct Wheels : Component {
  Ref<RigidBody> body;
  float speed = 0;  // m/s

  void EachStep() override {
    const bool isOnGround = PushUp();
    const Vector3 direction = DirectionAhead();
    if (isOnGround) Accelerate(direction);
    Turn(direction);
    if (HasLeftRoad()) Restart();
  }

 private:
  // Returns whether any wheel touches the ground.
  bool PushUp() {
    constexpr float springTop = .4f;     // height on the car
    constexpr float springLength = .9f;  // without load
    constexpr float stiffness = 40;      // 1/s²: acceleration by compression
    constexpr float damping = 3;         // 1/s: acceleration by speed
    const Transform& transform = *object->Transform();
    bool isOnGround = false;
    for (Vector2 wheel : wheelPlaces) {
      const Vector3 start = transform.TransformPoint({wheel.x, springTop, wheel.y});
      const RaycastHit hit = Physics::Raycast(start, -transform.Up(), springLength, LayerMasks::EngineGround);
      if (!hit) continue;
      isOnGround = true;
      const float compression = springLength - hit.distance;
      const float upwardSpeed = Dot(body->PointVelocity(hit.point), transform.Up());
      const float acceleration = std::max(0.f, compression * stiffness - upwardSpeed * damping);
      body->AddForceAtPosition(transform.Up() * acceleration * body->Mass(), hit.point);
    }
    return isOnGround;
  }

  // Returns the direction to the place on the road where the car will be soon.
  Vector3 DirectionAhead() const {
    constexpr float lookAhead = .4f;  // s
    const Vector3 position = object->Transform()->Position();
    return Normalized(RoadCenter(position.z + speed * lookAhead) - position);
  }

  void Accelerate(Vector3 direction) {
    constexpr float grip = 3;  // 1/s
    body->AddForce((direction * speed - body->Velocity()) * grip * withoutHeight, ForceMode::Acceleration);
  }

  void Turn(Vector3 direction) {
    constexpr float turnRate = 5;  // 1/s
    const Vector3 forward = object->Transform()->Forward() * withoutHeight;
    const float yawError = SignedAngle(forward, direction * withoutHeight, Vector3Up) * Deg2Rad;
    const Vector3 otherRotation = body->AngularVelocity() * withoutHeight;  // about the horizontal axes
    body->SetAngularVelocity(Vector3(0, yawError * turnRate, 0) + otherRotation);
  }

  bool HasLeftRoad() const {
    constexpr float unusedEnd = 60;   // the last part of the road, so that no car drives off its end
    constexpr float belowRoad = -20;  // y
    const Vector3 position = object->Transform()->Position();
    return position.z >= roadLength - unusedEnd || position.y <= belowRoad;
  }

  void Restart() {
    constexpr float maxBesideCenter = 5;
    constexpr float restartLength = 7;  // cars restart at different places, so that they don't start inside each other
    const Vector3 position = object->Transform()->Position();
    const float besideCenter = std::clamp(position.x - RoadCenter(position.z).x, -maxBesideCenter, maxBesideCenter);
    const Vector3 start = RoadCenter(pieceLength + std::fmod(position.z, restartLength)) + Vector3(besideCenter, 1, 0);
    object->Transform()->SetPositionAndRotation(start, Quaternion(1, 0, 0, 0));
    body->SetVelocity(Vector3(0));
  }
};

// ---- traffic

// A car that moves like traffic: its transform is set directly, while its body sleeps.
struct TrafficCar : Component {
  Ref<RigidBody> body;
  float besideCenter = 0;
  float z = 0;

  void EachFrame() override {
    constexpr float speed = 15;                                         // m/s
    z = std::fmod(z + speed * Clock::delta, roadLength - pieceLength);  // returns to the road's start before the last piece
    const Vector3 position = RoadCenter(z) + Vector3(besideCenter, 0, 0);
    const Vector3 direction = RoadCenter(z + 1) - RoadCenter(z);
    object->Transform()->SetPositionAndRotation(position, LookRotation(direction));
    body->Sleep();
  }
};

// ---- the race

// The road with all cars on it.
class Race {
 public:
  Race() {
    Reset();
    for (float z = 0; z < roadLength; z += pieceLength) AddRoad(z);
    hull = MakeHull();
    for (int i = 0; i < 10; ++i) AddRacer(i);
    for (int i = 0; i < 20; ++i) AddTraffic(i);
    for (int i = 0; i < 200; ++i) RunFrame(frameTime);  // 4 s, until the cars drive at their speed
  }

 private:
  void AddRoad(float z) {
    const Ref<SceneObject> road = SceneObject::Create("road");
    road->layer = Layers::EngineGround;
    roads.push_back(MakeRoad(z));
    road->Add<MeshCollider>()->SetMesh(roads.back().get());
  }

  // Adds a body with the shape of a car.
  Ref<RigidBody> AddCar(int layer, float besideCenter, float z) {
    const Ref<SceneObject> car = SceneObject::Create("car");
    car->layer = layer;
    car->Transform()->SetPosition(RoadCenter(z) + Vector3(besideCenter, .5f, 0));
    const Ref<RigidBody> body = car->Add<RigidBody>();
    const Ref<SceneObject> shape = SceneObject::Create("hull", car);
    shape->layer = layer;
    const Ref<MeshCollider> collider = shape->Add<MeshCollider>();
    collider->SetConvex(true);
    collider->SetMesh(hull.get());
    return body;
  }

  // Racers start two abreast.
  void AddRacer(int index) {
    const float besideCenter = index % 2 ? 2.5f : -2.5f;
    const float z = 30 + 12 * float(index / 2);
    const Ref<RigidBody> body = AddCar(Layers::EngineRivalCar, besideCenter, z);
    body->SetMass(1.2f);
    body->SetInterpolated(true);
    for (Vector2 place : wheelPlaces) {
      const Ref<SceneObject> wheel = SceneObject::Create("wheel", body->object);
      wheel->layer = body->object->layer;
      wheel->Transform()->SetLocalPosition({place.x, .3f, place.y});  // the hub
      wheel->Add<SphereCollider>()->SetRadius(.2f);
    }
    const Ref<Wheels> wheels = body->object->Add<Wheels>();
    wheels->body = body;
    wheels->speed = 50 + 2 * float(index);
  }

  // Traffic drives on both sides of the racers.
  void AddTraffic(int index) {
    const float besideCenter = index % 2 ? 5 : -5;
    const float z = 60 * float(index + 1);
    const Ref<RigidBody> body = AddCar(Layers::EngineCivilian, besideCenter, z);
    body->SetUseGravity(false);
    const Ref<TrafficCar> car = body->object->Add<TrafficCar>();
    car->body = body;
    car->besideCenter = besideCenter;
    car->z = z;
  }

  std::vector<Owned<Mesh>> roads;
  Owned<Mesh> hull;  // collision shape that all cars share
};

void Step(benchmark::State& state) {
  const Race race;
  for (auto _ : state) RunFrame(frameTime);
}
BENCHMARK(Step)->Unit(benchmark::kMillisecond);

// Three of four rays point down at the road, as those of wheels do. The others look along the road.
void ThousandRays(benchmark::State& state) {
  const Race race;
  for (auto _ : state)
    for (int i = 0; i < 1000; ++i) {
      const Vector3 origin = RoadCenter(std::fmod(float(i) * 37, roadLength)) + Vector3(0, 2, 0);
      const bool looksAhead = i % 4 == 0;
      const RaycastHit hit = looksAhead ? Physics::Raycast(origin, {.1f, -.05f, 1}, /*distance=*/60)
                                        : Physics::Raycast(origin, -Vector3Up, /*distance=*/10);
      benchmark::DoNotOptimize(hit);
    }
}
BENCHMARK(ThousandRays)->Unit(benchmark::kMillisecond);

}  // namespace
