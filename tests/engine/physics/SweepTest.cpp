// Tests of fast bodies, which must neither pass through anything nor be stopped by what they only graze.
#include "tests/engine/physics/PhysicsObjects.h"
using namespace engine;

TEST(RigidBody, NeverPassesAThinWall) {
  const auto boxWall = [] { return Box("wall of a box", {0, 0, 10}, {60, 20, .1f})->object; };
  const auto meshWall = [] {
    static Owned<Mesh> plane = Road(80, 20, 10);
    auto wall = Make<MeshCollider>("wall of a mesh", {0, -10, 10});
    wall->object->Transform()->SetRotation(Euler(-90, 0, 0));  // upright, with its front towards the body
    wall->SetMesh(plane.get());
    return wall->object;
  };
  const std::vector<std::function<SceneObject*()>> makeWalls{boxWall, meshWall};
  for (float speed : {30.f, 100.f, 200.f})
    for (float angle : {0.f, 30.f, 60.f})
      for (auto& makeWall : makeWalls) {
        SceneObject* wall = makeWall();
        auto body = BoxBody("body", {0, 0, 0}, {2, 1, 4});
        body->SetUseGravity(false);
        body->SetVelocity(Euler(0, angle, 0) * Vector3(0, 0, speed));
        float furthest = 0;
        for (int i = 0; i < 30; ++i) {
          RunSteps(1);
          furthest = std::max(furthest, PositionOf(*body).z);
        }
        EXPECT_LT(furthest, 10) << speed << " m/s, " << angle << " degrees, " << wall->name;
        wall->Destroy();
        body->object->Destroy();
      }
}

// An edge that points at the body creates no contact, but the ground below the body does.
TEST(RigidBody, LosesItsSpeedAtAnEdgeWhileItTouchesSomethingElse) {
  static Owned<Mesh> plane = Road(8, 20, 10);
  Box("ground", {0, -.5f, 0}, {60, 1, 200});
  auto edge = SceneObject::Create("edge");
  // The plane turns its back towards the body
  edge->Transform()->SetPositionAndRotation({0, 0, 20}, Euler(0, 20, 0) * Euler(0, 0, -90));
  edge->Add<MeshCollider>()->SetMesh(plane.get());
  auto body = BoxBody("body", {0, .5f, 0}, {2, 1, 4});
  for (int i = 0; i < 100; ++i) {
    body->SetVelocity({0, -.5f, std::min(body->Velocity().z + 1, 60.f)});
    RunSteps(1);
  }
  EXPECT_LT(body->Velocity().z, 10);
}

TEST(RigidBody, NeverFallsThroughHills) {
  const Owned<Mesh> hills = Road(300, 300, 3, [](float z) { return std::sin(z * .3f) * 3; });
  auto ground = Make<MeshCollider>("hills");
  ground->SetMesh(hills.get());
  Random::Seed(13);
  std::vector<Ref<RigidBody>> bodies;
  for (int i = 0; i < 400; ++i) {
    const Vector3 at(Random::Range(-100.f, 100.f), Random::Range(10.f, 40.f), Random::Range(50.f, 250.f));
    bodies.push_back(BoxBody("box", at, Vector3(i % 2 ? .6f : 2)));
    bodies.back()->SetVelocity({Random::Range(-20.f, 20.f), Random::Range(-60.f, -30.f), Random::Range(-20.f, 20.f)});
  }
  RunSteps(100);
  for (auto& body : bodies) {
    const Vector3 at = PositionOf(*body);
    EXPECT_TRUE(ground->Raycast(at + Vector3Up, -Vector3Up, 1000)) << at.x << ' ' << at.y << ' ' << at.z;
  }
}

TEST(RigidBody, RollsOverSeamsWithoutABump) {
  const Owned<Mesh> piece = Road(10, 60, 20);
  for (int i = 0; i < 40; ++i) Make<MeshCollider>("road", {0, 0, 60.f * i})->SetMesh(piece.get());
  struct Case {
    const char* name;  // a size of 0 stands for a ball
    Vector3 size;
    float speed;
  };
  for (Case c : {Case{"ball", {0, 0, 0}, 30}, {"ball", {0, 0, 0}, 100}, {"box", {2, 1, 4}, 30}, {"box", {2, 1, 4}, 100}}) {
    auto object = SceneObject::Create(c.name);
    object->Transform()->SetPosition({2, .5f, 5});
    if (c.size == Vector3Zero) object->Add<SphereCollider>();
    else object->Add<BoxCollider>()->SetSize(c.size);
    object->Get<Collider>()->SetMaterial(Ice());
    auto body = object->Add<RigidBody>();
    body->SetAngularDrag(0);
    body->SetVelocity({0, 0, c.speed});
    float bump = 0;
    for (int i = 0; i < 1000; ++i) {
      RunSteps(1);
      bump = std::max(bump, std::abs(body->Velocity().y));
    }
    EXPECT_LT(bump, .005f) << c.name << ' ' << c.speed;
    EXPECT_NEAR(body->Velocity().z, c.speed, .01f) << c.name;
    object->Destroy();
  }
}

