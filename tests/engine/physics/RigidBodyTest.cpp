#include "tests/engine/physics/PhysicsObjects.h"
using namespace engine;

TEST(RigidBody, ForcesAndTorquesChangeVelocities) {
  struct Case {
    ForceMode mode;  // for a body of 2 t with a moment of inertia of 2 * (1 + 1) / 12
    float velocity;  // m/s
    float spin;      // radians/s
  };
  const float dt = Clock::step;
  for (float scale : {1.f, .25f})
    for (Case c : {Case{ForceMode::Force, 6 * dt / 2, 6 * dt * 3}, {ForceMode::Impulse, 3, 18}, {ForceMode::VelocityChange, 6, 6},
             {ForceMode::Acceleration, 6 * dt, 6 * dt}}) {
      Clock::scale = scale;
      Clock::step = dt * scale;
      auto body = BoxBody("box", {0, 0, 0});
      body->SetMass(2);
      body->SetUseGravity(false);
      body->SetAngularDrag(0);
      body->SetMaxAngularVelocity(100);
      body->AddForce({6, 0, 0}, c.mode);
      body->AddTorque({0, 6, 0}, c.mode);
      const float share = c.mode == ForceMode::Force || c.mode == ForceMode::Acceleration ? scale : 1;
      RunSteps(1);
      ExpectNear(body->Velocity(), {c.velocity * share, 0, 0});
      ExpectNear(body->AngularVelocity(), {0, c.spin * share, 0});
      RunSteps(1);  // forces only last for one step
      ExpectNear(body->Velocity(), {c.velocity * share, 0, 0});
      body->object->Destroy();
    }
}

TEST(RigidBody, FallsAndRests) {
  Box("ground", {0, -.5f, 0}, {20, 1, 20});
  auto body = BoxBody("box", {0, 3, 0});
  RunSteps(25);
  EXPECT_NEAR(body->Velocity().y, -4.905f, 1e-3f);
  RunSteps(100);
  ExpectNear(body->object->Transform()->Position(), {0, .5f, 0}, .01f);
  RunSteps(150);
  EXPECT_TRUE(body->IsSleeping());
}

TEST(RigidBody, NeverPassesAThinWall) {
  static Owned<Mesh> plane = Road(80, 20, 10);
  for (float speed : {30.f, 100.f, 200.f})
    for (float angle : {0.f, 30.f, 60.f})
      for (bool mesh : {false, true}) {
        auto wall = SceneObject::Create("wall");
        if (mesh) {  // upright, with its front towards the body
          wall->Transform()->SetPositionAndRotation({0, -10, 10}, Euler(-90, 0, 0));
          wall->Add<MeshCollider>()->SetMesh(plane.get());
        } else {
          wall->Transform()->SetPosition({0, 0, 10});
          wall->Add<BoxCollider>()->SetSize({60, 20, .1f});
        }
        auto body = BoxBody("body", {0, 0, 0}, {2, 1, 4});
        body->SetUseGravity(false);
        body->SetVelocity(Euler(0, angle, 0) * Vector3(0, 0, speed));
        float furthest = 0;
        for (int i = 0; i < 30; ++i) {
          RunSteps(1);
          furthest = std::max(furthest, body->object->Transform()->Position().z);
        }
        EXPECT_LT(furthest, 10) << speed << " m/s, " << angle << " degrees, " << (mesh ? "mesh" : "box");
        wall->Destroy();
        body->object->Destroy();
      }
}

