// Tests of fast bodies: they must neither pass through obstacles nor be stopped by obstacles that they only graze.
#include "tests/engine/physics/PhysicsObjects.h"
using namespace engine;

// Returns the greatest z that a body reaches, which starts at the origin. angle: between its path and the z axis, in degrees
static float FurthestPosition(float speed, float angle) {
  auto body = AddBoxBody("body", {0, 0, 0}, {2, 1, 4});
  body->SetUseGravity(false);
  body->SetVelocity(Euler(0, angle, 0) * Vector3(0, 0, speed));
  float furthest = 0;
  for (int i = 0; i < 30; ++i) {
    RunSteps(1);
    furthest = std::max(furthest, PositionOf(*body).z);
  }
  body->object->Destroy();
  return furthest;
}

TEST(RigidBody, NeverPassesAThinWall) {
  const Owned<Mesh> plane = Road(/*width=*/80, /*length=*/20, /*seamDistance=*/10);
  const auto boxWall = [] { return AddBox("wall of a box", {0, 0, 10}, {60, 20, .1f})->object; };
  const auto meshWall = [&] {
    auto wall = AddAt<MeshCollider>("wall of a mesh", {0, -10, 10});
    wall->object->Transform()->SetRotation(Euler(-90, 0, 0));  // upright, with its front towards the body
    wall->SetMesh(plane.get());
    return wall->object;
  };
  const std::vector<std::function<SceneObject*()>> makeWalls{boxWall, meshWall};
  for (auto& makeWall : makeWalls) {
    SceneObject* wall = makeWall();
    for (float speed : {30.f, 100.f, 200.f})
      for (float angle : {0.f, 30.f, 60.f})
        EXPECT_LT(FurthestPosition(speed, angle), 10) << speed << " m/s, " << angle << " degrees, " << wall->name;
    wall->Destroy();
  }
}

// An edge that points at the body creates no contact, but has to stop it nevertheless, even while the body touches the ground.
TEST(RigidBody, IsStoppedByAnEdgeWhileItTouchesTheGround) {
  const Owned<Mesh> plane = Road(/*width=*/8, /*length=*/20, /*seamDistance=*/10);
  AddBox("ground", {0, -.5f, 0}, {60, 1, 200});
  auto edge = SceneObject::Create("edge");
  // The front of the plane faces away from the body.
  edge->Transform()->SetPositionAndRotation({0, 0, 20}, Euler(0, 20, 0) * Euler(0, 0, -90));
  edge->Add<MeshCollider>()->SetMesh(plane.get());
  auto body = AddBoxBody("body", {0, .5f, 0}, {2, 1, 4});
  for (int i = 0; i < 100; ++i) {
    body->SetVelocity({0, -.5f, std::min(body->Velocity().z + 1, 60.f)});  // accelerates like a car, up to 60 m/s
    RunSteps(1);
  }
  EXPECT_LT(body->Velocity().z, 10);
}

TEST(RigidBody, NeverFallsThroughHills) {
  const Owned<Mesh> hills = Road(/*width=*/300, /*length=*/300, /*seamDistance=*/3, [](float z) { return std::sin(z * .3f) * 3; });
  auto ground = AddAt<MeshCollider>("hills");
  ground->SetMesh(hills.get());
  Random::Seed(13);
  std::vector<Ref<RigidBody>> bodies;
  for (int i = 0; i < 400; ++i) {
    const Vector3 at = RandomPoint({-100, 10, 50}, {100, 40, 250});
    bodies.push_back(AddBoxBody("box", at, Vector3(i % 2 ? .6f : 2)));
    bodies.back()->SetVelocity(RandomPoint({-20, -60, -20}, {20, -30, 20}));
  }
  RunSteps(100);
  for (auto& body : bodies) {
    const Vector3 at = PositionOf(*body);
    const bool isAboveGround = bool(ground->Raycast(at + Vector3Up, -Vector3Up, 1000));
    EXPECT_TRUE(isAboveGround) << at.x << ' ' << at.y << ' ' << at.z;
  }
}

TEST(RigidBody, RollsOverSeamsWithoutABump) {
  const Owned<Mesh> piece = Road(/*width=*/10, /*length=*/60, /*seamDistance=*/20);
  for (int i = 0; i < 40; ++i) AddAt<MeshCollider>("road", {0, 0, 60.f * i})->SetMesh(piece.get());
  for (const bool isBall : {true, false})
    for (const float speed : {30.f, 100.f}) {
      auto object = SceneObject::Create(isBall ? "ball" : "box");
      SCOPED_TRACE(object->name);
      object->Transform()->SetPosition({2, .5f, 5});
      if (isBall) object->Add<SphereCollider>();
      else object->Add<BoxCollider>()->SetSize({2, 1, 4});
      object->Get<Collider>()->SetMaterial(Ice());
      auto body = object->Add<RigidBody>();
      body->SetAngularDrag(0);
      body->SetVelocity({0, 0, speed});

      float bump = 0;  // greatest vertical speed, in m/s
      for (int i = 0; i < 1000; ++i) {
        RunSteps(1);
        bump = std::max(bump, std::abs(body->Velocity().y));
      }
      EXPECT_LT(bump, .005f) << speed;
      EXPECT_NEAR(body->Velocity().z, speed, .01f);
      object->Destroy();
    }
}