TEST(RigidBody, ScrapesAlongWallsWithoutLosingSpeed) {
  const Owned<Mesh> piece = Road(4, 20, 20);
  for (bool mesh : {false, true}) {
    Box("ground", {0, -.5f, 500}, {20, 1, 1100})->SetMaterial(Ice());
    if (!mesh) Box("wall", {5.1f, 2, 500}, {.2f, 4, 1100});
    for (float z = 0; mesh && z < 1000; z += 20) {  // each piece is upright, with its front towards the car
      auto wall = Make<MeshCollider>("wall", {5, 2, z});
      wall->object->Transform()->SetEulerAngles({0, 0, 90});
      wall->SetMesh(piece.get());
    }
    auto car = BoxBody("car", {3, .7f, 5}, {1.6f, 1, 4});
    car->object->Get<Collider>()->SetMaterial(Ice());
    for (Vector3 at : {Vector3(-.8f, -.35f, 1.4f), {.8f, -.35f, 1.4f}, {-.8f, -.35f, -1.4f}, {.8f, -.35f, -1.4f}}) {
      auto wheel = SceneObject::Create("wheel", car->object);
      wheel->Transform()->SetLocalPosition(at);
      wheel->Add<SphereCollider>()->SetRadius(.35f);
      wheel->Get<Collider>()->SetMaterial(Ice());
    }
    car->SetVelocity({5, 0, 40});
    for (int i = 0; i < 1000; ++i) {
      car->AddForce({10, 0, 0}, ForceMode::Acceleration);
      RunSteps(1);
      ASSERT_NEAR(car->Velocity().z, 40, .5f) << (mesh ? "mesh" : "box") << " at " << PositionOf(*car).z;
      ASSERT_LT(PositionOf(*car).x, 4.1f);
    }
    Reset();
  }
}

// The seams of a curved wall point at the car, unlike those of a straight one.
TEST(RigidBody, ScrapesAlongABendWithoutBeingStopped) {
  const auto bend = [](float z) { return 6 - z * z / 600; };  // curves to the left, in m
  Mesh wall;
  for (float z = -8; z <= 300; z += 4)
    for (float high : {-1.f, 8.f}) wall.vertices.push_back({.position = {bend(z), high, z}});
  for (uint32_t i = 0; i + 3 < wall.vertices.size(); i += 2)
    for (uint32_t corner : {i, i + 2, i + 1, i + 1, i + 2, i + 3}) wall.triangles.push_back(corner);
  wall.Changed();
  for (float slip : {-10.f, 0.f, 10.f})
    for (float angle = 0; angle < 12; angle += .25f) {
      Make<MeshCollider>("wall")->SetMesh(&wall);
      auto car = BoxBody("car", {3, 1, 0}, {1.8f, 1.2f, 4.4f});
      car->object->Get<Collider>()->SetMaterial(Ice());
      car->SetUseGravity(false);
      car->SetVelocity(Euler(0, angle, 0) * Vector3(0, 0, 85));
      while (PositionOf(*car).z < 250) {
        const Vector3 way = Normalized(car->Velocity());
        car->object->Transform()->SetRotation(LookRotation(way) * Euler(0, slip, 0));
        car->AddForce({30, 0, 0}, ForceMode::Acceleration);
        car->SetAngularVelocity(Vector3Zero);
        const float before = Magnitude(car->Velocity());
        const Vector3 from = PositionOf(*car);
        RunSteps(1);
        ASSERT_GT(Magnitude(car->Velocity()), before * .8f) << angle << " degrees, at " << from.z;
        ASSERT_GT(Distance(PositionOf(*car), from), before * Clock::step * .8f) << angle << " degrees, at " << from.z;
      }
      Reset();
    }
}

TEST(RigidBody, DebrisIsNeverPressedThroughTheRoad) {
  static Owned<Mesh> road = Road(200, 400, 10);
  Make<MeshCollider>("road")->SetMesh(road.get());
  std::vector<Ref<RigidBody>> things;
  for (float z : {20.f, 22.f, 24.f, 26.f}) {
    things.push_back(BoxBody("thing", {0, .3f, z}, {.8f, .6f, .8f}));
    things.back()->SetMass(.1f);
    things.back()->SetDebris(true);
  }
  auto car = BoxBody("car", {0, 2, 15}, {2, 1, 4});
  car->SetVelocity({0, -20, 60});
  RunSteps(100);
  for (const auto& thing : things) EXPECT_GT(PositionOf(*thing).y, 0);
}