// An edge that points at the body creates no contact, but the ground below the body does.
TEST(RigidBody, LosesItsSpeedAtAnEdgeWhileItTouchesSomethingElse) {
  static Owned<Mesh> plane = Road(8, 20, 10);
  Box("ground", {0, -.5f, 0}, {60, 1, 200});
  auto edge = SceneObject::Create("edge");
  edge->Transform()->SetPositionAndRotation({0, 0, 20}, Euler(0, 20, 0) * Euler(0, 0, -90));  // with its back towards the body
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
    const Vector3 at = body->object->Transform()->Position();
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
    static PhysicMaterial ice;
    ice.staticFriction = ice.dynamicFriction = 0;
    ice.frictionCombine = Combine::Minimum;
    if (c.size == Vector3Zero) object->Add<SphereCollider>();
    else object->Add<BoxCollider>()->SetSize(c.size);
    object->Get<Collider>()->SetMaterial(&ice);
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
  static PhysicMaterial ice;
  ice.staticFriction = ice.dynamicFriction = 0;
  ice.frictionCombine = Combine::Minimum;
  for (bool mesh : {false, true}) {
    Box("ground", {0, -.5f, 500}, {20, 1, 1100})->SetMaterial(&ice);
    if (!mesh) Box("wall", {5.1f, 2, 500}, {.2f, 4, 1100});
    for (float z = 0; mesh && z < 1000; z += 20) {  // each piece is upright, with its front towards the car
      auto wall = Make<MeshCollider>("wall", {5, 2, z});
      wall->object->Transform()->SetEulerAngles({0, 0, 90});
      wall->SetMesh(piece.get());
    }
    auto car = BoxBody("car", {3, .7f, 5}, {1.6f, 1, 4});
    car->object->Get<Collider>()->SetMaterial(&ice);
    for (Vector3 at : {Vector3(-.8f, -.35f, 1.4f), {.8f, -.35f, 1.4f}, {-.8f, -.35f, -1.4f}, {.8f, -.35f, -1.4f}}) {
      auto wheel = SceneObject::Create("wheel", car->object);
      wheel->Transform()->SetLocalPosition(at);
      wheel->Add<SphereCollider>()->SetRadius(.35f);
      wheel->Get<Collider>()->SetMaterial(&ice);
    }
    car->SetVelocity({5, 0, 40});
    for (int i = 0; i < 1000; ++i) {
      car->AddForce({10, 0, 0}, ForceMode::Acceleration);
      RunSteps(1);
      ASSERT_NEAR(car->Velocity().z, 40, .5f) << (mesh ? "mesh" : "box") << " at " << car->object->Transform()->Position().z;
      ASSERT_LT(car->object->Transform()->Position().x, 4.1f);
    }
    Reset();
  }
}