// Adds a wall at x = 5 that consists of meshes of 20 m, which are upright, with their front towards the car.
static void AddWallOfMeshes(Ref<Mesh> piece) {
  for (float z = 0; z < 1000; z += 20) {
    auto wall = AddAt<MeshCollider>("wall", {5, 2, z});
    wall->object->Transform()->SetEulerAngles({0, 0, 90});
    wall->SetMesh(piece);
  }
}

TEST(RigidBody, ScrapesAlongWallsWithoutLosingSpeed) {
  const Owned<Mesh> piece = Road(/*width=*/4, /*length=*/20, /*seamDistance=*/20);
  for (const bool isMesh : {false, true}) {
    AddBox("ground", {0, -.5f, 500}, {20, 1, 1100})->SetMaterial(Ice());
    if (isMesh) AddWallOfMeshes(piece.get());
    else AddBox("wall", {5.1f, 2, 500}, {.2f, 4, 1100});
    auto car = AddBoxBody("car", {3, .7f, 5}, {1.6f, 1, 4});
    car->object->Get<Collider>()->SetMaterial(Ice());
    constexpr Vector3 wheelPositions[] = {{-.8f, -.35f, 1.4f}, {.8f, -.35f, 1.4f}, {-.8f, -.35f, -1.4f}, {.8f, -.35f, -1.4f}};
    for (Vector3 at : wheelPositions) {
      auto wheel = SceneObject::Create("wheel", car->object);
      wheel->Transform()->SetLocalPosition(at);
      wheel->Add<SphereCollider>()->SetRadius(.35f);
      wheel->Get<Collider>()->SetMaterial(Ice());
    }

    car->SetVelocity({5, 0, 40});
    for (int i = 0; i < 1000; ++i) {
      car->AddForce({10, 0, 0}, ForceMode::Acceleration);  // presses the car against the wall
      RunSteps(1);
      ASSERT_NEAR(car->Velocity().z, 40, .5f) << (isMesh ? "mesh" : "box") << " at " << PositionOf(*car).z;
      ASSERT_LT(PositionOf(*car).x, 4.1f);
    }
    Reset();
  }
}

// Returns a wall that curves to the left. Its seams point at a car that drives along it, unlike those of a straight wall.
static Owned<Mesh> CurvedWall() {
  Owned<Mesh> wall(new Mesh);
  const auto wallX = [](float z) { return 6 - z * z / 600; };
  for (float z = -8; z <= 300; z += 4)
    for (float height : {-1.f, 8.f}) wall->vertices.push_back({.position = {wallX(z), height, z}});
  for (uint32_t i = 0; i + 3 < wall->vertices.size(); i += 2)
    for (uint32_t corner : {i, i + 2, i + 1, i + 1, i + 2, i + 3}) wall->triangles.push_back(corner);
  wall->Changed();
  return wall;
}

// Drives a car along the wall at x = 6, and expects that it never loses much speed. angle: between its first direction and the
// z axis; slip: between where it points and where it drives; both in degrees
static void ExpectToScrapeAlong(Ref<Mesh> wall, float angle, float slip) {
  AddAt<MeshCollider>("wall")->SetMesh(wall);
  auto car = AddBoxBody("car", {3, 1, 0}, {1.8f, 1.2f, 4.4f});
  car->object->Get<Collider>()->SetMaterial(Ice());
  car->SetUseGravity(false);
  car->SetVelocity(Euler(0, angle, 0) * Vector3(0, 0, 85));
  while (PositionOf(*car).z < 250) {
    car->object->Transform()->SetRotation(LookRotation(car->Velocity()) * Euler(0, slip, 0));
    car->AddForce({30, 0, 0}, ForceMode::Acceleration);  // presses the car against the wall
    car->SetAngularVelocity(Vector3Zero);
    const float speed = Magnitude(car->Velocity());
    const Vector3 from = PositionOf(*car);
    RunSteps(1);
    ASSERT_GT(Magnitude(car->Velocity()), speed * .8f) << angle << " degrees, at " << from.z;
    ASSERT_GT(Distance(PositionOf(*car), from), speed * Clock::step * .8f) << angle << " degrees, at " << from.z;
  }
}

TEST(RigidBody, ScrapesAlongABendWithoutBeingStopped) {
  const Owned<Mesh> wall = CurvedWall();
  for (float slip : {-10.f, 0.f, 10.f})
    for (float angle = 0; angle < 12; angle += .25f) {
      ExpectToScrapeAlong(wall.get(), angle, slip);
      Reset();
    }
}

TEST(RigidBody, DebrisIsNeverPressedThroughTheRoad) {
  const Owned<Mesh> road = Road(/*width=*/200, /*length=*/400, /*seamDistance=*/10);
  AddAt<MeshCollider>("road")->SetMesh(road.get());
  std::vector<Ref<RigidBody>> debris;
  for (float z : {20.f, 22.f, 24.f, 26.f}) {
    debris.push_back(AddBoxBody("debris", {0, .3f, z}, {.8f, .6f, .8f}));
    debris.back()->SetMass(.1f);
    debris.back()->SetDebris(true);
  }
  auto car = AddBoxBody("car", {0, 2, 15}, {2, 1, 4});
  car->SetVelocity({0, -20, 60});
  RunSteps(100);
  for (const auto& piece : debris) EXPECT_GT(PositionOf(*piece).y, 0);
}