// The seams of a curved wall point at the car, unlike those of a straight one.
TEST(RigidBody, ScrapesAlongABendWithoutBeingStopped) {
  static PhysicMaterial ice;
  ice.staticFriction = ice.dynamicFriction = 0;
  ice.frictionCombine = Combine::Minimum;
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
      car->object->Get<Collider>()->SetMaterial(&ice);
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

TEST(RigidBody, KeepsItsCentreOfMassWhenCollidersChange) {
  auto body = BoxBody("car", {0, 5, 0}, {2, 1, 4});
  body->SetUseGravity(false);
  ExpectNear(body->CenterOfMass(), {0, 0, 0});
  auto extra = SceneObject::Create("extra", body->object);
  extra->Transform()->SetLocalPosition({0, 0, 4});
  auto box = extra->Add<BoxCollider>();
  box->SetSize({2, 1, 4});
  ExpectNear(body->CenterOfMass(), {0, 0, 2});  // computed from both colliders
  body->SetCenterOfMass({0, -.3f, 0});
  box->SetEnabled(false);
  ExpectNear(body->CenterOfMass(), {0, -.3f, 0});
  body->SetAngularVelocity({0, 3, 0});
  ExpectNear(body->PointVelocity({0, 5, 2}), {6, 0, 0});
  RunSteps(25);
  ExpectNear(body->WorldCenterOfMass(), {0, 4.7f, 0});  // the body rotates around it
  body->ResetCenterOfMass();
  ExpectNear(body->CenterOfMass(), {0, 0, 0});
  ExpectNear(body->object->Transform()->Position(), {0, 5, 0});
}

TEST(RigidBody, KeepsItsVelocityWhenItsTransformIsMoved) {
  auto body = BoxBody("box", {0, 0, 0});
  body->SetUseGravity(false);
  body->SetVelocity({5, 0, 0});
  RunSteps(1);
  body->object->Transform()->SetPosition({0, 50, 0});
  RunSteps(1);
  ExpectNear(body->object->Transform()->Position(), {.1f, 50, 0});
  ExpectNear(body->Velocity(), {5, 0, 0});

  body->SetKinematic(true);
  body->AddForce({100, 0, 0});
  RunSteps(5);
  ExpectNear(body->object->Transform()->Position(), {.1f, 50, 0});
  body->SetKinematic(false);
  RunSteps(1);
  ExpectNear(body->Velocity(), Vector3Zero);
  body->AddForce({1, 0, 0}, ForceMode::Impulse);
  RunSteps(1);
  ExpectNear(body->Velocity(), {1, 0, 0});

  body->SetFrozen(true);
  body->AddForce({1, 0, 0}, ForceMode::Impulse);
  RunSteps(3);
  ExpectNear(body->Velocity(), Vector3Zero);
}

TEST(RigidBody, IsInterpolatedBetweenSteps) {
  struct Witness : Component {
    std::vector<float> steps, frames;
    void EachStep() override { steps.push_back(object->Transform()->Position().x); }
    void EachFrame() override { frames.push_back(object->Transform()->Position().x); }
  };
  auto body = BoxBody("box", {0, 0, 0});
  auto seen = body->object->Add<Witness>();
  body->SetUseGravity(false);
  body->SetInterpolated(true);
  body->SetVelocity({50, 0, 0});
  for (int i = 0; i < 40; ++i) RunFrame(.005);
  for (size_t i = 1; i < seen->steps.size(); ++i) EXPECT_NEAR(seen->steps[i] - seen->steps[i - 1], 1, 1e-3f);
  for (size_t i = 5; i < seen->frames.size(); ++i) EXPECT_NEAR(seen->frames[i] - seen->frames[i - 1], .25f, 1e-3f);

  const float at = seen->steps.back();
  body->object->Transform()->SetRotation(Euler(0, 90, 0));  // rotating a body between two steps doesn't move it
  RunSteps(1);
  EXPECT_NEAR(seen->steps.back(), at + 1, 1e-3f);
  EXPECT_NEAR(body->object->Transform()->EulerAngles().y, 90, .01f);
}

TEST(RigidBody, OnAChildObjectMovesIndependently) {
  auto car = BoxBody("car", {0, 0, 0}, {2, 1, 4});
  auto door = SceneObject::Create("door", car->object);
  door->Transform()->SetLocalPosition({3, 0, 0});
  auto panel = door->Add<BoxCollider>();
  car->SetUseGravity(false);
  car->SetVelocity({0, 0, 10});
  RunSteps(1);
  EXPECT_EQ(panel->Body(), car);
  EXPECT_NEAR(car->CenterOfMass().x, 3 / 9.f, 1e-3f);
  auto loose = door->Add<RigidBody>();  // the door comes off
  loose->SetUseGravity(false);
  loose->SetVelocity({1, 0, 0});
  RunSteps(50);
  EXPECT_EQ(panel->Body(), loose);
  ExpectNear(car->object->Transform()->Position(), {0, 0, 10.2f}, .01f);
  ExpectNear(door->Transform()->Position(), {4, 0, .2f}, .01f);
  loose->Destroy();  // the door belongs to the car again, at its current position
  RunSteps(50);
  EXPECT_EQ(panel->Body(), car);
  ExpectNear(door->Transform()->Position() - car->object->Transform()->Position(), {4, 0, -10}, .01f);
}

TEST(RigidBody, SleepsUntilItIsTouched) {
  Box("ground", {0, -.5f, 0}, {50, 1, 50});
  auto sleeper = BoxBody("sleeper", {0, .5f, 0}), runner = BoxBody("runner", {0, .5f, -10});
  sleeper->Sleep();
  RunSteps(5);
  EXPECT_TRUE(sleeper->IsSleeping());
  sleeper->object->Transform()->SetPosition({0, .5f, 1});  // moved by its transform and put to sleep, like traffic
  sleeper->Sleep();
  RunSteps(5);
  EXPECT_TRUE(sleeper->IsSleeping());
  ExpectNear(sleeper->object->Transform()->Position(), {0, .5f, 1});
  runner->SetVelocity({0, 0, 20});
  RunSteps(40);
  EXPECT_GT(sleeper->object->Transform()->Position().z, 2);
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
  for (const auto& thing : things) EXPECT_GT(thing->object->Transform()->Position().y, 0);
}

TEST(RigidBody, RefusesInvalidNumbers) {
  std::vector<std::string> lines;
  LogListener listener([&](LogLevel, const std::string& line) { lines.push_back(line); });
  auto body = BoxBody("box", {0, 1, 0}), neighbour = BoxBody("neighbour", {0, 0, 0});
  body->SetUseGravity(false);
  neighbour->SetUseGravity(false);
  body->SetVelocity({1, 0, 0});
  const Vector3 bad(0, NAN, 0), far(0, INFINITY, 0);
  const std::vector<std::function<void()>> writes{[&] { body->SetVelocity(bad); }, [&] { body->SetAngularVelocity(far); },
      [&] { body->AddForce(bad); }, [&] { body->AddTorque(bad, ForceMode::Impulse); },
      [&] { body->AddForceAtPosition(Vector3One, bad); }, [&] { body->SetMass(NAN); }, [&] { body->SetMass(0); },
      [&] { body->SetDrag(-1); }, [&] { body->SetCenterOfMass(bad); }, [&] { Physics::Raycast(bad, Vector3Up); },
      [&] { Physics::Raycast(Vector3Zero, far); }, [&] { Physics::CheckSphere(bad, 1); }};
  for (size_t i = 0; i < writes.size(); ++i) {
    writes[i]();
    EXPECT_EQ(lines.size(), i + 1);
  }
  lines.clear();
  body->AddForce(Vector3(3e38f));  // each force is finite, but not their sum
  body->AddForce(Vector3(3e38f));
  RunSteps(1);
  body->object->Transform()->SetPosition(bad);
  RunSteps(2);
  EXPECT_EQ(lines.size(), 2u);
  ExpectNear(body->Velocity(), {1, 0, 0}, .1f);
  EXPECT_TRUE(IsFinite(body->object->Transform()->Position()));
  EXPECT_TRUE(IsFinite(neighbour->object->Transform()->Position()));
}

TEST(MeshCollider, RefusesBrokenMeshes) {
  std::vector<std::string> lines;
  LogListener listener([&](LogLevel, const std::string& line) { lines.push_back(line); });
  for (bool convex : {false, true})
    for (int fault = 0; fault < 4; ++fault) {
      Owned<Mesh> mesh = Road(10, 20, 10);
      if (fault == 0) mesh->triangles.clear();
      if (fault == 1) mesh->triangles[7] = 4000;
      if (fault == 2) mesh->vertices[3].position.x = NAN;
      if (fault == 3)
        for (auto& vertex : mesh->vertices) vertex.position = Vector3One;
      auto collider = Make<MeshCollider>("broken");
      collider->SetConvex(convex);
      collider->SetMesh(mesh.get());
      lines.clear();
      EXPECT_FALSE(Physics::Raycast({0, 5, 5}, {0, -1, 0}));
      RunSteps(2);
      EXPECT_EQ(lines.size(), 1u) << fault;
      collider->object->Destroy();
    }
}

TEST(RigidBody, SlidesAndBouncesAccordingToMaterials) {
  static PhysicMaterial asphalt, ice, rubber;
  asphalt.staticFriction = asphalt.dynamicFriction = .8f;
  ice.staticFriction = ice.dynamicFriction = 0;
  rubber.bounciness = .8f;
  rubber.bounceCombine = Combine::Maximum;
  auto ground = Box("ground", {0, -.5f, 0}, {200, 1, 200});
  ground->SetMaterial(&asphalt);
  struct Case {
    PhysicMaterial* material;  // slide: distance in m from 10 m/s: v² / 2 μ g
    float slide;
  };
  for (Case c : {Case{&asphalt, 100 / (2 * .8f * 9.81f)}, {&ice, 100 / (2 * .4f * 9.81f)}}) {
    auto body = BoxBody("box", {0, .5f, 0}, {4, 1, 4});
    body->object->Get<Collider>()->SetMaterial(c.material);
    body->SetVelocity({0, 0, 10});
    RunSteps(200);
    EXPECT_NEAR(body->object->Transform()->Position().z, c.slide, .3f);
    body->object->Destroy();
  }
  auto ball = Make<SphereCollider>("ball", {0, 5.5f, 0});
  ball->SetMaterial(&rubber);
  auto body = ball->object->Add<RigidBody>();
  float back = 0;
  for (int i = 0; i < 100; ++i) {
    RunSteps(1);
    back = std::max(back, body->Velocity().y);
  }
  EXPECT_NEAR(back, .8f * std::sqrt(2 * 9.81f * 5), .4f);
}

TEST(RigidBody, IsPushedOutOfOthersNoFasterThanAllowed) {
  struct Case {
    float limit;     // m/s
    float distance;  // m, after 0.1 s
  };
  for (Case c : {Case{0, 0}, {2, .2f}, {10, .8f}}) {
    auto wall = Box("wall", {0, 0, 0}, {4, 4, 4});
    auto body = BoxBody("box", {0, 0, 1.7f});  // 0.8 m inside the wall
    body->SetUseGravity(false);
    body->SetMaxDepenetrationVelocity(c.limit);
    RunSteps(5);
    EXPECT_NEAR(body->object->Transform()->Position().z - 1.7f, c.distance, .05f) << c.limit;
    EXPECT_LT(Magnitude(body->Velocity()), .05f);
    wall->object->Destroy();
    body->object->Destroy();
  }
}

TEST(RigidBody, IsThrownByAnExplosion) {
  const auto thrown = [](Vector3 at, float lift) {
    auto body = BoxBody("box", at);
    body->SetUseGravity(false);
    body->SetMass(2);
    body->AddExplosionForce(40, {0, 0, 0}, 10, lift, ForceMode::Impulse);
    RunSteps(1);
    const Vector3 velocity = body->Velocity();
    body->object->Destroy();
    return velocity;
  };
  ExpectNear(thrown({5.5f, 0, 0}, 0), {10, 0, 0}, .05f);  // half of the force at half of the radius
  ExpectNear(thrown({0, 0, 11}, 0), Vector3Zero);
  EXPECT_GT(thrown({5.5f, 0, 0}, 3).y, 4);
}

TEST(RigidBody, CopiesAreLikeTheOriginal) {
  auto car = SceneObject::CreateTemplate("car");
  auto body = car->Add<RigidBody>();
  body->SetMass(3);
  body->SetUseGravity(false);
  body->SetDrag(.5f);
  SceneObject::Create("hull", car.get())->Add<BoxCollider>()->SetSize({2, 1, 4});
  auto copy = car->Copy()->Get<RigidBody>();
  EXPECT_EQ(copy->Mass(), 3);
  EXPECT_EQ(copy->object->Child("hull")->Get<BoxCollider>()->Size().z, 4);
  copy->AddForce({6, 0, 0}, ForceMode::Impulse);
  RunSteps(1);
  EXPECT_NEAR(copy->Velocity().x, 2 * (1 - .5f * Clock::step), 1e-4f);
}
